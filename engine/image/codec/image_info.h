// What an encoded picture is, from its first bytes and without decoding it.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

struct ImageInfo {
    int32_t type = 0;   // the image format code
    int32_t width = 0;  // in pixels; for metafiles at 96 pixels per inch
    int32_t height = 0;
    int32_t transparentColor = -1;  // -1 for none
    int32_t xDpi = 96;
    int32_t yDpi = 96;
    int32_t bitCount = 0;
};

// False when this is no picture that the engine knows.
bool GetImageInfo(std::span<const uint8_t> data, ImageInfo& info);

}  // namespace kx
