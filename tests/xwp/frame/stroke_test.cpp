// Outlines and shadows of drawings.

#include <gtest/gtest.h>

#include "engine/xwp/drawing/shadow.h"
#include "engine/xwp/drawing/stroke.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

// What is drawn on 5 by 5 pixels.
template <typename Draw>
std::string Drawn(const CStrokeAttr& stroke, Draw draw) {
    // A new canvas for each call, so the text shows this one stroke and can be held against a
    // blank picture.
    TestCanvas canvas(5, 5);
    draw(stroke, FrameDrawing{canvas.painter, {96, 96, 100}});
    return canvas.picture();
}

TEST(Stroke, IsDrawnAsItsStylesSay) {
    const std::string nothing = ".....\n.....\n.....\n.....\n.....\n";
    auto line = [](const CStrokeAttr& stroke, const FrameDrawing& drawing) {
        stroke.drawLine(drawing, {0, 2}, {5, 2});
    };
    auto scribble = [](const CStrokeAttr& stroke, const FrameDrawing& drawing) {
        // The first point comes twice: a piece without length must not keep the rest from being
        // drawn.
        const VxPoint points[] = {{0, 2}, {0, 2}, {5, 2}};
        stroke.drawPolyline(drawing, points, false, false);
    };
    auto dot = [](const CStrokeAttr& stroke, const FrameDrawing& drawing) {
        // The whole polyline has no length, yet it has to leave a mark.
        const VxPoint points[] = {{2, 2}, {2, 2}};
        stroke.drawPolyline(drawing, points, false, false);
    };
    CStrokeAttr stroke;
    EXPECT_NE(Drawn(stroke, line), nothing) << "5 twips are a pixel at least";
    EXPECT_EQ(stroke.getPixelWidth({96, 96, 100}), 1);
    EXPECT_NE(Drawn(stroke, scribble), nothing);
    EXPECT_NE(Drawn(stroke, dot), nothing);
    // drawLine goes by the style and drawPolyline by the kind: with style 0 the line vanishes
    // while the scribble stays until the kind is 0 too.
    stroke.style = 0;
    EXPECT_EQ(Drawn(stroke, line), nothing);
    EXPECT_NE(Drawn(stroke, scribble), nothing);
    stroke.kind = 0;
    EXPECT_EQ(Drawn(stroke, scribble), nothing);
}

TEST(Stroke, QuarterArcsBulgeTowardsTheirCorners) {
    // Quadrants run counterclockwise from the top right: 0 is top right, 1 top left, 2 bottom left
    // and 3 bottom right.
    const VxPoint corners[] = {{10, 0}, {0, 0}, {0, 10}, {10, 10}};
    for (int32_t quadrant = 0; quadrant < 4; ++quadrant) {
        TestCanvas canvas(12, 12);
        CStrokeAttr().drawArc({canvas.painter, {96, 96, 100}}, {0, 0, 10, 10}, quadrant);
        const VxPoint corner = corners[quadrant];
        // Where the arc crosses the diagonal from that corner, and the same place beyond the middle.
        const int32_t x = corner.x == 0 ? 2 : 6, y = corner.y == 0 ? 2 : 6;
        EXPECT_NE(canvas.at(x, y), 0xFFFF) << quadrant << '\n' << canvas.picture();
        EXPECT_EQ(canvas.at(10 - x, 10 - y), 0xFFFF) << quadrant;
    }
}

TEST(Stroke, ForgetsTheSizesOfArrowsWithTheLastOne) {
    CStrokeAttr stroke, plain;
    // The size is set before there is an arrow. Once both ends are back to none, the stroke must
    // equal one that never had arrows, so nothing that equals looks at may remain of the 5.
    stroke.start.size = 5;
    stroke.setArrowTypes(ArrowheadType::open, ArrowheadType::none);
    EXPECT_EQ(ArrowExtent(stroke.start), 283);
    EXPECT_FALSE(stroke.equals(plain));
    stroke.setArrowTypes(ArrowheadType::none, ArrowheadType::none);
    EXPECT_TRUE(stroke.equals(plain));
}

TEST(Shadow, FallsAsOfficeDescribesIt) {
    struct Case {
        int32_t type;
        VxPoint offset;  // EMU
        int32_t slant, height, perspective;
        VxPoint result;
    };
    // Only the signs of the offset count in these cases: 25400 EMU are 40 twips, yet the result is
    // 120, and -1 gives -120 just as well. Type 0 takes zero as positive, so (25400, 0) gives
    // (120, 120), and type 1 reverses both signs. The three rows of type 2 share one offset and
    // differ by the other values: a slant of -50000 gives x = 120, 50000 gives -120 and 0 gives 0.
    const Case cases[] = {
        {0, {0, 0}, 0, 0, 0, {120, 120}},
        {0, {25400, -25400}, 0, 0, 0, {120, -120}},
        {0, {25400, 0}, 0, 0, 0, {120, 120}},
        {1, {25400, 25400}, 0, 0, 0, {-120, -120}},
        {2, {25400, 25400}, -50000, 65536, 0, {120, -120}},
        {2, {25400, 25400}, 50000, 0, -1, {-120, 120}},
        {2, {25400, 25400}, 0, 65536, 0, {0, 0}},
        {5, {-1, -1}, 0, 0, 0, {-120, -120}},
        {5, {-1, 1}, 0, 0, 0, {0, 0}},
        {-1, {25400, 25400}, 0, 0, 0, {0, 0}},
    };
    for (const Case& test : cases) {
        CShapeAttr shadow;
        shadow.shadowType = test.type;
        shadow.shadowOffset = test.offset;
        shadow.shadowScaleYToX = test.slant;
        shadow.shadowScaleYToY = test.height;
        shadow.shadowPerspective.y = test.perspective;
        shadow.offsetFromProperties();
        EXPECT_EQ(shadow.offset, test.result) << "case " << &test - cases;
        // The first case starts with a shadowOffset of zero, so offsetFromProperties has to fill
        // it in as well as `offset`.
        EXPECT_NE(shadow.shadowOffset, VxPoint());
    }
}

TEST(Shadow, DirectionsAreThoseOfTheirOffsets) {
    // Each code makes a round trip through its offset. The longer component is 113 in all eight
    // directions.
    for (int code = 1; code <= 8; ++code) {
        CShapeAttr shadow;
        shadow.setOffsetByDirection(static_cast<ShadowDirection>(code));
        EXPECT_EQ(std::max(std::abs(shadow.offset.x), std::abs(shadow.offset.y)), 113);
        EXPECT_EQ(static_cast<int>(DirectionOfVector(shadow.offset)), code);
    }
    // The length of the vector does not matter, 3 units are enough, and a negative y is up.
    EXPECT_EQ(DirectionOfVector({0, -3}), ShadowDirection::up);
    EXPECT_EQ(DirectionPoint(ShadowDirection::leftDown), VxPoint(-100, 100));
    EXPECT_EQ(DirectionPoint(ShadowDirection::left), VxPoint());
}

}  // namespace
}  // namespace kx
