// Presentations have line spacing as a percentage or an exact length only.
#pragma once

#include <cstdint>

namespace kx {
class CWpDocument;
struct CParaAttr;
struct Paragraph;
}  // namespace kx

namespace kx::ppt {

// The format of the paragraph. Any other rule is replaced by the exact spacing that its largest characters
// have with it. `scale` is the one that the letters are saved with (xwp/text/text_scale.h): without one,
// their sizes and the spaces around the paragraph are those that are seen.
CParaAttr FormatWithSlideSpacing(const CWpDocument& document, const Paragraph& paragraph, int32_t scale);

}  // namespace kx::ppt
