// Laying text out, after it was read or changed.
//
// These break the text into lines, place what hangs in it, size and divide tables, put footnotes below their
// references, and add and remove pages. The result depends on the text and its attributes alone, not on how
// it was laid out before. What changed on the screen, the document's observer hears. None of them yields.
//
// Lines, parts of tables and pages may be gone afterwards: hold a place in a TrackedPlace.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

struct ReflowLimits {
    int32_t page = 0;    // the last one to lay out; 0 for all
    int32_t bottom = 0;  // in the continuous view: how far down, in twips; 0 for all
    // Only lines that are dirty are composed, and the work ends where nothing changes any more.
    bool skipClean = false;
};

// Composes the lines from `first` to `last`, without one to the end of the text, and what follows as far as
// anything changes. Answers the first line that a limit left undone, from which a later call goes on; null
// when there is none. Behind a page limit is one more page, which holds all the rest.
CLine* reflowFrom(CWpDocument& document, CLine* first, CLine* last = nullptr, ReflowLimits limits = {});

// After an edit of these lines; without `last`, of `first` alone. Also fits the frames around them: a cell
// and its table, a text box, a header, and lays out the text in which those are. While pages are pending
// (CWpDocument::m_nRelayoutPage), it leaves those behind the edit to the loader.
void reflowRange(CWpDocument& document, CLine* first, CLine* last = nullptr);

// From a dirty line on, as far as anything changes.
inline CLine* composeFrameFrom(CWpDocument& document, CLine* first) {
    return reflowFrom(document, first, first);
}
// All text of a frame of any kind, that of its cells and members too, after its size or form changed. The
// text around it stays as it is.
void reflowFrameText(CWpDocument& document, CFrame& frame);
// The same for the lines that need it. Costs little for a frame that is laid out.
void layoutFrameContent(CWpDocument& document, CFrame& frame);

// After a frame came, moved or changed its size: the text in which it hangs or that flows around it.
void reflowAroundFrame(CWpDocument& document, CFrame& frame);
// After the columns of a page changed, or a frame left it.
void relayoutPageBody(CWpDocument& document, CPage& page);
// Does the layout that the loader has left pending, up to a page.
void layoutPendingUpTo(CWpDocument& document, int32_t page);
// Everything afresh: the text of the pages that the user sees, and all frames.
void layoutDocument(CWpDocument& document);

// Composes one line where it is. The lines behind it may be dirty afterwards, and nothing moves to
// another frame. False for a line without characters or frame, and behind an unplaced one.
bool composeLine(CWpDocument& document, CLine& line);

// Whether a frame has its place. One that hangs in text which is not laid out has none, and is not shown.
bool isFramePlaced(const CFrame& frame);

}  // namespace kx
