/*
 * Packs the rows of a pixel block with zlib and later unpacks them into a newly allocated block.
 * The format stays uncompressed beside the data, because restoring needs it to allocate that block
 * first. Pixels and mask succeed or fail together.
 */
#include "engine/image/bitmap/bitmap_snapshot.h"

#include <zlib.h>

#include <cstring>

namespace kx {

std::optional<BitmapSnapshot::Packed> BitmapSnapshot::Packed::of(const PixelBlock& block) {
    size_t size = GetDibImageSize(block);
    bool isPacked = block.stride == static_cast<ptrdiff_t>(GetDibRowStride(block.width, block.bitCount));
    // The compressor reads one run of `size` bytes, so a block whose rows lie further apart or run
    // backwards is duplicated first.
    PixelBlockPtr rows = isPacked ? nullptr : DibDuplicate(block);
    if (!isPacked && !rows) return std::nullopt;

    // This is zlib's worst case; compress2 lowers `length` to the bytes really written, and only
    // those are kept.
    uLongf length = compressBound(size);
    HeapBlock scratch = HeapBlock::uninitialised(length);
    if (!scratch || compress2(scratch.data(), &length, isPacked ? block.pixels : rows->pixels, size,
                              Z_BEST_SPEED) != Z_OK) {
        return std::nullopt;
    }
    HeapBlock data = HeapBlock::uninitialised(length);
    if (!data) return std::nullopt;
    std::memcpy(data.data(), scratch.data(), length);
    return Packed{block, std::move(data)};
}

PixelBlockPtr BitmapSnapshot::Packed::restore() const {
    PixelBlockPtr block = DibCreateLike(format, format.width, format.height);
    if (!block) return nullptr;
    uLongf size = block->capacity;
    return uncompress(block->pixels, &size, data.data(), data.size()) == Z_OK ? block : nullptr;
}

std::unique_ptr<BitmapSnapshot> BitmapSnapshot::of(const PixelBlock& pixels, const PixelBlock* mask) {
    auto packed = Packed::of(pixels);
    auto packedMask = mask ? Packed::of(*mask) : std::nullopt;
    if (!packed || (mask && !packedMask)) return nullptr;
    return std::unique_ptr<BitmapSnapshot>(new BitmapSnapshot(std::move(*packed), std::move(packedMask)));
}

}  // namespace kx
