// The frames that hang in a text, each as the element that comes nearest. A frame is written once, however
// often it is asked for.
#pragma once

#include "engine/common/geometry.h"
#include "engine/html/export/page_writer.h"

namespace kx {
class CPictureData;
}

namespace kx::html {

// Whether it is written before its paragraph and not within: tables, and most of what floats.
bool IsBlockFrame(const CFrame& frame);
void exportBlockFrame(PageWriter& writer, CFrame& frame);
void exportInlineFrame(PageWriter& writer, CFrame& frame);
// One that hangs in no text is where the writing has come to.
void exportLooseFrame(PageWriter& writer, CFrame& frame);

// ---- For tables and drawings

// The address of a picture, or of what a frame shows or is filled with. Empty when there is none.
std::string LinkPictureData(PageWriter& writer, CPictureData& picture);
std::string writePictureFile(PageWriter& writer, CFrame& frame);
// "bgcolor" or "background", as the frame is filled.
void AddBackground(PageWriter& writer, CFrame& frame, AttributeText& attributes);

// Where a frame lies, in pixels: from its group, or from the paragraph that it hangs in.
struct Placement {
    bool isInline = true;
    VxPoint corner;
};
// With its size, its place in the stack and in the text.
StyleText PlacementStyle(const CFrame& frame, const Placement& placement);

}  // namespace kx::html
