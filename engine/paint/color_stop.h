// The colours that a gradient runs through, where the two at its ends do not tell all.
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

// By their positions. Two may share one: there the colour changes at once.
using ColorStops = std::vector<ColorStop>;

}  // namespace kx
