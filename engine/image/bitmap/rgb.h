// The plain colours that everything draws with, as 0x00BBGGRR words. For the pixels that they become see
// pixel_color.h.
#pragma once

#include "engine/image/bitmap/pixel_color.h"

namespace kx {

constexpr uint32_t kWhite = 0xFFFFFF;

// Without the top byte, in which files keep flags.
constexpr uint32_t RgbOf(uint32_t color) { return color & kWhite; }

}  // namespace kx
