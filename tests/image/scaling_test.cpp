/*
 * Tests the scaling and turning of bitmaps from the bottom up. First come the weights by which
 * source pixels are mixed into a target pixel, then whole images, then drawing through masks and
 * clips, and last EngineBitmap, which carries a picture and its mask together. Expected results
 * are either worked out by hand or taken from a second way to the same pixels, such as a full
 * drawing beside a clipped one. Random pictures come from fixed seeds, so a failure can be
 * repeated.
 */
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "tests/image/test_picture.h"

namespace kx {
namespace {

using Weights = std::vector<uint32_t>;

// A box shares a target pixel out by the length it covers: in 3 to 2, pixel 0 covers 0 to 1.5, so
// source pixel 0 gets 1 / 1.5 = 2/3. A tent is centred on i * source / target: in 4 to 2, pixel 1
// sits on source pixel 2 and gets 0.5, 1 and 0.5, divided by their sum of 2. Lines go by the
// centres of pixels and keep two shares even where one is 0.
TEST(ScaleFilter, GivesTheStatedWeights) {
    struct {
        const char* name;
        AxisWeights weights;
        std::vector<std::pair<int32_t, std::vector<double>>> runs;  // the first source pixel, and shares
    } cases[] = {
        {"boxes 2 to 3", BuildBoxWeights(2, 3, 0, 3), {{0, {1}}, {0, {0.5, 0.5}}, {1, {1}}}},
        {"boxes 3 to 2", BuildBoxWeights(3, 2, 0, 2), {{0, {2 / 3.0, 1 / 3.0}}, {1, {1 / 3.0, 2 / 3.0}}}},
        {"boxes 4 to 2", BuildBoxWeights(4, 2, 0, 2), {{0, {0.5, 0.5}}, {2, {0.5, 0.5}}}},
        {"tents 2 to 4", TentWeights(2, 4, 0, 4), {{0, {1}}, {0, {0.5, 0.5}}, {1, {1}}, {1, {1}}}},
        {"tents 4 to 2", TentWeights(4, 2, 0, 2), {{0, {2 / 3.0, 1 / 3.0}}, {1, {0.25, 0.5, 0.25}}}},
        {"lines 2 to 4",
         LinearWeights(2, 4, 0, 4),
         {{0, {1, 0}}, {0, {0.75, 0.25}}, {0, {0.25, 0.75}}, {0, {0, 1}}}},
    };
    for (const auto& c : cases) {
        for (size_t i = 0; i < c.runs.size(); ++i) {
            AxisWeights::Run run = c.weights.at(static_cast<int32_t>(i));
            const auto& [first, shares] = c.runs[i];
            EXPECT_EQ(run.first, first) << c.name << ", pixel " << i;
            // A wrong length ends the test here, because the loop below reads both lists by the
            // same index.
            ASSERT_EQ(run.weights.size(), shares.size()) << c.name << ", pixel " << i;
            for (size_t j = 0; j < shares.size(); ++j) {
                // Weights are whole numbers out of kOne, so a share such as 1/3 may be off by one
                // unit.
                EXPECT_NEAR(run.weights[j], shares[j] * AxisWeights::kOne, 1) << c.name << ", pixel " << i;
            }
        }
    }
}

// A window must give the same weights as the whole row, or a picture drawn in parts would show
// seams.
TEST(ScaleFilter, CutsAWindowFromTheWhole) {
    for (auto weights : {BuildBoxWeights, TentWeights, LinearWeights}) {
        // Shrinking, enlarging, and enlarging so far that many target pixels lie within one source
        // pixel.
        for (auto [source, target] : {std::pair(100, 37), std::pair(37, 100), std::pair(7, 1000)}) {
            AxisWeights whole = weights(source, target, 0, target);
            int32_t last = -1;
            for (int32_t i = 0; i < target; ++i) {
                AxisWeights window = weights(source, target, i, i + 1);
                // A window is asked by the pixel's number in the whole target, not by its place in
                // the window.
                AxisWeights::Run a = whole.at(i), b = window.at(i);
                EXPECT_EQ(a.first, b.first);
                EXPECT_EQ(Weights(a.weights.begin(), a.weights.end()),
                          Weights(b.weights.begin(), b.weights.end()));
                // Runs may start at the same source pixel as the one before, but not further back.
                EXPECT_LE(last, a.first);
                // A run must end within the source row, or scaling would read past it.
                EXPECT_LE(a.first + a.weights.size(), static_cast<size_t>(source));
                last = a.first;
            }
        }
    }
}

std::array<double, 3> MeanColor(const PixelBlock& block) {
    std::array<double, 3> sum{};
    for (int32_t y = 0; y < block.height; ++y) {
        for (int32_t x = 0; x < block.width; ++x) {
            int32_t pixel = Rgb565At(block, x, y);
            // Each channel is divided by its largest value, 31 or 63, to lie between 0 and 1:
            // 0x8410 gives 16/31, 32/63 and 16/31.
            sum[0] += (pixel >> 11) / 31.0, sum[1] += (pixel >> 5 & 63) / 63.0, sum[2] += (pixel & 31) / 31.0;
        }
    }
    // The cast comes first so that the product is not formed in 32-bit integers.
    for (double& channel : sum) channel /= double(block.width) * block.height;
    return sum;
}

TEST(ScaleImage, KeepsTheMeanColourWhenShrinking) {
    for (int32_t depth : {1, 4, 8, 16}) {
        PixelBlockPtr source = RandomPicture(231, 187, depth);
        auto mean = MeanColor(*source);
        // One size takes away a single column; the last squeezes the whole picture into one pixel.
        for (PixelSize size : {PixelSize{100, 60}, PixelSize{230, 187}, PixelSize{20, 5}, PixelSize{1, 1}}) {
            for (const ScaledImage& scaled : {ScaleToNew(*source, size), ScaleImageFiltered(*source, size)}) {
                auto scaledMean = MeanColor(*scaled.pixels);
                for (int c = 0; c < 3; ++c) {
                    // Half a step of a 5-bit channel is 0.5 / 31 = 0.016, and in a picture of one
                    // pixel no neighbour evens out that rounding.
                    EXPECT_NEAR(scaledMean[c], mean[c], 0.02) << depth << " bits to " << size.width;
                }
            }
        }
    }
}

// Weights that add up to a little less than one would show here, as a darker colour or an opacity
// of 254.
TEST(ScaleImage, LeavesFlatColoursAndOpaqueMasksAsTheyAre) {
    for (uint16_t color : {0x0000, 0xFFFF, 0x8410, 0x1234, 0xF81F}) {
        PixelBlockPtr source = DibCreateEngine(50, 40), mask = DibCreateMask(50, 40, MaskFill::opaque);
        // With kRawPixel the colour is stored as the RGB 565 value it is, so it can be compared
        // without conversion.
        DibFill(*source, kRawPixel | color);
        // Smaller both ways, larger both ways, one of each, and unchanged in width.
        for (PixelSize size : {PixelSize{17, 13}, PixelSize{90, 70}, PixelSize{90, 13}, PixelSize{50, 70}}) {
            for (const ScaledImage& scaled :
                 {ScaleToNew(*source, size, mask.get()), ScaleImageFiltered(*source, size),
                  ScaleImageFiltered(*source, size, mask.get())}) {
                EXPECT_TRUE(HasPixels(*scaled.pixels, [&](int32_t, int32_t) { return color; })) << size.width;
                // One of the three results is made without a mask.
                if (scaled.mask) {
                    EXPECT_TRUE(HasPixels(*scaled.mask, [](int32_t, int32_t) { return 255; }));
                }
            }
            EXPECT_TRUE(HasPixels(*ScaleMaskFiltered(*mask, size), [](int32_t, int32_t) { return 255; }));
        }
    }
}

TEST(StretchDraw, ShowsTheSamePixelsThroughAnyClip) {
    PixelBlockPtr mask = RandomPicture(60, 50, 8, 9);
    // RandomPicture makes an ordinary picture; the flag marks its bytes as opacities.
    mask->isMask = true;
    // Pairs of clips that overlap at a side, cross, lie apart, and lie one within the other.
    const VxRect clips[][2] = {{{0, 0, 30, 90}, {20, 10, 90, 40}},
                               {{10, 10, 60, 20}, {30, 5, 40, 80}},
                               {{5, 5, 20, 20}, {50, 50, 70, 60}},
                               {{10, 10, 80, 80}, {20, 20, 30, 30}}};
    for (int32_t depth : {4, 16}) {
        PixelBlockPtr source = RandomPicture(60, 50, depth), page = RandomPicture(90, 90, 16, 5);
        for (const PixelBlock* drawnMask : {static_cast<PixelBlock*>(nullptr), mask.get()}) {
            // The first image begins left of the page, the second ends below it, and the third is
            // 60 by 50, the size of the source.
            for (VxRect image : {VxRect(-20, 3, 70, 83), VxRect(12, 7, 41, 99), VxRect(15, 12, 75, 62)}) {
                PixelBlockPtr whole = DibDuplicate(*page);
                DibDrawScaled(*whole, image, whole->bounds(), *source, drawnMask);
                for (const auto& [first, second] : clips) {
                    PixelBlockPtr part = DibDuplicate(*page);
                    // Where the clips overlap, the image must be blended once: a second pass
                    // through a half-open mask would change the pixels again.
                    DibDrawScaledClip2(*part, image, &first, &second, *source, drawnMask);
                    auto inside = [](const VxRect& r, int32_t x, int32_t y) {
                        return r.left <= x && x < r.right && r.top <= y && y < r.bottom;
                    };
                    EXPECT_TRUE(HasPixels(*part, [&](int32_t x, int32_t y) {
                        return PixelAt(inside(first, x, y) || inside(second, x, y) ? *whole : *page, x, y);
                    }));
                }
            }
        }
    }
}

TEST(StretchDraw, HidesWhatTheMaskHides) {
    // Green that can't be seen must not colour the edge of the red.
    PixelBlockPtr source = DibCreateEngine(8, 8), mask = DibCreateMask(8, 8, MaskFill::transparent),
                  page = DibCreateEngine(4, 4);
    DibFill(*source, 0x00FF00);
    DibFillRect(*source, 0, 0, 5, 8, 0x0000FF, 255);
    DibFillRect(*mask, 0, 0, 5, 8, 0, 255);
    DibDrawScaled(*page, page->bounds(), page->bounds(), *source, mask.get());
    // Page pixel 2 takes source columns 4 and 5, one red and one hidden. It is therefore half
    // covered with pure red, 16 of 31 or 0x8000 over black, without a bit of green.
    EXPECT_TRUE(HasPixels(*page, [](int32_t x, int32_t) { return x < 2 ? 0xF800 : x == 2 ? 0x8000 : 0; }));
}

// Nothing is expected of the pixels; the calls just have to return.
TEST(StretchDraw, SurvivesSizesFromOutside) {
    EngineBitmap page, picture;
    ASSERT_TRUE(page.create(20, 20) && picture.createWithMask(10, 10));
    // At these ends a sum such as kHigh + 1 no longer fits in 32 bits.
    constexpr int32_t kLow = std::numeric_limits<int32_t>::min(), kHigh = std::numeric_limits<int32_t>::max();
    for (int32_t x : {kLow, -1000000000, -5, 0, 19, kHigh}) {
        for (int32_t size : {kLow, -1, 0, 1, 25, 1000000000, kHigh}) {
            // The odd numbers go first to the place on the page, then to the part of the picture,
            // then to both in a plain copy.
            page.stretchFrom(x, x, size, 7, picture, 0, 0, 10, 10);
            page.stretchFrom(3, 3, 9, 9, picture, x, 0, size, 5);
            page.copyFrom(x, 0, picture, 0, x, size, size);
        }
    }
}

TEST(EngineBitmap, ScalesWithItsMask) {
    EngineBitmap bitmap, copy;
    ASSERT_TRUE(bitmap.createWithMask(30, 20));
    EXPECT_TRUE(bitmap.scaledCopyTo(60, 20, copy));
    EXPECT_EQ(copy.mask()->size(), (PixelSize{60, 20}));
    EXPECT_TRUE(bitmap.resize(15, 20));
    EXPECT_EQ(bitmap.mask()->size(), (PixelSize{15, 20}));
    // A quarter turn swaps width and height, and the mask must turn along.
    EXPECT_TRUE(bitmap.rotateInPlace(90));
    EXPECT_EQ(bitmap.getSize(), (PixelSize{20, 15}));
    EXPECT_EQ(bitmap.mask()->size(), (PixelSize{20, 15}));
    EXPECT_FALSE(bitmap.resize(0, 5));
    // A bitmap that borrows its pixels must not be resized, so the two calls may not both succeed.
    EXPECT_FALSE(copy.borrowFrom(bitmap) && copy.resize(5, 5));
}

TEST(EngineBitmap, TurnsByAnyAngle) {
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.create(40, 20));
    bitmap.fill(kRawPixel | 0x1234);
    // A turn by nothing makes no copy, so a caller must be ready for null.
    EXPECT_EQ(bitmap.rotatedCopy(0), nullptr);
    EXPECT_EQ(bitmap.rotatedCopy(90)->getSize(), (PixelSize{20, 40}));
    auto turned = bitmap.rotatedCopy(30);
    // 40 cos 30° + 20 sin 30° = 44.6 and 40 sin 30° + 20 cos 30° = 37.3, with the fractions
    // dropped.
    EXPECT_EQ(turned->getSize(), (PixelSize{44, 37}));
    int32_t visible = 0;
    EXPECT_TRUE(HasPixels(*turned->pixels(), [&](int32_t x, int32_t y) {
        int32_t opacity = PixelAt(*turned->mask(), x, y);
        visible += opacity;
        // Hidden pixels are white and opaque ones keep the colour; those on the slanted edges are
        // compared with themselves, so their colour is left open.
        return opacity == 0 ? 0xFFFF : opacity == 255 ? 0x1234 : PixelAt(*turned->pixels(), x, y);
    }));
    // Turning keeps the area of 40 * 20 = 800 pixels, with partly covered edge pixels counted by
    // their share.
    EXPECT_NEAR(visible / 255.0, 800, 8);
    EXPECT_EQ(PixelAt(*turned->mask(), 0, 0), 0);
    EXPECT_EQ(PixelAt(*turned->mask(), 22, 18), 255);
}

}  // namespace
}  // namespace kx
