// Gradients that spread in rings from a point of what is filled, up to its farthest corner. They are
// GradientType::focus, and have a variant for each point of a grid: so they fit wherever a gradient is kept
// as a type and a variant, or as one number for both.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

// Shares of the width and the height, which may lie outside.
struct RingCentre {
    double x = 0.5;
    double y = 0.5;
};

uint8_t RingVariantOf(RingCentre centre);                 // that of the nearest point
std::optional<RingCentre> RingCentreOf(uint8_t variant);  // nothing for the other variants

// The word processor counts on with these behind its other styles (CFillAttr::gradientStyle).
int32_t RingStyleOf(RingCentre centre);
std::optional<uint8_t> RingVariantOfStyle(int32_t style);
// For files that know no such rings: the most similar one.
int32_t StyleWithoutRings(int32_t style);

}  // namespace kx
