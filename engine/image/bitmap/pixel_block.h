// The pixels of a picture in memory, with functions to allocate, fill and measure them.
//
// Rows run from top to bottom. What a pixel is depends on the depth:
//
//   1, 4, 8 bits      an index into the palette, the leftmost pixel in the highest bits
//   8 bits in a mask  the opacity
//   16 bits           RGB 565, red in the high bits; the format for painting
//   24, 32 bits       the bytes red, green, blue; at 32 bits premultiplied by the opacity, which follows
//
// Blocks have shared ownership. Their memory is allocated on the engine heap; if that fails, the functions
// return null.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx {

// Whether a holder may change the size and memory of a block, or only uses it. A block has at most one owner.
enum class Ownership : uint8_t { borrowed, owned };

struct PixelSize {
    int32_t width = 0;
    int32_t height = 0;
    friend bool operator==(const PixelSize&, const PixelSize&) = default;
};

// The properties of a picture without its pixels.
struct PixelFormat {
    int32_t width = 0;
    int32_t height = 0;
    int32_t bitCount = 0;
    bool isMask = false;  // 8 bits: opacities, 0 transparent, 255 opaque
    int32_t xPelsPerMeter = 0;
    int32_t yPelsPerMeter = 0;
    std::vector<PaletteColor> palette;  // 2^bitCount colours up to 8 bits, so that every index has one

    PixelSize size() const { return {width, height}; }
    VxRect bounds() const { return {0, 0, width, height}; }  // excludes the right and bottom edges
};

struct PixelBlock : PixelFormat {
    uint8_t* pixels = nullptr;  // the top row
    ptrdiff_t stride = 0;       // distance between rows in bytes; may be negative

    const uint8_t* row(int32_t y) const { return pixels + y * stride; }
    uint8_t* row(int32_t y) { return pixels + y * stride; }
    const uint16_t* row16(int32_t y) const { return reinterpret_cast<const uint16_t*>(row(y)); }
    uint16_t* row16(int32_t y) { return reinterpret_cast<uint16_t*>(row(y)); }

    // The memory of the pixels; null if they are borrowed.
    std::unique_ptr<uint8_t, void (*)(void*)> memory{nullptr, nullptr};
    size_t capacity = 0;
};

using PixelBlockPtr = std::shared_ptr<PixelBlock>;

// The allocator of a block: the engine heap, or that of the platform for pictures that outlive the document.
enum class PixelHeap : uint8_t { engine, platform };

// Whether a new block may have 24 or 32 bits, or gets 16 instead.
enum class DeepPixels : uint8_t { reduced, kept };

// Allocates a block with zero pixels and palette. Returns null for a size below 1, or if memory is short.
// Depth 0 means 16.
PixelBlockPtr DibCreate(int32_t width, int32_t height, int32_t bitCount, PixelHeap heap, DeepPixels deep);
PixelBlockPtr DibCreateEngine(int32_t width, int32_t height, int32_t bitCount = 16,
                              DeepPixels deep = DeepPixels::reduced);
PixelBlockPtr DibCreateSystem(int32_t width, int32_t height, int32_t bitCount = 16);
// An 8-bit mask that is the same all over.
enum class MaskFill : uint8_t { transparent, opaque };
PixelBlockPtr DibCreateMask(int32_t width, int32_t height, MaskFill fill);
// A block for borrowed pixels, such as those of the screen. Stride 0 means packed rows.
PixelBlockPtr DibOverPixels(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount,
                            ptrdiff_t stride = 0);
// Allocates a block with the properties of this picture, but another size. Returns null like DibCreate.
PixelBlockPtr DibCreateLike(const PixelFormat& format, int32_t width, int32_t height,
                            PixelHeap heap = PixelHeap::engine);
PixelBlockPtr DibDuplicate(const PixelBlock& block, PixelHeap heap = PixelHeap::engine);
// Copies the rows of a block of the same size and depth.
void DibCopyRows(PixelBlock& target, const PixelBlock& source);

// Bytes of a row, of all rows, and of the whole picture with header and palette, with rows rounded up to 8,
// 16 or 32 bits. The engine packs its rows to whole bytes.
size_t GetDibRowStride(int32_t width, int32_t bitCount, int32_t alignmentBits = 8);
size_t GetDibImageSize(const PixelFormat& format, int32_t alignmentBits = 8);
size_t GetDibTotalSize(const PixelFormat& format, int32_t alignmentBits = 8);

// The engine's own packed picture: a 40-byte header, the palette, 12 unused bytes at 16 bits, then the rows,
// packed to whole bytes. The top row comes first, which other programs recognise by the negative height.
// Deeper pictures are packed at 16 bits. Unpacking returns null for any other data, which must be decoded
// instead.
HeapBlock PackDib(const PixelBlock& block);
PixelBlockPtr UnpackDib(std::span<const uint8_t> bytes);

// Fills a rectangle, clipped at its right and bottom. Sets the pixels of a mask to `alpha`, and those in RGB
// 565 to the colour, blended if alpha is below 255. Does nothing for other pictures.
void DibFillRect(PixelBlock& block, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t color,
                 uint8_t alpha);
// Fills a 16-bit block.
void DibFill(PixelBlock& block, uint32_t color, uint8_t alpha = 255);

// Limits a picture to the area of `limit`: returns its own size, or a smaller one with the width of the
// limit.
PixelSize FitSizeToArea(PixelSize size, PixelSize limit);
// The corners of the rhombus that encloses a rectangle, from the top clockwise.
std::array<VxPoint, 4> DiamondAroundRect(const VxRect& rect);

}  // namespace kx
