/*
 * Divides the gap that the text layout leaves between two paragraphs: the lower one's top border
 * and the upper one's padding come off first, then the lower padding takes its share, and the
 * margin gets the rest.
 */
#include "engine/html/export/gaps.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/xwp/frame/paragraph_gap.h"

namespace kx::html {

bool HasBox(const CParaAttr& paragraph) {
    return paragraph.borderSides != 0 || paragraph.shadeColor != ParaShading::kNone;
}

int32_t PaddingInGap(const CParaAttr& above) {
    if (!HasBox(above) || above.borderSides & kBorderBottom) return 0;
    return std::clamp(above.borderSpaceBottom, 0, std::max(above.spaceAfter, 0));
}

GapParts GapBetween(const std::optional<CParaAttr>& above, const CParaAttr& below, bool addsSpaces) {
    const int32_t spaceAfter = above ? above->spaceAfter : 0;
    const int32_t whole = ParagraphGap{spaceAfter, below.spaceBefore}.size(addsSpaces);
    const int32_t border = below.borderSides & kBorderTop ? below.borderWidth : 0;
    // With a whole of 200, a border of 20 and an upper padding of 40, 140 is left; a
    // borderSpaceTop of 60 then makes the margin 80.
    const int32_t left = std::max(whole - border - (above ? PaddingInGap(*above) : 0), 0);
    const int32_t paddingTop = HasBox(below) ? std::min(below.borderSpaceTop, left) : 0;
    return {whole, left - paddingTop, paddingTop};
}

}  // namespace kx::html
