/*
 * Tests drawing pictures of 1, 4, 8 and 16 bits onto a 16-bit page: copied, stretched, mirrored,
 * turned, masked and keyed. The broad test draws one known picture at each depth and compares
 * every page pixel with a formula that leads from the page back to the picture. Others read the
 * averaged colours straight from AffineImageSpanGen, before they are cut to 16 bits, or check
 * properties that must hold whatever the exact pixels are. The last ones cover copying a bitmap
 * onto itself and requests that must leave the page alone.
 */
#include <gtest/gtest.h>

#include <functional>

#include "engine/paint/raster/image_spans.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

constexpr uint16_t kInk = 0x1234;  // no colour of a picture

// A black and white picture without any symmetry, at any depth.
bool IsBlack(int32_t x, int32_t y) { return (x * x + 3 * y * y + x * y) % 7 < 3; }

// Index 0 is black and index 1 white; all other palette entries get a colour of their own, so a
// wrongly read index shows up. At 1 and 4 bits only white is written, by setting bits, so black
// relies on rows that start out as zeros.
PixelBlockPtr MakePicture(int32_t width, int32_t height, int32_t bits) {
    PixelBlockPtr block = DibCreateEngine(width, height, bits);
    if (bits <= 8) {
        block->palette.assign(size_t{1} << bits, {9, 99, 199});
        block->palette[0] = {0, 0, 0};
        block->palette[1] = {255, 255, 255};
    }
    for (int32_t y = 0; y < height; ++y) {
        for (int32_t x = 0; x < width; ++x) {
            uint8_t* row = block->row(y);
            bool isWhite = !IsBlack(x, y);
            if (bits == 16) block->row16(y)[x] = isWhite ? 0xFFFF : 0;
            if (bits == 8) row[x] = isWhite;
            // The left one of two pixels sits in the high half of the byte: x = 5 goes to the low
            // half of byte 2.
            if (bits == 4) row[x / 2] |= isWhite << (x % 2 ? 0 : 4);
            // The leftmost pixel is the highest bit: x = 10 goes to byte 1, shifted by 7 - 2 = 5.
            if (bits == 1) row[x / 8] |= isWhite << (7 - x % 8);
        }
    }
    return block;
}

// The average of four pixels. Where 16 bits are averaged, black counts as the most that it can stand for.
uint16_t Average(int whitePixels, int32_t bits) {
    // A 5-bit zero can stand for anything up to 7 and a 6-bit zero for up to 3. Two white pixels
    // of four thus give red (510 + 14) / 4 = 131 at 16 bits, but 510 / 4 = 127 from a palette,
    // where black is exactly 0.
    auto channel = [&](int mostOfBlack) {
        int black = bits == 16 && whitePixels > 0 ? mostOfBlack : 0;
        return static_cast<uint8_t>((whitePixels * 255 + (4 - whitePixels) * black) / 4);
    };
    return RgbToRgb565(channel(7), channel(3), channel(7));
}

