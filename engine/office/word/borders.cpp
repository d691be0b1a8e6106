#include "engine/office/word/borders.h"

#include <tuple>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::word {

void Borders::applyOver(const Borders& source) {
    for (auto side : {&Borders::top, &Borders::left, &Borders::bottom, &Borders::right, &Borders::insideH,
                      &Borders::insideV, &Borders::tl2br, &Borders::tr2bl})
        if (source.*side) this->*side = source.*side;
}

CBorderLine ConvertBorder(const Border& border) {
    if (!border.isVisible) return {.color = kNoColor, .dashStyle = 0, .compoundKind = 0, .width = 0};
    return {border.color, border.dashStyle, border.compoundKind, border.width};
}

void ConvertParaBorders(const Borders& borders, ParaBorder& attr) {
    const std::tuple<const std::optional<Border>&, ParaBorderSide, int32_t&> sides[] = {
        {borders.top, kBorderTop, attr.borderSpaceTop},
        {borders.bottom, kBorderBottom, attr.borderSpaceBottom},
        {borders.left, kBorderLeft, attr.borderSpaceLeft},
        {borders.right, kBorderRight, attr.borderSpaceRight}};
    for (const auto& [border, side, space] : sides) {
        if (!border || !border->isVisible) continue;
        attr.borderSides |= side;
        attr.borderStyle = border->dashStyle;
        attr.borderStyle2 = border->compoundKind;
        attr.borderColor = border->color;
        attr.borderWidth = border->width;
        space = border->space;
    }
}

}  // namespace kx::word
