// Recognises the gestures of one finger: drag, fling and tap.
#pragma once

#include <optional>

#include "engine/pdf4/view/scroller.h"

namespace kx::pdf {

// Movements are those of the view, which are opposite to those of the finger.

// Measures the speed of a finger over the last part of its movement.
class FlingTracker {
public:
    void start(VxPoint point, Time now) { m_start = point, m_startTime = m_lastMove = now; }
    void move(VxPoint point, Time now);
    // In pixels per second; empty for a finger that has stopped.
    std::optional<VxPoint> end(VxPoint point, Time now) const;

private:
    VxPoint m_start;
    Time m_startTime{};
    Time m_lastMove{};
};

class TouchTracker {
public:
    // A finger never rests quite still: it moves the view once it has gone further than `slop` pixels.
    void down(VxPoint point, Time now, int32_t slop);
    // For a touch that has stopped the view: it may go on as a drag, but follows no link.
    void refuseTap() { m_canTap = false; }
    // How far to scroll.
    VxPoint move(VxPoint point, Time now);
    // The velocity of a fling, in pixels per second.
    std::optional<VxPoint> up(VxPoint point, Time now);
    // For a touch that is handled elsewhere, or that ended without a release.
    void cancel() { m_state = State::idle; }

    bool isDown() const { return m_state == State::down || m_state == State::moving; }
    // A tap counts only if no second touch follows immediately.
    bool isTapWaiting() const { return m_state == State::released; }
    std::optional<VxPoint> takeTap(Time now);

private:
    enum class State : uint8_t { idle, down, moving, released };

    State m_state = State::idle;
    bool m_canTap = true;
    int32_t m_slop = 0;
    VxPoint m_last;
    Time m_releaseTime{};
    FlingTracker m_fling;
};

// Counts consecutive pushes of a scroll pad in the same direction.
class PadRepeat {
public:
    // True for the first two pushes; the third restarts the count.
    bool padRepeat(VxPoint way);
    void reset() { m_count = {}; }

private:
    VxPoint m_count;  // has the sign of the direction
};

}  // namespace kx::pdf
