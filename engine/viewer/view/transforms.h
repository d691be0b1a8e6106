// Turning and scaling points of the view. Where a pixel lands depends on the rounding, so it is part of what
// each function promises.
//
// Angles are in degrees, mathematically positive; on the screen, where y grows downwards, that is clockwise.
#pragma once

#include <cstdint>
#include <utility>

#include "engine/common/memory/shared_buffer.h"

namespace kx {

// Start and end of the marked ranges in a paragraph.
using CIndexPairArray = CBufferArray<std::pair<int32_t, int32_t>>;

// Truncate toward zero.
void RotatePoint(VxPoint centre, VxPoint& point, double angle);
void RotatePointArray(VxPoint centre, CPointArray& points, double angle);

// Round halves away from zero.
void ScalePointAbout(VxPoint centre, VxPoint& point, double sx, double sy);
void ScaleRectAbout(VxPoint centre, VxRect& rect, double sx, double sy);
inline void ScalePointAboutUniform(VxPoint centre, VxPoint& point, double s) {
    ScalePointAbout(centre, point, s, s);
}
inline void ScaleRectAboutUniform(VxPoint centre, VxRect& rect, double s) {
    ScaleRectAbout(centre, rect, s, s);
}

struct ViewSize {
    int32_t width;
    int32_t height;
};

// For a view that is turned by a quarter, a half or three quarters; `view` is the size of the unturned
// screen.
VxRect RotateRectForView(const VxRect& rect, int angle, ViewSize view);
VxPoint RotatePointForView(VxPoint point, int angle, ViewSize view);

// The part of the page that the window shows, measured from the page's corner.
VxRect WindowInPage(const VxRect& page, const VxRect& window);

}  // namespace kx
