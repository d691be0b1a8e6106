// For writers of DOC and DOCX files: when paragraphs have a frame around them instead of being in a text box.
// Such a frame may be higher than its text and still grow with it.
#pragma once

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::word {

// Whether a frame floats, and is as high as it must be at least: a text box would get a fixed height.
bool NeedsFramedParagraphs(const CWpDocument& document, const CFrame& frame);

}  // namespace kx::word
