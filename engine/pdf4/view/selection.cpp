#include "engine/pdf4/view/selection.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/common/finger_reach.h"
#include "engine/pdf4/text/search.h"

namespace kx::pdf {

namespace {

// The handle of one end of a selection, in screen coordinates.
struct Handle {
    VxPoint knob;  // where the app draws it
    VxPoint end;   // in the middle of its line
};

constexpr int32_t kHandleSize = 13;
constexpr int32_t kMostPagesApart = 1;  // the ends of a selection

Handle StartHandle(const LineRect& line) {
    const Box& box = line.box;
    if (line.isVertical) return {{box.x1 + kHandleSize, box.y0}, {box.centre().x, box.y0}};
    return {{box.x0, box.y0 - kHandleSize}, {box.x0, box.centre().y}};
}

Handle EndHandle(const LineRect& line) {
    const Box& box = line.box;
    if (line.isVertical) return {{box.x0 - kHandleSize, box.y1}, {box.centre().x, box.y1}};
    return {{box.x1, box.y1 + kHandleSize}, {box.x1, box.centre().y}};
}

PdfPageRect InHundredthsOfPoints(const Box& box) {
    constexpr float kScale = 7200.0f / kBaseDpi;
    return {float(box.x0) * kScale, float(box.y0) * kScale, float(box.x1) * kScale, float(box.y1) * kScale};
}

}  // namespace

void PdfSelection::startSelectionMode(SelectionMode mode) {
    m_mode = mode;
    m_drag = Drag::none;
    m_parts.clear();
    m_picture.reset();
    if (mode == SelectionMode::centre)
        m_centre =
            m_view.screenToPagePoint({m_view.settings().view.width / 2, m_view.settings().view.height / 2});
}

// ---- Touches

void PdfSelection::startSelectionAt(VxPoint point) {
    startSelectionMode(m_mode);
    m_drag = Drag::word;
    touchMove(point);
}

bool PdfSelection::touchDown(VxPoint point) {
    m_finger = point;
    m_drag = Drag::none;
    if (m_mode == SelectionMode::centre) m_mode = SelectionMode::text;
    if (takeHandle(point)) {
        m_drag = Drag::range;
    } else if (m_mode == SelectionMode::picture) {
        m_picture = pictureAt(point);
        m_drag = Drag::picture;
    } else if (m_mode == SelectionMode::text) {
        const PagePoint finger = m_view.screenToPagePoint(point);
        m_anchorPage = finger.page;
        m_anchorIndex = m_view.screen().textOf(finger.page)->boundaryNear(finger.point, m_view.textSpace());
        m_grip = {};
        m_drag = Drag::range;
    }
    return isDragging();
}

bool PdfSelection::takeHandle(VxPoint point) {
    const double reach = FingerReach(4 * kHandleSize);

    const std::vector<LineRect> rects = m_parts.empty() ? std::vector<LineRect>() : selectionRects();
    if (rects.empty()) return false;
    const Handle start = StartHandle(rects.front()), end = EndHandle(rects.back());
    // One that is scrolled out of view is not meant.
    const PixelSize view = m_view.settings().view;
    const auto distanceTo = [&](const Handle& handle) {
        const bool isSeen = Box{0, 0, view.width, view.height}.contains(handle.end);
        return isSeen ? std::hypot(double(handle.knob.x) - point.x, double(handle.knob.y) - point.y)
                      : std::numeric_limits<double>::infinity();
    };
    if (std::min(distanceTo(start), distanceTo(end)) > reach) return false;
    const bool takesStart = distanceTo(start) < distanceTo(end);
    m_anchorPage = takesStart ? m_parts.back().page : m_parts.front().page;
    m_anchorIndex = takesStart ? m_parts.back().range.end : m_parts.front().range.start;
    m_grip = takesStart ? start.end : end.end;
    m_grip -= point;
    return true;
}

void PdfSelection::touchMove(VxPoint point) {
    m_finger = point;
    if (m_drag == Drag::range) return selectUpTo(m_view.screenToPagePoint(point += m_grip));
    if (m_drag == Drag::picture && m_picture) {
        const std::optional<Picture> under = pictureAt(point);
        if (!under || under->block != m_picture->block) m_picture.reset();
    } else if (m_drag == Drag::word) {
        const PagePoint finger = m_view.screenToPagePoint(point);
        const std::shared_ptr<PdfTextPage> text = m_view.screen().textOf(finger.page);
        const PdfTextRange word = text->wordAt(finger.point, m_view.textSpace());
        const auto isUnderFinger = [&](const LineRect& line) {
            constexpr int32_t kFinger = 20;
            return m_view.pageRectToScreen(finger.page, line.box)
                .inflated(FingerReach(kFinger))
                .contains(point);
        };
        // Between the texts and on pictures the finger means none of the words.
        if (std::ranges::any_of(text->rectsForRange(word, m_view.textSpace()), isUnderFinger))
            m_parts.assign(1, {finger.page, word, text});
    }
}

VxPoint PdfSelection::edgeStep() const {
    constexpr int32_t kEdge = 12, kStep = 20;
    if (m_drag != Drag::range) return {};
    if (std::abs(m_view.screenToPagePoint(m_finger).page - m_anchorPage) > kMostPagesApart) return {};
    const auto step = [](int32_t at, int32_t size) {
        return at <= kEdge ? -kStep : at >= size - kEdge ? kStep : 0;
    };
    const PixelSize view = m_view.settings().view;
    VxPoint way(step(m_finger.x, view.width), step(m_finger.y, view.height));
    if (!m_view.canScroll({way.x, 0})) way.x = 0;
    if (!m_view.canScroll({0, way.y})) way.y = 0;
    return way;
}

void PdfSelection::scrollAtEdge() {
    m_view.scrollBy(edgeStep());
    touchMove(m_finger);
}

void PdfSelection::touchUp() {
    m_drag = Drag::none;
    m_mode = SelectionMode::none;
}

void PdfSelection::selectUpTo(const PagePoint& finger) {
    if (std::abs(finger.page - m_anchorPage) > kMostPagesApart) return;
    std::pair from(m_anchorPage, m_anchorIndex);
    std::pair to(finger.page,
                 m_view.screen().textOf(finger.page)->boundaryNear(finger.point, m_view.textSpace()));
    if (to < from) std::swap(from, to);
    std::vector<Part> parts;
    for (int32_t page = from.first; page <= to.first; ++page) {
        const std::shared_ptr<PdfTextPage> text = m_view.screen().textOf(page);
        const PdfTextRange range = text->trimmed(
            {page == from.first ? from.second : 0, page == to.first ? to.second : text->all().end});
        if (!range.isEmpty()) parts.push_back({page, range, text});
    }
    m_parts = std::move(parts);
    m_picture.reset();
}

std::optional<PdfSelection::Picture> PdfSelection::pictureAt(VxPoint point) {
    const PagePoint finger = m_view.screenToPagePoint(point);
    const std::shared_ptr<PdfTextPage> text = m_view.screen().textOf(finger.page);
    const PdfTextBlock* const block = text->imageBlockAt(finger.point, m_view.textSpace());
    return block ? std::optional(Picture{finger.page, block, text}) : std::nullopt;
}

// ---- Selected content

std::string PdfSelection::selectedText() const {
    std::string text;
    for (const Part& part : m_parts)
        text += (text.empty() ? "" : "\n") + EncodeUtf8(part.text->copyOf(part.range));
    return text;
}

PdfTextSelection PdfSelection::textSelection() const {
    PdfTextSelection selection;
    for (const Part& part : m_parts) {
        auto& page = selection.pages.emplace_back();
        page = {.number = part.page, .text = EncodeUtf8(part.text->copyOf(part.range))};
        for (const LineRect& line : part.text->rectsForRange(part.range, TextSpace::page))
            page.lines.push_back(InHundredthsOfPoints(line.box));
    }
    return selection;
}

std::optional<PdfPictureSelection> PdfSelection::pictureSelection() const {
    if (!m_picture) return {};
    return PdfPictureSelection{m_picture->page, InHundredthsOfPoints(m_picture->block->box)};
}

std::optional<VxPoint> PdfSelection::centreMark() const {
    if (m_mode != SelectionMode::centre) return {};
    const auto [x, y] = m_centre.point;
    return m_view.pageRectToScreen(m_centre.page, {x, y, x, y}).corner();
}

std::vector<LineRect> PdfSelection::selectionRects() const {
    const TextSpace space = m_view.textSpace();
    if (m_picture) {
        m_view.screen().layOut(*m_picture->text);
        return {{m_view.pageRectToScreen(m_picture->page, space == TextSpace::page
                                                              ? m_picture->block->box
                                                              : m_picture->block->reflowBox)}};
    }
    std::vector<LineRect> rects;
    for (const Part& part : m_parts) {
        m_view.screen().layOut(*part.text);
        for (const LineRect& line : part.text->rectsForRange(part.range, space))
            rects.push_back({m_view.pageRectToScreen(part.page, line.box), line.isVertical});
    }
    return rects;
}

}  // namespace kx::pdf
