// A colour in a workbook: an index into its palette, or an explicit one, 0x02BBGGRR (also 0x01BBGGRR).
#pragma once

#include <cstdint>

#include "engine/image/bitmap/pixel_color.h"

namespace kx::sheet {

using ColorValue = uint32_t;

constexpr ColorValue kAutomaticForeground = 0;  // black
constexpr ColorValue kAutomaticBackground = 1;  // white
// The entries that XLS files can name and change.
constexpr ColorValue kFirstStandardColor = 8;
constexpr ColorValue kLastStandardColor = 63;

constexpr bool IsExplicitColor(ColorValue color) { return (color & 0x03000000) != 0; }
constexpr bool IsStandardColor(ColorValue color) {
    return color >= kFirstStandardColor && color <= kLastStandardColor;
}
constexpr ColorValue ExplicitColor(uint32_t rgb) { return 0x02000000 | SwapRedBlue(rgb & 0xFFFFFF); }

// The sum of the squared differences of the three channels.
int32_t colorDistance(uint32_t a, uint32_t b);

}  // namespace kx::sheet
