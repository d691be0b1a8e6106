// Animated movements of the view to a place, and its zoom.
#pragma once

#include "engine/pdf4/view/fling.h"

namespace kx::pdf {

using Time = Fling::Time;

// A slide by a given distance.
class Scroller {
public:
    Scroller(VxPoint distance, Time duration, Time now)
        : m_distance(distance), m_duration(duration), m_start(now) {}

    // Returns how far the view has to move since the last call.
    VxPoint advance(Time now);
    bool isFinished() const { return m_isFinished; }

private:
    VxPoint m_distance;
    Time m_duration;
    Time m_start;
    VxPoint m_travelled;
    bool m_isFinished = false;
};

// The progress of a zoom animation: from 0 to 1 in 375 ms, fast at first.
double ZoomProgress(Time elapsed);

}  // namespace kx::pdf
