// The directions of linear gradients in drawing records and in VML.
#pragma once

#include <cstdint>

namespace kx {

struct GradientDirection {
    int32_t angle = 0;        // 0, -45, -90 or -135
    bool isReversed = false;  // from the end of that direction to its start

    // The nearest one. Files have the same direction with either sign: -90 and 90 both run across.
    static GradientDirection nearest(double degrees);
};

}  // namespace kx
