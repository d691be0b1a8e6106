// Moves the view over a document: zoom, scrolling, flings, page turns, and jumps to a place.
//
// These functions only change the position of the view. Its bitmap is updated on demand, and completed by
// `draw`.
#pragma once

#include "engine/pdf4/screen/screen_view.h"
#include "engine/pdf4/view/view_animator.h"

namespace kx::pdf {

// The zoom as reported to the app.
inline int32_t WholePercent(double zoom) { return std::max(ToInt(zoom), 1); }

struct PagePoint {
    int32_t page = 1;
    VxPoint point;  // in the view's TextSpace
};

// A position on a page that the view can jump to.
struct ViewTarget {
    struct Start {};
    struct End {};

    int32_t page = 1;
    std::variant<Start, End, VxPoint, Box, PdfTextRange> place;  // points and boxes in base units
    bool isAtTop = false;                                        // without any room above it
};

// The persistent form of the view's position: it does not depend on the sizes of the pages before this one.
struct ViewPlace {
    int32_t page = 1;
    VxPoint offset;  // in pixels, from the position that goToPage leads to; never negative
    double zoom = 100;  // the user's own, also while pages fill the width of a landscape format
    bool isReflowed = false;
};

class PdfView {
public:
    static constexpr double kLargestZoom = 400;
    static constexpr double kLeastReflowZoom = 25, kLargestReflowZoom = 200;

    // Starts at the top of the first page, with the zoom that fits it to the view.
    PdfView(PdfPageRenderer& renderer, PixelSize size, int32_t screenDpi);

    PdfScreenView& screen() { return m_screen; }
    const PdfScreenView& screen() const { return m_screen; }
    const LayoutSettings& settings() const { return m_screen.settings(); }
    int32_t getCurrentPage() const { return m_screen.currentPage(); }
    int32_t getPageCount() const { return m_screen.layout().pageCount(); }
    TextSpace textSpace() const { return settings().isReflowed ? TextSpace::reflow : TextSpace::page; }

    // The result is on the nearest page, on the only one that is shown, or on the given one.
    PagePoint screenToPagePoint(VxPoint point) const;
    VxPoint screenToPagePoint(int32_t page, VxPoint point) const;
    // The part of the page's plane that the view shows. On a turned page, too, it begins where reading does.
    Box seenPart(int32_t page) const;
    // Where reading begins, on the first page that is seen.
    PagePoint seenFirst() const;
    Box pageRectToScreen(int32_t page, const Box& rect) const;

    // ---- How the pages are shown
    double currentZoom() const { return settings().zoom; }
    double minimumZoom() const;
    double maximumZoom() const { return settings().isReflowed ? kLargestReflowZoom : kLargestZoom; }
    // Converts a zoom to a percentage.
    double resolveZoom(Zoom zoom) const;
    // Keeps the content at this point of the screen in place; by default that in the centre.
    void setZoom(Zoom zoom, std::optional<VxPoint> focus = {});
    // Zooms by the change of the distance between two fingers since the first call, until endPinch.
    void pinch(VxPoint first, VxPoint second);
    void endPinch() { m_pinchScale.reset(); }
    // Enlarges this part of the view to fill it.
    void zoomToRect(const Box& part);
    // This and the next one keep what is seen at the top.
    void resize(PixelSize size);
    // After the device was turned. In landscape format pages fill the width; back in portrait format the
    // user's zoom is restored.
    void followTurn();
    void setRotation(int32_t degrees);
    void setArrangement(Arrangement arrangement);
    void setAlignment(Alignment alignment);
    // Leaving reflow mode restores the previous zoom.
    void enterReflowMode(double zoom);
    void leaveReflowMode();

    // ---- Position
    // Returns how far the view has moved.
    VxPoint scrollBy(VxPoint distance);
    // The same for a drag: if pages are shown one at a time, dragging beyond an edge turns the page.
    VxPoint dragBy(VxPoint distance, Time now);
    bool canScroll(VxPoint way) const;
    void goToPage(int32_t page) { goToPageWithTarget({page}); }
    // A target that depends on the page's text is resolved in the next `draw`.
    void goToPageWithTarget(const ViewTarget& target);
    ViewPlace place() const;
    void goToPlace(const ViewPlace& place);

    // ---- The positions from which the user has jumped, oldest first. Nothing is recorded unless the history
    // is enabled.
    void enableHistory() { m_history.emplace(); }
    void pushHistory();
    std::span<const ViewPlace> history() const {
        return m_history ? *m_history : std::span<const ViewPlace>();
    }

    // ---- Animations
    void fling(VxPoint velocity, Time now);
    // Zooms to 100 percent around this point, or from 100 percent back to the whole page.
    void doubleTapZoom(VxPoint point, Time now);
    // Slides to the next or previous page, or screen of a reflowed page. Returns false at the end of the
    // document.
    bool pageStep(bool forward, Time now);
    ViewAnimator& animator() { return m_animator; }
    // Whether reflowed text is paged screen by screen.
    bool isPagingReflow() const { return settings().isReflowed && isPageAtATime(); }

    // ---- Background work
    bool needsDrawing() const { return m_pendingTarget || !m_screen.isComplete(); }
    // Completes the bitmap, and queues prefetch requests for the pages that the user may want next.
    void draw();

private:
    template <typename Change>
    void changeSettings(std::optional<VxPoint> focus, Change change);
    bool isPageAtATime() const { return settings().arrangement.isPageAtATime; }
    // The component of a movement along the page sequence, if it is the larger one.
    VxPoint pagingPart(VxPoint way) const;
    // Goes to the next or previous page if a movement goes beyond the edge of the current one.
    bool turnPage(VxPoint way, Time now);
    VxPoint placeOnPage() const;
    // A step from this place of the current page.
    bool stepFrom(VxPoint onPage, bool forward, Time now);
    bool swipeReflow(bool forward, Time now);
    void bringPageIntoView(const ViewTarget& target, Time now);
    void showTarget(const ViewTarget& target);
    VxPoint startOf(int32_t page) const;
    void scrollToPart(int32_t page, const Box& part, VxPoint margin);
    void applyPendingTarget();
    void refillPageCache();

    PdfPageRenderer& m_renderer;
    PdfScreenView m_screen;
    Zoom m_pageZoom = ZoomFit::page;
    std::optional<Zoom> m_zoomBeforeTurn;  // while the one of the landscape format has taken its place
    std::optional<ViewTarget> m_pendingTarget;
    ViewAnimator m_animator{*this};
    std::optional<double> m_pinchScale;  // the zoom per pixel of distance between the fingers
    std::optional<std::vector<ViewPlace>> m_history;
    std::optional<Time> m_lastTurn;
};

}  // namespace kx::pdf
