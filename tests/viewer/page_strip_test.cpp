/*
 * Checks where a strip puts the pages that are seen, how far it can be moved, and that its state
 * depends on nothing but its place. The fixture turns its zoom and page count into a StripMeasure
 * at each call, so a test changes those fields first and then calls arrange() with a new
 * measure().
 */
#include "engine/viewer/strip/page_entry_list.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/viewer/view/page_rects.h"

namespace kx {
namespace {

using Place = std::pair<int32_t, VxRect>;

std::vector<Place> PlacesOf(const PageEntryList& strip) {
    std::vector<Place> places;
    for (const auto& entry : strip.entries()) places.emplace_back(entry->page, entry->rect);
    return places;
}

class PageStripTest : public ::testing::Test {
protected:
    // Three shapes of pages, at a zoom in percent.
    StripMeasure measure() const {
        return {.screen = {480, 800},
                .kept = {0, 0, 480, 800},
                .pageCount = pageCount,
                .gap = 12 * zoom / 50,
                .edgeGap = zoom == 50 ? 6 : 0,
                .sizeOf = [zoom = zoom](int32_t page) {
                    constexpr VxPoint kSizes[] = {{900, 1200}, {600, 300}, {1300, 900}};
                    const VxPoint size = kSizes[page % 3];
                    // Rounds up to even numbers: at a zoom of 51, 300 becomes 153 and then 154.
                    // The zoom is captured by value, so a measure taken earlier keeps its own.
                    return VxPoint((size.x * zoom / 100 + 1) & ~1, (size.y * zoom / 100 + 1) & ~1);
                }};
    }

    int32_t zoom = 50;
    int32_t pageCount = 9;
    PageEntryList strip;
};

TEST_F(PageStripTest, PlacesPagesBelowEachOther) {
    // Page 1 ends at 156, so page 2 begins 12 below it, at 168, centred on the same 240. Page 3
    // ends at 1230, past the 800 of the screen, so no fourth is placed.
    strip.arrange(1, {90, 6}, measure());
    // Of 300 by 150, 650 by 450 and 450 by 600 pixels; the second is wider than the screen.
    EXPECT_THAT(PlacesOf(strip),
                testing::ElementsAre(Place(1, {90, 6, 390, 156}), Place(2, {-85, 168, 565, 618}),
                                     Place(3, {15, 630, 465, 1230})));
    strip.arrange(9, {0, 100}, measure());
    EXPECT_EQ(strip.entries().back()->rect.bottom, 794) << "no more room below the last page than necessary";
    pageCount = 1;
    strip.removeAll();
    strip.arrange(1, {0, 500}, measure());
    EXPECT_THAT(PlacesOf(strip), testing::ElementsAre(Place(1, {88, 6, 388, 156})));
}

TEST_F(PageStripTest, StopsAtItsEnds) {
    strip.arrange(1, {90, 6}, measure());
    EXPECT_EQ(strip.clampDelta({50, -100}, measure()), VxPoint(50, 0));
    // Page 2 is 650 wide on a screen of 480 and sticks out by 85 on each side, so sideways
    // movement ends at 85.
    EXPECT_EQ(strip.clampDelta({1000, 20}, measure()), VxPoint(85, 20));
    // Nine pages of 3600 pixels, eight gaps and the edges, less the screen.
    const int32_t whole = 3 * (150 + 450 + 600) + 8 * 12 + 2 * 6 - 800;
    EXPECT_EQ(strip.clampDelta({0, 1'000'000'000}, measure()), VxPoint(0, whole));
    strip.arrange(1, {90, 6 - whole}, measure());
    EXPECT_EQ(strip.entries().back()->page, 9);
    EXPECT_EQ(strip.clampDelta({0, -1'000'000'000}, measure()), VxPoint(0, -whole));
}

// Wherever the strip was before, it is as one that is built there.
TEST_F(PageStripTest, StandsAsIfBuiltAfresh) {
    std::mt19937 random(11);
    const auto within = [&](int32_t from, int32_t to) {
        return from + static_cast<int32_t>(random() % (to - from));
    };
    strip.arrange(1, {0, 0}, measure());
    for (int step = 0; step < 20000; ++step) {
        const VxPoint point(within(0, 480), within(0, 800));
        const auto anchor = strip.entryAt(point);
        VxPoint corner = anchor->rect.topLeft();
        if (within(0, 4) == 0) {
            const int32_t before = std::exchange(zoom, within(50, 300));
            // Scales around the point, which stays where it is: from zoom 50 to 100, a corner at
            // 90 with the point at 240 goes to 240 - 150 * 2 = -60.
            corner = {point.x + (corner.x - point.x) * zoom / before,
                      point.y + (corner.y - point.y) * zoom / before};
        } else {
            const VxPoint delta = strip.clampDelta({within(-300, 300), within(-900, 900)}, measure());
            corner -= delta;
        }
        strip.arrange(anchor->page, corner, measure());

        PageEntryList afresh;
        // Any entry may serve as the start. Its place is taken from the strip and not from the
        // corner asked for, which arrange() may have corrected at an end.
        const auto place = strip.entries()[random() % strip.entries().size()];
        afresh.arrange(place->page, place->rect.topLeft(), measure());
        ASSERT_EQ(PlacesOf(afresh), PlacesOf(strip)) << "step " << step << " at zoom " << zoom;
    }
}

}  // namespace
}  // namespace kx
