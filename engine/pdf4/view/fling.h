// How the pages go on moving once the finger has left the screen.
#pragma once

#include <chrono>

#include "engine/common/geometry.h"

namespace kx::pdf {

class Fling {
public:
    // Of any clock. It is always passed as a parameter, so that tests need not wait.
    using Time = std::chrono::milliseconds;
    // In pixels a second: a faster one turns a page that is shown singly.
    static constexpr int32_t kTurningSpeed = 500;

    Fling() = default;  // at rest
    // In pixels a second, up to a limit.
    explicit Fling(VxPoint velocity, Time start = {});

    // Returns how far the view has to move since the last call.
    VxPoint advance(Time now);
    bool isMoving() const { return m_duration != Time(); }

private:
    VxPoint m_distance;
    VxPoint m_travelled;
    Time m_start{};
    Time m_duration{};
};

}  // namespace kx::pdf
