#include "engine/pdf4/view/scroller.h"

#include <algorithm>
#include <cmath>

namespace kx::pdf {

namespace {

// With constant deceleration.
double EaseOut(double time) { return 1 - (1 - time) * (1 - time); }

// The movement of a body that is pushed through a viscous fluid and then released.
double Viscous(double time) {
    const auto travel = [](double x) {
        const double start = std::exp(-1.0);
        return x < 1 ? x - (1 - std::exp(-x)) : start + (1 - std::exp(1 - x)) * (1 - start);
    };
    constexpr double kScale = 8;
    return travel(time * kScale) / travel(kScale);
}

VxPoint Scaled(VxPoint point, double factor) {
    return {ToInt(std::round(point.x * factor)), ToInt(std::round(point.y * factor))};
}

}  // namespace

Scroller Scroller::fling(VxPoint velocity, Time now) {
    constexpr double kDeceleration = 1853.2213;  // pixels a second, each second
    constexpr double kSlowest = 50, kFastest = 4000;

    const double given = std::hypot(velocity.x, velocity.y) + 1,
                 speed = std::clamp(given, kSlowest, kFastest);
    const double distance = speed * speed / (2 * kDeceleration);
    return {true, Scaled(velocity, distance / given), Time(ToInt(speed * 1000 / kDeceleration)), now};
}

Scroller Scroller::scroll(VxPoint distance, Time duration, Time now) {
    return {false, distance, duration, now};
}

VxPoint Scroller::advance(Time now) {
    m_isFinished = now - m_start >= m_duration;
    const double time =
        m_isFinished ? 1 : std::max(double((now - m_start).count()) / double(m_duration.count()), 0.0);
    const VxPoint before = m_travelled;
    m_travelled = Scaled(m_distance, m_isFling ? EaseOut(time) : Viscous(time));
    return {m_travelled.x - before.x, m_travelled.y - before.y};
}

double ZoomProgress(Time elapsed) {
    constexpr double kDuration = 375;
    return EaseOut(std::clamp(double(elapsed.count()) / kDuration, 0.0, 1.0));
}

}  // namespace kx::pdf
