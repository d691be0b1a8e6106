/*
 * Builds shapes and drawing objects, some bare and some placed in a painted page, and checks their
 * text rectangles, fills, outlines, shadows and turns. The painting tests share one path: a frame
 * is added to the document, its shape or drawing object is changed through a reference, and
 * `paint()` turns the page into a bitmap whose pixels or colour bounds are compared. Changes must
 * therefore come before `paint()`, and a shape whose adjust values change needs `rebuildGeometry`
 * first. The other tests ask the object itself, without a page.
 */
#include <gtest/gtest.h>

#include "engine/shape/preset/preset_names.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

using Page = PaintedDocument;

TEST(PresetTextRect, FollowsKindSizeAndAdjustValue) {
    // The text rectangles are in thousandths of the box, whatever its size. For kind 2 in a box of
    // 2000 by 1000, 41 thousandths of the width are 82 and 83 thousandths of the height are 83, so
    // the inset is about the same on both sides.
    const struct {
        int32_t kind;
        VxPoint size;
        std::optional<int32_t> adjust;
        VxRect text;
    } kCases[] = {
        {4, {1000, 1000}, 777, {250, 250, 750, 750}},  // a diamond has nothing to adjust
        {2, {2000, 1000}, {}, {41, 83, 958, 916}},     // the corners are round, not the box's proportions
        {10, {1000, 2000}, 5400, {125, 62, 875, 937}}, {22, {1000, 1000}, 12700, {0, 593, 1000, 703}},
        {187, {1000, 1000}, {}, {420, 420, 580, 580}}, {187, {1000, 1000}, 10800, {0, 0, 1000, 1000}},
        {47, {1000, 1000}, {}, {0, 0, 1000, 1000}},
    };
    for (const auto& [kind, size, adjust, text] : kCases) {
        const VxRect place(0, 0, size.x, size.y);
        const auto shape = CPresetShape::create(kind, place);
        // An empty value leaves the shape with its own default: kind 187 then has text from 420 to
        // 580, while 10800 opens it to the whole box.
        shape->m_AdjustValues[0] = adjust;
        shape->rebuildGeometry(place);
        EXPECT_EQ(shape->m_rcText, text) << kind;
    }
    // Insets are lengths and not thousandths: a quarter of 2000 is 500 at the left and right, a
    // quarter of 1000 is 250 at the top and bottom.
    EXPECT_EQ(CPresetShape::create(4, {0, 0, 2000, 1000})->getTextInsets(2000, 1000),
              (FrameInsets{500, 250, 500, 250}));
}

TEST(PresetShapeKinds, UnknownOnesArePlainBoxes) {
    const VxRect place(0, 0, 1000, 1000);
    // A number that stands for no shape still gives an object, of the kind `kPlainBox`, so a
    // caller has something to draw.
    for (int32_t kind : {0, -1, 250, 10215})
        EXPECT_EQ(CPresetShape::create(kind, place)->m_nKind, CPresetShape::kPlainBox) << kind;
    for (const char* name : {"cloud", "funnel", "chartX"}) {
        const int32_t kind = presetTypeFromName(name);
        EXPECT_EQ(CPresetShape::create(kind, place)->m_nKind, kind) << name;
    }
    // Numbers from 10216 to 10339 are taken for other kinds, here 1 and 52. The next one, 10340,
    // gives no shape at all, so the result of `create` can be null.
    EXPECT_EQ(CPresetShape::create(10216, place)->m_nKind, 1);
    EXPECT_EQ(CPresetShape::create(10339, place)->m_nKind, 52);
    EXPECT_FALSE(CPresetShape::create(10340, place));
}

// Extreme adjust values, an empty box and fill styles out of range must not stop the painting.
// Each pair of adjust value and box gets a page with 301 shapes, painted once at the end.
TEST(PresetShapeKinds, AnyNumbersOfAFileCanBePainted) {
    for (int32_t adjust : {0, INT32_MIN, INT32_MAX}) {
        for (const VxRect& place : {VxRect(100, 100, 100, 100), VxRect(100, 100, 500, 300)}) {
            Page document({600, 400});
            for (int32_t kind = 0; kind <= 340; ++kind) {
                if (kind >= 136 && kind <= 175) continue;  // text effects have no outline
                CPresetShape& shape = *document.addShape(kind, place, Page::kRed).m_pShapeAttr;
                shape.m_AdjustValues.fill(adjust);
                shape.m_Fill.kind = kind % 2 ? FillKind::pattern : FillKind::gradient;
                // Kinds that 3 divides get the extreme value as their style and the others their
                // own number: kind 3 is a pattern with the style `adjust`, kind 4 a gradient with
                // the style 4.
                shape.m_Fill.pattern = shape.m_Fill.gradientStyle = kind % 3 ? kind : adjust;
                shape.rebuildGeometry(place);
            }
            EXPECT_TRUE(document.paint().hasPixels());
        }
    }
}

