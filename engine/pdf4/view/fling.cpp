/*
 * Turns the speed of a finger into a movement that slows down evenly: the constructor fixes the
 * whole distance and duration, and advance() hands out the distance in steps until the time is up.
 */
#include "engine/pdf4/view/fling.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"

namespace kx::pdf {

static VxPoint Scaled(VxPoint point, double factor) {
    return {ToInt(std::round(point.x * factor)), ToInt(std::round(point.y * factor))};
}

Fling::Fling(VxPoint velocity, Time start) : m_start(start) {
    constexpr double kDeceleration = 1853.2213;  // pixels a second, each second
    constexpr double kSlowest = 50, kFastest = 4000;

    // At rest, `given` would be zero and the division below would fail.
    if (velocity == VxPoint()) return;
    const double given = std::hypot(velocity.x, velocity.y), speed = std::clamp(given, kSlowest, kFastest);
    m_distance = Scaled(velocity, speed * speed / (2 * kDeceleration) / given);
    m_duration = Time(ToInt(speed * 1000 / kDeceleration));
}

VxPoint Fling::advance(Time now) {
    if (!isMoving()) return {};
    const double time = std::clamp(double((now - m_start).count()) / double(m_duration.count()), 0.0, 1.0);
    const VxPoint before = m_travelled;
    // Rounded from the whole distance each time, so that errors do not add up.
    m_travelled = Scaled(m_distance, 1 - (1 - time) * (1 - time));
    if (time == 1) m_duration = {};
    return {m_travelled.x - before.x, m_travelled.y - before.y};
}

}  // namespace kx::pdf
