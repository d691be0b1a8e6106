// Presentations have line spacing as a percentage or an exact length only.
#pragma once

namespace kx {
class CWpDocument;
struct CParaAttr;
struct Paragraph;
}  // namespace kx

namespace kx::ppt {

// The format of the paragraph. Any other rule is replaced by the exact spacing that its largest characters
// have with it.
CParaAttr FormatWithSlideSpacing(const CWpDocument& document, const Paragraph& paragraph);

}  // namespace kx::ppt