TEST(DrawingFill, EveryPatternIsFoundInItsOwnPicture) {
    for (int32_t index = 0; index < 48; ++index) {
        // The bytes are held in a variable because `dib` only points into them.
        const SharedBytes file = CFillAttr::makePatternPicture(index)->getEncodedData();
        const auto dib = file.span();
        const int32_t found = CFillAttr::findPatternInPicture(dib, CFillAttr::PatternRows::padded);
        ASSERT_GE(found, 0) << index;
        // The pictures are compared and not the indices, since two patterns may look the same and
        // the search may then return the other one.
        EXPECT_TRUE(
            std::ranges::equal(CFillAttr::makePatternPicture(found)->getEncodedData().span(), file.span()));
        // A picture cut off after 50 bytes must give -1 instead of being read past its end.
        EXPECT_EQ(CFillAttr::findPatternInPicture(dib.first(50), CFillAttr::PatternRows::padded), -1);
    }
}

TEST(DrawingFill, ColorsDecideItsKind) {
    CFillAttr fill;
    // The number given is not stored as it is: it is resolved to the plain colour 0xFF0000.
    fill.setColor(1 << 28 | 9);
    EXPECT_EQ(std::pair(fill.kind, fill.color), std::pair(FillKind::solid, 0xFF0000u));
    fill.setPattern(5);
    EXPECT_EQ(fill.kind, FillKind::pattern);
    fill.setColor(kNoColor);
    EXPECT_FALSE(fill.isVisible());
}

// The points are chosen inside a box but outside its figure. The ellipse has its centre at (1900,
// 700) and a radius of 500, and (1460, 260) is 440 away in both directions, about 622 in all, so
// it stays white. In the diamond, (2800, 400) is off by 300 and 300, more than the 500 that its
// edge allows.
TEST(Drawings, FillTheirFormAndNotTheirBox) {
    Page document;
    document.addDrawing(FrameType::rectangle, {200, 200, 1200, 1200}, Page::kRed);
    document.addDrawing(FrameType::ellipse, {1400, 200, 2400, 1200}, Page::kGreen);
    document.addShape(4, {2600, 200, 3600, 1200}, Page::kBlue);
    CFrame& turned = document.addShape(1, {200, 2000, 1800, 2200}, 0x00FFFF);
    // The rectangle is that of the shape before its turn. Turned by 90 degrees about (1000, 2100),
    // it covers 900 to 1100 across and 1300 to 2900 down, so (1000, 1400) is filled and (300,
    // 2100) no longer is.
    turned.m_pShapeAttr->m_bUprightBox = true;
    turned.setRotation(90);
    const EngineBitmap page = document.paint();
    EXPECT_EQ(PureColorAt(page, {260, 260}), Page::kRed);
    EXPECT_EQ(PureColorAt(page, {1900, 260}), Page::kGreen);
    EXPECT_EQ(PureColorAt(page, {1460, 260}), Page::kWhite);
    EXPECT_EQ(PureColorAt(page, {3100, 700}), Page::kBlue);
    EXPECT_EQ(PureColorAt(page, {2800, 400}), Page::kWhite);
    EXPECT_EQ(PureColorAt(page, {1000, 1400}), 0x00FFFFu);
    EXPECT_EQ(PureColorAt(page, {300, 2100}), Page::kWhite);
}

