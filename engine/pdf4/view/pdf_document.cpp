/*
 * Answers what the user does with a document: it renders single pages, finds the link or
 * annotation under a finger, and jumps to destinations. A press remembers its link until the
 * release, which follows it only if the finger is still on it. Hit tests compare screen points
 * with rectangles that are converted from page or reflow coordinates on every call, so they hold
 * after scrolling. Whatever changes the annotations ends in forgetText(), which drops all state
 * that depends on the page text.
 */
#include "engine/pdf4/view/pdf_document.h"

#include "engine/pdf4/items/short_memory.h"

namespace kx::pdf {

namespace {

bool AnyContains(std::span<const Box> boxes, VxPoint point) {
    return std::ranges::any_of(boxes, [&](const Box& box) { return box.contains(point); });
}

// With the room around a small one that a finger needs.
Box TouchAreaOf(const Box& box, int32_t finger) {
    // For a finger of 40, a box 10 wide gets 15 more on both sides; a box of 40 or more stays as
    // it is, as does any box for a finger of 0.
    const int32_t across = std::max(finger - box.width(), 0) / 2,
                  down = std::max(finger - box.height(), 0) / 2;
    return {box.x0 - across, box.y0 - down, box.x1 + across, box.y1 + down};
}

}  // namespace

// A screen side below 1 counts as 1. The file must not be null, since it is dereferenced at once.
PdfDocument::PdfDocument(std::unique_ptr<PdfFile> file, PixelSize screen, int32_t screenDpi)
    : m_file(std::move(file)),
      m_renderer(*m_file),
      m_annotations(*m_file),
      m_outline(*m_file),
      m_view(m_renderer, {std::max(screen.width, 1), std::max(screen.height, 1)}, screenDpi),
      m_selection(m_view),
      m_search(m_renderer, m_view) {}

// ---- Single pages

EngineBitmap* PdfDocument::renderPageAtZoom(int32_t page, int32_t dpi) {
    return renderPageToSize(page, m_file->pageSizeAtResolution(page, dpi));
}

EngineBitmap* PdfDocument::renderPageFitted(int32_t page, PixelSize room) {
    const PixelSize size = m_file->pageSizeInPoints(page);
    // The tighter side decides: a page of 500 by 1000 in a room of 600 by 800 is scaled by 0.8, to
    // 400 by 800.
    const double scale = std::min(double(room.width) / size.width, double(room.height) / size.height);
    return renderPageToSize(page, {ToInt(size.width * scale + 0.5), ToInt(size.height * scale + 0.5)});
}

// Pages count from 1. The result points to a member that the next call overwrites, and is null for
// an unknown page or if the picture could not be made.
EngineBitmap* PdfDocument::renderPageToSize(int32_t page, PixelSize size) {
    if (page < 1 || page > m_file->getPageCount()) return nullptr;
    m_pagePicture.clear();
    const bool isDrawn = IfMemoryAllows("the picture of a PDF page",
                                        [&] { m_pagePicture.setPixels(m_renderer.renderPage(page, size)); });
    return isDrawn ? &m_pagePicture : nullptr;
}

// ---- Taps

bool PdfDocument::press(VxPoint point) {
    // Kept for release(); until then redrawOverlay() tints the link.
    m_pressedLink = linkAt(point);
    return m_pressedLink.has_value();
}

Reaction PdfDocument::release(VxPoint point) {
    // The press is over in any case, even if the finger has left the link.
    const std::optional<LinkOnPage> pressed = std::exchange(m_pressedLink, std::nullopt);
    if (!pressed || !AnyContains(linkRectsOnScreen(*pressed), point)) return {};
    m_selection.clearSelection();
    const LinkTarget& target = pressed->link.target;
    // An address is handed to the caller, while a destination in the document is followed here.
    if (!target.destination) return HyperlinkResult{1, target.address};
    follow(*target.destination);
    return {};
}

Reaction PdfDocument::tap(VxPoint point) {
    // With an active selection, a tap only clears it and does not reach the annotations.
    if (m_selection.isActive()) {
        m_selection.clearSelection();
        return {};
    }
    const std::optional<Annotation> hit = annotationAt(point);
    if (!hit) return {};
    // The annotation that was hit stands between its neighbours; an empty one takes the place of a
    // neighbour that does not exist.
    return AnnotationsResult{
        {m_annotations.previousAnnotation(hit->page, hit->index).value_or(Annotation()), *hit,
         m_annotations.nextAnnotation(hit->page, hit->index).value_or(Annotation())},
        true};
}

std::optional<PdfDocument::LinkOnPage> PdfDocument::linkAt(VxPoint point) {
    const int32_t page = m_view.screenToPagePoint(point).page;
    // Called for its effect and not its result: the lines below look up the links and the text in
    // the cache, and without the text no link has rectangles.
    m_view.screen().textOf(page);
    for (const PdfLinkEntry& link : m_renderer.cache().find(page).links)
        if (AnyContains(linkRectsOnScreen({page, link}), point)) return LinkOnPage{page, link};
    return {};
}

std::vector<Box> PdfDocument::linkRectsOnScreen(const LinkOnPage& link) {
    const std::shared_ptr<PdfTextPage>& text = m_renderer.cache().find(link.page).text;
    std::vector<Box> boxes = text ? LinkRects(link.link, *text, m_view.textSpace()) : std::vector<Box>();
    for (Box& box : boxes) box = m_view.pageRectToScreen(link.page, box);
    return boxes;
}

std::optional<Annotation> PdfDocument::annotationAt(VxPoint point) {
    if (!m_renderer.showsAnnotations()) return {};
    const int32_t page = m_view.screenToPagePoint(point).page;
    const std::vector<AnnotationRecord>& records = m_annotations.pageAnnotations(page);
    const int32_t fingertip = m_view.settings().screenDpi / 4;
    // The first round takes only exact hits, so that the enlarged area of a small annotation
    // cannot win over the one that is really under the finger. The second allows a quarter of an
    // inch, 40 pixels at 160 dpi.
    for (const int32_t finger : {0, fingertip}) {
        for (int32_t index = 0; index < std::ssize(records); ++index) {
            const AnnotationRecord& record = records[index];
            // Pen strokes do not react to taps.
            if (record.kind == AnnotationKind::ink) continue;
            std::vector<Box> areas = annotationRectsOnScreen(page, record.rects, record.kind);
            for (Box& area : areas) area = TouchAreaOf(area, finger);
            if (AnyContains(areas, point)) return m_annotations.annotationItem(page, index);
        }
    }
    return {};
}

// ---- Jumps

void PdfDocument::follow(const LinkAction& action) {
    const std::optional<Destination> destination = m_file->destinationOf(action);
    // Without a destination, selection and history stay as they are.
    if (!destination) return;
    m_selection.clearSelection();
    // Before the jump, while the view is still at the place to return to.
    m_view.pushHistory();
    m_view.goToPageWithTarget(destination->point ? ViewTarget{destination->page, *destination->point}
                                                 : ViewTarget{destination->page});
}

Reaction PdfDocument::goToOutlineItem(int32_t handle) {
    // An address goes to the caller and takes precedence over an action in the document.
    if (const std::string address = LinkTargetNormalize(m_outline.addressOf(handle)); !address.empty())
        return HyperlinkResult{1, address};
    if (const LinkAction* action = m_outline.actionOf(handle)) follow(*action);
    return {};
}

// ---- Annotations

bool PdfDocument::goToAnnotation(int32_t page, int32_t index, const Box& rect) {
    const std::vector<AnnotationRecord>& records = m_annotations.pageAnnotations(page);
    const bool isKnown = index >= 0 && index < std::ssize(records), hasRect = rect.y0 != 0 || rect.y1 != 0;
    // A given rectangle wins over that of the record. With neither, the view still goes to the
    // page, but the result is false.
    m_view.goToPageWithTarget(hasRect   ? ViewTarget{page, rect}
                              : isKnown ? ViewTarget{page, records[index].rects.front()}
                                        : ViewTarget{page});
    return hasRect || isKnown;
}

void PdfDocument::showAnnotations(bool show) {
    // Without a change, selection and search hits remain valid and are kept.
    if (show == m_renderer.showsAnnotations()) return;
    m_renderer.setShowsAnnotations(show);
    forgetText();
}

bool PdfDocument::deleteAnnotation(int32_t page, int32_t index) {
    if (!m_annotations.deleteAnnotation(page, index)) return false;
    // The annotation is drawn as part of the page, so the page has to leave the cache before the
    // screen is invalidated.
    m_renderer.evictPage(page);
    forgetText();
    return true;
}

// The page text includes the text of annotations, so character indexes change with them.
void PdfDocument::forgetText() {
    m_selection.clearSelection();
    m_search.clear();
    cancelPress();
    m_view.screen().invalidate();
}

std::vector<Annotation> PdfDocument::annotationsInStroke() {
    std::vector<Annotation> enclosed;
    if (!m_penStroke) return enclosed;
    const int32_t page = m_penStroke->page();
    const std::vector<AnnotationRecord>& records = m_annotations.pageAnnotations(page);
    // The stroke is tested in page coordinates. One enclosed centre is enough, so a mark over
    // three lines counts if one of them is circled.
    const auto isEnclosed = [&](const Box& box) {
        return m_penStroke->encloses(m_view.screenToPagePoint(page, box.centre()));
    };
    for (int32_t index = 0; index < std::ssize(records); ++index) {
        if (std::ranges::any_of(annotationRectsOnScreen(page, records[index].rects, records[index].kind),
                                isEnclosed))
            enclosed.push_back(*m_annotations.annotationItem(page, index));
    }
    return enclosed;
}

std::vector<Box> PdfDocument::annotationRectsOnScreen(int32_t page, std::span<const Box> rects,
                                                      AnnotationKind kind) {
    std::vector<Box> boxes;
    if (page < 1 || page > m_view.getPageCount()) return boxes;
    if (m_view.textSpace() == TextSpace::page) {
        boxes.assign(rects.begin(), rects.end());
    } else if (kind == AnnotationKind::markup || kind == AnnotationKind::textRange) {
        // In reflowed text, only marks on text have a place. Other kinds get no boxes, and so
        // cannot be tapped or enclosed there.
        boxes = BoxesOf(m_view.screen().textOf(page)->selectRects(rects, TextSpace::reflow));
    }
    for (Box& box : boxes) box = m_view.pageRectToScreen(page, box);
    return boxes;
}

}  // namespace kx::pdf
