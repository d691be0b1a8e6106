/*
 * Replays a display list: ItemPainter skips items out of view, brings the clip paths and the soft
 * mask on the canvas in line with the item, and lets the item draw itself. The saved canvas states
 * form a stack of clip paths, then the soft mask, then the clip box of the current item, so a
 * lower one can change only once those above it are gone. In a knockout group, items that are not
 * plainly opaque go through two Layers instead. A Layer has a shifted matrix in its context, so
 * that items draw on it as they do on the page.
 */
#include "engine/pdf4/items/item_painter.h"

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/pdf4/items/soft_mask.h"

namespace kx::pdf {

namespace {

// Includes a margin, because thin lines are widened to a pixel and glyphs are moved to whole pixels.
VxRect ReachOf(const CanvasRect& box, const CanvasMatrix& matrix) {
    return TouchedPixels(Inflated(matrix.mapRect(box), 1));
}

void ClipTo(const ClipPath& clip, const RenderContext& context) {
    Canvas& canvas = context.canvas;
    canvas.setMatrix(Concat(context.matrix, clip.matrix));
    if (clip.stroke) {
        CanvasPaint paint;
        clip.stroke->applyTo(paint, canvas.matrix().meanScale());
        canvas.clipStroke(clip.path, paint);
    } else {
        canvas.clipPath(clip.path);
    }
    canvas.setMatrix({});
}

void ClipTo(const CanvasRect& box, const RenderContext& context) {
    if (context.matrix.keepsRectangles())
        return context.canvas.clipPixels(TouchedPixels(context.matrix.mapRect(box)));
    context.canvas.setMatrix(context.matrix);
    context.canvas.clipRect(box);
    context.canvas.setMatrix({});
}

// Such an item replaces what is under it in any group.
bool CoversAll(const PdfDisplayItem& item) {
    using enum PdfDisplayItem::Kind;
    // The top byte is the opacity, so the comparison with kOpaque holds for 0xFF alone.
    return item.kind() != group && item.kind() != tiling && item.colour >= kOpaque &&
           item.blendMode == BlendMode::sourceOver && !item.clip.softMask;
}

// ISO 32000-1 11.4.6.2. A soft mask does not belong to the shape.
void DrawKnockingOut(const PdfDisplayItem& item, const RenderContext& context) {
    const VxRect area = context.visiblePixels(item.box);
    if (!HasInside(area)) return;
    // What is under the shape is removed from the group, then the look is added: an item of half
    // opacity that covers half a pixel leaves half of what was there and adds a quarter. The
    // contexts of these layers do not knock out, so drawing the item in them does not come back
    // here.
    const Layer shape(context, area), look(context, area);
    RenderContext opaque = shape.context();
    opaque.showsShape = true;
    ItemPainter(opaque).draw(item);
    if (context.backdrop) look.context().canvas.drawLayer(*context.backdrop, {-area.left, -area.top}, {});
    ItemPainter(look.context()).draw(item);
    // Cuts the copied backdrop away again where the item has no shape.
    if (context.backdrop)
        look.context().canvas.drawLayer(shape.pixels(), {}, {.mode = BlendMode::destinationIn});
    shape.paintDown({.mode = BlendMode::destinationOut});
    look.paintDown({.mode = BlendMode::plus});
}

bool TouchesEdge(const CanvasRect& box, const CanvasRect& clip) {
    // Equal edges count as touching, because widened lines and moved glyphs may go past the box of
    // the item.
    return box.left <= clip.left || box.top <= clip.top || box.right >= clip.right ||
           box.bottom >= clip.bottom;
}

}  // namespace

VxRect RenderContext::visiblePixels(const CanvasRect& box) const {
    return Overlap(ReachOf(box, matrix), canvas.clipBounds());
}

ItemPainter::ItemPainter(const RenderContext& context)
    : m_context(context), m_entry(context.canvas), m_area(context.canvas.clipBounds()) {}

void ItemPainter::draw(const PdfDisplayItem& item) {
    // The view is tested first, so that items outside it use up no budget; an item that the budget
    // refuses is left out.
    if (!HasInside(Overlap(ReachOf(item.box, m_context.matrix), m_area)) || !WorkBudget::spend(1)) return;
    if (m_context.yields) YieldToNextTask();
    const WorkBudget work(int64_t{m_area.width()} * m_area.height());
    if (m_context.knocksOut && !CoversAll(item)) {
        applyPaths({});  // the item has its own applied to its layers
        return DrawKnockingOut(item, m_context);
    }
    applyPaths(item.clip.paths);
    applySoftMask(item.clip.softMask);
    const CanvasSave saved(m_context.canvas);
    if (TouchesEdge(item.box, item.clip.box)) ClipTo(item.clip.box, m_context);
    if (HasInside(m_context.canvas.clipBounds())) item.draw(m_context);
}

// With A, B, C applied and an item under A, D, the depth is 2 and B is not D. The recursive call
// for A takes C and B off, then D is added. Paths are compared by address, and a path's depth must
// be one more than that of its outer path, because it gives the place in m_paths. Null has depth 0
// and ends the recursion.
void ItemPainter::applyPaths(const std::shared_ptr<const ClipPath>& paths) {
    const size_t depth = paths ? paths->depth : 0;
    const bool isApplied = depth <= m_paths.size() && (!paths || m_paths[depth - 1] == paths);
    if (isApplied && depth == m_paths.size()) return;
    // The state saved for the mask lies above those of the paths, so without this restore() would
    // take off the mask in place of a path.
    removeSoftMask();
    if (isApplied) {
        for (; m_paths.size() > depth; m_paths.pop_back()) m_context.canvas.restore();
        return;
    }
    applyPaths(paths->outer);
    m_context.canvas.save();
    ClipTo(*paths, m_context);
    m_paths.push_back(paths);
}

void ItemPainter::applySoftMask(const std::shared_ptr<const SoftMask>& mask) {
    if (m_isMasked && mask == m_mask) return;
    removeSoftMask();
    if (!mask || m_context.showsShape) return;
    // A mask that was taken off because the paths changed is applied again without being rendered
    // anew.
    if (mask != m_mask) {
        // Based on m_area and not on the current clip, since the coverage is kept for later items
        // that may have other paths.
        const VxRect area =
            mask->hidesOutside() ? Overlap(ReachOf(mask->box, m_context.matrix), m_area) : m_area;
        m_maskCoverage = mask->render(m_context, area);
        m_mask = mask;
    }
    m_context.canvas.save();
    m_context.canvas.clipCoverage(m_maskCoverage);
    m_isMasked = true;
}

void ItemPainter::removeSoftMask() {
    if (std::exchange(m_isMasked, false)) m_context.canvas.restore();
}

void DrawItems(const DisplayList& list, const RenderContext& context) {
    ItemPainter painter(context);
    for (const auto& item : list) painter.draw(*item);
}

// ---- Layers

PixelBlockPtr NewTransparentPixels(int32_t width, int32_t height) {
    PixelBlockPtr pixels = DibCreateEngine(width, height, 32, DeepPixels::kept);
    if (!pixels) throw EngineError(kErrorOutOfMemory, "no memory for a layer");
    return pixels;
}

Layer::Layer(const RenderContext& under, const VxRect& area)
    : m_under(under.canvas),
      m_area(area),
      m_canvas(NewTransparentPixels(area.right - area.left, area.bottom - area.top)),
      m_context{m_canvas, under.matrix, under.glyphs, under.colours, under.yields, under.showsShape} {
    // If the area starts at 100, pixel 120 of the canvas below is pixel 20 of the layer.
    m_context.matrix.postTranslate(-area.left, -area.top);
}

void Layer::copyBackdrop() {
    const PixelBlock& from = *m_under.target();
    if (from.bitCount == 32) return m_canvas.drawLayer(from, {-m_area.left, -m_area.top}, {});
    PixelBlock& to = *m_canvas.target();
    // The rows are read directly, so the area must lie within the target. Its 16-bit pixels have
    // no opacity and are copied as opaque.
    for (int32_t y = 0; y < to.height; ++y) {
        const uint16_t* source = from.row16(m_area.top + y) + m_area.left;
        auto* target = reinterpret_cast<CanvasColor*>(to.row(y));
        for (int32_t x = 0; x < to.width; ++x) {
            const PaletteColor colour = FullRgb565ToBgr(source[x]);
            target[x] = {colour.red, colour.green, colour.blue, 255};
        }
    }
}

void Layer::paintDown(const CanvasPaint& paint) const {
    m_under.drawLayer(pixels(), m_area.topLeft(), paint);
}

}  // namespace kx::pdf
