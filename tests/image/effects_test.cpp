/*
 * Small pictures made in memory are changed by colour effects, crops, masks, shadows and rotated
 * drawing, and the result is compared with numbers worked out beforehand. HasPixels is given a
 * function that tells the value expected at each position. The first test has no such numbers: it
 * applies each effect to a palette picture and to its RGB copy and wants the same outcome. Each
 * test builds its own blocks, but the steps within one often build on each other.
 */
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/picture_shadow.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "tests/image/test_picture.h"

namespace kx {
namespace {

// A palette picture whose colours RGB 565 has too.
PixelBlockPtr PalettePicture() {
    PixelBlockPtr block = RandomPicture(40, 30, 8);
    // Both pictures must start from the same colours, or rounding to 565 would look like a
    // difference between effects. Entry 7 is made white so that the effects that search for
    // 0xFFFFFF have something to find.
    for (PaletteColor& color : block->palette) color = Rgb565ToBgr(BgrToRgb565(color));
    block->palette[7] = Grey(255);
    return block;
}

TEST(PictureEffects, AgreeOnPaletteAndRgbPictures) {
    struct {
        const char* name;
        std::function<void(EngineBitmap&)> apply;
    } effects[] = {
        {"invert", [](EngineBitmap& b) { b.invert(); }},
        {"black and white", [](EngineBitmap& b) { b.toBlackAndWhite(); }},
        {"greyscale", [](EngineBitmap& b) { b.toGreyscale(); }},
        {"washout", [](EngineBitmap& b) { b.washout(); }},
        {"sepia", [](EngineBitmap& b) { b.sepia(); }},
        {"tint", [](EngineBitmap& b) { b.tintColor(0x3060F0); }},
        {"lighten", [](EngineBitmap& b) { b.lightenTint(0x3060F0); }},
        {"contrast", [](EngineBitmap& b) { b.adjustBrightnessContrast(40, -20); }},
        {"replace", [](EngineBitmap& b) { b.replaceColor(0xFFFFFF, 0x0000FF); }},
        {"mirror", [](EngineBitmap& b) { b.mirror(false, true); }},
        {"crop", [](EngineBitmap& b) { b.crop(0.1, 0.2, 0.3, 0.05); }},
        {"border", [](EngineBitmap& b) { b.crop(0.1, -0.2, -0.3, 0.05); }},
        {"colour key", [](EngineBitmap& b) { b.setTransparentColorMask(0xFFFFFF, 0); }},
    };
    for (const auto& effect : effects) {
        EngineBitmap palette, rgb;
        palette.setPixels(PalettePicture());
        ASSERT_TRUE(rgb.create(40, 30) && rgb.copyFrom(0, 0, palette, 0, 0, 40, 30));
        effect.apply(palette);
        effect.apply(rgb);
        ASSERT_EQ(palette.getSize(), rgb.getSize()) << effect.name;
        ASSERT_EQ(!palette.mask(), !rgb.mask()) << effect.name;
        auto opacity = [](const EngineBitmap& b, int32_t x, int32_t y) {
            return b.mask() ? PixelAt(*b.mask(), x, y) : 255;
        };
        EXPECT_TRUE(HasPixels(*rgb.pixels(), [&](int32_t x, int32_t y) {
            EXPECT_EQ(opacity(rgb, x, y), opacity(palette, x, y)) << effect.name;
            // Where a pixel is wholly transparent it is compared with itself, since its hidden
            // colour may differ between the two kinds.
            return opacity(rgb, x, y) == 0 ? PixelAt(*rgb.pixels(), x, y) : Rgb565At(*palette.pixels(), x, y);
        })) << effect.name;
    }
}

TEST(PictureEffects, GiveTheStatedColours) {
    // One 8-bit pixel is enough, as the effect works on palette entry 0 and the answer is read
    // from there. Colours have red in the low byte: 0x0088FF is red 255, green 136 and no blue.
    auto after = [](uint32_t color, auto effect) {
        EngineBitmap bitmap;
        bitmap.create(1, 1, 8);
        bitmap.pixels()->palette[0] = ToPaletteColor(color);
        effect(bitmap);
        PaletteColor changed = bitmap.pixels()->palette[0];
        return changed.red | changed.green << 8 | changed.blue << 16;
    };
    EXPECT_EQ(after(0xFFFFFF, [](auto& b) { b.sepia(); }), 245 | 228 << 8 | 208 << 16);
    EXPECT_EQ(after(0, [](auto& b) { b.sepia(); }), 0);
    EXPECT_EQ(after(0xFFFFFF, [](auto& b) { b.tintColor(0x0088FF); }), 0x0088FF);  // without any blue
    EXPECT_EQ(after(0, [](auto& b) { b.lightenTint(0x0088FF); }), 0x0088FF);
    EXPECT_EQ(after(0xFF0000, [](auto& b) { b.washout(); }), 0xFFE0E0);
    EXPECT_EQ(after(0x7F7F7F, [](auto& b) { b.toBlackAndWhite(); }), 0);
    EXPECT_EQ(after(0x808080, [](auto& b) { b.toBlackAndWhite(); }), 0xFFFFFF);
    EXPECT_EQ(after(0x123456, [](auto& b) { b.adjustBrightnessContrast(0, 0); }), 0x123456);
    EXPECT_EQ(after(0x808080, [](auto& b) { b.adjustBrightnessContrast(400, 0); }), 0x808080);
}

TEST(PictureEffects, CropAndFade) {
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.create(100, 50));
    // Half from either side adds up to the whole width. The call still succeeds, but leaves size
    // and mask alone.
    EXPECT_TRUE(bitmap.crop(0.5, 0.5, 0, 0));  // nothing would be left
    EXPECT_EQ(bitmap.getSize(), (PixelSize{100, 50}));
    EXPECT_FALSE(bitmap.mask());
    // A negative share adds a border: a tenth of 100 columns makes 10 new ones at the left, white
    // and transparent.
    EXPECT_TRUE(bitmap.crop(-0.1, 0, 0, 0));
    EXPECT_EQ(bitmap.getSize(), (PixelSize{110, 50}));
    EXPECT_TRUE(HasPixels(*bitmap.pixels(), [](int32_t x, int32_t) { return x < 10 ? 0xFFFF : 0; }));
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t x, int32_t) { return x < 10 ? 0 : 255; }));

    EXPECT_TRUE(bitmap.setTransparencyPercent(50));
    // Half of 255 is cut to 127, and the border stays at 0. The 150 below has the effect of 100.
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t x, int32_t) { return x < 10 ? 0 : 127; }));
    EXPECT_TRUE(bitmap.setTransparencyPercent(150));
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t, int32_t) { return 0; }));

    ImageAttributes wide;
    wide.crop = {-1e9, -1e9, -1e9, -1e9};
    EXPECT_TRUE(bitmap.applyAttributes(wide));
    // Even a huge border is limited: both sides grow to five times their length, 110 to 550 and 50
    // to 250.
    EXPECT_EQ(bitmap.getSize(), (PixelSize{550, 250}));
}

