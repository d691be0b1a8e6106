#include "engine/image/bitmap/legible_color.h"

#include <cstdlib>

#include "engine/image/bitmap/rgb.h"

namespace kx {

// Colours that are as light as each other must be further apart: navy blue cannot be read on dark grey.
bool IsLegible(uint32_t text, uint32_t behind) {
    constexpr int32_t kLeast = 48;
    const PaletteColor a = ToPaletteColor(text), b = ToPaletteColor(behind);
    return std::abs(a.luminance() - b.luminance()) >= kLeast ||
           std::abs(a.red - b.red) + std::abs(a.green - b.green) + std::abs(a.blue - b.blue) >= 4 * kLeast;
}

uint32_t LegibleColorOn(uint32_t behind) {
    constexpr int32_t kMiddle = 128;
    return ToPaletteColor(behind).luminance() < kMiddle ? kWhite : 0;
}

}  // namespace kx
