/*
 * Tests how a RasterPainter clips, trims its paint rectangles, draws glyphs and pixels, and
 * chooses its surface. A test builds a TestCanvas, calls its painter, and compares what comes
 * back: rectangles, single pixels from at(), or the page as text from picture(), where # is black,
 * + a mix and . white. Clip, opacity and surface last from call to call, so the order of the steps
 * within a test matters.
 */
#include "engine/paint/device_context.h"

#include <gtest/gtest.h>

#include <cstring>

#include "engine/image/font/glyph_record.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

TEST(DeviceContext, ClipRectangle) {
    TestCanvas canvas(320, 240);
    RasterPainter& painter = canvas.painter;
    const VxRect none(0, 0, 0, 0);

    painter.setClipRect({-5, -5, 10000, 10000});
    EXPECT_EQ(painter.getClipRect(), VxRect(0, 0, 320, 240));
    painter.clearClipRect();
    EXPECT_EQ(painter.getClipRect(), none);
    painter.setClipRect({10, 10, 100, 100});
    painter.intersectClipRect(50, 0, 200, 60);
    EXPECT_EQ(painter.getClipRect(), VxRect(50, 10, 100, 60));

    // Two that don't meet leave nothing, and saving and restoring keeps it so.
    painter.intersectClipRect(200, 200, 300, 230);
    // An empty rectangle that is set shuts the whole page, while clearClipRect() also reads back
    // as empty but lifts the limit.
    painter.setClipRect(VxRect(painter.getClipRect()));
    painter.fillSolidRect(0, 0, 320, 240, kBlack);
    painter.setPixel(60, 30, kBlack);
    EXPECT_EQ(canvas.pixels(), std::vector<uint16_t>(320 * 240, 0xFFFF));

    painter.intersectClipRect(0, 0, 0, 10);
    EXPECT_EQ(painter.getClipRect(), none);
    painter.intersectClipRect(-5, -5, 400, 300);
    EXPECT_EQ(painter.getClipRect(), none);
}

TEST(DeviceContext, TheFirstPaintRectangleGivesWay) {
    TestCanvas canvas(320, 240);
    struct Case {
        VxRect first, second, trimmed;
    };
    // Rows 100 to 150 are shared in the first case, so the first rectangle ends at 100; in the
    // second it starts at 200. In the third the two only touch at x = 100, which is no overlap,
    // and nothing is cut.
    const Case cases[] = {
        {{0, 50, 320, 150}, {0, 100, 320, 200}, {0, 50, 320, 100}},
        {{0, 150, 320, 230}, {0, 100, 320, 200}, {0, 200, 320, 230}},
        {{0, 50, 100, 150}, {100, 100, 320, 200}, {0, 50, 100, 150}},
    };
    for (const Case& c : cases) {
        canvas.painter.clearPaintRects();
        canvas.painter.setFirstPaintRect(c.first);
        canvas.painter.setSecondPaintRect(c.second);
        EXPECT_EQ(canvas.painter.getFirstPaintRect(), c.trimmed);
        EXPECT_EQ(canvas.painter.getSecondPaintRect(), c.second);
    }
}

GlyphRecord MakeGlyph() {
    constexpr uint8_t kCoverage[] = {255, 128, 0, 255, 255, 255};
    GlyphRecord glyph;
    glyph.width = 3;
    glyph.rows = 2;
    glyph.left = 1;
    glyph.top = 1;
    glyph.coverage.reset(static_cast<uint8_t*>(FontHeapMalloc(sizeof kCoverage)));
    std::memcpy(glyph.coverage.get(), kCoverage, sizeof kCoverage);
    return glyph;
}

