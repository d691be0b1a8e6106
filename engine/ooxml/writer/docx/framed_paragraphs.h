// Frames of paragraphs (ECMA-376 17.3.1.11). Unlike a text box, such a frame may be higher than its text and
// still grow with it.
#pragma once

#include <string>

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::docx_writer {

// Whether a frame floats, and is as high as it must be at least: a text box would get a fixed height.
bool NeedsFramedParagraphs(const CFrame& frame);
// The "w:framePr" of its paragraphs.
std::string FramePropertiesOf(const CWpDocument& document, const CFrame& frame);

}  // namespace kx::docx_writer
