/*
 * Checks the routines that create, copy, crop, turn, mask, pack, fill and blur blocks of pixels.
 * Most tests build a block, often a random one, run one routine, and let HasPixels compare every
 * pixel with a lambda that computes the expected value from the untouched source. Where a routine
 * changes its block in place, a duplicate made beforehand serves as that source. The tests on
 * PixelsOfDepth run once for each bit count, since pixels below 8 bits share bytes.
 */
#include "engine/image/bitmap/pixel_block.h"

#include <gmock/gmock.h>

#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/stack_blur.h"
#include "tests/image/test_picture.h"

namespace kx {
namespace {

class PixelsOfDepth : public testing::TestWithParam<int32_t> {};
INSTANTIATE_TEST_SUITE_P(Depths, PixelsOfDepth, testing::Values(1, 4, 8, 16));

TEST_P(PixelsOfDepth, AreCopiedWhereBothPicturesHaveThem) {
    PixelBlockPtr source = RandomPicture(37, 23, GetParam());
    // The copy is cut to both pictures. Cutting the target's left or top moves the source along: x
    // -5 with srcX 1 starts at source column 6. A negative source start only shortens the copy:
    // srcX -3 with width 10 leaves 7 columns, still starting at target column 2. The last case
    // ends exactly at column 0, so nothing is copied, even with numbers near the int32_t limit.
    struct {
        int32_t x, y, srcX, srcY, width, height;
        VxRect copied;  // in the target, ends exclusive
        VxPoint from;   // the source pixel in its corner
    } cases[] = {
        {0, 0, 0, 0, 37, 23, {0, 0, 30, 20}, {0, 0}},
        {3, 4, 5, 6, 7, 8, {3, 4, 10, 12}, {5, 6}},
        {-5, -2, 1, 0, 20, 9, {0, 0, 15, 7}, {6, 2}},
        {2, 1, -3, -4, 10, 10, {2, 1, 9, 7}, {0, 0}},
        {25, 15, 30, 20, 50, 50, {25, 15, 30, 18}, {30, 20}},
        {-5, 0, 0, 0, 60, 5, {0, 0, 30, 5}, {5, 0}},
        {30, 0, 0, 0, 5, 5, {0, 0, 0, 0}, {0, 0}},
        {0, 0, 37, 0, 5, 5, {0, 0, 0, 0}, {0, 0}},
        {-2147483647, 0, 0, 0, 2147483647, 5, {0, 0, 0, 0}, {0, 0}},
    };
    for (const auto& c : cases) {
        PixelBlockPtr target = DibCreateEngine(30, 20);
        // A value other than zero shows up any pixel written outside the copied part.
        DibFill(*target, kRawPixel | 0x1234);
        DibCopyRect(*target, c.x, c.y, *source, c.srcX, c.srcY, c.width, c.height);
        EXPECT_TRUE(HasPixels(*target,
                              [&](int32_t x, int32_t y) {
                                  bool inside = c.copied.left <= x && x < c.copied.right &&
                                                c.copied.top <= y && y < c.copied.bottom;
                                  // The target has 16 bits at each source depth, so the copy also
                                  // converts.
                                  return inside ? Rgb565At(*source, x - c.copied.left + c.from.x,
                                                           y - c.copied.top + c.from.y)
                                                : 0x1234;
                              }))
            << "copied to " << c.x << ", " << c.y << " from " << c.srcX << ", " << c.srcY;
    }
}

TEST_P(PixelsOfDepth, AreCroppedAtAnyColumn) {
    PixelBlockPtr source = RandomPicture(41, 9, GetParam());
    // Columns such as 3, 5 and 17 begin inside a byte at depths 1 and 4, so the bits have to be
    // shifted. Parts that reach outside the source keep their full size.
    for (VxRect part : {VxRect(0, 0, 41, 9), VxRect(3, 2, 40, 8), VxRect(5, 0, 6, 1), VxRect(17, 3, 41, 9),
                        VxRect(-3, -1, 20, 5), VxRect(33, 4, 50, 12)}) {
        PixelBlockPtr cropped = DibCrop(*source, part);
        ASSERT_EQ(cropped->size(), (PixelSize{part.right - part.left, part.bottom - part.top}));
        EXPECT_EQ(cropped->palette, source->palette);
        EXPECT_TRUE(HasPixels(*cropped, [&](int32_t x, int32_t y) {
            x += part.left, y += part.top;
            bool inside = 0 <= x && x < 41 && 0 <= y && y < 9;
            return inside ? PixelAt(*source, x, y) : GetParam() == 16 ? 0xFFFF : 0;
        })) << part.left;
    }
}

TEST_P(PixelsOfDepth, TurnAndMirror) {
    PixelBlockPtr source = RandomPicture(43, 35, GetParam());
    auto at = [&](int32_t x, int32_t y) { return PixelAt(*source, x, y); };
    // A quarter turn is clockwise: the new top left pixel comes from the old bottom left, (0, 34),
    // and width and height change places.
    EXPECT_TRUE(HasPixels(*DibRotated(*source, 90), [&](int32_t x, int32_t y) { return at(y, 34 - x); }));
    EXPECT_TRUE(
        HasPixels(*DibRotated(*source, 180), [&](int32_t x, int32_t y) { return at(42 - x, 34 - y); }));
    EXPECT_TRUE(HasPixels(*DibRotated(*source, 270), [&](int32_t x, int32_t y) { return at(42 - y, x); }));
    EXPECT_EQ(DibRotated(*source, 45), nullptr);

    PixelBlockPtr mirrored = DibDuplicate(*source);
    EXPECT_TRUE(DibMirror(*mirrored, false, true));
    EXPECT_TRUE(HasPixels(*mirrored, [&](int32_t x, int32_t y) { return at(42 - x, y); }));
    // This mirrors the already mirrored block, so the columns return to their places and only the
    // rows stay reversed.
    EXPECT_TRUE(DibMirror(*mirrored, true, true));
    EXPECT_TRUE(HasPixels(*mirrored, [&](int32_t x, int32_t y) { return at(x, 34 - y); }));
}

TEST_P(PixelsOfDepth, AreDrawnThroughAMask) {
    PixelBlockPtr source = RandomPicture(6, 4, GetParam()), mask = DibCreateMask(6, 4, MaskFill::opaque);
    // The mask's columns now come in pairs: 0 and 1 hide the source, 2 and 3 let 100 of 255
    // through, 4 and 5 show it fully. Drawn at column 2, they land on 2 to 7, and of the four rows
    // only 7 to 9 fit.
    DibFillRect(*mask, 0, 0, 2, 4, 0, 0);
    DibFillRect(*mask, 2, 0, 2, 4, 0, 100);
    PixelBlockPtr before = RandomPicture(10, 10, 16, 2), target = DibDuplicate(*before);
    DibMaskedCopy(*target, 8 - 6, 7, *source, 0, 0, 6, 4, *mask);
    EXPECT_TRUE(HasPixels(*target, [&](int32_t x, int32_t y) {
        int32_t old = PixelAt(*before, x, y);
        if (y < 7 || x < 4 || x >= 8) return old;
        int32_t color = Rgb565At(*source, x - 2, y - 7);
        if (x >= 6) return color;
        auto mix = [&](int32_t shift, int32_t ones) {
            // Each channel rounds down: 31 over 0 gives 3100 / 255 = 12.
            return ((color >> shift & ones) * 100 + (old >> shift & ones) * 155) / 255 << shift;
        };
        return mix(11, 31) | mix(5, 63) | mix(0, 31);
    }));
}

TEST_P(PixelsOfDepth, SurvivePacking) {
    PixelBlockPtr source = RandomPicture(13, 7, GetParam());
    HeapBlock packed = PackDib(*source);
    // The palette has four bytes for each colour, so the headers take 48, 104 and 1064 bytes at
    // depths 1, 4 and 8.
    size_t header = GetParam() == 16 ? 52 : 40 + (size_t{4} << GetParam());
    EXPECT_EQ(packed.size(), header + GetDibImageSize(*source));

    PixelBlockPtr back = UnpackDib(packed.span());
    ASSERT_TRUE(back);
    EXPECT_EQ(back->palette, source->palette);
    EXPECT_TRUE(HasPixels(*back, [&](int32_t x, int32_t y) { return PixelAt(*source, x, y); }));

    for (size_t i = 0; i < 40; ++i) {
        const uint8_t before = packed.data()[i];
        // The result is ignored, because a value may leave the header valid.
        for (int value : {0, 1, 127, 128, 255}) {
            packed.data()[i] = static_cast<uint8_t>(value);
            UnpackDib(packed.span());  // reads nothing beyond, whatever the header says
        }
        packed.data()[i] = before;
    }
    // What files may hold in place of it: a cut picture, one with rows of four bytes, another kind of header.
    EXPECT_EQ(UnpackDib(packed.span().first(packed.size() - 1)), nullptr);
    // The size of the pixel data starts at byte 20 of a DIB header; one more than the rows take
    // has to be refused.
    packed.data()[20] += 1;
    EXPECT_EQ(UnpackDib(packed.span()), nullptr);
    EXPECT_EQ(UnpackDib(packed.span().first(39)), nullptr);
}

TEST(PixelBlock, MovesPixelsWithinOnePicture) {
    // The square of 10 moves by 4 at most, so it overlaps its old place. The order of copying
    // matters: moved down by 3 from the top row on, row 8 would be overwritten before it is read
    // for row 11.
    for (VxPoint way : {VxPoint(0, 3), VxPoint(0, -3), VxPoint(4, 0), VxPoint(-4, 0), VxPoint(4, -2)}) {
        PixelBlockPtr before = RandomPicture(20, 20, 16), block = DibDuplicate(*before);
        DibCopyRect(*block, 5 + way.x, 5 + way.y, *block, 5, 5, 10, 10);
        EXPECT_TRUE(HasPixels(*block,
                              [&](int32_t x, int32_t y) {
                                  int32_t fromX = x - way.x, fromY = y - way.y;
                                  bool moved = 5 <= fromX && fromX < 15 && 5 <= fromY && fromY < 15;
                                  return moved ? PixelAt(*before, fromX, fromY) : PixelAt(*before, x, y);
                              }))
            << way.x << ", " << way.y;
    }
}

TEST(PixelBlock, ComesInTheDepthsOfTheEngine) {
    using enum DeepPixels;
    // Rows end at whole bytes with no further padding: 3 pixels of 16 bits take 6 bytes, 3 of one
    // bit take 1. Asking for 0 bits gives 16.
    struct {
        int32_t width, height, asked;
        DeepPixels deep;
        int32_t depth;
        size_t bytes;
    } cases[] = {{10, 10, 24, reduced, 16, 200}, {10, 10, 24, kept, 24, 300}, {10, 10, 32, reduced, 16, 200},
                 {3, 2, 16, reduced, 16, 12},    {3, 2, 1, reduced, 1, 2},    {3, 2, 0, reduced, 16, 12}};
    for (const auto& c : cases) {
        PixelBlockPtr block = DibCreateEngine(c.width, c.height, c.asked, c.deep);
        ASSERT_TRUE(block);
        EXPECT_EQ(block->bitCount, c.depth);
        EXPECT_EQ(GetDibImageSize(*block), c.bytes);
    }
    EXPECT_EQ(DibCreateEngine(0, 5), nullptr);
    EXPECT_EQ(DibCreateEngine(5, -1), nullptr);
    // 65536 * 65536 is 2^32, which would wrap to 0 in 32 bits.
    EXPECT_EQ(DibCreateEngine(65536, 65536), nullptr);
    EXPECT_EQ(DibCreateEngine(5, 5, 7), nullptr);
}

TEST(PixelBlock, FillsRectanglesAndBlends) {
    PixelBlockPtr block = DibCreateEngine(8, 3);
    // A negative left moves to 0 but the width stays 10, so all 8 columns are filled, not just 6.
    // White at 128 over black gives 31 * 128 / 255 = 15, and 31 for green: 0x7BEF.
    DibFillRect(*block, -4, 1, 10, 1, 0xFFFFFF, 128);
    EXPECT_TRUE(HasPixels(*block, [](int32_t, int32_t y) { return y == 1 ? 0x7BEF : 0; }));
    DibFillRect(*block, 3, 0, 2, 9, 0x0000FF, 255);
    EXPECT_TRUE(HasPixels(*block, [](int32_t x, int32_t y) {
        return x == 3 || x == 4 ? 0xF800 : y == 1 ? 0x7BEF : 0;
    }));

    PixelBlockPtr mask = DibCreateMask(3, 2, MaskFill::opaque);
    // In a mask the last argument is stored as it is, not blended.
    DibFillRect(*mask, 1, 0, 1, 5, 0, 77);
    EXPECT_TRUE(HasPixels(*mask, [](int32_t x, int32_t) { return x == 1 ? 77 : 255; }));
}

TEST(PixelBlock, BlendsWithTheStatedNumbers) {
    EXPECT_EQ(BlendPixel565(0xFFFF, 0, 0x1234), 0x1234);
    EXPECT_EQ(BlendPixel565(0x4321, 255, 0x1234), 0x4321);
    EXPECT_EQ(BlendPixel565(0xFFFF, 128, 0), 0x7BEF);
    EXPECT_EQ(AveragePixels565(0xFFFF, 0), 0x7BEF);
    // The channels come already multiplied by the alpha: white below keeps 127, so the first
    // becomes 128 + 127 = 255 and the others 127.
    EXPECT_EQ(DrawPixel32(0xFFFF, 128, 0, 0, 128), NearestRgb565(255, 127, 127));
    EXPECT_EQ(DrawPixel32(0x1234, 0, 0, 0, 0), 0x1234);
}

TEST(PixelBlock, ConvertsColours) {
    Hsl blue = RgbToHsl(0, 0, 255);
    // Hue is a fraction of the full circle, so 240 degrees is 2/3.
    EXPECT_DOUBLE_EQ(blue.hue, 2.0 / 3);
    EXPECT_DOUBLE_EQ(blue.saturation, 1);
    EXPECT_DOUBLE_EQ(blue.lightness, 0.5);
    for (uint32_t color : {0x0000FFu, 0x123456u, 0xFFFFFFu, 0x808080u, 0xFE01C0u}) {
        RgbFractions back = HslToRgb(RgbToHsl(RedOf(color), GreenOf(color), BlueOf(color)));
        EXPECT_NEAR(back.red * 255, RedOf(color), 1e-9);
        EXPECT_NEAR(back.green * 255, GreenOf(color), 1e-9);
        EXPECT_NEAR(back.blue * 255, BlueOf(color), 1e-9);
    }
    EXPECT_EQ(FitSizeToArea({400, 300}, {200, 200}), (PixelSize{200, 150}));
    EXPECT_EQ(FitSizeToArea({100, 100}, {200, 50}), (PixelSize{100, 100}));
}

TEST(StackBlur, WeighsNeighboursByDistance) {
    PixelBlockPtr block = DibCreateEngine(9, 9);
    EXPECT_FALSE(StackBlur(*block, 0));
    block->row16(4)[4] = 0xF800;
    ASSERT_TRUE(StackBlur(*block, 1));
    int32_t weights[] = {1, 2, 1};
    EXPECT_TRUE(HasPixels(*block, [&](int32_t x, int32_t y) {
        if (x < 3 || x > 5 || y < 3 || y > 5) return 0;
        // Rows are blurred first, then columns, and each pass cuts red to its five bits. In the
        // centre 248 * 2 / 4 = 124 becomes 120, then 60 becomes 56; one division by 16 at the end
        // would give other values.
        int32_t alongRow = 0xF8 * weights[x - 3] / 4 & 0xF8;
        return (alongRow * weights[y - 3] / 4 & 0xF8) << 8;
    }));
    const PixelBlockPtr mask = DibCreateMask(9, 9, MaskFill::transparent);
    EXPECT_FALSE(StackBlurMask(*block, 1) || StackBlur(*mask, 1));
    mask->row(4)[4] = 0xF0;
    ASSERT_TRUE(StackBlurMask(*mask, 1));
    // With eight bits nothing is lost: 240 becomes 60, 120, 60 along the row, and a quarter of
    // that here.
    EXPECT_THAT(std::vector(mask->row(3) + 2, mask->row(3) + 7), testing::ElementsAre(0, 15, 30, 15, 0));
    EXPECT_EQ(mask->row(4)[4], 60);
    // A flat picture stays flat, whatever the radius and however short its lines.
    for (int32_t radius : {1, 2, 40, 254, 1000}) {
        PixelBlockPtr flat = DibCreateEngine(5, 3);
        DibFill(*flat, kRawPixel | 0xFFFF);
        // Neighbours beyond the edge must not count as black, or a radius of 40 would darken these
        // five columns.
        StackBlur(*flat, radius);
        EXPECT_TRUE(HasPixels(*flat, [](int32_t, int32_t) { return 0xFFFF; })) << radius;
    }
}

}  // namespace
}  // namespace kx
