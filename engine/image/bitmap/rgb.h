// Basic colours as 0x00BBGGRR words. For conversion to pixels see pixel_color.h.
#pragma once

#include "engine/image/bitmap/pixel_color.h"

namespace kx {

constexpr uint32_t kWhite = 0xFFFFFF;

// Removes the top byte, which contains flags in files.
constexpr uint32_t RgbOf(uint32_t color) { return color & kWhite; }

}  // namespace kx
