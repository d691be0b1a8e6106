// Draws glyphs, and caches the rasterised ones of ordinary sizes.
#pragma once

#include <array>
#include <unordered_map>

#include "engine/pdf4/items/glyph.h"
#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

class GlyphRaster {
public:
    // `matrix` converts ems to the pixels of the context's canvas.
    void draw(const PdfGlyph& shape, const CanvasMatrix& matrix, const CanvasPaint& paint,
              const RenderContext& context);

private:
    struct Key {
        uint64_t shape;
        std::array<int32_t, 4> matrix;
        VxPoint phase;  // of the origin within its pixel

        friend bool operator==(const Key&, const Key&) = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const;
    };

    std::unordered_map<Key, Coverage, KeyHash> m_images;
    size_t m_bytes = 0;
};

}  // namespace kx::pdf
