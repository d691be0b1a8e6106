#include "engine/pdf4/view/scroller.h"

#include <algorithm>
#include <cmath>

namespace kx::pdf {

namespace {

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

VxPoint Scroller::advance(Time now) {
    m_isFinished = now - m_start >= m_duration;
    const double time =
        m_isFinished ? 1 : std::max(double((now - m_start).count()) / double(m_duration.count()), 0.0);
    const VxPoint before = m_travelled;
    m_travelled = Scaled(m_distance, Viscous(time));
    return {m_travelled.x - before.x, m_travelled.y - before.y};
}

double ZoomProgress(Time elapsed) {
    constexpr double kDuration = 375;
    const double left = 1 - std::clamp(double(elapsed.count()) / kDuration, 0.0, 1.0);
    return 1 - left * left;
}

}  // namespace kx::pdf
