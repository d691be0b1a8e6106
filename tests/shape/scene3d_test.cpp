/*
 * Checks solids made from flat outlines by the pixels they leave on a small page. ContourSet puts
 * the outlines in order and settles their direction. Scene3D is then led through setupView(),
 * extrude(), project() and the two drawing calls, which Solid::draw() wraps in this order. Samples
 * are taken at fixed pixels on the front, on the sides and beside them.
 */
#include "engine/shape/effect3d/scene3d.h"

#include <gtest/gtest.h>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/shape/effect3d/contours.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

constexpr VxRect kBox(0, 0, 1500, 1500);  // 100 x 100 pixels
// Moves the front of the box to pixels 40 to 140 across and 60 to 160 down; the samples in the
// tests count on this.
constexpr SceneView kView{.offset = {40, 60}};
constexpr uint32_t kColor = 0x60C0FF;

std::vector<std::vector<VxPoint>> Square(int32_t inset = 0) {
    const int32_t far = 1500 - inset;
    return {{{inset, inset}, {far, inset}, {far, far}, {inset, far}}};
}

TEST(Contours, RunByWhatLiesAroundThem) {
    for (const bool isReversed : {false, true}) {
        ContourSet set;
        // The order of the squares isn't that of their nesting: the second is the outermost, the
        // first a hole in it and the third an island in the hole. Direction has to follow the
        // nesting, whichever way the points ran before.
        for (int32_t inset : {200, 0, 400}) {
            std::vector<VxPoint> points = Square(inset)[0];
            points.push_back(points.back());
            if (isReversed) std::ranges::reverse(points);
            set.contours.push_back({points});
        }
        EXPECT_TRUE(set.prepare());
        auto runsClockwise = [&](size_t i) {
            const std::vector<VxPoint>& p = set.contours[i].points;
            EXPECT_EQ(p.size(), 4u);
            // The cross product of the first two edges. As y grows downwards, a positive one means
            // clockwise.
            return (p[1].x - p[0].x) * (p[2].y - p[1].y) - (p[1].y - p[0].y) * (p[2].x - p[1].x) > 0;
        };
        EXPECT_FALSE(runsClockwise(0));
        EXPECT_TRUE(runsClockwise(1));
        EXPECT_TRUE(runsClockwise(2));
    }
    ContourSet line{{{{{0, 0}, {100, 0}}}}};
    EXPECT_FALSE(line.prepare());
    EXPECT_FALSE(line.contours[0].isClosed);
}

struct Solid {
    Object3DProperties object;
    Scene3DProperties style;

    // Sides are painted first and the front over them, so that the front hides what lies behind
    // it.
    void draw(TestCanvas& page, std::vector<std::vector<VxPoint>> outline, bool isLit = true) const {
        Scene3D scene(object, style);
        scene.isLit = isLit;
        ASSERT_TRUE(scene.setupView(kBox));
        scene.extrude(std::move(outline), kColor);
        scene.project();
        scene.drawSidesFilled(page.painter, kView);
        scene.drawFrontFilled(page.painter, kView);
    }
};

TEST(Scene3D, LightsAFrontAndTwoSides) {
    TestCanvas page(200, 200);
    Solid().draw(page, Square());
    const uint16_t front = page.at(80, 110), top = page.at(100, 52), right = page.at(145, 100);
    EXPECT_EQ(front, ColorToRgb565(kColor));
    // The light comes from the right.
    EXPECT_LT(top, right);
    EXPECT_LT(right, front);
    EXPECT_EQ(page.at(35, 110), 0xFFFF);
    EXPECT_EQ(page.at(80, 165), 0xFFFF);

    TestCanvas unlit(200, 200);
    Solid().draw(unlit, Square(), false);
    EXPECT_EQ(unlit.at(100, 52), front);
    EXPECT_EQ(unlit.at(145, 100), front);
}

TEST(Scene3D, ShowsTheInsideOfHoles) {
    std::vector<std::vector<VxPoint>> frame = Square();
    frame.push_back(Square(450)[0]);
    TestCanvas page(200, 200);
    Solid().draw(page, frame);
    // Light from the right falls on the hole's left wall, which is seen from there.
    EXPECT_EQ(page.at(50, 110), ColorToRgb565(kColor));
    // The hole covers pixels 70 to 110 across and 90 to 130 down. This one lies just inside it, so
    // it must show a shaded wall, neither the paper nor the lit front.
    EXPECT_NE(page.at(72, 118), 0xFFFF);
    EXPECT_NE(page.at(72, 118), ColorToRgb565(kColor));
}

TEST(Scene3D, StandsWhereTheFlatShapeStood) {
    Solid solid;
    for (const bool isParallel : {false, true})
        for (const int32_t x : {-1250000, 0, 1250000}) {
            solid.style.isParallel = isParallel;
            solid.style.viewpointX = solid.style.viewpointY = x;
            for (const double angle : {0.0, 90.0}) {
                solid.style.rotationZ = angle;
                TestCanvas page(200, 200);
                solid.draw(page, Square());
                // These pixels lie 6 inside three corners of the flat square. The front has to
                // cover them from each viewpoint, and a quarter turn brings a square onto itself.
                for (const VxPoint corner : {VxPoint(46, 66), VxPoint(134, 66), VxPoint(134, 154)})
                    EXPECT_EQ(page.at(corner.x, corner.y), ColorToRgb565(kColor))
                        << isParallel << x << " " << angle << " " << corner.x;
            }
        }
}

TEST(Scene3D, RefusesWhatCannotBeSeen) {
    Scene3DProperties style;
    style.viewpointX = style.viewpointY = style.viewpointZ = 0;
    EXPECT_FALSE(Scene3D({}, style).setupView(kBox));

    // Seen from the edge on there would be nothing: it turns to 89 degrees at most.
    Solid solid;
    solid.style.rotationX = 120;
    TestCanvas turned(200, 200), expected(200, 200);
    solid.draw(turned, Square());
    solid.style.rotationX = 89;
    solid.draw(expected, Square());
    EXPECT_EQ(turned.pixels(), expected.pixels());
}

}  // namespace
}  // namespace kx
