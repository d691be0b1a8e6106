#include "engine/pdf4/view/pdf_document.h"

#include "engine/common/errors.h"

namespace kx::pdf {

PdfDocument::PdfDocument(std::unique_ptr<PdfFile> file, PixelSize screen, int32_t screenDpi)
    : m_file(std::move(file)),
      m_renderer(*m_file),
      m_annotations(*m_file),
      m_outline(*m_file),
      m_view(m_renderer, {std::max(screen.width, 1), std::max(screen.height, 1)}, screenDpi),
      m_selection(m_view),
      m_search(m_renderer, m_view) {}

// ---- Pages by themselves

EngineBitmap* PdfDocument::renderPageAtResolution(int32_t page, int32_t dpi) {
    return renderPageToSize(page, m_file->pageSizeAtResolution(page, dpi));
}

EngineBitmap* PdfDocument::renderPageFitted(int32_t page, PixelSize room) {
    const PixelSize size = m_file->pageSizeInPoints(page);
    const double scale = std::min(double(room.width) / size.width, double(room.height) / size.height);
    return renderPageToSize(page, {ToInt(size.width * scale + 0.5), ToInt(size.height * scale + 0.5)});
}

EngineBitmap* PdfDocument::renderPageToSize(int32_t page, PixelSize size) {
    if (page < 1 || page > m_file->getPageCount()) return nullptr;
    m_pagePicture.clear();
    try {
        m_pagePicture.setPixels(m_renderer.renderPage(page, size));
        return &m_pagePicture;
    } catch (const EngineError& error) {
        if (error.code() != kErrorOutOfMemory) throw;
        NoteCaughtError("the picture of a PDF page");
        return nullptr;
    }
}

// ---- Taps

Reaction PdfDocument::tap(VxPoint point) {
    if (m_selection.isActive()) {
        m_selection.clearSelection();
        return {};
    }
    if (const std::optional<LinkTarget> link = linkAt(point)) {
        if (!link->destination) return HyperlinkResult{1, link->address};
        follow(*link->destination);
        return {};
    }
    const std::optional<Annotation> hit = annotationAt(point);
    if (!hit) return {};
    return AnnotationsResult{
        {m_annotations.previousAnnotation(hit->page, hit->index).value_or(Annotation()), *hit,
         m_annotations.nextAnnotation(hit->page, hit->index).value_or(Annotation())},
        true};
}

std::optional<LinkTarget> PdfDocument::linkAt(VxPoint point) {
    const PagePoint finger = m_view.screenToPagePoint(point);
    const std::shared_ptr<PdfTextPage> text = m_view.screen().textOf(finger.page);
    for (const PdfLinkEntry& link : m_renderer.cache().find(finger.page).links)
        for (const LineRect& line : text->rectsForRange(link.range, m_view.textSpace()))
            if (line.box.contains(finger.point)) return link.target;
    return {};
}

std::optional<Annotation> PdfDocument::annotationAt(VxPoint point) {
    if (!m_renderer.showsAnnotations()) return {};
    const int32_t page = m_view.screenToPagePoint(point).page;
    const std::vector<AnnotationRecord>& records = m_annotations.pageAnnotations(page);
    for (int32_t index = 0; index < std::ssize(records); ++index) {
        if (records[index].kind == AnnotationKind::ink) continue;
        for (const Box& box : annotationRectsOnScreen(page, records[index].rects, records[index].kind))
            if (box.contains(point)) return m_annotations.annotationItem(page, index);
    }
    return {};
}

// ---- Jumps

void PdfDocument::follow(const LinkAction& action) {
    const std::optional<Destination> destination = m_file->destinationOf(action);
    if (destination)
        m_view.goTo(destination->point ? ViewTarget{destination->page, *destination->point}
                                       : ViewTarget{destination->page});
}

Reaction PdfDocument::goToOutlineItem(int32_t handle) {
    if (const std::string address = LinkTargetNormalize(m_outline.addressOf(handle)); !address.empty())
        return HyperlinkResult{1, address};
    if (const LinkAction* action = m_outline.actionOf(handle)) follow(*action);
    return {};
}

// ---- Annotations

bool PdfDocument::goToAnnotation(int32_t page, int32_t index, const Box& rect) {
    const std::vector<AnnotationRecord>& records = m_annotations.pageAnnotations(page);
    const bool isKnown = index >= 0 && index < std::ssize(records), hasRect = rect.y0 != 0 || rect.y1 != 0;
    m_view.goTo(hasRect   ? ViewTarget{page, rect}
                : isKnown ? ViewTarget{page, records[index].rects.front()}
                          : ViewTarget{page});
    return hasRect || isKnown;
}

void PdfDocument::showAnnotations(bool show) {
    if (show == m_renderer.showsAnnotations()) return;
    // Their text is part of the page's, so its characters are numbered anew.
    m_selection.clearSelection();
    m_search.clear();
    m_renderer.setShowsAnnotations(show);
    m_view.screen().invalidate();
}

std::vector<Box> PdfDocument::annotationRectsOnScreen(int32_t page, std::span<const Box> rects,
                                                      AnnotationKind kind) {
    std::vector<Box> boxes;
    if (page < 1 || page > m_view.pageCount()) return boxes;
    if (m_view.textSpace() == TextSpace::page) {
        boxes.assign(rects.begin(), rects.end());
    } else if (kind == AnnotationKind::markup || kind == AnnotationKind::textRange) {
        for (const LineRect& line : m_view.screen().textOf(page)->selectRects(rects, TextSpace::reflow))
            boxes.push_back(line.box);
    }
    for (Box& box : boxes) box = m_view.pageRectToScreen(page, box);
    return boxes;
}

}  // namespace kx::pdf
