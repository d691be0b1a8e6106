/*
 * Pins down the arithmetic of points, rectangles and rotation, above all at its edges. Rectangles
 * include both their end coordinates, and y grows downwards while angles run counter-clockwise.
 * The printers let a failed comparison show coordinates.
 */
#include "engine/common/geometry.h"

#include <gtest/gtest.h>

namespace kx {

// Has to stand in the namespace of the type, where the test library looks it up by argument.
void PrintTo(const VxPoint& p, std::ostream* out) { *out << p.x << "," << p.y; }
void PrintTo(const VxRect& r, std::ostream* out) {
    *out << r.left << "," << r.top << "," << r.right << "," << r.bottom;
}

namespace {

TEST(VxRect, MeasuresInclusively) {
    EXPECT_EQ(VxRect(10, 0, 10, 5).width(), 1);
    // Reversed sides count inclusively as well: 5 - 10 is -5, and one more makes -6.
    EXPECT_EQ(VxRect(10, 0, 5, 5).width(), -6);
    EXPECT_EQ(VxRect().width(), 0);
    // The difference wraps to -1, which then counts as reversed and gives -2.
    EXPECT_EQ(VxRect(INT32_MIN, 0, INT32_MAX, 0).width(), -2) << "wraps, as on the phone";
    // Halves are cut towards zero on both sides of it.
    EXPECT_EQ(VxRect(0, 0, 5, 5).center(), VxPoint(2, 2));
    EXPECT_EQ(VxRect(0, 0, -5, -5).center(), VxPoint(-2, -2));
}

TEST(VxRect, MovesOnlySidesThatAreSet) {
    EXPECT_EQ(VxRect(0, 0, VxRect::kUnset, 20).offsetBy(5, 5), VxRect(5, 5, VxRect::kUnset, 25));
    VxRect rect(1, 2, 11, 12);
    rect.moveTo({5, 5});
    EXPECT_EQ(rect, VxRect(5, 5, 15, 15));
}

TEST(VxRect, Overlaps) {
    const VxRect a(0, 0, 10, 10), corner(10, 10, 20, 20), apart(20, 20, 30, 30);
    VxRect overlap;
    EXPECT_FALSE(overlap.intersect(a, apart));
    EXPECT_EQ(overlap, VxRect());
    EXPECT_TRUE(overlap.intersect(a, corner));
    EXPECT_EQ(overlap, VxRect(10, 10, 10, 10));
    EXPECT_TRUE(a.intersects(corner));
    // Sharing a single corner point is an overlap above but not a strict one.
    EXPECT_FALSE(overlap.intersectStrict(a, corner));
    EXPECT_EQ(overlap, VxRect(0, 0, 0, 0));
}

TEST(VxRect, SubtractsABand) {
    struct Case {
        const char* what;
        VxRect b;
        bool isLeft;
        VxRect rest;
    };
    const VxRect a(0, 0, 10, 10), before(1, 2, 3, 4);
    for (auto [what, b, isLeft, rest] : std::initializer_list<Case>{
             {"top", {-5, -5, 15, 4}, true, {0, 4, 10, 10}},
             {"bottom", {-5, 6, 15, 15}, true, {0, 0, 10, 6}},
             {"left", {-5, -5, 4, 15}, true, {4, 0, 10, 10}},
             {"right", {6, -5, 15, 15}, true, {0, 0, 6, 10}},
             {"all", {-5, -5, 15, 15}, false, before},
             {"a hole", {2, 2, 4, 4}, true, before},
             {"nothing, above", {-5, -9, 15, -5}, true, a},
             {"nothing, below", {-5, 15, 15, 19}, true, a},
             {"the middle", {-5, 4, 15, 6}, false, before},
         }) {
        // Starting from a known value shows where subtract leaves its result alone: when it
        // returns false, and for a hole, where it returns true.
        VxRect result = before;
        EXPECT_EQ(result.subtract(a, b), isLeft) << what;
        EXPECT_EQ(result, rest) << what;
    }
}

TEST(Geometry, PointsAndAngles) {
    // The low half is x and the high half is y, each signed, so 0xFFFF becomes -1.
    EXPECT_EQ(VxPoint::fromPackedShorts(0xFFFF0001), VxPoint(1, -1));
    double x, y;
    VxMatrix2D{2, 0, 0, 2, 1, 0}.transformPoint(3, 4, x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(7.0, 8.0));

    VxPoint point(110, 50);
    // A quarter turn takes the point from the right of the centre to above it.
    RotatePointAround({100, 50}, point, 90);
    EXPECT_EQ(point, VxPoint(100, 40));
    RotatePointAround({100, 50}, point, 360);
    EXPECT_EQ(point, VxPoint(100, 40));
    EXPECT_EQ(VectorAngleDegrees({0, 0}, {0, -5}), 90);
    EXPECT_NEAR(VectorAngleDegrees({0, 0}, {5, 5}), 315, 1e-6);
    EXPECT_NEAR(VectorAngleDegrees({0, 0}, {-5, -5}), 135, 1e-6);
}

}  // namespace
}  // namespace kx
