#include "engine/ooxml/xlsx_reader/colors.h"

#include <algorithm>
#include <cmath>

#include "engine/image/bitmap/rgb.h"
#include "engine/ooxml/drawing/color.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

constexpr ColorValue kSystemBackground = 65;

// Changes the lightness only, so a strong colour stays strong.
uint32_t Tinted(uint32_t rgb, double tint) {
    Hsl color = RgbToHsl(RedOf(rgb), GreenOf(rgb), BlueOf(rgb));
    color.lightness *= 1 - std::abs(tint);
    if (tint > 0) color.lightness += tint;
    return ColorOf(HslToRgb(color));
}

}  // namespace

XlsxColor::XlsxColor(const AttributeReader& attributes)
    : tint(std::clamp(attributes.real("tint").value_or(0), -1.0, 1.0)) {
    if (std::optional<int32_t> slot = attributes.number("theme", 0, dml::kColorSlotCount - 1)) {
        index = xlsPalette::kFirstThemeColor + *slot;
    } else if (std::optional<uint32_t> argb = attributes.hex("rgb")) {
        rgb = RgbOf(*argb);
    } else if (std::optional<ColorValue> indexed = attributes.number("indexed", 0)) {
        // In files the first eight repeat the next eight; in the palette they are the window's.
        if (*indexed <= kLastStandardColor)
            index = *indexed + (*indexed < kFirstStandardColor ? kFirstStandardColor : 0);
        if (*indexed == kSystemBackground) index = kAutomaticBackground;
    }
}

ColorValue XlsxColor::resolve(xlsPalette& palette, ColorValue automatic) const {
    if (!rgb && (!index || tint == 0)) return index.value_or(automatic);
    return palette.findOrAppend(Tinted(rgb ? *rgb : palette.getColor(*index), tint));
}

}  // namespace kx::xlsx