TEST(ImageDraw, AllDepthsAreDrawnAlike) {
    constexpr int32_t kWidth = 13, kHeight = 9;
    const PixelBlockPtr mask = DibCreateMask(kWidth, kHeight, MaskFill::opaque);
    // Row 4 of the mask is a hole, which the masked case expects to find untouched.
    for (int32_t x = 0; x < kWidth; ++x) mask->row(4)[x] = 0;

    struct Case {
        const char* name;
        std::function<void(RasterPainter&, const PixelBlock&)> draw;
        // How white the page gets at (x, y), from 0 to 4, if it gets anything.
        std::function<std::optional<int>(int32_t x, int32_t y)> whiteness;
    };
    // Points outside the picture give no value, so most formulas below need no bounds of their
    // own.
    auto pixel = [](int32_t x, int32_t y) -> std::optional<int> {
        if (x < 0 || y < 0 || x >= kWidth || y >= kHeight) return {};
        return IsBlack(x, y) ? 0 : 4;
    };
    // Each formula undoes its drawing: what was copied to (2, 3) is looked up at (x - 2, y - 3). A
    // source that starts at (-1, -2) moves the picture on by as much, to (3, 5). A negative source
    // size reads backwards, so that page column 2 shows picture column 12 when mirrored, and page
    // row 3 shows picture row 8 when upside down.
    const Case cases[] = {
        {"copied", [](auto& p, auto& b) { p.bitBltDIB(2, 3, b, 0, 0, kWidth, kHeight); },
         [&](int32_t x, int32_t y) { return pixel(x - 2, y - 3); }},
        {"beyond the edge", [](auto& p, auto& b) { p.bitBltDIB(-5, -4, b, 0, 0, kWidth, kHeight); },
         [&](int32_t x, int32_t y) { return pixel(x + 5, y + 4); }},
        {"a part", [](auto& p, auto& b) { p.bitBltDIB(2, 3, b, 5, 4, 3, 2); },
         [&](int32_t x, int32_t y) {
             // The part starts at (5, 4) and lands at (2, 3), hence x - 2 + 5 and y - 3 + 4.
             return x < 2 || y < 3 || x > 4 || y > 4 ? std::nullopt : pixel(x + 3, y + 1);
         }},
        {"more than there is", [](auto& p, auto& b) { p.bitBltDIB(2, 3, b, -1, -2, 100, 100); },
         [&](int32_t x, int32_t y) { return pixel(x - 3, y - 5); }},
        {"mirrored", [](auto& p, auto& b) { p.bitBltDIB(2, 3, b, 0, 0, -kWidth, kHeight); },
         [&](int32_t x, int32_t y) { return pixel(kWidth - 1 - (x - 2), y - 3); }},
        {"upside down",
         [](auto& p, auto& b) { p.stretchDIB(2, 3, kWidth, kHeight, b, 0, kHeight, kWidth, -kHeight); },
         [&](int32_t x, int32_t y) { return pixel(x - 2, kHeight - 1 - (y - 3)); }},
        {"doubled",
         [](auto& p, auto& b) { p.stretchDIB(1, 2, 2 * kWidth, 2 * kHeight, b, 0, 0, kWidth, kHeight); },
         [&](int32_t x, int32_t y) {
             // Integer division rounds towards zero, so without this check x = 0 would give (0 -
             // 1) / 2 = 0 and pass for the first column.
             return x < 1 || y < 2 ? std::nullopt : pixel((x - 1) / 2, (y - 2) / 2);
         }},
        {"what there is of a part, doubled",
         [](auto& p, auto& b) { p.stretchDIB(1, 2, 6, 4, b, kWidth - 3, kHeight - 2, 100, 100); },
         [&](int32_t x, int32_t y) {
             // Only 3 by 2 pixels exist from (10, 7) on. The source is cut to them first, and they
             // then fill the whole 6 by 4 target: page pixel (6, 5) shows picture pixel (12, 8).
             return x < 1 || y < 2 || x > 6 || y > 5
                        ? std::nullopt
                        : pixel(kWidth - 3 + (x - 1) / 2, kHeight - 2 + (y - 2) / 2);
         }},
        {"halved", [](auto& p, auto& b) { p.stretchDIB(1, 2, 6, 4, b, 0, 0, 12, 8); },
         [&](int32_t x, int32_t y) -> std::optional<int> {
             // Each page pixel stands for a block of 2 by 2. The blocks end at column 11 and row
             // 7, inside the picture, so each lookup holds a value. The sum of zeros and fours
             // divided by 4 is the number of white pixels.
             if (x < 1 || y < 2 || x > 6 || y > 5) return {};
             int32_t left = (x - 1) * 2, top = (y - 2) * 2;
             return (*pixel(left, top) + *pixel(left + 1, top) + *pixel(left, top + 1) +
                     *pixel(left + 1, top + 1)) /
                    4;
         }},
        {"turned",
         [](auto& p, auto& b) {
             // A quarter turn about the middle makes the 13 by 9 target 9 wide and 13 high, in
             // columns 6 to 14 and rows 4 to 16. The picture's top left corner ends up at the top
             // right, (14, 4).
             p.state.rotation = 90;
             p.stretchDIB(4, 6, kWidth, kHeight, b, 0, 0, kWidth, kHeight);
         },
         // About (10.5, 10.5)
         [&](int32_t x, int32_t y) { return pixel(y - 4, 20 - x - 6); }},
        {"masked",
         [&](auto& p, auto& b) {
             p.stretchDIB(0, 0, kWidth, kHeight, b, 0, 0, kWidth, kHeight, -1, kSourceCopy, mask.get());
         },
         [&](int32_t x, int32_t y) { return y == 4 ? std::nullopt : pixel(x, y); }},
        {"without white",
         [](auto& p, auto& b) {
             // The transparent colour is an RGB value for 16-bit pictures; with the highest bit
             // set it names a palette index instead, here 1, which is white.
             int32_t white = b.bitCount == 16 ? 0xFFFFFF : static_cast<int32_t>(0x80000001);
             p.bitBltDIB(0, 0, b, 0, 0, kWidth, kHeight, white);
         },
         [&](int32_t x, int32_t y) { return pixel(x, y) == 0 ? std::optional(0) : std::nullopt; }},
        {"painted in one colour",
         [](auto& p, auto& b) { p.bitBltDIB(0, 0, b, 0, 0, kWidth, kHeight, -1, kRawPixel | 0xFFFFFF); },
         [&](int32_t x, int32_t y) { return pixel(x, y) ? std::optional(4) : std::nullopt; }},
    };
    for (const Case& c : cases) {
        for (int32_t bits : {1, 4, 8, 16}) {
            SCOPED_TRACE(testing::Message() << c.name << ", " << bits << " bits");
            // A new page for each drawing, since a case may change the painter's state, as the
            // turned one does with the rotation.
            TestCanvas canvas(30, 25);
            canvas.bitmap.fill(kRawPixel | kInk);
            c.draw(canvas.painter, *MakePicture(kWidth, kHeight, bits));
            for (int32_t y = 0; y < 25; ++y) {
                for (int32_t x = 0; x < 30; ++x) {
                    std::optional<int> white = c.whiteness(x, y);
                    // The test is whether there is a value, not whether it is zero: 0 expects
                    // black, and no value expects the ink of the untouched page.
                    ASSERT_EQ(canvas.at(x, y), white ? Average(*white, bits) : kInk) << x << ", " << y;
                }
            }
        }
    }
}

