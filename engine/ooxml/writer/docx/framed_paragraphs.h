// Frames of paragraphs (ECMA-376 17.3.1.11).
#pragma once

#include <string>

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::docx_writer {

// The "w:framePr" of its paragraphs. See word::NeedsFramedParagraphs.
std::string FramePropertiesOf(const CWpDocument& document, const CFrame& frame);

}  // namespace kx::docx_writer
