/*
 * Checks how stored freeform data becomes a drawable outline. Formulas are first evaluated alone
 * against a frame and adjust values. Then literal points and segments go through Shape(), which
 * unpacks them into a CustomGeometry, and outline(width, height, ...) scales the shape's frame to
 * this size, so results are compared in output units. The last tests change a ShapeGeometry
 * between two outlines and cover helpers for angles and quadrants.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/shape/geometry/arc_math.h"
#include "engine/shape/geometry/custom_geometry.h"
#include "engine/shape/geometry/shape_geometry.h"

namespace kx {
namespace {

// Each case is evaluated by itself as formula 0. High bits of the operation mark operands that are
// references and not numbers: 0x2000 stands for a, 0x4000 for b. So 0x6001 multiplies the adjust
// values behind 327 and 328 and divides by c: 5400 * 90 / 100 = 4860. A reference to the formula
// itself or to none counts as 0, which leaves 0 + 5 - 0 = 5.
TEST(ShapeFormulas, ComputeWhatDocumentsStore) {
    struct Case {
        uint16_t operation;
        int16_t a, b, c;
        double result;
    };
    const int32_t adjusts[] = {5400, 90};
    const ShapeFrame frame{.width = 21600, .height = 10800, .adjusts = adjusts};
    for (const Case& c : std::initializer_list<Case>{
             {0x2000, 327, 100, 40, 5460},    // an adjust value and two numbers
             {0x6001, 327, 328, 100, 4860},   // a product of both
             {1, 7, 3, 0, 21},                // 0 doesn't divide
             {0x2002, 11, 0, 0, 10800},       // half the frame's width
             {6, -1, 10, 20, 20},             //
             {7, 3, 4, 0, 5},                 //
             {8, 1, 1, 0, 45},                // the angle of a point
             {9, 1000, 30, 0, 500},           // a sine of degrees
             {20, 10, 50, 40, 40},            // a value kept between two
             {128, 3, 0, 5, 4},               //
             {129, 21600, 10800, 90, 10800},  // a point turned about the middle
             {60, 1, 2, 3, 0},                // no such operation
             {0x2000, 0x400, 5, 0, 5},        // refers to itself
             {0x2000, 0x409, 5, 0, 5},        // refers to nothing
         }) {
        const std::vector<ShapeFormula> formulas{ShapeFormula::fromRecord(c.operation, c.a, c.b, c.c)};
        EXPECT_NEAR(ShapeFormulas(formulas, frame).formulaValue(0), c.result, 1e-6) << c.operation;
    }
}

// Coordinates are taken as raw bits, since a caller may have set the tag of a length, an angle or
// a formula in them. Segments use up the vertices in order, so the order of the points matters.
CustomGeometry Shape(std::initializer_list<VxPoint> points, std::vector<PathSegment> segments) {
    CustomGeometry shape;
    for (VxPoint point : points)
        shape.vertices.push_back({unpackCoordinate(static_cast<uint32_t>(point.x)),
                                  unpackCoordinate(static_cast<uint32_t>(point.y))});
    shape.segments = std::move(segments);
    return shape;
}

constexpr int32_t kLength = 0x40000000, kAngle = 0x20000000;

TEST(CustomGeometry, JoinsPointsAsTheSegmentsSay) {
    // A circle, three times: by angles, by quarters, and by points of its box.
    const CustomGeometry circles[] = {
        Shape({{10800, 10800}, {kLength | 10800, kLength | 10800}, {kAngle | 90, kAngle | 450}},
              {{5, 1}, {16, 0}}),
        Shape({{10800, 0}, {21600, 10800}, {10800, 21600}, {0, 10800}, {10800, 0}},
              {{4, 1}, {14, 4}, {16, 0}, {17, 0}}),
        Shape({{0, 0}, {21600, 21600}, {21600, 10800}, {21600, 10800}}, {{11, 1}, {16, 0}}),
    };
    for (const CustomGeometry& circle : circles) {
        const ShapeOutline outline = circle.outline(2000, 1000, {});
        ASSERT_EQ(outline.paths.size(), 1u);
        const OutlinePath& path = outline.paths[0];
        EXPECT_EQ(std::count(path.commands.begin(), path.commands.end(), PathCommand::curveTo), 4);
        // The start and the end of each curve lie at multiples of three, with two control points
        // between them. Dividing by half the width and half the height turns the ellipse into a
        // circle of radius 1 around (1, 1).
        for (size_t i = 0; i < path.points.size(); i += 3)
            EXPECT_NEAR(std::hypot(path.points[i].x / 1000 - 1, path.points[i].y / 500 - 1), 1, 1e-3);
    }
}

// One sweep is a turn and a quarter, the other a billion turns and a quarter. Surplus turns must
// be dropped before curves are made, or the path would grow with them; the remaining quarter still
// decides where the arc ends, at y = -100.
TEST(OutlinePath, AnArcOfManyTurnsIsNoLongerThanOneOfTwo) {
    OutlinePath once, often, never;
    once.arcTo({}, 100, 100, 0, -450);
    often.arcTo({}, 100, 100, 0, -360e9 - 90);
    never.arcTo({}, 100, 100, 0, INFINITY);
    EXPECT_EQ(often.commands, once.commands);
    EXPECT_NEAR(often.points.back().y, -100, 1e-3);
    EXPECT_TRUE(never.commands.empty());
}

TEST(CustomGeometry, AnArcBehindAClosedFigureIsNotJoinedToIt) {
    // A square, then a half of the circle in it.
    const CustomGeometry shape = Shape(
        {{0, 0}, {21600, 0}, {21600, 21600}, {0, 21600}, {0, 0}, {21600, 21600}, {21600, 10800}, {0, 10800}},
        {{4, 1}, {1, 3}, {16, 0}, {9, 1}, {16, 0}});
    const OutlinePath path = shape.outline(1000, 1000, {}).paths.at(0);
    using enum PathCommand;
    EXPECT_EQ(path.commands,
              (std::vector{moveTo, lineTo, lineTo, lineTo, close, moveTo, curveTo, curveTo, close}));
    EXPECT_NEAR(path.points[4].x, 1000, 1e-3);
    EXPECT_NEAR(path.points[4].y, 500, 1e-3);
}

// Counts ask for more points than there are or are negative, one segment code is unknown, and the
// frame has no size to divide by. Whatever is drawn then, its coordinates have to be finite.
TEST(CustomGeometry, SurvivesWhatNoShapeWouldSay) {
    CustomGeometry shape = Shape({{0, 0}, {21600, 21600}}, {{2, 7}, {4, -3}, {9, 30000}, {99, 1}, {1, 1}});
    shape.frame = {0, 0, 0, 0};
    shape.formulas = {ShapeFormula::fromRecord(1 | 0x8000, 5, 1, 320)};
    shape.vertices.push_back({unpackCoordinate(0x80000000), unpackCoordinate(0xA0000007)});
    for (const OutlinePath& path : shape.outline(100, 100, {}).paths)
        for (ShapePoint point : path.points) EXPECT_TRUE(std::isfinite(point.x) && std::isfinite(point.y));
}

TEST(CustomGeometry, StretchesOnlyItsFarEdge) {
    CustomGeometry shape = Shape({{10800, 0}, {21600, 21600}}, {});
    shape.stretchesX = true;
    const std::vector<ShapePoint> points = shape.outline(3000, 1000, {}).paths[0].points;
    // In the middle x is still scaled like the height: 10800 * 1000 / 21600 = 500, where plain
    // scaling would give 1500. The far edge takes up the rest and reaches 3000.
    EXPECT_NEAR(points[0].x, 500, 1e-6);
    EXPECT_NEAR(points[1].x, 3000, 1e-6);
}

TEST(CustomGeometry, AnEmptyFrameReachesAsFarAsThePoints) {
    // The sign bit marks a reference to a formula, here to number 0, which gives 1400. The points
    // then reach 1400 by 700, which must be known before the scale can be taken.
    constexpr int32_t kFormula = INT32_MIN;
    CustomGeometry shape = Shape({{0, 0}, {kFormula, 0}, {kFormula, 700}}, {});
    shape.frame = {};
    shape.formulas = {ShapeFormula::fromRecord(1, 2800, 1, 2)};  // 2800 * 1 / 2
    const std::vector<ShapePoint> points = shape.outline(3000, 1000, {}).paths[0].points;
    EXPECT_NEAR(points[1].x, 3000, 1e-6);
    EXPECT_NEAR(points[2].y, 1000, 1e-6);
}

TEST(ShapeGeometry, FollowsItsChanges) {
    ShapeGeometry shape(5);
    shape.setSize(1000, 1000);
    EXPECT_NEAR(shape.outline().paths[0].points[1].x, 500, 1);
    shape.setAdjust(0, 21600);
    EXPECT_NEAR(shape.outline().paths[0].points[1].x, 1000, 1);
    shape.setCustom(std::make_shared<CustomGeometry>(Shape({{0, 0}, {21600, 0}, {0, 21600}}, {})));
    EXPECT_EQ(shape.outline().paths[0].points.size(), 3u);
}

TEST(ArcMath, AnglesAndQuadrants) {
    for (auto [point, angle] :
         {std::pair{ShapePoint{1, -1}, 45}, {{-1, -1}, 135}, {{-1, 1}, 225}, {{1, 1}, 315}})
        EXPECT_NEAR(pointDirection({0, 0}, point), angle, 1e-3);
    const ArcAngles corrected = correctArcAngles(200, 100, {45, 180});
    // On an ellipse twice as wide as high the angle becomes atan(2 * tan 45) = 63.43 degrees; an
    // angle on an axis stays.
    EXPECT_NEAR(corrected.start, 63.43, 0.01);
    EXPECT_EQ(corrected.end, 180);
    EXPECT_EQ(rotatedExtents({0, 0}, {100, 50}, 0, 1), VxPoint(50, 100));

    EXPECT_EQ(QuadrantOf({0, 0}, {0, 5}), Quadrant::rightAbove);
    // The right end of the axis is 360, not 0. One unit above it the direction is atan(1 / 50) or
    // 1.15 degrees, given as the whole number 1.
    for (auto [point, angle] :
         {std::pair{VxPoint{50, 0}, 90}, {{0, 50}, 180}, {{50, 100}, 270}, {{100, 50}, 360}, {{100, 49}, 1}})
        EXPECT_EQ(EllipsePointAngle(0, 0, 100, 100, point), angle);
}

}  // namespace
}  // namespace kx