// Generates row 0 of the stretched picture only, as colours with 8 bits a channel.
std::vector<Rgba> Stretched(const PictureReader& picture, int32_t width, int32_t height) {
    AffineImageSpanGen spans(picture, {0, 0, width, height}, {0, 0, width, height});
    std::vector<Rgba> colors(static_cast<size_t>(width));
    spans.generate(colors.data(), 0, 0, width);
    return colors;
}

TEST(ImageDraw, ShrinkingAverages) {
    PixelBlockPtr white = DibCreateEngine(12, 12);
    DibFill(*white, kWhite);
    PictureReader picture(*white, 200);
    EXPECT_EQ(Stretched(picture, 6, 6)[3], (Rgba{255, 255, 255, 200}));
    // Twelve onto eight gives weights of one and two thirds. In parts of 4096 these are 1365 and
    // 2730, together 4095, and 255 * 4095 / 4096 comes to 254.
    EXPECT_EQ(Stretched(picture, 8, 8)[3], (Rgba{254, 254, 254, 200}));
    // Without shrinking nothing is averaged, and the channels keep the zeros in their low bits:
    // 248 and 252 instead of 255.
    EXPECT_EQ(Stretched(picture, 12, 12)[3], (Rgba{248, 252, 248, 200}));
    // Shrinking in one direction is enough for averaging, even if the other one grows.
    EXPECT_EQ(Stretched(picture, 24, 6)[3], (Rgba{255, 255, 255, 200}));

    // Three pixels onto two: the middle one belongs to both.
    PixelBlockPtr red = DibCreateEngine(3, 1);
    red->row16(0)[1] = 0xF800;
    // Each result covers one black pixel whole, weight 2730, and half of the red one, weight 1365.
    // Black counts as 7 here too, which makes 367185 / 4096 = 89.
    EXPECT_EQ(Stretched(PictureReader(*red, 255), 2, 1)[0].red, (255 * 1365 + 7 * 2730) / 4096);
    EXPECT_EQ(Stretched(PictureReader(*red, 255), 2, 1)[1].red, (255 * 1365 + 7 * 2730) / 4096);
}

