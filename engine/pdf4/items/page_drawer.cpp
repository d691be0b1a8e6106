/*
 * Draws recorded items either as a whole page, in horizontal bands that shrink when memory runs
 * out, or as a small preview that grows with the recording. Both ways scale base units to the
 * target bitmap and share one glyph raster through contextFor. The preview keeps its bitmap and a
 * count of drawn items between calls, so prepare has to name the page before renderRange can add
 * to it.
 */
#include "engine/pdf4/items/page_drawer.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/pdf4/items/short_memory.h"

namespace kx::pdf {

namespace {

// From top to bottom, `rows` at a time. A band that has no room is begun again with half of its rows; in the
// end it throws.
template <typename Draw>
void DrawInBands(const VxRect& area, int32_t rows, Draw draw) {
    constexpr int32_t kFewestRows = 8;
    // The lower height stays for the bands that follow. If 100 rows fail, the same top is tried
    // with 50, then 25, 13 and 7; at 8 or fewer the error reaches the caller.
    for (int32_t top = area.top; top < area.bottom;) {
        const VxRect band(area.left, top, area.right, std::min(top + rows, area.bottom));
        if (rows <= kFewestRows)
            draw(band);
        else if (!IfMemoryAllows("drawing a PDF page at once", [&] { draw(band); })) {
            // Halves the height of the band, not `rows`, which may be larger than what is left of
            // the area. Rounding up keeps it at 1 or more, so the loop always advances.
            rows = (band.bottom - band.top + 1) / 2;
            continue;
        }
        top = band.bottom;
    }
}

CanvasMatrix Stretch(PixelSize from, PixelSize to) {
    return {double(to.width) / std::max(from.width, 1),   0, 0, 0,
            double(to.height) / std::max(from.height, 1), 0};
}

}  // namespace

PixelBlockPtr NewScreenPixels(PixelSize size) {
    PixelBlockPtr pixels = DibCreateEngine(std::max(size.width, 1), std::max(size.height, 1));
    if (!pixels) throw EngineError(kErrorOutOfMemory, "no memory for the picture of a page");
    return pixels;
}

void PdfPageDrawer::draw(const RecordedPage& page, const RenderContext& context) {
    // ISO 32000-1 11.4.7: the page is an isolated group. In bands, so that printing needs no layer of its
    // size.
    constexpr int32_t kBandPixels = 1 << 21;
    const VxRect area = context.canvas.clipBounds();
    if (!HasInside(area)) return;
    // A clip 1024 pixels wide gets bands of 2048 rows. Without blending no layer is needed, and
    // the first attempt covers the whole clip.
    const int32_t rows =
        page.blendsWithPaper ? std::max(kBandPixels / (area.right - area.left), 1) : area.bottom - area.top;
    DrawInBands(area, rows, [&](const VxRect& band) {
        // Undoes the clip of this band, even after an exception; otherwise the next band would be
        // clipped to nothing.
        const CanvasSave saved(context.canvas);
        context.canvas.clipPixels(band);
        context.canvas.drawColor(colours.paper);
        if (!page.blendsWithPaper) return DrawItems(page.items, context);
        const Layer layer(context, band);
        DrawItems(page.items, layer.context());
        layer.paintDown({});
    });
}

PixelBlockPtr PdfPageDrawer::renderAll(const RecordedPage& page, PixelSize size, bool yields) {
    Canvas canvas(NewScreenPixels(size));
    // Takes the size from the bitmap, as NewScreenPixels raises sides below 1 to 1.
    draw(page, contextFor(canvas, Stretch(page.size, canvas.target()->size()), yields));
    return canvas.target();
}

void PdfPageDrawer::prepare(int32_t page, PixelSize baseSize) {
    m_preview = {.page = page, .baseSize = baseSize};
}

bool PdfPageDrawer::renderRange(int32_t page, const DisplayList& itemsSoFar) {
    constexpr int32_t kPreviewDpi = 50, kLongestSide = 1024;

    // The count is an index into the list, so the caller must pass the same list, only longer.
    if (page != m_preview.page || m_preview.itemsDrawn >= itemsSoFar.size()) return false;
    // Each side is limited by itself. Stretch scales the axes separately, so a very long page
    // still fills its preview.
    const auto side = [&](int32_t base) { return std::min(base / (kBaseDpi / kPreviewDpi), kLongestSide); };
    const bool isNew = !m_preview.pixels;
    if (isNew)
        m_preview.pixels = NewScreenPixels({side(m_preview.baseSize.width), side(m_preview.baseSize.height)});
    Canvas canvas(m_preview.pixels);
    // Only once: paper on a later call would cover the items drawn before.
    if (isNew) canvas.drawColor(colours.paper);
    ItemPainter painter(contextFor(canvas, Stretch(m_preview.baseSize, m_preview.pixels->size())));
    while (m_preview.itemsDrawn < itemsSoFar.size()) painter.draw(*itemsSoFar[m_preview.itemsDrawn++]);
    return true;
}

}  // namespace kx::pdf
