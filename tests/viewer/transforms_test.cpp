/*
 * Checks the integer arithmetic that turns and scales points and rectangles: which way a quarter
 * turn goes and where halves are rounded.
 */
#include "engine/viewer/view/transforms.h"

#include <gtest/gtest.h>

namespace kx {

// GoogleTest finds these through the namespace of their argument, so they have to stay in kx,
// outside the unnamed namespace.
void PrintTo(const VxPoint& p, std::ostream* out) { *out << p.x << "," << p.y; }
void PrintTo(const VxRect& r, std::ostream* out) {
    *out << r.left << "," << r.top << "," << r.right << "," << r.bottom;
}

namespace {

TEST(Transforms, RoundAsPromised) {
    VxPoint point(10, 0);
    RotatePoint({}, point, 90);
    EXPECT_EQ(point, VxPoint(0, 10));
    RotatePoint({5, 5}, point, 0);
    EXPECT_EQ(point, VxPoint(0, 10));

    // Halves go away from zero: 1.5 becomes 2 and -1.5 becomes -2.
    point = {3, -3};
    ScalePointAboutUniform({}, point, 0.5);
    EXPECT_EQ(point, VxPoint(2, -2));
}

// On a screen of 480 x 800, turned by each quarter.
TEST(Transforms, TurnWithTheView) {
    const ViewSize view{480, 800};
    const VxRect rect(10, 20, 110, 60);
    struct Case {
        int angle;
        VxRect rect;
        VxPoint corner;
    };
    // At 90 the rectangle's x is 800 - y, so 20 to 60 becomes 740 to 780. The point goes the other
    // way: its y is 800 - 10.
    for (auto [angle, turned, corner] : std::initializer_list<Case>{
             {0, {10, 20, 110, 60}, {10, 20}},
             {90, {740, 10, 780, 110}, {20, 790}},
             {180, {370, 740, 470, 780}, {470, 780}},
             {270, {20, 370, 60, 470}, {460, 10}},
             {-90, {20, 370, 60, 470}, {460, 10}},
         }) {
        EXPECT_EQ(RotateRectForView(rect, angle, view), turned) << angle;
        EXPECT_EQ(RotatePointForView(rect.topLeft(), angle, view), corner) << angle;
    }
}

}  // namespace
}  // namespace kx
