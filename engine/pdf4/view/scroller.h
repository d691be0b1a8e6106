// Animated movements of the view: a fling that slows down, and a scroll by a given distance.
#pragma once

#include <chrono>

#include "engine/common/geometry.h"

namespace kx::pdf {

// The time of a monotonic clock. It is always passed as a parameter, so that tests need not wait.
using Time = std::chrono::milliseconds;

class Scroller {
public:
    // In pixels a second.
    static Scroller fling(VxPoint velocity, Time now);
    static Scroller scroll(VxPoint distance, Time duration, Time now);

    // Returns how far the view has to move since the last call.
    VxPoint advance(Time now);
    bool isFinished() const { return m_isFinished; }
    Time duration() const { return m_duration; }

private:
    Scroller(bool isFling, VxPoint distance, Time duration, Time now)
        : m_isFling(isFling), m_distance(distance), m_duration(duration), m_start(now) {}

    bool m_isFling;
    VxPoint m_distance;
    Time m_duration;
    Time m_start;
    VxPoint m_travelled;
    bool m_isFinished = false;
};

// The progress of a zoom animation: from 0 to 1 in 375 ms, fast at first.
double ZoomProgress(Time elapsed);

}  // namespace kx::pdf
