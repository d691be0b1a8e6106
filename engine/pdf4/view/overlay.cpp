// The overlay of PdfDocument: selection, annotations and pen strokes over the pages. It is drawn into a copy,
// so that the pixels of the screen view can still be scrolled.

#include "engine/pdf4/view/pdf_document.h"

namespace kx::pdf {

namespace {

constexpr uint32_t kSelectionColour = 0xFFA8CDF1;
constexpr uint32_t kHitColour = 0x80008FE1;
constexpr uint32_t kLinkColour = 0x4D008FE1;

// Tints the boxes as one area, so that overlapping parts are not tinted twice.
void Tint(Canvas& canvas, std::span<const Box> boxes, const CanvasPaint& paint) {
    CanvasPath area;
    for (const Box& box : boxes) area.addRect(box.toRect());
    canvas.drawPath(area, paint);
}

void DrawCentreMark(Canvas& canvas, VxPoint centre) {
    constexpr int32_t kArm = 12;
    const auto [x, y] = centre;
    const Box arms[] = {{x - kArm, y - 1, x + kArm, y + 1}, {x - 1, y - kArm, x + 1, y + kArm}};
    Tint(canvas, arms, {.color = kHitColour | kOpaque});
}

}  // namespace

const EngineBitmap& PdfDocument::picture() {
    const PixelBlockPtr& pages = m_view.screen().picture();
    PixelBlockPtr copy = hasOverlay() ? DibDuplicate(*pages) : nullptr;
    if (copy) {
        Canvas canvas(copy);
        redrawOverlay(canvas);
    }
    m_picture.setPixels(copy ? copy : pages, copy ? Ownership::owned : Ownership::borrowed);
    return m_picture;
}

bool PdfDocument::hasOverlay() {
    const PageSpan visible = m_view.screen().visiblePages();
    for (int32_t page = visible.first; page <= visible.last; ++page)
        if (!m_annotations.pageAnnotations(page).empty()) return true;
    return m_selection.isActive() || m_search.currentHit() || m_pressedLink || m_penStroke;
}

void PdfDocument::redrawOverlay(Canvas& canvas) {
    const PageSpan visible = m_view.screen().visiblePages();
    for (int32_t page = visible.first; page <= visible.last && m_renderer.showsAnnotations(); ++page)
        for (const AnnotationRecord& record : m_annotations.pageAnnotations(page))
            drawAnnotation(canvas, page, record);
    if (const std::optional<PdfSearch::CurrentHit> hit = m_search.currentHit();
        hit && visible.contains(hit->page))
        Tint(canvas, m_search.hitRectsOnScreen(), {.color = kHitColour});
    if (m_pressedLink) Tint(canvas, linkRectsOnScreen(*m_pressedLink), {.color = kLinkColour});
    Tint(canvas, BoxesOf(m_selection.selectionRects()),
         {.color = kSelectionColour, .mode = BlendMode::multiply});
    if (const std::optional<VxPoint> centre = m_selection.centreMark()) DrawCentreMark(canvas, *centre);
    if (m_penStroke) m_penStroke->draw(canvas);
}

// The core draws annotations with the page. Reflowed text gets its marks here.
void PdfDocument::drawAnnotation(Canvas& canvas, int32_t page, const AnnotationRecord& record) {
    if (m_view.textSpace() == TextSpace::page || !m_renderer.cache().find(page).text) return;
    std::vector<Box> lines = annotationRectsOnScreen(page, record.rects, record.kind);
    if (record.isUnderline)
        for (Box& line : lines) line.y0 = line.y1 - 1;
    Tint(canvas, lines, {.color = record.colour, .mode = BlendMode::multiply});
}

}  // namespace kx::pdf
