/*
 * Paints the items of a page in batches as the page device hands them over, then those left at the
 * end, so they reach the canvas in order.
 */
#include "engine/pdf4/direct/canvas_device.h"

#include "engine/pdf4/record/page_device.h"

namespace kx::pdf {

void SkiaOutputDev::displayPage(const PageSource& source) {
    ItemPainter painter(m_target);
    const auto drawAndDrop = [&](DisplayList& items) {
        for (const auto& item : std::exchange(items, {})) painter.draw(*item);
    };
    PageSource streamed = source;
    streamed.onProgress = [&](DisplayList& items) {
        // Empties the list, so the source's own callback is still called but receives no items.
        drawAndDrop(items);
        if (source.onProgress) source.onProgress(items);
    };
    DisplayList rest = PdfPageDevice(streamed).displayPage();
    drawAndDrop(rest);
}

}  // namespace kx::pdf
