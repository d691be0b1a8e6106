// Turning and scaling points of the view. Where a pixel lands depends on the rounding, so it is part of what
// each function promises.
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

// For a view that is turned by a quarter, a half or three quarters; `view` is the size of the unturned
// screen.
VxRect RotateRectForView(const VxRect& rect, int angle, ViewSize view);
VxPoint RotatePointForView(VxPoint point, int angle, ViewSize view);

}  // namespace kx
