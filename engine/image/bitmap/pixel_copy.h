// Copies rectangles of pixels between blocks, and converts pixels of any depth to RGB 565.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// For rectangles that exclude their right and bottom edges.
inline VxRect Overlap(const VxRect& a, const VxRect& b) {
    VxRect shared;
    shared.setIntersection(a, b);
    return shared;
}
inline bool HasInside(const VxRect& rect) { return rect.left < rect.right && rect.top < rect.bottom; }
// The parts of `rect` outside `other`: above, left, right and below. Some may be empty.
std::array<VxRect, 4> Outside(const VxRect& rect, const VxRect& other);

// The source and target positions of a copied rectangle.
struct CopyArea {
    int32_t x = 0;
    int32_t y = 0;
    int32_t srcX = 0;
    int32_t srcY = 0;
    int32_t width = 0;
    int32_t height = 0;

    // Clips the area to the bounds of both pictures; nullopt if it is empty.
    std::optional<CopyArea> clipped(PixelSize target, PixelSize source) const;
};

// Converts rows of a block to RGB 565. Should be reused for all rows, because the constructor converts the
// palette.
class Row565Reader {
public:
    explicit Row565Reader(const PixelBlock& block);
    // Uses these 16-bit values instead of the colours of the palette.
    Row565Reader(const PixelBlock& block, std::span<const uint16_t> palette);
    void read(int32_t x, int32_t y, int32_t count, uint16_t* out) const;

private:
    const PixelBlock& m_block;
    std::array<uint16_t, 256> m_palette{};
};

// Copies a rectangle of a picture of any depth to an RGB 565 one, clipped to both; does nothing for other
// targets. Source and target may be the same. 32-bit pixels are blended with their opacity.
void DibCopyRect(PixelBlock& target, int32_t x, int32_t y, const PixelBlock& source, int32_t srcX,
                 int32_t srcY, int32_t width, int32_t height);

// Returns a new block with this part of a picture. The area outside the picture is white in RGB 565 and 0 in
// masks and palette pictures. Pictures above 16 bits become RGB 565. Returns null if memory is short.
PixelBlockPtr DibCrop(const PixelBlock& source, const VxRect& part);

}  // namespace kx
