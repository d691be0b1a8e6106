// Animates the view, one step at each tick of the app's timer. There is one animation at a time.
#pragma once

#include <variant>

#include "engine/pdf4/screen/page_layout.h"
#include "engine/pdf4/view/scroller.h"

namespace kx::pdf {

class PdfView;

// A percentage, or a fit that is kept when the screen size changes.
using Zoom = std::variant<ZoomFit, double>;

class ViewAnimator {
public:
    explicit ViewAnimator(PdfView& view) : m_view(view) {}

    // In pixels per second. The fling ends early at an edge.
    void fling(VxPoint velocity, Time now);
    // The view has already jumped by this distance; its bitmap follows with a sliding animation.
    void scroll(VxPoint distance, Time now);
    void animateZoom(Zoom target, VxPoint focus, Time now);

    void step(Time now);
    // A fling or zoom stops at its current state; a slide jumps to its end.
    void stop();
    bool isRunning() const { return m_fling.isMoving() || m_slide || m_zoom; }
    bool isSliding() const { return m_slide.has_value(); }

private:
    struct ZoomAnimation {
        double from = 0;
        Zoom to;
        VxPoint focus;
        Time start{};
    };

    void stepFling(Time now);
    void stepSlide(Time now);
    void stepZoom(Time now);

    PdfView& m_view;
    Fling m_fling;
    std::optional<Scroller> m_slide;
    std::optional<ZoomAnimation> m_zoom;
};

}  // namespace kx::pdf
