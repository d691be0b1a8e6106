// Moves the view over a document: zoom, scrolling, flings, page turns, and jumps to a place.
//
// These only change where the view is. Its picture follows when it is asked for, and `draw` completes it.
#pragma once

#include <variant>

#include "engine/pdf4/screen/screen_view.h"
#include "engine/pdf4/view/scroller.h"

namespace kx::pdf {

// A percentage, or a fit that is kept when the screen changes.
using Zoom = std::variant<ZoomFit, double>;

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

class PdfView {
public:
    static constexpr double kLargestZoom = 400;
    static constexpr double kLeastReflowZoom = 25, kLargestReflowZoom = 200;

    // At the top of the first page, which fits the view.
    PdfView(PdfPageRenderer& renderer, PixelSize size, int32_t screenDpi);

    PdfScreenView& screen() { return m_screen; }
    const PdfScreenView& screen() const { return m_screen; }
    const LayoutSettings& settings() const { return m_screen.settings(); }
    int32_t currentPage() const { return m_screen.currentPage(); }
    int32_t pageCount() const { return m_screen.layout().pageCount(); }
    TextSpace textSpace() const { return settings().isReflowed ? TextSpace::reflow : TextSpace::page; }

    PagePoint screenToPagePoint(VxPoint point) const;
    Box pageRectToScreen(int32_t page, const Box& rect) const;

    // ---- How the pages are shown
    double currentZoom() const { return settings().zoom; }
    double minimumZoom() const;
    // What is at this point of the screen stays there; without one, what is in the centre.
    void setZoom(Zoom zoom, std::optional<VxPoint> focus = {});
    // The part of the screen comes to fill it.
    void zoomToRect(const Box& part);
    void resize(PixelSize size);
    void setRotation(int32_t degrees);
    void setArrangement(Arrangement arrangement);
    // Back from reflow, the pages have the zoom that they had.
    void enterReflowMode(double zoom);
    void leaveReflowMode();

    // ---- Where the view is
    // How far it has moved.
    VxPoint scrollBy(VxPoint distance);
    // The same for a finger: where pages are shown one at a time, going on at an edge turns the page.
    VxPoint dragBy(VxPoint distance, Time now);
    bool canScroll(VxPoint way) const;
    void goToPage(int32_t page) { goTo({page}); }
    // A place that only the page's text can tell is reached in the next `draw`.
    void goTo(const ViewTarget& target);

    // ---- Animations
    void fling(VxPoint velocity, Time now);
    // To 100 percent around this point, or from there back to the whole page.
    void doubleTapZoom(VxPoint point, Time now);
    bool isAnimating() const { return m_scroller || m_zoomAnimation; }
    void stepAnimation(Time now);
    void stopAnimation();

    // ---- Work for a task
    bool needsDrawing() const { return m_pendingTarget || !m_screen.isComplete(); }
    // Completes the picture, and queues with the renderer what the user may want next.
    void draw();

private:
    struct ZoomAnimation {
        double from = 0;
        Zoom to;
        VxPoint focus;
        Time start{};
    };

    template <typename Change>
    void changeSettings(std::optional<VxPoint> focus, Change change);
    double percentOf(Zoom zoom) const;
    bool isPageAtATime() const { return settings().arrangement.isPageAtATime; }
    // The next or the previous page, when a movement goes on beyond the edge of this one.
    bool turnPage(VxPoint way, Time now);
    void scrollToPagePoint(int32_t page, VxPoint point, int32_t margin);
    void applyPendingTarget();
    void requestNeighbours();

    PdfPageRenderer& m_renderer;
    PdfScreenView m_screen;
    Zoom m_pageZoom = ZoomFit::page;
    std::optional<ViewTarget> m_pendingTarget;
    std::optional<Scroller> m_scroller;
    std::optional<ZoomAnimation> m_zoomAnimation;
    std::optional<Time> m_lastTurn;
};

}  // namespace kx::pdf
