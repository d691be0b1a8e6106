// Moves the view over a document: zoom, scrolling, flings, page turns, and jumps to a place.
//
// These only change where the view is. Its picture follows when it is asked for, and `draw` completes it.
#pragma once

#include "engine/pdf4/screen/screen_view.h"
#include "engine/pdf4/view/view_animator.h"

namespace kx::pdf {

// As it is reported to the app.
inline int32_t WholePercent(double zoom) { return std::max(ToInt(zoom), 1); }

struct PagePoint {
    int32_t page = 1;
    VxPoint point;  // in the view's TextSpace
};

// A place on a page for the view to go to.
struct ViewTarget {
    struct Start {};
    struct End {};

    int32_t page = 1;
    std::variant<Start, End, VxPoint, Box, PdfTextRange> place;  // points and boxes in base units
};

// Where the view is, in a form that outlasts it: the sizes of the pages before this one do not count.
struct ViewPlace {
    int32_t page = 1;
    VxPoint offset;  // in pixels, from where going to that page leads; never negative
    double zoom = 100;
    bool isReflowed = false;
};

class PdfView {
public:
    static constexpr double kLargestZoom = 400;
    static constexpr double kLeastReflowZoom = 25, kLargestReflowZoom = 200;

    // At the top of the first page, which fits the view.
    PdfView(PdfPageRenderer& renderer, PixelSize size, int32_t screenDpi);

    PdfScreenView& screen() { return m_screen; }
    const PdfScreenView& screen() const { return m_screen; }
    const LayoutSettings& settings() const { return m_screen.settings(); }
    int32_t getCurrentPage() const { return m_screen.currentPage(); }
    int32_t getPageCount() const { return m_screen.layout().pageCount(); }
    TextSpace textSpace() const { return settings().isReflowed ? TextSpace::reflow : TextSpace::page; }

    // On the nearest page, or on this one.
    PagePoint screenToPagePoint(VxPoint point) const;
    VxPoint screenToPagePoint(int32_t page, VxPoint point) const;
    Box pageRectToScreen(int32_t page, const Box& rect) const;

    // ---- How the pages are shown
    double currentZoom() const { return settings().zoom; }
    double minimumZoom() const;
    double maximumZoom() const { return settings().isReflowed ? kLargestReflowZoom : kLargestZoom; }
    // The percentage that it comes to.
    double resolveZoom(Zoom zoom) const;
    // What is at this point of the screen stays there; without one, what is in the centre.
    void setZoom(Zoom zoom, std::optional<VxPoint> focus = {});
    // Two fingers are at these points: the zoom follows their distance since the first call, until endPinch.
    void pinch(VxPoint first, VxPoint second);
    void endPinch() { m_pinchScale.reset(); }
    // The part of the screen comes to fill it.
    void zoomToRect(const Box& part);
    void resize(PixelSize size);
    void setRotation(int32_t degrees);
    void setArrangement(Arrangement arrangement);
    void setAlignment(Alignment alignment);
    // Back from reflow, the pages have the zoom that they had.
    void enterReflowMode(double zoom);
    void leaveReflowMode();

    // ---- Where the view is
    // How far it has moved.
    VxPoint scrollBy(VxPoint distance);
    // The same for a finger: where pages are shown one at a time, going on at an edge turns the page.
    VxPoint dragBy(VxPoint distance, Time now);
    bool canScroll(VxPoint way) const;
    void goToPage(int32_t page) { goToPageWithTarget({page}); }
    // A place that depends on the page's text is reached in the next `draw`.
    void goToPageWithTarget(const ViewTarget& target);
    ViewPlace place() const;
    void goToPlace(const ViewPlace& place);

    // ---- The places from which the user has jumped, oldest first. None are kept unless that is enabled.
    void enableHistory() { m_history.emplace(); }
    void pushHistory();
    std::span<const ViewPlace> history() const {
        return m_history ? *m_history : std::span<const ViewPlace>();
    }

    // ---- Animations
    void fling(VxPoint velocity, Time now);
    // To 100 percent around this point, or from there back to the whole page.
    void doubleTapZoom(VxPoint point, Time now);
    // Slides to the next or previous screen of a reflowed page, or else page. False at the document's end.
    bool pageStep(bool forward, Time now);
    ViewAnimator& animator() { return m_animator; }
    // Reflowed text that is read screen by screen.
    bool isPagingReflow() const { return settings().isReflowed && isPageAtATime(); }

    // ---- Work for a task
    bool needsDrawing() const { return m_pendingTarget || !m_screen.isComplete(); }
    // Completes the picture, and queues with the renderer what the user may want next.
    void draw();

private:
    template <typename Change>
    void changeSettings(std::optional<VxPoint> focus, Change change);
    bool isPageAtATime() const { return settings().arrangement.isPageAtATime; }
    // The part of a movement that goes the way in which pages follow each other, if that is most of it.
    VxPoint pagingPart(VxPoint way) const;
    // The next or the previous page, when a movement goes on beyond the edge of this one.
    bool turnPage(VxPoint way, Time now);
    void bringPageIntoView(const ViewTarget& target, Time now);
    void showTarget(const ViewTarget& target);
    VxPoint startOf(int32_t page) const;
    void scrollToPagePoint(int32_t page, VxPoint point, int32_t margin);
    void applyPendingTarget();
    void refillPageCache();

    PdfPageRenderer& m_renderer;
    PdfScreenView m_screen;
    Zoom m_pageZoom = ZoomFit::page;
    std::optional<ViewTarget> m_pendingTarget;
    ViewAnimator m_animator{*this};
    std::optional<double> m_pinchScale;  // the zoom for each pixel between the fingers
    std::optional<std::vector<ViewPlace>> m_history;
    std::optional<Time> m_lastTurn;
};

}  // namespace kx::pdf
