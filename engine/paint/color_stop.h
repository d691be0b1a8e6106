// The colour stops of gradients with more than two colours.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

struct ColorStop {
    double position = 0;  // from 0 at the gradient's start to 1 at its end
    uint32_t color = 0;   // 0x00BBGGRR
    uint8_t opacity = 255;

    friend bool operator==(const ColorStop&, const ColorStop&) = default;
};

// Sorted by position. Two stops at the same position give an abrupt change.
using ColorStops = std::vector<ColorStop>;

}  // namespace kx
