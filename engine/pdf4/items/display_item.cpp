/*
 * Turns the recorded styles of items into paints, and supplies the sums over lists and the
 * rectangle and matrix arithmetic that items are placed with.
 */
#include "engine/pdf4/items/display_item.h"

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

void StrokeStyle::applyTo(CanvasPaint& paint, double scale) const {
    paint.style = CanvasPaint::Style::stroke;
    // Width 0 stands for a line of one pixel: 3 units at scale 0.25 are 0.75 pixels and become 0,
    // while 4 units are a whole pixel and stay 4.
    paint.strokeWidth = width * scale < 1 ? 0 : width;
    paint.miterLimit = miterLimit;
    paint.cap = cap;
    paint.join = join;
    paint.dashes = dashes;
    paint.dashPhase = dashPhase;
}

CanvasPaint PdfDisplayItem::paintIn(const RenderContext& context) const {
    // Neither opacity nor blend mode counts for a shape, which records where the item draws.
    if (context.showsShape) return {.color = colour | kOpaque};
    return {.color = colour, .mode = blendMode};
}

size_t MemorySizeOf(const DisplayList& list) {
    size_t size = 0;
    for (const auto& item : list) size += item->memorySize() + sizeof item;
    return size;
}

CanvasRect BoundsOf(const DisplayList& list) {
    // Starts from the first box, since a union with the default rectangle could stretch the bounds
    // to a place without items.
    CanvasRect bounds = list.empty() ? CanvasRect{} : list.front()->box;
    for (const auto& item : list) bounds = Union(bounds, item->box);
    return bounds;
}

CanvasRect Intersection(const CanvasRect& a, const CanvasRect& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

CanvasRect Union(const CanvasRect& a, const CanvasRect& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

VxRect NearestPixels(const CanvasRect& rect) {
    const auto snap = [](double low, double high) {
        // Not quite a half: edges often lie in the middle of a pixel, where rounding errors would decide.
        constexpr double kHalf = 0.499;
        const double first = std::floor(low + kHalf), end = std::floor(high + kHalf);
        const double middle = std::floor((low + high) / 2);
        // The edges 2.5 and 4.5 give 2 and 4. A sliver from 3.1 to 3.3 gives 3 twice, and so gets
        // the pixel that its middle is in, 3 to 4.
        return first < end ? std::pair(first, end) : std::pair(middle, middle + 1);
    };
    const auto [left, right] = snap(rect.left, rect.right);
    const auto [top, bottom] = snap(rect.top, rect.bottom);
    return TouchedPixels({left, top, right, bottom});
}

CanvasMatrix Concat(const CanvasMatrix& outer, const CanvasMatrix& inner) {
    CanvasMatrix both;
    both.setConcat(outer, inner);
    return both;
}

}  // namespace kx::pdf
