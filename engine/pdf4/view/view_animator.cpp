#include "engine/pdf4/view/view_animator.h"

#include <cmath>

#include "engine/pdf4/view/pdf_view.h"

namespace kx::pdf {

void ViewAnimator::fling(VxPoint velocity, Time now) {
    stop();
    m_fling = Fling(velocity, now);
}

void ViewAnimator::scroll(VxPoint distance, Time now) {
    constexpr Time kDuration{500};
    stop();
    if (distance == VxPoint()) return;
    m_view.screen().setLag(distance);
    m_slide.emplace(distance, kDuration, now);
}

void ViewAnimator::animateZoom(Zoom target, VxPoint focus, Time now) {
    stop();
    m_zoom = {m_view.currentZoom(), target, focus, now};
}

void ViewAnimator::stop() {
    m_fling = {};
    if (std::exchange(m_slide, std::nullopt)) m_view.screen().setLag({});
    if (std::exchange(m_zoom, std::nullopt)) m_view.screen().setHurried(false);
}

void ViewAnimator::step(Time now) {
    if (m_fling.isMoving()) stepFling(now);
    if (m_slide) stepSlide(now);
    if (m_zoom) stepZoom(now);
}

void ViewAnimator::stepFling(Time now) {
    const VxPoint step = m_fling.advance(now);
    if (step != VxPoint() && !m_view.canScroll(step)) stop();
    m_view.scrollBy(step);
}

void ViewAnimator::stepSlide(Time now) {
    VxPoint lag = m_view.screen().lag();
    m_view.screen().setLag(lag -= m_slide->advance(now));
    if (m_slide->isFinished()) stop();
}

void ViewAnimator::stepZoom(Time now) {
    const ZoomAnimation zoom = *m_zoom;
    const double progress = ZoomProgress(now - zoom.start);
    if (progress >= 1) {
        stop();
        return m_view.setZoom(zoom.to, zoom.focus);
    }
    m_view.setZoom(std::lerp(zoom.from, m_view.resolveZoom(zoom.to), progress), zoom.focus);
    m_view.screen().setHurried(true);
}

}  // namespace kx::pdf
