// Compressed copies of a bitmap's pixels and mask, kept while the bitmap is not visible.
#pragma once

#include <optional>

#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class BitmapSnapshot {
public:
    // Null when memory is short.
    static std::unique_ptr<BitmapSnapshot> of(const PixelBlock& pixels, const PixelBlock* mask);

    // New blocks, null when memory is short. A snapshot without mask gives none.
    PixelBlockPtr restorePixels() const { return m_pixels.restore(); }
    PixelBlockPtr restoreMask() const { return m_mask ? m_mask->restore() : nullptr; }
    bool hasMask() const { return m_mask.has_value(); }

private:
    struct Packed {
        PixelFormat format;
        HeapBlock data;

        static std::optional<Packed> of(const PixelBlock& block);
        PixelBlockPtr restore() const;
    };

    BitmapSnapshot(Packed pixels, std::optional<Packed> mask)
        : m_pixels(std::move(pixels)), m_mask(std::move(mask)) {}

    Packed m_pixels;
    std::optional<Packed> m_mask;
};

}  // namespace kx
