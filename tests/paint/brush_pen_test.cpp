#include "engine/paint/brush_pen.h"

#include <gtest/gtest.h>

#include "tests/paint/canvas.h"

namespace kx {
namespace {

TEST(Pen, KindsWidenTheLine) {
    struct Case {
        int32_t width;
        LineKind kind;
        int32_t effectiveWidth;
    };
    const Case cases[] = {{1, LineKind::single, 1},    {1, LineKind::twice, 3},  {1, LineKind::thickThin, 4},
                          {1, LineKind::thinThick, 4}, {1, LineKind::triple, 6}, {10, LineKind::triple, 10}};
    for (const Case& c : cases) {
        RasterPen pen(kPenSolid, c.width, kBlack);
        pen.setLineKind(LineKind::triple);
        pen.setLineKind(c.kind);
        EXPECT_EQ(pen.effectiveWidth, c.effectiveWidth);
        pen.setAll(kPenSolid, c.width, kRed);  // keeps the kind, not its width
        EXPECT_EQ(pen.effectiveWidth, c.width);
        EXPECT_EQ(pen.kind, c.kind);
    }
}

TEST(Pen, DashesFollowTheWidth) {
    RasterPen pen(8, 3, kBlack);
    EXPECT_EQ(pen.makeDashArray(), (std::vector<double>{24, 6, 3, 6, 3, 6}));
    pen.style = kPenSolid;
    EXPECT_TRUE(pen.makeDashArray().empty());
}

TEST(Brush, BitPatternsStartAtTheBottom) {
    const PatternBits bits = {0x80, 0, 0, 0, 0, 0, 0, 0x01};
    RasterBrush brush;
    ASSERT_TRUE(brush.setBitPattern(bits, kBlack, kWhite));
    const PixelBlock& picture = *brush.picture().pixels;
    EXPECT_EQ(picture.row16(7)[0], 0);
    EXPECT_EQ(picture.row16(7)[1], 0xFFFF);
    EXPECT_EQ(picture.row16(0)[7], 0);

    // Rows of four pixels all begin at the top of the same byte.
    ASSERT_TRUE(brush.setBitPattern(std::span(bits).first(1), kBlack, kWhite, 4, 2));
    EXPECT_EQ(brush.picture().pixels->row16(0)[0], 0);
    EXPECT_FALSE(brush.setBitPattern(std::span(bits).first(7), kBlack, kWhite));
    EXPECT_EQ(brush.kind(), BrushKind::solid);
}

TEST(Brush, EqualColorsMakeItSolid) {
    RasterBrush brush;
    brush.setNone();
    brush.setGradient(GradientType::down, 1, kRed, kRed);
    EXPECT_EQ(brush.kind(), BrushKind::solid);
    EXPECT_EQ(brush.color(), kRed);
    brush.setGradient(GradientType::down, 1, 0x102030, 0x302010);
    EXPECT_EQ(brush.getMidColor(), 0x202020u);
    EXPECT_TRUE(brush.setBitPattern({}, kBlue, kBlue));
    EXPECT_EQ(brush.kind(), BrushKind::solid);
}

}  // namespace
}  // namespace kx
