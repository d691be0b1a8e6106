// New frames, and copies of frames for the same document. The caller must add the result to a list.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;
enum class FrameType : uint8_t;

void giveNewId(CWpDocument& document, CFrame& frame);

// For readers: with an id and the empty content of its type, and on no page.
std::unique_ptr<CFrame> createBareFrame(CWpDocument& document, FrameType type, const VxRect& rect);

// A text box with an empty paragraph. It is enlarged for one line if necessary.
std::unique_ptr<CFrame> createTextFrame(CWpDocument& document, CPage& page, VxRect rect);
// Gives a frame without text an empty paragraph. That of a column can end its page.
enum class FirstMark : uint8_t { endsParagraph, endsPage };
void initFrameText(CWpDocument& document, CFrame& frame, FirstMark mark = FirstMark::endsParagraph);
// The area for the footnotes of a column. Both frames get each other's id as m_nLinkId.
std::unique_ptr<CFrame> createNoteAreaFrame(CWpDocument& document, CFrame& column, const VxRect& rect);
std::unique_ptr<CFrame> createPicturePlaceholderFrame(CWpDocument& document, CPage& page, const VxRect& rect);

enum class CopiedMarks : uint8_t {
    renewed,  // the copy gets its own fields, and no bookmarks
    shared,   // the copy has the same ones, as a header on each page
};
// A deep copy with new ids and its own hyperlinks. Copies of the frames anchored in its text are added to the
// document at once.
std::unique_ptr<CFrame> copyFrame(CWpDocument& document, const CFrame& source,
                                  CopiedMarks marks = CopiedMarks::renewed);

}  // namespace kx
