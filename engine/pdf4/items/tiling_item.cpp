/*
 * Repeats a recorded cell over the clip by stepping through a lattice that maps whole step numbers
 * to positions in base units. draw() measures one step on the canvas: if it is large, drawCopies()
 * paints the cells directly, otherwise it paints them into a bitmap one step in size, which a
 * shader then spreads over the clip.
 */
#include "engine/pdf4/items/tiling_item.h"

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

PdfTilingItem::PdfTilingItem(DisplayList cell, CanvasPoint stepX, CanvasPoint stepY)
    : m_cell(std::move(cell)),
      m_cellBox(BoundsOf(m_cell)),
      m_lattice(stepX.x, stepY.x, m_cellBox.left, stepX.y, stepY.y, m_cellBox.top) {
    box = kEverywhere;
}

// Large tiles are drawn one by one. For small ones a single period is rendered, and its pixels are repeated.
void PdfTilingItem::draw(const RenderContext& context) const {
    constexpr double kLargestRepeatedTile = 160 * 160;

    const CanvasMatrix lattice = Concat(context.matrix, m_lattice);
    const CanvasPoint step = lattice.scale();
    const double width = std::max(std::ceil(step.x), 1.0), height = std::max(std::ceil(step.y), 1.0);
    // Negated so that a NaN size also takes this way out.
    if (!(width * height <= kLargestRepeatedTile)) return drawCopies(context);

    const std::optional<CanvasMatrix> toSteps = m_lattice.inverse();
    if (!toSteps) return;
    Canvas period(NewTransparentPixels(ToInt(width), ToInt(height)));
    // One step fills the whole bitmap, so a step of 7.3 pixels gets 8 columns, which the shader
    // matrix shrinks back by 7.3 / 8. Neighbouring copies that reach into the period are drawn
    // too.
    drawCopies({period, Concat({width, 0, 0, 0, height, 0}, *toSteps), context.glyphs, context.colours,
                context.yields, context.showsShape});
    CanvasPaint paint = paintIn(context);
    paint.shader = MakeBitmapShader({.bitmap = period.target(),
                                     .part = period.target()->bounds(),
                                     .matrix = Concat(lattice, {1 / width, 0, 0, 0, 1 / height, 0})});
    context.canvas.drawRect(ToCanvasRect(context.canvas.clipBounds()), paint);
}

void PdfTilingItem::drawCopies(const RenderContext& context) const {
    constexpr size_t kMostItems = 200'000;  // a cell may be any number of steps large

    const std::optional<CanvasMatrix> toSteps = m_lattice.inverse();
    const std::optional<CanvasMatrix> toBase = context.matrix.inverse();
    if (!toSteps || !toBase) return;
    const CanvasRect seen = Concat(*toSteps, *toBase).mapRect(ToCanvasRect(context.canvas.clipBounds()));
    const CanvasRect cell = toSteps->mapRect(m_cellBox);
    // Copy x covers x + cell.left to x + cell.right, in steps. With 0 to 4 visible and a cell from
    // 0 to 1.5, the copies that can touch it run from -1.5 to 4.
    const VxRect steps = TouchedPixels(
        {seen.left - cell.right, seen.top - cell.bottom, seen.right - cell.left, seen.bottom - cell.top});
    size_t drawn = 0;
    for (int32_t y = steps.top; y <= steps.bottom; ++y) {
        for (int32_t x = steps.left; x <= steps.right; ++x) {
            // Counted before drawing: a cell of 50 items gets at most 4000 copies, while one of
            // 300,000 items is still drawn once.
            if ((drawn += m_cell.size()) > std::max(kMostItems, m_cell.size())) return;
            const CanvasPoint corner = m_lattice.map({double(x), double(y)});
            const CanvasMatrix shift(1, 0, corner.x - m_cellBox.left, 0, 1, corner.y - m_cellBox.top);
            DrawItems(m_cell, context.with(Concat(context.matrix, shift)));
        }
    }
}

}  // namespace kx::pdf
