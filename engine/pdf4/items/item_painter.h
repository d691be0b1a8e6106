// Replays display items on a canvas.
#pragma once

#include <memory>
#include <vector>

#include "engine/pdf4/items/display_item.h"
#include "platform/canvas/canvas.h"

namespace kx::pdf {

class GlyphRaster;

struct PageColours {
    uint32_t paper = kWhite;
    uint32_t ink = kBlack;  // of all text, when the paper is not white
};

// One pass of drawing.
struct RenderContext {
    Canvas& canvas;       // its own matrix is ignored
    CanvasMatrix matrix;  // from base units to the pixels of the canvas
    GlyphRaster& glyphs;
    PageColours colours;
    bool yields = false;      // to other tasks, between items
    bool showsShape = false;  // items are opaque wherever they draw

    // In a knockout group, each item replaces those under it. It blends with a copy of what was there before
    // the group, if there is one.
    bool knocksOut = false;
    const PixelBlock* backdrop = nullptr;

    RenderContext with(const CanvasMatrix& other) const {
        return {canvas, other, glyphs, colours, yields, showsShape};
    }
    // The pixels inside the clip that an item with this box may draw on.
    VxRect visiblePixels(const CanvasRect& box) const;
};

// Consecutive items mostly share their clip paths and soft mask, so these stay applied to the canvas until an
// item has other ones, or the painter is destroyed.
class ItemPainter {
public:
    explicit ItemPainter(const RenderContext& context);
    void draw(const PdfDisplayItem& item);

private:
    void applyPaths(const std::shared_ptr<const ClipPath>& paths);
    void applySoftMask(const std::shared_ptr<const SoftMask>& mask);
    void removeSoftMask();

    RenderContext m_context;
    CanvasSave m_entry;
    VxRect m_area;  // the clip of the canvas at the start
    std::vector<std::shared_ptr<const ClipPath>>
        m_paths;                             // each in a saved state of its own, outermost first
    std::shared_ptr<const SoftMask> m_mask;  // the last one, which m_maskCoverage was rendered from
    Coverage m_maskCoverage;
    bool m_isMasked = false;
};

void DrawItems(const DisplayList& list, const RenderContext& context);

// An offscreen layer over a part of a canvas, transparent at first, to be composited into it as a whole.
class Layer {
public:
    // The area must not be empty. Throws EngineError when memory is short.
    Layer(const RenderContext& under, const VxRect& area);

    const RenderContext& context() const { return m_context; }
    const PixelBlock& pixels() const { return *m_canvas.target(); }
    void copyBackdrop();
    void paintDown(const CanvasPaint& paint) const;

private:
    Canvas& m_under;
    VxRect m_area;
    Canvas m_canvas;
    RenderContext m_context;
};

// 32-bit pixels, all transparent. Throws EngineError when memory is short.
PixelBlockPtr NewTransparentPixels(int32_t width, int32_t height);

}  // namespace kx::pdf
