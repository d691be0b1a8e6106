// The pixels of a picture in memory, and the operations that make, fill and measure them.
//
// Rows run from top to bottom. Pixels are, by depth:
// - 1, 4 and 8 bits: an index into the palette, the leftmost pixel in the highest bits;
// - 8 bits in a mask: the opacity;
// - 16 bits: RGB 565, red on top, which is what the engine paints in;
// - 24 and 32 bits: the bytes red, green, blue; at 32 bits they are multiplied by the opacity, which follows.
//
// Blocks are shared: a block lives as long as anybody holds it. Their memory comes from the engine heap, so
// making one can fail: the answer is null then.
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

// Whether a holder may change a block's size and memory, or only uses it. A block has one owner at most.
enum class Ownership : uint8_t { borrowed, owned };

struct PixelSize {
    int32_t width = 0;
    int32_t height = 0;
    friend bool operator==(const PixelSize&, const PixelSize&) = default;
};

// What a picture is, apart from its pixels.
struct PixelFormat {
    int32_t width = 0;
    int32_t height = 0;
    int32_t bitCount = 0;
    bool isMask = false;  // 8 bits: opacities, 0 transparent, 255 opaque
    int32_t xPelsPerMeter = 0;
    int32_t yPelsPerMeter = 0;
    std::vector<PaletteColor> palette;  // 2^bitCount colours up to 8 bits, so that every index has one

    PixelSize size() const { return {width, height}; }
    VxRect bounds() const { return {0, 0, width, height}; }  // ends before its right and bottom
};

struct PixelBlock : PixelFormat {
    uint8_t* pixels = nullptr;  // the top row
    ptrdiff_t stride = 0;       // from one row to the next, in bytes; may be negative

    const uint8_t* row(int32_t y) const { return pixels + y * stride; }
    uint8_t* row(int32_t y) { return pixels + y * stride; }
    const uint16_t* row16(int32_t y) const { return reinterpret_cast<const uint16_t*>(row(y)); }
    uint16_t* row16(int32_t y) { return reinterpret_cast<uint16_t*>(row(y)); }

    // What the pixels live in; empty when somebody else keeps them.
    std::unique_ptr<uint8_t, void (*)(void*)> memory{nullptr, nullptr};
    size_t capacity = 0;
};

using PixelBlockPtr = std::shared_ptr<PixelBlock>;

// Which allocator serves a block: the engine heap, or the platform's for pictures that outlive it.
enum class PixelHeap : uint8_t { engine, platform };

// A new block; its pixels and palette are zero. Null for a size below 1 and when memory is short. Depth 0
// means 16, and 24 and 32 become 16 unless keepDeep is set.
PixelBlockPtr DibCreate(int32_t width, int32_t height, int32_t bitCount, PixelHeap heap, bool keepDeep);
PixelBlockPtr DibCreateEngine(int32_t width, int32_t height, int32_t bitCount = 16, bool keepDeep = false);
PixelBlockPtr DibCreateSystem(int32_t width, int32_t height, int32_t bitCount = 16);
// An 8-bit mask, opaque or transparent all over.
PixelBlockPtr DibCreateMask(int32_t width, int32_t height, bool opaque);
// A block over pixels that the caller keeps alive, such as the screen's. Stride 0 means packed rows.
PixelBlockPtr DibOverPixels(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount,
                            ptrdiff_t stride = 0);
// A new block of another size that is like this picture in all else. Null as above.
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
// packed to whole bytes. The top row comes first, which its negative height tells other programs. Deeper
// pictures are packed at 16 bits. Unpacking gives null for bytes that are anything else: such a picture must
// be decoded.
HeapBlock PackDib(const PixelBlock& block);
PixelBlockPtr UnpackDib(std::span<const uint8_t> bytes);

// Fills a rectangle, clipped at its right and bottom. In a mask the pixels become `alpha`; RGB 565 takes the
// colour, blended when alpha is below 255. Other pictures stay as they are.
void DibFillRect(PixelBlock& block, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t color,
                 uint8_t alpha);
// Fills a 16-bit block.
void DibFill(PixelBlock& block, uint32_t color, uint8_t alpha = 255);

// The size of a picture that may cover no more than the limit's area: its own, or one as wide as the limit.
PixelSize FitSizeToArea(PixelSize size, PixelSize limit);
// The corners of the rhombus that encloses a rectangle, from the top clockwise.
std::array<VxPoint, 4> DiamondAroundRect(const VxRect& rect);

}  // namespace kx
