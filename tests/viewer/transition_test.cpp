/*
 * Runs page transitions from a red page to a green one on a display a little larger than the page,
 * and judges them by counting pixels. The first page goes in with start(); the next is painted
 * into the bitmap that page() returns and restart() sets it moving, then step() is called until
 * isRunning() is false. Colours are compared in RGB 565, the form the display has.
 */
#include "engine/viewer/transition/transition.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <map>

namespace kx {
namespace {

constexpr PixelSize kPage{403, 303};  // no effect divides it evenly
constexpr VxPoint kOrigin(7, 5);
constexpr uint32_t kRed = 0x0000FF, kGreen = 0x00FF00;

std::unique_ptr<EngineBitmap> PlainPage(uint32_t color) {
    auto page = std::make_unique<EngineBitmap>();
    page->create(kPage.width, kPage.height);
    page->fill(color);
    return page;
}

// How many pixels of the page's area have the colour; everything around it must be black.
int CountPixels(const PixelBlock& display, uint32_t color) {
    int count = 0;
    for (int32_t y = 0; y < display.height; ++y) {
        for (int32_t x = 0; x < display.width; ++x) {
            const bool isPage = x >= kOrigin.x && x < kOrigin.x + kPage.width && y >= kOrigin.y &&
                                y < kOrigin.y + kPage.height;
            const uint16_t pixel = display.row16(y)[x];
            // No count is negative, so -1 fails the comparisons below, even that of effect 37,
            // whose floor is 0.
            if (!isPage && pixel != 0) return -1;
            if (isPage && pixel == ColorToRgb565(color)) ++count;
        }
    }
    return count;
}

// Counts the frame that restart() draws as well as those of step(); effects 0 and 3 are done with
// that first one.
int FramesOf(uint32_t effect) {
    static const std::map<uint32_t, int> kOthers = {
        {0, 1},   {1, 16},  {2, 32},  {3, 1},   {4, 2},   {5, 14},  {10, 18}, {19, 40},
        {21, 24}, {22, 24}, {23, 15}, {24, 18}, {25, 15}, {30, 19}, {31, 19}, {32, 19},
        {33, 19}, {37, 18}, {50, 26}, {51, 34}, {56, 19}, {57, 20},
    };
    auto known = kOthers.find(effect);
    return known == kOthers.end() ? 20 : known->second;
}

TEST(PageTransition, EveryEffectEndsInTheNewPage) {
    const int whole = kPage.width * kPage.height;
    for (uint32_t effect = 0; effect < PageTransition::kEffectCount; ++effect) {
        SCOPED_TRACE(effect);
        // With the page at 7, 5 this leaves margins of 7 and 4 pixels at the sides and of 5 and 8
        // above and below.
        PixelBlockPtr display = DibCreateEngine(kPage.width + 11, kPage.height + 13);
        PageTransition transition;
        ASSERT_TRUE(transition.start(display, kOrigin, PlainPage(kRed), 0, nullptr));
        ASSERT_EQ(CountPixels(*display, kRed), whole);

        transition.page()->fill(kGreen);
        ASSERT_TRUE(transition.restart(effect));
        int frames = 1, shown = CountPixels(*display, kGreen);
        while (transition.isRunning()) {
            if (effect == 2 || effect == 4) usleep(300);  // their frames keep a distance
            transition.step();
            // Each frame shows more of the new page than the one before, and none of it outside.
            const int now = CountPixels(*display, kGreen);
            // Effect 37 may cover again what it has shown, so its count may fall.
            ASSERT_GE(now, effect == 37 ? 0 : shown) << frames;
            shown = now;
            ++frames;
        }
        EXPECT_EQ(shown, whole);
        EXPECT_EQ(frames, FramesOf(effect));
    }
}

TEST(PageTransition, CanBeCutShortAndGoesOnFromThere) {
    PixelBlockPtr display = DibCreateEngine(kPage.width + 11, kPage.height + 13);
    PageTransition transition;
    EXPECT_FALSE(transition.restart(6));
    EXPECT_FALSE(transition.start(display, kOrigin, nullptr, 6, nullptr));
    ASSERT_TRUE(transition.start(display, kOrigin, PlainPage(kRed), 5, nullptr));
    // Effect 5 takes 14 frames; here the page has to be complete without them.
    transition.finishNow();
    EXPECT_FALSE(transition.isRunning());
    EXPECT_EQ(CountPixels(*display, kRed), kPage.width * kPage.height);

    // The old page is pushed out whole.
    transition.page()->fill(kGreen);
    ASSERT_TRUE(transition.restart(38));
    const int red = CountPixels(*display, kRed), green = CountPixels(*display, kGreen);
    // The first of 20 frames brings in 303 / 20 = 15 whole rows, 6045 green pixels; the other
    // 116064 are still red.
    EXPECT_EQ(green, kPage.width * (kPage.height / 20));
    EXPECT_EQ(red + green, kPage.width * kPage.height);

    transition.release();
    EXPECT_FALSE(transition.restart(38));
}

}  // namespace
}  // namespace kx