TEST(DeviceContext, Glyphs) {
    GlyphRecord glyph = MakeGlyph();
    TestCanvas canvas(7, 4);
    canvas.painter.drawGlyph(nullptr, 0, 0, glyph, kBlack);
    // The glyph's left and top move it one pixel right and down. Coverage 128 of black on white
    // leaves 31 * 127 / 255 = 15 in red and blue and 63 * 127 / 255 = 31 in green, which is
    // 0x7BEF.
    EXPECT_EQ(canvas.picture(), ".......\n.#+....\n.###...\n.......\n");
    EXPECT_EQ(canvas.at(2, 1), 0x7BEF);

    canvas.bitmap.fill(kWhite);
    canvas.painter.setClipRect({2, 0, 7, 2});
    // kRawPixel alone carries the pixel value 0, black. Column 1 and row 2 are clipped and (3, 1)
    // has no coverage, so only (2, 1) shows.
    canvas.painter.drawGlyphClipped(0, 0, glyph, kRawPixel);
    EXPECT_EQ(canvas.picture(), ".......\n..+....\n.......\n.......\n");

    // The cell takes its background, and where nothing shows nothing happens.
    canvas.painter.clearClipRect();
    canvas.painter.drawGlyphOpaqueClipped(1, 0, glyph, kWhite, kBlack, 4, 3);
    EXPECT_EQ(canvas.picture(), ".#####.\n.#.+##.\n.#...#.\n.......\n");
    // Adding an offset or a cell size to the outermost of these origins would leave the 32-bit
    // range.
    for (int32_t far : {-1000, 1000, INT32_MIN, INT32_MAX}) {
        canvas.painter.drawGlyphOpaqueClipped(far, far, glyph, kRed, kRed, 4, 3);
        canvas.painter.drawGlyphOpaqueClipped(0, far, glyph, kRed, kRed, 4, 3);
    }
    EXPECT_EQ(canvas.picture(), ".#####.\n.#.+##.\n.#...#.\n.......\n");
}

TEST(DeviceContext, PixelsAndPlainRectangles) {
    TestCanvas canvas(5, 3);
    canvas.painter.setClipRect({0, 0, 3, 3});
    for (int32_t x = -1; x < 7; ++x) canvas.painter.setPixel(x, 1, kBlack);
    EXPECT_EQ(canvas.picture(), ".....\n###..\n.....\n");
    canvas.painter.state.opacity = 128;
    canvas.painter.setPixel(0, 0, kBlack);
    EXPECT_EQ(canvas.at(0, 0), 0x7BEF);

    canvas.bitmap.fill(kWhite);
    // Corners may come in either order and both ends count: columns 3 to 7, rows -4 to 1. The clip
    // up to column 3 and the opacity of 128 still stand, but this call heeds neither.
    canvas.painter.fillRectRGB(7, 1, 3, -4, 0, 0, 0);
    canvas.painter.fillRectRGB(-9, 0, -1, 2, 0, 0, 0);
    canvas.painter.fillRectRGB(5, 0, 9, 2, 0, 0, 0);
    EXPECT_EQ(canvas.picture(), "...##\n...##\n.....\n");
}

TEST(DeviceContext, ABitmapOfAbsurdHeightIsPaintedAsFarAsTheCellsCount) {
    // With eight bits for fractions, 32 bits hold 8388607 whole rows. This page has 8388617, so
    // the fill reaches the middle but not the last row.
    constexpr int32_t kHeight = (INT32_MAX >> 8) + 10;
    TestCanvas canvas(1, kHeight);
    canvas.painter.fillSolidRect(0, 0, 1, kHeight, kBlack);
    EXPECT_EQ(canvas.at(0, kHeight / 2), canvas.at(0, 0));
    EXPECT_NE(canvas.at(0, 0), canvas.at(0, kHeight - 1));
}

TEST(DeviceContext, OnlySixteenBitsCanBePainted) {
    TestCanvas canvas(4, 4);
    EngineBitmap empty, palette;
    palette.create(4, 4, 8);
    EXPECT_FALSE(canvas.painter.attachBitmap(nullptr));
    EXPECT_FALSE(canvas.painter.attachBitmap(&empty));
    EXPECT_FALSE(canvas.painter.attachBitmap(&palette));
    // A refused bitmap leaves the former one attached.
    EXPECT_EQ(canvas.painter.bitmap(), &canvas.bitmap);
    EXPECT_TRUE(canvas.painter.attachPixels(DibCreateEngine(9, 9)));
    EXPECT_EQ(canvas.painter.width(), 9);
    canvas.painter.detachSurface();
    canvas.painter.fillSolidRect(0, 0, 4, 4, kBlack);
    canvas.painter.drawLine(0, 0, 4, 4);
    canvas.painter.setPixel(1, 1, kBlack);
    EXPECT_FALSE(canvas.painter.fillPath());
    EXPECT_EQ(canvas.painter.width(), 0);
}

}  // namespace
}  // namespace kx
