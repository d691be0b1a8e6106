/*
 * Composites a group by drawing its children straight onto the canvas if that gives the same
 * result, or else, as for opacity, a soft mask, a blend mode, knockout or isolated blending, in a
 * Layer that is painted down as one object.
 */
#include "engine/pdf4/items/group_item.h"

#include <algorithm>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

bool BlendsWithBackdrop(const DisplayList& list) {
    return std::ranges::any_of(list, [](const std::unique_ptr<PdfDisplayItem>& item) {
        const auto* group = item->as<PdfGroupItem>();
        // A nested isolated group counts for its own blend mode, but not for those of its items.
        return item->blendMode != BlendMode::sourceOver || (group && group->blendsWithBackdrop());
    });
}

PdfGroupItem::PdfGroupItem(DisplayList children, GroupStyle style)
    : m_children(std::move(children)), m_style(style), m_childrenBlend(BlendsWithBackdrop(m_children)) {
    box = BoundsOf(m_children);
}

void PdfGroupItem::draw(const RenderContext& context) const {
    if (context.showsShape) return DrawItems(m_children, context);
    CanvasPaint paint = paintIn(context);
    const bool mixesPlainly = paint.mode == BlendMode::sourceOver && !m_style.isKnockout;
    const bool isSolid = paint.opacity() == 255 && !clip.softMask;
    // At half opacity, items drawn one by one would show through each other where they overlap, so
    // this needs a solid group.
    if (mixesPlainly && isSolid && !(m_style.isIsolated && m_childrenBlend))
        return DrawItems(m_children, context);

    const VxRect area = context.visiblePixels(box);
    if (!HasInside(area)) return;
    Layer layer(context, area);
    if (mixesPlainly && blendsWithBackdrop()) {
        // The items blend with a copy of the page, which then fades in over the page itself.
        layer.copyBackdrop();
        paint.mode = BlendMode::source;
    }
    RenderContext inside = layer.context();
    // Declared outside the block because inside.backdrop points to its pixels until the items are
    // drawn.
    std::optional<Layer> backdrop;
    if (m_style.isKnockout && blendsWithBackdrop()) {
        backdrop.emplace(context, area).copyBackdrop();
        inside.backdrop = &backdrop->pixels();
    }
    // The context of a layer starts without knockout, so the style of this group decides it for
    // the items.
    inside.knocksOut = m_style.isKnockout;
    DrawItems(m_children, inside);
    layer.paintDown(paint);
}

}  // namespace kx::pdf
