// Rotates and scales points of the view. The rounding of each function is specified, because pixel positions
// depend on it.
//
// Angles are in degrees, mathematically positive; on the screen, where y grows downwards, that is clockwise.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

// Truncates toward zero.
void RotatePoint(VxPoint centre, VxPoint& point, double angle);
// Rounds halves away from zero.
void ScalePointAboutUniform(VxPoint centre, VxPoint& point, double scale);

struct ViewSize {
    int32_t width;
    int32_t height;
};

// For a view that is rotated by 90, 180 or 270 degrees; `view` is the size of the unrotated screen.
VxRect RotateRectForView(const VxRect& rect, int angle, ViewSize view);
VxPoint RotatePointForView(VxPoint point, int angle, ViewSize view);

}  // namespace kx
