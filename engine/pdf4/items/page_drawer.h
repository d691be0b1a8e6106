// A recorded page, and the class that draws it: onto a canvas, into a new bitmap, or progressively while it
// is still being recorded.
#pragma once

#include "engine/pdf4/items/glyph_raster.h"

namespace kx::pdf {

struct RecordedPage {
    DisplayList items;
    PixelSize size;                // base units
    size_t bytes = 0;              // of the items, including shared data
    bool blendsWithPaper = false;  // see BlendsWithBackdrop
    bool isWhole = true;           // false if parts are missing for lack of memory
};

class PdfPageDrawer {
public:
    PageColours colours;

    // `matrix` converts base units to the pixels of the canvas; with `yields`, drawing lets other tasks run.
    RenderContext contextFor(Canvas& canvas, const CanvasMatrix& matrix, bool yields = false) {
        return {canvas, matrix, m_glyphs, colours, yields};
    }
    // Draws paper and items within the clip of the canvas, in as many bands as their layers need to find
    // room. Throws EngineError if not even a low one does.
    void draw(const RecordedPage& page, const RenderContext& context);
    // Renders the page stretched to a new RGB 565 bitmap. Throws EngineError when memory is short.
    PixelBlockPtr renderAll(const RecordedPage& page, PixelSize size, bool yields = false);

    // ---- A coarse preview of the page that is being recorded
    void prepare(int32_t page, PixelSize baseSize);
    // Draws the items that were added since the last call. Returns false if there were none, or if another
    // page was prepared.
    bool renderRange(int32_t page, const DisplayList& itemsSoFar);
    void release() { m_preview = {}; }
    // Null unless a part of this page has been drawn.
    PixelBlockPtr previewOf(int32_t page) const {
        return page == m_preview.page ? m_preview.pixels : nullptr;
    }

private:
    struct Preview {
        int32_t page = 0;
        PixelSize baseSize;
        PixelBlockPtr pixels;
        size_t itemsDrawn = 0;
    };

    GlyphRaster m_glyphs;
    Preview m_preview;
};

// Allocates an RGB 565 bitmap. Throws EngineError when memory is short.
PixelBlockPtr NewScreenPixels(PixelSize size);

}  // namespace kx::pdf
