/*
 * Collects glyphs into a run whose box grows with each one, and draws them filled, stroked or
 * both. Fills go through the shared glyph raster, strokes through outlines on the canvas. All
 * glyphs use the matrix of one binding and differ only in origin.
 */
#include "engine/pdf4/items/text_run.h"

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/glyph_raster.h"

namespace kx::pdf {

CanvasPoint PdfFontBinding::forward() const {
    if (direction == 0) return {1, 0};
    CanvasMatrix turn;
    turn.setRotate(direction);
    return turn.map({1, 0});
}

bool operator==(const PdfFontBinding& a, const PdfFontBinding& b) {
    return a.font == b.font && a.right.x == b.right.x && a.right.y == b.right.y && a.down.x == b.down.x &&
           a.down.y == b.down.y && a.direction == b.direction;
}

void PdfTextRunItem::addGlyph(RunGlyph glyph) {
    // One unit around the pen, so that spaces and entries without a shape have a box too.
    CanvasRect bounds = Inflated({glyph.pen.x, glyph.pen.y, glyph.pen.x, glyph.pen.y}, 1);
    if (glyph.shape && !glyph.shape->isBlank()) {
        const CanvasRect ink = m_binding.matrixAt(glyph.origin()).mapRect(glyph.shape->box());
        bounds = Union(bounds, Inflated(ink, m_paint.stroke ? m_paint.stroke->width : 0));
    }
    // The first glyph replaces the default box instead of being joined with it.
    box = m_glyphs.empty() ? bounds : Union(box, bounds);
    m_glyphs.push_back(std::move(glyph));
}

void PdfTextRunItem::draw(const RenderContext& context) const {
    // On paper that is not white, the ink colour replaces the run's own colours, for fill and
    // stroke alike.
    const bool usesInk = context.colours.paper != kWhite;
    CanvasPaint paint = paintIn(context);
    if (usesInk) paint.color = context.colours.ink;
    if (m_paint.isFilled) {
        // Only the translation differs between glyphs, so the other four values are computed once.
        const CanvasMatrix m = Concat(context.matrix, m_binding.matrixAt({}));
        for (const RunGlyph& glyph : m_glyphs) {
            if (!glyph.shape || glyph.shape->isBlank()) continue;
            const CanvasPoint origin = context.matrix.map(glyph.origin());
            context.glyphs.draw(*glyph.shape, {m[0], m[1], origin.x, m[3], m[4], origin.y}, paint, context);
        }
    }
    if (!m_paint.stroke) return;
    if (!usesInk) paint.color = m_paint.stroke->colour;
    strokeGlyphs(context, paint);
}

void PdfTextRunItem::strokeGlyphs(const RenderContext& context, CanvasPaint paint) const {
    // The stroke of filled text makes it bold, and must not be widened to a pixel.
    constexpr double kThinnestAroundFill = 0.1;
    paint.style = CanvasPaint::Style::stroke;
    // In pixels, as the outlines are transformed before drawing. A stroke of 0.02 pixels becomes
    // 0.1 around a fill, but 1 on its own, where it is all that is seen.
    paint.strokeWidth = std::max(m_paint.stroke->width * context.matrix.meanScale(),
                                 m_paint.isFilled ? kThinnestAroundFill : 1);
    for (const RunGlyph& glyph : m_glyphs) {
        if (!glyph.shape) continue;
        // A copy, as the transformation must not alter the shape, which other glyphs may share.
        CanvasPath outline = glyph.shape->outline();
        outline.transform(Concat(context.matrix, m_binding.matrixAt(glyph.origin())));
        context.canvas.drawPath(outline, paint);
    }
}

}  // namespace kx::pdf
