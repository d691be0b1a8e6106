#include "engine/pdf4/view/touch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace kx::pdf {

namespace {

constexpr Time kLongestStretch{700};
constexpr Time kLongestRest{200};  // that a finger may pause before a fling
constexpr Time kTapDelay{500};

}  // namespace

void FlingTracker::move(VxPoint point, Time now) {
    m_lastMove = now;
    if (now - m_startTime > kLongestStretch) start(point, now);
}

std::optional<VxPoint> FlingTracker::end(VxPoint point, Time now) const {
    constexpr double kFastest = 4000;

    const Time elapsed = now - m_startTime;
    const bool hasRested = elapsed >= kLongestStretch && now - m_lastMove > kLongestRest;
    if (elapsed <= Time(0) || hasRested || point == m_start) return {};
    const double seconds = std::chrono::duration<double>(elapsed).count();
    const double x = (double(m_start.x) - point.x) / seconds, y = (double(m_start.y) - point.y) / seconds;
    const double excess = std::max({std::fabs(x), std::fabs(y), kFastest}) / kFastest;
    return VxPoint(ToInt(std::round(x / excess)), ToInt(std::round(y / excess)));
}

void TouchTracker::down(VxPoint point, Time now, int32_t slop) {
    m_state = State::down;
    m_canTap = true;
    m_slop = slop;
    m_last = point;
    m_fling.start(point, now);
}

VxPoint TouchTracker::move(VxPoint point, Time now) {
    if (!isDown() || point == m_last) return {};
    const VxPoint way = VxPoint(point) -= m_last;
    if (m_state == State::down && std::abs(way.x) <= m_slop && std::abs(way.y) <= m_slop) return {};
    m_state = State::moving;
    m_fling.move(point, now);
    VxPoint distance = std::exchange(m_last, point);
    return distance -= point;
}

std::optional<VxPoint> TouchTracker::up(VxPoint point, Time now) {
    const bool isTap = m_state == State::down && m_canTap;
    const State before = std::exchange(m_state, isTap ? State::released : State::idle);
    m_releaseTime = now;
    return before == State::moving ? m_fling.end(point, now) : std::nullopt;
}

std::optional<VxPoint> TouchTracker::takeTap(Time now) {
    if (!isTapWaiting() || now - m_releaseTime <= kTapDelay) return {};
    m_state = State::idle;
    return m_last;
}

bool PadRepeat::padRepeat(VxPoint way) {
    constexpr int32_t kMostRepeats = 2;
    const auto counts = [](int32_t& count, int32_t step) {
        if (step != 0) count = step > 0 ? std::max(count, 0) + 1 : std::min(count, 0) - 1;
        return step != 0 && std::abs(count) <= kMostRepeats;
    };
    const bool across = counts(m_count.x, way.x), down = counts(m_count.y, way.y);
    if (!across && !down) reset();
    return across || down;
}

}  // namespace kx::pdf