TEST(Drawings, ShadowLiesUnderTheFigureAndGradientRunsAcrossIt) {
    Page document;
    CDrawObject& box =
        *document.addDrawing(FrameType::rectangle, {200, 200, 1200, 1200}, Page::kRed).getDrawObject();
    box.getShapeAttr().color = Page::kGreen;
    // The shadow covers 400 to 1400. At 1100 the box lies over it, at 1300 only the shadow is
    // left.
    box.getShapeAttr().offset = {200, 200};
    CFillAttr& fill = document.addDrawing(FrameType::rectangle, {2000, 200, 3000, 1200}, Page::kRed)
                          .getDrawObject()
                          ->m_Fill;
    fill = {.kind = FillKind::gradient, .gradientStyle = 0, .color = Page::kRed, .backColor = Page::kBlue};
    const EngineBitmap page = document.paint();
    EXPECT_EQ(PureColorAt(page, {1100, 1100}), Page::kRed);
    EXPECT_EQ(PureColorAt(page, {1300, 1300}), Page::kGreen);
    EXPECT_EQ(PureColorAt(page, {2050, 250}), Page::kRed);
    EXPECT_EQ(PureColorAt(page, {2950, 1150}), Page::kBlue);
}

TEST(Drawings, TextEffectsHaveShadowsToo) {
    constexpr int32_t kPlainText = 136;
    Page document;
    CPresetShape& shape = *document.addShape(kPlainText, {500, 500, 2500, 1500}, Page::kRed).m_pShapeAttr;
    shape.m_TextPath.emplace().text = "HHH";
    shape.getShapeAttr().color = Page::kGreen;
    shape.getShapeAttr().offset = {300, 300};
    // The frame ends at 2500, so green beyond 2700 can only come from a shadow that was moved by
    // the offset.
    EXPECT_GT(BoundsOfColor(document.paint(), Page::kGreen).right, 2700);
}

TEST(Drawings, OfASolidWithoutAFillOnlyTheSidesAreSeen) {
    Page document;
    const VxRect place(1000, 1200, 2000, 2200);
    CPresetShape& shape = *document.addShape(1, place, kNoColor).m_pShapeAttr;
    shape.m_Stroke.color = Page::kGreen;
    shape.m_Object3D.emplace().isOn = true;
    const EngineBitmap page = document.paint();
    // The front has no fill and lets the page through, while the sides take the colour of the
    // stroke and reach more than 200 to the right and above the box.
    EXPECT_EQ(PureColorAt(page, place.center()), Page::kWhite);
    const VxRect body = BoundsOfColor(page, Page::kGreen);
    EXPECT_GT(body.right, place.right + 200);
    EXPECT_LT(body.top, place.top - 200);
}

TEST(Drawings, WithoutAFillAreHitNearTheirOutlineOnly) {
    // The figures are 7000 wide, so their centre is 3500 away from the outline, far beyond what
    // still counts as near.
    Page document({9000, 9000});
    for (FrameType type : {FrameType::rectangle, FrameType::ellipse}) {
        const CFrame& frame = document.addDrawing(type, {1000, 1000, 8000, 8000}, Page::kRed);
        CDrawObject& figure = *frame.getDrawObject();
        EXPECT_TRUE(figure.hitTest(4500, 4500, frame));
        figure.m_Fill.setColor(kNoColor);
        EXPECT_FALSE(figure.hitTest(4500, 4500, frame));
        EXPECT_TRUE(figure.hitTest(4500, 1010, frame));
        // The corner of the box lies on the outline of the rectangle, but about 1435 outside that
        // of the ellipse.
        EXPECT_EQ(figure.hitTest(1010, 1010, frame), type == FrameType::rectangle);
    }
}

TEST(Drawings, AnArcIsTurnedAboutTheCentreOfItsFrame) {
    Page document;
    document.addDrawing(FrameType::angleArc, {1000, 1000, 3000, 3000}, Page::kRed).setRotation(180);
    const EngineBitmap page = document.paint();
    // A half turn about (2000, 2000) takes (2300, 1700) to (1700, 2300). Turned about the centre
    // of its own quarter, the arc would have stayed at the upper right.
    EXPECT_EQ(PureColorAt(page, {1700, 2300}), Page::kRed);
    EXPECT_EQ(PureColorAt(page, {2300, 1700}), Page::kWhite);
}

TEST(Drawings, ArcsAreMirrored) {
    CAngleArcObject arc;
    arc.m_fStartAngle = 30;
    arc.m_fEndAngle = 120;
    arc.flipHorizontal(0);
    // Mirroring takes an angle to 180 minus itself and swaps the two ends, so that the start stays
    // the smaller one: 180 - 120 = 60 and 180 - 30 = 150.
    EXPECT_EQ(std::pair(arc.m_fStartAngle, arc.m_fEndAngle), std::pair(60.0, 150.0));
}

}  // namespace
}  // namespace kx
