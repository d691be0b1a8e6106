// Writes the frames anchored in a text, each as the most similar HTML element. A frame is written only once,
// even if it is exported again.
#pragma once

#include "engine/common/geometry.h"
#include "engine/html/export/page_writer.h"

namespace kx {
class CPictureData;
}

namespace kx::html {

// Whether it is written before its paragraph and not in it: tables, and most floating frames.
bool IsBlockFrame(const CFrame& frame);
// `paragraph` is the first line of the paragraph that follows.
void exportBlockFrame(PageWriter& writer, CFrame& frame, CLine& paragraph);
void exportInlineFrame(PageWriter& writer, CFrame& frame);
// Writes a frame without an anchor at the present position of the output.
void exportLooseFrame(PageWriter& writer, CFrame& frame);

// ---- For tables and drawings

// The address of a picture, or of the picture that a frame shows or is filled with. Empty when there is none.
std::string LinkPictureData(PageWriter& writer, CPictureData& picture);
std::string writePictureFile(PageWriter& writer, CFrame& frame);
// The room that a frame at this side of the text keeps free beside it, as a margin in CSS.
std::string RoomBeside(const CFrame& frame, std::string_view side);
// Adds "bgcolor" or "background", depending on the frame's fill.
void AddBackground(PageWriter& writer, CFrame& frame, AttributeText& attributes);

// The position of a frame, relative to its group or to the paragraph that it is anchored in. Lengths are
// pixels, in a group twips: small shapes would lose their form.
struct Placement {
    bool isInline = true;
    VxPoint corner;
    bool isInGroup = false;
    std::string_view side{};  // at which it floats beside the text; empty for the other frames
    int32_t marginRight = 0;  // of one that floats at the right

    int32_t lengthOf(int32_t twips) const;
};
// Also has its size, stacking order and text wrap.
StyleText PlacementStyle(const CFrame& frame, const Placement& placement);

}  // namespace kx::html
