// Tells from the touches of one finger what the user means: a drag, a fling, a tap.
#pragma once

#include <optional>

#include "engine/pdf4/view/scroller.h"

namespace kx::pdf {

// Movements are those of the view, which goes against the finger.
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
    Time m_lastTime{};
    VxPoint m_start;  // of the stretch over which the velocity is measured
    Time m_startTime{};
};

}  // namespace kx::pdf
