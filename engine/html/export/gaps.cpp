#include "engine/html/export/gaps.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::html {

bool HasBox(const CParaAttr& paragraph) {
    return paragraph.borderSides != 0 || paragraph.shadeColor != ParaShading::kNone;
}

int32_t PaddingInGap(const CParaAttr& above) {
    if (!HasBox(above) || above.borderSides & kBorderBottom) return 0;
    return std::clamp(above.borderSpaceBottom, 0, std::max(above.spaceAfter, 0));
}

GapParts GapBetween(const CParaAttr* above, const CParaAttr& below, bool shareSpace) {
    const int32_t spaceAfter = above ? above->spaceAfter : 0;
    const int32_t whole =
        shareSpace ? std::max(below.spaceBefore, spaceAfter) : WrapAdd(below.spaceBefore, spaceAfter);
    const int32_t border = below.borderSides & kBorderTop ? below.borderWidth : 0;
    const int32_t left = std::max(whole - border - (above ? PaddingInGap(*above) : 0), 0);
    const int32_t paddingTop = HasBox(below) ? std::min(below.borderSpaceTop, left) : 0;
    return {whole, left - paddingTop, paddingTop};
}

}  // namespace kx::html
