/*
 * Creates, wraps, copies, fills and serialises blocks of pixels. Allocation runs through
 * DibCreate, which has SetForm check the shape before it reserves zeroed memory; DibOverPixels
 * instead points at memory that belongs to someone else. Since a stride may include padding or be
 * negative, existing blocks are walked row by row, and only newly allocated ones are treated as a
 * single run of bytes. PackDib and UnpackDib mirror each other, so a change to the layout has to
 * be made in both.
 */
#include "engine/image/bitmap/pixel_block.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>

#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"

namespace kx {

namespace {

constexpr size_t kHeaderSize = 40;
constexpr size_t kUnusedMasksSize = 12;
constexpr uint32_t kNoCompression = 0;
constexpr uint32_t kBitFields = 3;

bool IsDepth(int32_t bitCount) {
    return bitCount == 1 || bitCount == 4 || bitCount == 8 || bitCount == 16 || bitCount == 24 ||
           bitCount == 32;
}

// 2, 16 or 256 colours for 1, 4 or 8 bits; deeper pixels carry their own colour and need no
// palette.
size_t PaletteLength(int32_t bitCount) { return bitCount <= 8 ? size_t{1} << bitCount : 0; }

// Checks everything before it writes, so a refused shape leaves the block as it was. On success
// the stride is the packed one and the palette has an entry for every possible index.
bool SetForm(PixelBlock& block, int32_t width, int32_t height, int32_t bitCount) {
    if (width < 1 || height < 1 || !IsDepth(bitCount)) return false;
    size_t stride = GetDibRowStride(width, bitCount);
    // Keeps the image size within int32_t, and divides so that the test itself can't overflow. At
    // 16 bits and width 40000 the stride is 80000: height 26843 passes, while 26844 allows only
    // 79998 and fails.
    if (stride > static_cast<size_t>(std::numeric_limits<int32_t>::max()) / height) return false;
    block.width = width;
    block.height = height;
    block.bitCount = bitCount;
    block.stride = static_cast<ptrdiff_t>(stride);
    block.palette.resize(PaletteLength(bitCount));
    return true;
}

}  // namespace

PixelBlockPtr DibCreate(int32_t width, int32_t height, int32_t bitCount, PixelHeap heap, DeepPixels deep) {
    // This comes before SetForm, which would refuse depth 0 and would otherwise compute the stride
    // for the deeper format.
    if (bitCount == 0 || (bitCount >= 24 && deep == DeepPixels::reduced)) bitCount = 16;
    auto block = std::make_shared<PixelBlock>();
    if (!SetForm(*block, width, height, bitCount)) return nullptr;

    block->capacity = GetDibImageSize(*block);
    void* memory =
        heap == PixelHeap::engine ? EngineCalloc(1, block->capacity) : std::calloc(1, block->capacity);
    if (!memory) return nullptr;
    block->pixels = static_cast<uint8_t*>(memory);
    // The deleter has to match the allocator chosen above, as the two heaps can't free each
    // other's memory.
    block->memory = {block->pixels, heap == PixelHeap::engine ? EngineFree : std::free};
    return block;
}

PixelBlockPtr DibCreateEngine(int32_t width, int32_t height, int32_t bitCount, DeepPixels deep) {
    return DibCreate(width, height, bitCount, PixelHeap::engine, deep);
}

PixelBlockPtr DibCreateSystem(int32_t width, int32_t height, int32_t bitCount) {
    return DibCreate(width, height, bitCount, PixelHeap::platform, DeepPixels::reduced);
}

PixelBlockPtr DibCreateMask(int32_t width, int32_t height, MaskFill fill) {
    PixelBlockPtr mask = DibCreateEngine(width, height, 8);
    if (!mask) return nullptr;
    mask->isMask = true;
    // The memory arrives zeroed, which already means transparent, so only the opaque mask needs
    // filling.
    if (fill == MaskFill::opaque) std::memset(mask->pixels, 0xFF, GetDibImageSize(*mask));
    return mask;
}

// `memory` stays null and `capacity` 0, so destroying the block leaves the pixels alone; the
// caller must keep them alive as long as the block is used. With a negative stride, `pixels` must
// still point at the top row.
PixelBlockPtr DibOverPixels(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount,
                            ptrdiff_t stride) {
    auto block = std::make_shared<PixelBlock>();
    if (!pixels || !SetForm(*block, width, height, bitCount)) return nullptr;
    block->pixels = pixels;
    if (stride != 0) block->stride = stride;
    return block;
}

PixelBlockPtr DibCreateLike(const PixelFormat& format, int32_t width, int32_t height, PixelHeap heap) {
    // Deep formats are kept here, because the assignment below restores the original bitCount and
    // the memory must be large enough for it.
    PixelBlockPtr block = DibCreate(width, height, format.bitCount, heap, DeepPixels::kept);
    if (!block) return nullptr;
    // Copies the palette, mask flag and resolution, but also the old size, which is why width and
    // height are set again afterwards. Pixels, stride and memory belong to PixelBlock and are
    // untouched.
    static_cast<PixelFormat&>(*block) = format;
    block->width = width;
    block->height = height;
    return block;
}

PixelBlockPtr DibDuplicate(const PixelBlock& block, PixelHeap heap) {
    PixelBlockPtr copy = DibCreateLike(block, block.width, block.height, heap);
    if (copy) DibCopyRows(*copy, block);
    return copy;
}

// Copies only the bytes that hold pixels, since the two strides may differ. The target must have
// at least the source's rows and row length; nothing here checks it.
void DibCopyRows(PixelBlock& target, const PixelBlock& source) {
    size_t length = GetDibRowStride(source.width, source.bitCount);
    for (int32_t y = 0; y < source.height; ++y) std::memmove(target.row(y), source.row(y), length);
}

size_t GetDibRowStride(int32_t width, int32_t bitCount, int32_t alignmentBits) {
    uint64_t bits = static_cast<uint64_t>(width) * static_cast<uint64_t>(bitCount);
    // Rounds up to whole alignment units, then converts them to bytes. Ten pixels of 1 bit take
    // (10 + 7) / 8 = 2 bytes at 8-bit alignment, and (10 + 31) / 32 * 4 = 4 bytes at 32.
    return (bits + alignmentBits - 1) / alignmentBits * (alignmentBits / 8);
}

size_t GetDibImageSize(const PixelFormat& format, int32_t alignmentBits) {
    return format.height * GetDibRowStride(format.width, format.bitCount, alignmentBits);
}

// A 2 x 2 picture at 16 bits takes 40 + 0 + 12 + 8 = 60 bytes.
size_t GetDibTotalSize(const PixelFormat& format, int32_t alignmentBits) {
    return kHeaderSize + 4 * PaletteLength(format.bitCount) + (format.bitCount == 16 ? kUnusedMasksSize : 0) +
           GetDibImageSize(format, alignmentBits);
}

HeapBlock PackDib(const PixelBlock& block) {
    if (block.bitCount > 16) {
        // DibCrop returns a 16-bit block, so the recursion ends after one step. It also puts
        // 32-bit pixels on white, so their opacity is not preserved.
        PixelBlockPtr flat = DibCrop(block, {0, 0, block.width, block.height});
        return flat ? PackDib(*flat) : HeapBlock();
    }
    HeapBlock packed = HeapBlock::zeroed(GetDibTotalSize(block));
    if (!packed) return packed;

    uint8_t* out = packed.data();
    // Writes the lowest byte first, whatever the byte order of the machine.
    auto put = [&out](uint32_t value, int bytes) {
        for (; bytes > 0; --bytes, value >>= 8) *out++ = static_cast<uint8_t>(value);
    };
    put(kHeaderSize, 4);
    put(block.width, 4);
    put(-block.height, 4);  // negative, because the top row comes first
    put(1, 2);
    put(block.bitCount, 2);
    put(block.bitCount == 16 ? kBitFields : kNoCompression, 4);
    put(static_cast<uint32_t>(GetDibImageSize(block)), 4);
    put(block.xPelsPerMeter, 4);
    put(block.yPelsPerMeter, 4);
    put(0, 4);
    put(0, 4);
    for (PaletteColor color : block.palette) {
        for (uint8_t byte : {color.blue, color.green, color.red, color.reserved}) *out++ = byte;
    }
    // The block was allocated zeroed, so skipping these bytes leaves them 0.
    if (block.bitCount == 16) out += kUnusedMasksSize;

    size_t length = GetDibRowStride(block.width, block.bitCount);
    for (int32_t y = 0; y < block.height; ++y, out += length) std::memcpy(out, block.row(y), length);
    return packed;
}

// Accepts just the form that PackDib writes. The shape, compression and sizes are all checked
// before the block is allocated.
PixelBlockPtr UnpackDib(std::span<const uint8_t> bytes) {
    if (bytes.size() < kHeaderSize) return nullptr;
    ByteReader reader(bytes);
    uint32_t headerSize = reader.u32();
    // PackDib stores the height negated. A picture stored with a positive height turns negative
    // here, and SetForm refuses it.
    int32_t width = reader.i32(), height = WrapSub(0, reader.i32());
    uint16_t planes = reader.u16();
    int32_t bitCount = reader.u16();
    uint32_t compression = reader.u32(), imageSize = reader.u32();
    int32_t xPelsPerMeter = reader.i32(), yPelsPerMeter = reader.i32();
    uint32_t colorsUsed = reader.u32();
    reader.skip(4);

    PixelBlock form;
    if (headerSize != kHeaderSize || planes != 1 || bitCount > 16 ||
        !SetForm(form, width, height, bitCount)) {
        return nullptr;
    }
    if (compression != (bitCount == 16 ? kBitFields : kNoCompression)) return nullptr;
    if (imageSize != GetDibImageSize(form) || colorsUsed > form.palette.size()) return nullptr;
    // Zero colours used means a full palette. With a smaller count, the remaining entries stay
    // zero.
    size_t colors = colorsUsed ? colorsUsed : form.palette.size();
    // One check covers the palette, masks and rows, so the reads below can't run short. Extra
    // bytes at the end are tolerated.
    if (reader.left() < 4 * colors + (bitCount == 16 ? kUnusedMasksSize : 0) + imageSize) return nullptr;

    PixelBlockPtr block = DibCreateEngine(width, height, bitCount, DeepPixels::kept);
    if (!block) return nullptr;
    block->xPelsPerMeter = xPelsPerMeter;
    block->yPelsPerMeter = yPelsPerMeter;
    for (size_t i = 0; i < colors; ++i) {
        auto entry = reader.bytes(4);
        block->palette[i] = {entry[0], entry[1], entry[2], entry[3]};
    }
    if (bitCount == 16) reader.skip(kUnusedMasksSize);
    // A single copy is enough because the new block has packed rows, just like the data.
    std::memcpy(block->pixels, reader.bytes(imageSize).data(), imageSize);
    return block;
}

// A negative x or y moves to 0 without shortening the rectangle: x = -5 with width 10 fills
// columns 0 to 9. Callers that want the left or top cut off must reduce the size themselves.
void DibFillRect(PixelBlock& block, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t color,
                 uint8_t alpha) {
    x = std::max(x, 0);
    y = std::max(y, 0);
    width = std::min(width, block.width - x);
    height = std::min(height, block.height - y);
    if (width <= 0 || height <= 0) return;

    if (block.bitCount == 8) {
        for (int32_t r = y; r < y + height; ++r) std::memset(block.row(r) + x, alpha, width);
    } else if (block.bitCount == 16 && alpha == 255) {
        // Copying a row is faster than filling it.
        const uint16_t* first = std::fill_n(block.row16(y) + x, width, ColorToRgb565(color)) - width;
        // `first` points at the start of the row just filled, since fill_n returns its end; the
        // loop therefore begins one row further down.
        for (int32_t r = y + 1; r < y + height; ++r)
            std::memcpy(block.row16(r) + x, first, size_t{2} * width);
    } else if (block.bitCount == 16) {
        for (int32_t r = y; r < y + height; ++r) {
            uint16_t* pixels = block.row16(r) + x;
            for (int32_t i = 0; i < width; ++i) pixels[i] = BlendPixelAlpha565(pixels[i], color, alpha);
        }
    }
}

void DibFill(PixelBlock& block, uint32_t color, uint8_t alpha) {
    // The depth test keeps 8-bit blocks out, which DibFillRect would overwrite with alpha.
    if (block.bitCount == 16) DibFillRect(block, 0, 0, block.width, block.height, color, alpha);
}

PixelSize FitSizeToArea(PixelSize size, PixelSize limit) {
    // The products need 64 bits. A size of 400 x 300 against 200 x 200 exceeds the area and
    // becomes 200 x 150.
    if (int64_t{size.width} * size.height <= int64_t{limit.width} * limit.height) return size;
    return {limit.width,
            static_cast<int32_t>(DivOrZero(int64_t{size.height} * limit.width, int64_t{size.width}))};
}

// Each point lies half the rectangle's extent beyond its side, which makes the edges pass through
// the rectangle's corners. For (0, 0, 10, 6) the points are (5, -3), (15, 3), (5, 9) and (-5, 3).
// Odd extents are halved downwards.
std::array<VxPoint, 4> DiamondAroundRect(const VxRect& rect) {
    int32_t halfWidth = (rect.right - rect.left) / 2, halfHeight = (rect.bottom - rect.top) / 2;
    int32_t x = rect.left + halfWidth, y = rect.top + halfHeight;
    return {VxPoint(x, rect.top - halfHeight), VxPoint(rect.right + halfWidth, y),
            VxPoint(x, rect.bottom + halfHeight), VxPoint(rect.left - halfWidth, y)};
}

}  // namespace kx
