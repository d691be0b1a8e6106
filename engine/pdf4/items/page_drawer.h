// A recorded page, and what draws it: onto a canvas, into a picture of its own, or bit by bit while it is
// still being recorded.
#pragma once

#include "engine/pdf4/items/glyph_raster.h"

namespace kx::pdf {

struct RecordedPage {
    DisplayList items;
    PixelSize size;                // base units
    size_t bytes = 0;              // of the items and all that they share
    bool blendsWithPaper = false;  // see BlendsWithBackdrop
    bool isWhole = true;           // false where memory was too short for all of it
};

class PdfPageDrawer {
public:
    PageColours colours;

    // `matrix` leads from base units to the pixels of the canvas; other tasks get their turn when it
    // `yields`.
    RenderContext contextFor(Canvas& canvas, const CanvasMatrix& matrix, bool yields = false) {
        return {canvas, matrix, m_glyphs, colours, false, yields};
    }
    // Paper and items, all over the clip of the canvas.
    void draw(const RecordedPage& page, const RenderContext& context);
    // The page stretched over a new RGB 565 picture. Throws EngineError when memory is short.
    PixelBlockPtr renderAll(const RecordedPage& page, PixelSize size, bool yields = false);

    // ---- A coarse preview of the page that is being recorded
    void prepare(int32_t page, PixelSize baseSize);
    // Draws the items that came since the last call. False when there were none, or another page was
    // prepared.
    bool renderRange(int32_t page, const DisplayList& itemsSoFar);
    void release() { m_preview = {}; }
    // Null unless something of this page is drawn.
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

// RGB 565. Throws EngineError when memory is short.
PixelBlockPtr NewScreenPixels(PixelSize size);

}  // namespace kx::pdf
