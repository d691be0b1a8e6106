// Lays out text after it was read or changed.
//
// These functions break the text into lines, place anchored frames, size and divide tables, place footnotes
// below their references, and add and remove pages. The result depends only on the text and its attributes,
// not on the previous layout. The document's observer is notified of the changed areas. They yield only while
// a document is being opened.
//
// Lines, parts of tables and pages may be destroyed: use a TrackedPlace to keep a place in the text.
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

// Lays out the lines from `first` to `last`, or to the end of the text, and the following ones as far as
// anything changes. Returns the first line that was not laid out because of a limit, from which a later call
// can continue; null when there is none. After a page limit there is one more page, with all the rest of the
// text.
CLine* reflowFrom(CWpDocument& document, CLine* first, CLine* last = nullptr, ReflowLimits limits = {});

// To be called after an edit of these lines; without `last`, of only `first`. Also adjusts the frames around
// them (a cell and its table, a text box, a header) and the text with their anchors. While pages are pending
// (CWpDocument::m_nRelayoutPage), those after the edit are left to the loader.
void reflowRange(CWpDocument& document, CLine* first, CLine* last = nullptr);

// From a dirty line on, as far as anything changes.
inline CLine* composeFrameFrom(CWpDocument& document, CLine* first) {
    return reflowFrom(document, first, first);
}
// Lays out all text of a frame, including its cells and members, after its size or shape has changed. The
// text around it is not laid out.
void reflowFrameText(CWpDocument& document, CFrame& frame);
// The same only for dirty lines. Fast if there are none.
void layoutFrameContent(CWpDocument& document, CFrame& frame);

// To be called after a frame was added, moved or resized: lays out the text with its anchor or that flows
// around it.
void reflowAroundFrame(CWpDocument& document, CFrame& frame);
// After the columns of a page changed, or a frame left it.
void relayoutPageBody(CWpDocument& document, CPage& page);
// Lays out the pages that the loader has left pending, up to this one.
void layoutPendingUpTo(CWpDocument& document, int32_t page);
// Lays out everything again: the text of the pages that the user sees, and all frames.
void layoutDocument(CWpDocument& document);

// Composes one line at its place. The lines after it may be dirty afterwards, and nothing moves to another
// frame. False for a line without characters or frame, and after an unplaced one.
bool composeLine(CWpDocument& document, CLine& line);

// False for a frame that is anchored in text which is not laid out yet. It must not be drawn.
bool isFramePlaced(const CFrame& frame);

}  // namespace kx
