/*
 * Tests the building of point lists from curves, ellipses, arcs, pies and splines, and two helpers
 * for angles and lines. The append methods add to what an array holds, while the set methods
 * replace it, which is why an array can be reused with or without clear(). The y axis points down,
 * and positive angles run counterclockwise from three o'clock.
 */
#include "engine/paint/point_arrays.h"

#include <gtest/gtest.h>

#include <vector>

namespace kx {
namespace {

std::vector<VxPoint> List(const PointArray& points) { return {points.begin(), points.end()}; }

TEST(PointArray, FlattensCurves) {
    struct Case {
        const char* name;
        VxPoint control[4];
        std::vector<VxPoint> points;
    };
    // A curve that is straight or smaller than a pixel is reduced to its two ends.
    const Case cases[] = {
        {"within a pixel", {{5, 5}, {6, 5}, {5, 6}, {6, 6}}, {{5, 5}, {6, 6}}},
        {"straight", {{0, 0}, {30, 30}, {60, 60}, {90, 90}}, {{0, 0}, {90, 90}}},
    };
    for (const Case& c : cases) {
        PointArray points;
        points.appendBezier(c.control);
        EXPECT_EQ(List(points), c.points) << c.name;
    }

    const VxPoint bow[] = {{0, 0}, {0, 80}, {100, 80}, {100, 0}};
    PointArray points;
    EXPECT_TRUE(points.appendPolyBezier(bow));
    EXPECT_EQ(points.at(0), bow[0]);
    EXPECT_EQ(points.at(points.count() - 1), bow[3]);
    // The curve is lowest halfway, at 80 * 3/8 + 80 * 3/8 = 60, well short of its control points.
    // The bounds hold the largest coordinate itself, not one more.
    EXPECT_EQ(points.getBounds().bottom, 60);
    EXPECT_FALSE(points.appendPolyBezier(std::span(bow).first(3)));
    // Differences between these coordinates don't fit into 32 bits.
    const VxPoint huge[] = {{INT32_MIN, 0}, {INT32_MAX, 5}, {INT32_MIN, INT32_MAX}, {INT32_MAX, INT32_MIN}};
    EXPECT_TRUE(points.appendPolyBezier({huge, 4}));
}

TEST(PointArray, Ellipses) {
    PointArray full;
    full.setFullEllipse(10, 20, 101, 51);
    // A width of 101 pixels from 10 on ends at 110, as the last pixel is included.
    EXPECT_EQ(full.getBounds(), VxRect(10, 20, 110, 70));
    EXPECT_EQ(full.at(0), VxPoint(110, 45));

    PointArray dot;
    dot.setFullEllipse(3, 4, 1, 1);
    EXPECT_EQ(List(dot), std::vector(52, VxPoint(3, 4)));

    // Backwards from three o'clock: the quarter below it, from its far end.
    PointArray arc;
    // 5760 is a full turn, so angles count sixteenths of a degree and -1440 is a quarter.
    arc.setEllipse(0, 0, 201, 201, 0, -1440);
    EXPECT_EQ(arc.getBounds(), VxRect(100, 100, 200, 200));
    EXPECT_GT(arc.at(0).x, arc.at(arc.count() - 1).x);
    arc.setEllipse(0, 0, 201, 201, 0, 0);
    EXPECT_TRUE(arc.isEmpty());

    VxMatrix2D twice;
    twice.a = 2;
    full.setEllipse(0, 0, 51, 51, 0, 5760, twice);
    EXPECT_EQ(full.getBounds(), VxRect(0, 0, 100, 50));
}

TEST(PointArray, ArcsAndPies) {
    PointArray arc;
    arc.appendArc(0, 0, 100, 100, 0, 90, false, false);
    EXPECT_EQ(arc.at(0), VxPoint(100, 50));
    EXPECT_NEAR(arc.at(arc.count() - 1).x, 50, 2);
    EXPECT_EQ(arc.getBounds().bottom, 50);
    arc.clear();
    // The last flag sends the arc the long way round, through the left edge.
    arc.appendArc(0, 0, 100, 100, 0, 90, false, true);
    EXPECT_EQ(arc.getBounds().left, 0);

    PointArray pie;
    pie.setPie({0, 0, 100, 100}, {100, 50}, {50, 0});
    // A pie starts and ends at its centre. The two given points only set the directions of its
    // sides.
    EXPECT_EQ(pie.at(0), VxPoint(50, 50));
    EXPECT_EQ(pie.at(pie.count() - 1), VxPoint(50, 50));
    EXPECT_EQ(pie.getBounds(), VxRect(50, 0, 100, 50));
}

TEST(PointArray, Splines) {
    PointArray spline;
    EXPECT_TRUE(spline.setSplineBezier(std::vector<VxPoint>{{0, 0}, {10, 0}, {10, 20}}));
    // The result is control points, not a flattened curve: the ends, and between them the middles
    // of both legs, (5, 0) and (10, 10).
    EXPECT_EQ(List(spline), (std::vector<VxPoint>{{0, 0}, {5, 0}, {10, 10}, {10, 20}}));
    EXPECT_FALSE(spline.setSplineBezier(std::vector<VxPoint>{{0, 0}, {10, 0}}));
}

TEST(PointArray, AnglesAndPlacesOnALine) {
    EXPECT_DOUBLE_EQ(AngleOfVector({0, 0}, {0, -5}), 90);
    EXPECT_DOUBLE_EQ(AngleOfVector({0, 0}, {-5, 0}), 180);
    EXPECT_NEAR(AngleOfVector({0, 0}, {5, 5}), 315, 1e-6);
    EXPECT_NEAR(AngleOfVector({0, 0}, {-5, 5}), 225, 1e-6);

    // The line falls by one for every two columns, so it passes (30, 20), and (30, 25) lies five
    // below it.
    const VxPoint a(10, 10), b(50, 30);
    EXPECT_EQ(ClassifyPointOnLine(a, b, {30, 20}), PointOnLine::between);
    EXPECT_EQ(ClassifyPointOnLine(a, b, {0, 5}), PointOnLine::before);
    EXPECT_EQ(ClassifyPointOnLine(a, b, {70, 40}), PointOnLine::beyond);
    EXPECT_EQ(ClassifyPointOnLine(a, b, {30, 25}), PointOnLine::off);
}

}  // namespace
}  // namespace kx
