#include "engine/pdf4/view/touch.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kx::pdf {

namespace {

constexpr Time kLongestStretch{700};
constexpr Time kLongestRest{200};  // of a finger before it flings
constexpr Time kTapDelay{500};

}  // namespace

void TouchTracker::down(VxPoint point, Time now) {
    m_state = State::down;
    m_start = m_last = point;
    m_startTime = m_lastTime = now;
}

VxPoint TouchTracker::move(VxPoint point, Time now) {
    if (!isDown() || point == m_last) return {};
    m_state = State::moving;
    m_lastTime = now;
    if (now - m_startTime > kLongestStretch) m_start = point, m_startTime = now;
    VxPoint distance = std::exchange(m_last, point);
    return distance -= point;
}

std::optional<VxPoint> TouchTracker::up(VxPoint point, Time now) {
    constexpr double kFastest = 4000;

    const bool hasMoved = m_state == State::moving;
    const Time elapsed = now - m_startTime, rest = now - std::exchange(m_lastTime, now);
    m_state = m_state == State::down ? State::released : State::idle;
    if (!hasMoved || elapsed <= Time(0) || (elapsed >= kLongestStretch && rest > kLongestRest) ||
        point == m_start)
        return {};
    const double x = (double(m_start.x) - point.x) * 1000 / double(elapsed.count());
    const double y = (double(m_start.y) - point.y) * 1000 / double(elapsed.count());
    const double excess = std::max({std::fabs(x), std::fabs(y), kFastest}) / kFastest;
    return VxPoint(ToInt(std::round(x / excess)), ToInt(std::round(y / excess)));
}

std::optional<VxPoint> TouchTracker::takeTap(Time now) {
    if (!isTapWaiting() || now - m_lastTime <= kTapDelay) return {};
    m_state = State::idle;
    return m_last;
}

}  // namespace kx::pdf
