#include "engine/common/transform_3d.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

void ExpectCorners(const Tilt& tilt, const PointF (&expected)[4]) {
    PointF corners[] = {{0, 0}, {200, 0}, {200, 100}, {0, 100}};
    ProjectRectCorners(corners, {100, 50}, tilt, 96, 100);
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR(corners[i].x, expected[i].x, 0.1) << i;
        EXPECT_NEAR(corners[i].y, expected[i].y, 0.1) << i;
    }
}

TEST(Transform3D, ProjectsTheCornersOfARectangle) {
    ExpectCorners({}, {{0, 0}, {200, 0}, {200, 100}, {0, 100}});
    ExpectCorners({.z = 90}, {{150, -50}, {150, 150}, {50, 150}, {50, -50}});
    ExpectCorners({.x = 60}, {{0, 25}, {200, 25}, {200, 75}, {0, 75}});
    // The eye is 588 pixels away: the side that comes 50 nearer looks larger, the other one smaller.
    ExpectCorners({.y = 30, .fieldOfView = 90},
                  {{5.35f, -4.65f}, {179.8f, 3.9f}, {179.8f, 96.1f}, {5.35f, 104.65f}});
}

}  // namespace
}  // namespace kx