TEST(PictureEffects, KeyOutOneColour) {
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.create(3, 1, 4));
    bitmap.pixels()->palette[1] = {0, 0, 255};
    bitmap.pixels()->palette[2] = {0, 0, 255};
    // The high half of the byte is the left pixel, so the row reads 1, 2, 0, and the first two
    // share one colour.
    bitmap.pixels()->pixels[0] = 0x12;
    // A plain colour matches both red entries, and so does 0x1000F800, with the RGB 565 word for
    // red in its low half. The value -14 picks entry 2 alone, and a colour that is not there
    // leaves all opaque. Matching pixels get the 9 passed below.
    struct {
        int32_t color;
        std::array<int32_t, 3> mask;
    } cases[] = {{0x0000FF, {9, 9, 255}},
                 {-14, {255, 9, 255}},
                 {0x123456, {255, 255, 255}},
                 {0x1000F800, {9, 9, 255}}};
    for (const auto& c : cases) {
        PixelBlockPtr mask = bitmap.buildColorKeyMask(c.color, 9);
        EXPECT_TRUE(HasPixels(*mask, [&](int32_t x, int32_t) { return c.mask[x]; })) << c.color;
    }
}

TEST(PictureShadow, FallsWhereTheStatedNumbersPutIt) {
    // 300 degrees, 20 pixels away: solid bands of 17 rows at the top and 10 columns at the right.
    PixelBlockPtr block = DibCreateEngine(100, 80);
    DibFill(*block, 0xFFFFFF);
    // The bands come from 20 * sin 60°, about 17.3, and 20 * cos 60°, which is 10.
    DibDrawShadow(*block, {.color = 0x0000FF, .transparency = 0, .size = 0, .angle = 300, .distance = 20});
    EXPECT_TRUE(HasPixels(*block, [](int32_t x, int32_t y) {
        if (y >= 17 && x < 90) return 0xFFFF;
        // The 2 by 2 dither pattern starts anew in each band. At (91, 18), in the right one, it is
        // 1 + 1 * 2 = 3; the shared corner belongs to the top band.
        int32_t dither = y < 17 ? x % 2 + y % 2 * 2 : (x - 90) % 2 + (y - 17) % 2 * 2;
        return int32_t{BlendPixel565(0xFFFF, dither, 0xF800)};
    }));

    // Without distance all four sides fade over half the size, and the middle stays.
    DibFill(*block, 0xFFFFFF);
    DibDrawShadow(*block, {.color = 0, .transparency = 0, .size = 20, .angle = 0, .distance = 0});
    for (int32_t i = 1; i < 10; ++i) {
        auto darker = [&](int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
            // Compares the five bits of red. Equal values pass, because neighbouring steps of the
            // fade can round to the same level.
            return (PixelAt(*block, x1, y1) >> 11) <= (PixelAt(*block, x2, y2) >> 11);
        };
        EXPECT_TRUE(darker(i - 1, 40, i, 40) && darker(100 - i, 40, 99 - i, 40));
        EXPECT_TRUE(darker(50, i - 1, 50, i) && darker(50, 80 - i, 50, 79 - i));
        EXPECT_TRUE(darker(i - 1, i - 1, i, i) && darker(100 - i, 80 - i, 99 - i, 79 - i));
    }
    EXPECT_EQ(PixelAt(*block, 50, 40), 0xFFFF);

    // Larger than the picture.
    for (int32_t angle = -90; angle < 720; angle += 45)
        DibDrawShadow(*block, {0, 10, 500, angle, angle % 2 * 300});
}

TEST(RotatedDrawing, TurnsAboutTheCentre) {
    PixelBlockPtr source = RandomPicture(10, 6, 16), page = DibCreateEngine(30, 30);
    DibDrawRotated(*page, 15, 15, *source, 0, false, false);
    EXPECT_TRUE(HasPixels(*page, [&](int32_t x, int32_t y) {
        // The source's corner lies half its size from the centre: 15 - 5 = 10 and 15 - 3 = 12.
        x -= 10, y -= 12;
        return 0 <= x && x < 10 && 0 <= y && y < 6 ? PixelAt(*source, x, y) : 0;
    }));

    DibFill(*page, 0xFFFFFF);
    DibFill(*source, 0);
    source->row16(3)[5] = 0xFFFF;
    DibDrawRotated(*page, 15, 15, *source, 0, true, true);
    // With both flags set, black over the white page gives half of each channel. The one white
    // source pixel, (5, 3), lands on (15, 15) and leaves the page white.
    EXPECT_EQ(PixelAt(*page, 12, 14), 0x7BEF);
    EXPECT_EQ(PixelAt(*page, 15, 15), 0xFFFF);
}

}  // namespace
}  // namespace kx
