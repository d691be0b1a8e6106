// Tells from the touches of one finger what the user means: a drag, a fling, a tap.
#pragma once

#include <optional>

#include "engine/pdf4/view/scroller.h"

namespace kx::pdf {

// Movements are those of the view, which goes against the finger.

// Measures the speed of a finger over the last stretch of its way.
class FlingTracker {
public:
    void start(VxPoint point, Time now) { m_start = point, m_startTime = m_lastMove = now; }
    void move(VxPoint point, Time now);
    // In pixels a second; none for a finger that has come to rest.
    std::optional<VxPoint> end(VxPoint point, Time now) const;

private:
    VxPoint m_start;
    Time m_startTime{};
    Time m_lastMove{};
};

class TouchTracker {
public:
    void down(VxPoint point, Time now);
    // How far to scroll.
    VxPoint move(VxPoint point, Time now);
    // The velocity of a fling, in pixels a second.
    std::optional<VxPoint> up(VxPoint point, Time now);
    // The touch is taken by something else, or has ended without a release.
    void cancel() { m_state = State::idle; }

    bool isDown() const { return m_state == State::down || m_state == State::moving; }
    // A tap counts only when no second touch follows it at once.
    bool isTapWaiting() const { return m_state == State::released; }
    std::optional<VxPoint> takeTap(Time now);

private:
    enum class State : uint8_t { idle, down, moving, released };

    State m_state = State::idle;
    VxPoint m_last;
    Time m_releaseTime{};
    FlingTracker m_fling;
};

// Counts how often in a row a scroll pad has been pushed one way.
class PadRepeat {
public:
    // True for the first two pushes; the third begins the count anew.
    bool padRepeat(VxPoint way);
    void reset() { m_count = {}; }

private:
    VxPoint m_count;  // has the sign of the way
};

}  // namespace kx::pdf