TEST(ImageDraw, ShrinkingKeepsHolesAndOpacity) {
    PixelBlockPtr block = DibCreateEngine(8, 8, 8);
    // Palette entries list blue first: this one comes out as red below.
    block->palette[5] = {0, 0, 255};
    PictureReader keyed(*block, 255);
    keyed.setTransparentColor(static_cast<int32_t>(0x80000000));
    EXPECT_EQ(Stretched(keyed, 1, 1)[0].alpha, 0);
    // The reader looks at the block when asked, so rows filled after it was made still count.
    std::fill_n(block->row(0), 8, 5);
    EXPECT_EQ(Stretched(keyed, 1, 1)[0].alpha, 0);  // an eighth is too little
    std::fill_n(block->row(1), 8, 5);
    // Two rows of eight are enough for a solid pixel. With a transparent colour the alpha is all
    // or nothing, while the red is averaged over holes too: 255 / 4 = 63.
    EXPECT_EQ(Stretched(keyed, 1, 1)[0], (Rgba{63, 0, 0, 255}));

    PixelBlockPtr mask = DibCreateMask(8, 8, MaskFill::transparent);
    std::fill_n(mask->row(3), 8, 128);
    PictureReader masked(*block, 77);
    masked.setOpacity(mask.get());
    // A mask's opacity is averaged instead of being rounded to a hole or a solid pixel: 128 * 77 /
    // 255 = 38 in one row of eight leaves 4.
    EXPECT_EQ(Stretched(masked, 1, 1)[0].alpha, 128 * 77 / 255 / 8);
}

TEST(ImageDraw, TurnedLinesStayWhole) {
    constexpr int32_t kSide = 60, kMiddle = kSide / 2;
    const PixelBlockPtr line = DibCreateEngine(kSide, kSide);
    DibFill(*line, kWhite);
    for (int32_t x = 0; x < kSide; ++x) line->row16(kMiddle)[x] = 0;
    TestCanvas page(kSide, kSide);
    page.painter.state.rotation = 20;
    page.painter.stretchDIB(0, 0, kSide, kSide, *line, 0, 0, kSide, kSide);
    // In each column there is as much ink as anywhere along the line.
    for (int32_t x = 10; x < kSide - 10; ++x) {
        int32_t ink = 0;
        for (int32_t y = 0; y < kSide; ++y) ink += 31 - (page.at(x, y) & 31);
        // A line one pixel thick, turned by 20 degrees, measures 1 / cos(20°) = 1.064 pixels from
        // top to bottom; times 31, the full blue channel, that is 33.
        EXPECT_NEAR(ink, 33, 4) << x;
    }
}

// Opaque pictures are interpolated in a way of their own.
TEST(ImageDraw, AMaskWithoutHolesChangesNothingInATurnedPicture) {
    constexpr int32_t kSide = 40;
    const PixelBlockPtr colors = DibCreateEngine(kSide, kSide);
    for (int32_t y = 0; y < kSide; ++y)
        for (int32_t x = 0; x < kSide; ++x)
            colors->row16(y)[x] = static_cast<uint16_t>(x * 7919 + y * 104729);
    const PixelBlockPtr whole = DibCreateMask(kSide, kSide, MaskFill::opaque);
    const auto turned = [&](const PixelBlock* mask) {
        TestCanvas page(2 * kSide, 2 * kSide);
        page.painter.state.rotation = 33;
        // Stretching, a negative height and the turn come together, so that interpolation matters
        // nearly everywhere. The results with and without the mask must agree to the last bit.
        page.painter.stretchDIB(10, 10, 60, -50, *colors, 0, 0, kSide, kSide, -1, kSourceCopy, mask);
        return page.pixels();
    };
    EXPECT_EQ(turned(nullptr), turned(whole.get()));
}

