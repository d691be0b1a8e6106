// Pictures of few colours, such as pages of text, as a PDF file keeps them without loss: a palette, and an
// index for each pixel. They take a tenth of a JPEG picture.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace kx {
struct PixelBlock;
}

namespace kx::pdf {

struct IndexedImage {
    std::string palette;          // red, green and blue in hexadecimal digits
    int32_t colourCount = 0;      // 256 at most
    std::vector<uint8_t> packed;  // a byte for each pixel, deflated

    // Nothing if the picture has more colours, or no 16-bit pixels.
    static std::optional<IndexedImage> of(const PixelBlock& picture);
};

}  // namespace kx::pdf
