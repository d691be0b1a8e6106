// The view of a single page: its tiles, and how the screen is composed of them.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/api/loop/actions_document.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "tests/viewer/fake_document.h"

namespace kx {
namespace {

class PageViewTest : public ::testing::Test {
protected:
    EngineContext& context() { return document.context(); }
    // The tiles show the page before, so they go first; the zoom range is updated once the new
    // page is loaded.
    void goTo(int32_t page) {
        context().tiles->clear();
        LoadDocumentPage(context(), page);
        UpdateZoomRange(context());
    }

    FakeDocument document{6};
};

TEST_F(PageViewTest, ShowsWhatAViewBuiltThereShows) {
    std::mt19937 random(9);
    const auto upTo = [&](int32_t most) { return static_cast<int32_t>(random() % (most + 1)); };
    goTo(1);
    for (int run = 0; run < 300; ++run) {
        // Counts down to 0 inclusive, so a run has one to seven steps.
        for (int steps = upTo(6); steps >= 0; --steps) {
            switch (upTo(4)) {
                case 0:
                    goTo(1 + upTo(5));
                    break;
                case 1:
                    SetZoom(context(), 10 + upTo(70));
                    break;
                case 2:
                    TurnView(context(), 90 * upTo(3));
                    break;
                // Both 3 and 4 end here, so scrolling is twice as likely as any other step.
                default:
                    ScrollView(context(), upTo(100) - 50, upTo(200) - 100);
            }
            // About every second step draws, so tiles of earlier places, zooms and angles may be
            // around when the view moves on.
            if (upTo(1)) RenderPageTiles(context(), static_cast<TileArea>(upTo(2)));
        }
        // Drawn first with whatever tiles the steps left and then with none: a tile that is out of
        // date would make the two pictures differ.
        ASSERT_TRUE(RenderPageTiles(context(), TileArea::seen));
        const auto picture = document.picture();
        context().tiles->clear();
        ASSERT_TRUE(RenderPageTiles(context(), TileArea::screen));
        ASSERT_EQ(picture, document.picture())
            << "run " << run << ", zoom " << context().zoom << ", angle " << context().rotation << ", page "
            << context().currentPage << " at " << context().scroll.x << " " << context().scroll.y;
    }
}

TEST(TileWindow, CoversNineScreensOfThePage) {
    struct Case {
        VxRect page;
        VxRect window;
    };
    for (const auto& [page, window] : std::initializer_list<Case>{
             {{-500, -500, 1500, 2500}, {-100, -200, 200, 400}},
             {{0, 0, 2000, 3000}, {0, 0, 300, 600}},
             {{-1900, -2800, 100, 200}, {-200, -400, 100, 200}},
             {{0, -1000, 150, 2000}, {0, -500, 150, 700}},  // narrow, so there is more of it above and below
             {{0, 0, 90, 180}, {0, 0, 90, 180}},
             {{0, 0, 0, 0}, {-100, -200, 200, 400}},
         }) {
        // For a screen of 100 by 200 the window is 300 by 600. It shifts where the page ends: a
        // page that begins at 0 gives 0 to 300 across instead of -100 to 200. The page 150 wide
        // gets a height of 1200, which is the same area. The page of 90 by 180 fits whole, and an
        // empty one leaves the window unshifted.
        EXPECT_EQ(GetTileWindow(page, {100, 200}), window);
    }
}

}  // namespace
}  // namespace kx
