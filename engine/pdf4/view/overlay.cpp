// The document: what is drawn over its pages. That goes into a copy, so that the screen's own pixels stay fit
// for scrolling.

#include "engine/pdf4/view/pdf_document.h"

namespace kx::pdf {

namespace {

constexpr uint32_t kSelectionColour = 0xFFA8CDF1;
constexpr uint32_t kHitColour = 0x80008FE1;
constexpr double kInkWidth = 10;  // base units

// As one area: where lines overlap, they are not tinted twice.
void Tint(Canvas& canvas, std::span<const LineRect> lines, const CanvasPaint& paint) {
    CanvasPath area;
    for (const LineRect& line : lines) area.addRect(line.box.toRect());
    canvas.drawPath(area, paint);
}

}  // namespace

const EngineBitmap& PdfDocument::picture() {
    const PixelBlockPtr& pages = m_view.screen().picture();
    PixelBlockPtr copy = hasOverlay() ? DibDuplicate(*pages) : nullptr;
    if (copy) {
        Canvas canvas(copy);
        drawOverlay(canvas);
    }
    m_picture.setPixels(copy ? copy : pages, copy ? Ownership::owned : Ownership::borrowed);
    return m_picture;
}

bool PdfDocument::hasOverlay() {
    const PageSpan visible = m_view.screen().visiblePages();
    for (int32_t page = visible.first; page <= visible.last; ++page)
        if (!m_annotations.pageAnnotations(page).empty()) return true;
    return !m_selection.isEmpty() || m_search.currentHit();
}

void PdfDocument::drawOverlay(Canvas& canvas) {
    const PageSpan visible = m_view.screen().visiblePages();
    const TextSpace space = m_view.textSpace();
    const std::optional<PdfSearch::CurrentHit> hit = m_search.currentHit();
    const auto onScreen = [&](int32_t page, std::vector<LineRect> lines) {
        for (LineRect& line : lines) line.box = m_view.pageRectToScreen(page, line.box);
        return lines;
    };
    for (int32_t page = visible.first; page <= visible.last; ++page) {
        const PdfTextPage* const text = m_renderer.cache().find(page).text.get();
        for (const AnnotationRecord& record : m_annotations.pageAnnotations(page)) {
            if (!m_renderer.showsAnnotations()) break;
            if (space == TextSpace::page && !record.ink.isEmpty()) {
                const CanvasSave saved(canvas);
                canvas.setMatrix(m_view.screen().pageToScreenMatrix(page));
                canvas.drawPath(record.ink, {.color = record.colour,
                                             .style = CanvasPaint::Style::stroke,
                                             .strokeWidth = kInkWidth,
                                             .cap = CanvasPaint::Cap::round,
                                             .join = CanvasPaint::Join::round});
            }
        }
        if (text && hit && hit->page == page)
            Tint(canvas, onScreen(page, text->rectsForRange(hit->range, space)), {.color = kHitColour});
    }
    Tint(canvas, m_selection.selectionRects(), {.color = kSelectionColour, .mode = BlendMode::multiply});
}

}  // namespace kx::pdf