TEST(ImageDraw, ColorMasksScaleEachChannel) {
    TestCanvas canvas(4, 1);
    PixelBlockPtr picture = DibCreateEngine(4, 1), mask = DibCreateEngine(4, 1);
    const uint16_t masks[] = {0xFFFF, 0xF800, 0, 0x7BEF};
    std::fill_n(picture->row16(0), 4, 0xFFFF);
    std::copy_n(masks, 4, mask->row16(0));
    EXPECT_TRUE(canvas.painter.drawMaskedBitmap(*picture, 0, 0, 4, 1, mask.get()));
    // A mask pixel of 0 leaves the white page as it was. Any other replaces the page with the
    // scaled picture: 0xF800 keeps the red and takes green and blue down to zero, without letting
    // the page through.
    EXPECT_EQ(canvas.pixels(), (std::vector<uint16_t>{0xFFFF, 0xF800, 0xFFFF, 0x7BEF}));
    // A mask must be as wide as the picture; three columns for four are refused.
    EXPECT_FALSE(canvas.painter.drawMaskedBitmap(*picture, 0, 0, 4, 1, DibCreateEngine(3, 1).get()));
}

TEST(ImageDraw, ABitmapScrollsWithinItself) {
    for (int32_t shift : {-3, 3}) {
        TestCanvas canvas(12, 12);
        for (int32_t y = 0; y < 12; ++y) {
            for (int32_t x = 0; x < 12; ++x)
                canvas.bitmap.pixels()->row16(y)[x] = static_cast<uint16_t>(y * 12 + x);
        }
        // Source and target overlap. Moving down by 3 from the top row on would overwrite row 3
        // before it is copied to row 6.
        canvas.painter.bitBlt(0, shift, canvas.bitmap, 0, 0, 12, 12);
        for (int32_t y = 0; y < 12; ++y) {
            // Rows that nothing is moved to keep their own content: with a shift of 3 row 7 comes
            // from row 4, but row 1 stays.
            int32_t from = y - shift >= 0 && y - shift < 12 ? y - shift : y;
            EXPECT_EQ(canvas.at(5, y), from * 12 + 5);
        }
    }
}

TEST(ImageDraw, OddRequestsDrawNothing) {
    TestCanvas canvas(8, 8);
    PixelBlockPtr picture = MakePicture(8, 8, 8);
    RasterPainter& p = canvas.painter;
    EXPECT_FALSE(p.stretchDIB(0, 0, 0, 8, *picture, 0, 0, 8, 8));
    EXPECT_FALSE(p.stretchDIB(0, 0, 8, 8, *picture, 0, 0, 8, 0));
    // The source starts at column 8, just past the last one.
    EXPECT_FALSE(p.stretchDIB(0, 0, 8, 8, *picture, 8, 0, 8, 8));
    EXPECT_FALSE(p.stretchDIB(0, 0, 8, 8, *picture, 0, 0, 8, 8, -1, kSourceCopy,
                              DibCreateMask(7, 8, MaskFill::opaque).get()));
    EXPECT_FALSE(p.stretchDIB(0, 0, 8, 8, *DibCreateEngine(8, 8, 24, DeepPixels::kept), 0, 0, 8, 8));
    EXPECT_FALSE(p.bitBlt(0, 0, EngineBitmap(), 0, 0, 8, 8));
    p.drawTransformedBitmap(*picture, nullptr, 0);
    // Sums of these positions and sizes don't fit into 32 bits. Only the untouched page is
    // checked, not the return value.
    p.stretchDIB(INT32_MIN, INT32_MAX, INT32_MAX, INT32_MIN, *picture, INT32_MIN, 1, INT32_MAX, INT32_MAX);
    p.stretchDIB(100, 0, INT32_MAX, 5, *picture, 0, 0, 8, 8);
    // While a path is being recorded no picture is drawn.
    p.beginPath();
    EXPECT_FALSE(p.stretchDIB(0, 0, 8, 8, *picture, 0, 0, 8, 8));
    p.abortPath();
    EXPECT_EQ(canvas.pixels(), std::vector<uint16_t>(64, 0xFFFF));
}

}  // namespace
}  // namespace kx
