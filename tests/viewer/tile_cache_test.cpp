/*
 * Checks how a page is cut into tiles, which of them are drawn and what they look like when put
 * together. The fixture keeps a page at some zoom, angle and corner. Its render first fits the
 * tiles to that place, then lets go of those outside the kept window, then draws what is missing.
 * The result is compared with the same page painted as one picture, so any seam, stale tile or
 * wrong offset shows as a different pixel.
 */
#include "engine/viewer/view/tile_cache.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/tile_render.h"
#include "engine/viewer/view/view_paint.h"
#include "tests/viewer/fake_pages.h"

namespace kx {
namespace {

constexpr VxPoint kScreen(96, 160);

std::vector<VxRect> TilesOf(PageTileCache& tiles, const VxRect& page) {
    std::vector<VxRect> rects;
    for (const PageTile* tile : tiles.tilesIn(page, page)) rects.push_back(tile->rect);
    return rects;
}

TEST(TileCache, BeginsTilesWhereTheScreenDoes) {
    struct Case {
        VxPoint page;
        VxPoint corner;
        std::vector<int32_t> columns;  // their left edges
        std::vector<int32_t> rows;
    };
    const VxPoint screen(480, 800);
    for (const auto& [size, corner, columns, rows] : std::initializer_list<Case>{
             {{1000, 3000}, {0, 0}, {0, 480, 960}, {0, 800, 1600, 2400}},
             {{1000, 3000}, {-100, 20}, {0, 100, 580}, {0, 800, 1600, 2400}},
             {{1000, 3000}, {-580, -1000}, {0, 100, 580}, {0, 200, 1000, 1800, 2600}},
             {{300, 500}, {90, 150}, {0}, {0}},
         }) {
        PageTileCache tiles;
        const VxRect page = RectAt(corner, size);
        tiles.relayout({100, size, screen}, page, RectAt({}, screen), RectAt({}, screen));
        std::vector<VxRect> expected;
        for (size_t r = 0; r < rows.size(); ++r) {
            for (size_t c = 0; c < columns.size(); ++c) {
                // The last tile of a row or column ends with the page: the column from 960 is 40
                // wide on a page of 1000. The rows run outermost, so the cache must give its tiles
                // in that order.
                expected.emplace_back(columns[c], rows[r], c + 1 < columns.size() ? columns[c + 1] : size.x,
                                      r + 1 < rows.size() ? rows[r + 1] : size.y);
            }
        }
        EXPECT_EQ(TilesOf(tiles, page), expected) << size.x << " at " << corner.x;
    }
}

TEST(TileCache, RefusesPagesOfAnyClaimedSize) {
    constexpr int32_t kHuge = std::numeric_limits<int32_t>::max();
    const VxPoint screen(480, 800);
    // Even 2,147,483,647 by 50 pixels at two bytes each would take over 200 gigabytes, so one huge
    // side is enough to refuse the page.
    for (const VxPoint size : {VxPoint(kHuge, kHuge), {kHuge, 50}, {50, kHuge}}) {
        PageTileCache tiles;
        const VxRect page = RectAt({}, size);
        tiles.relayout({100, size, screen}, page, RectAt({}, screen), RectAt({}, screen));
        EXPECT_TRUE(tiles.tilesIn(page, page).empty());
        EXPECT_TRUE(tiles.isComplete(page, RectAt({}, screen))) << "nobody tries to draw it";
    }
}

// A page on a screen, moved about as a user would do it.
class TileViewTest : public ::testing::Test {
protected:
    VxPoint screenSize() const {
        // Page and tiles stay upright in these tests and the screen is turned instead: at 90
        // degrees it is 160 by 96.
        return IsOnItsSide(view.rotation) ? VxPoint(kScreen.y, kScreen.x) : kScreen;
    }
    VxRect page() const { return RectAt(corner, {view.zoom * 4, view.zoom * 6}); }
    VxRect screen() const { return RectAt({}, screenSize()); }

    bool render(TileArea area) {
        // The window is worked out once and used for all three steps, so no tile is drawn that was
        // just released.
        const VxRect kept = GetTileWindow(page(), screenSize());
        tiles.relayout({view.zoom, SizeOf(page()), screenSize()}, page(), screen(), kept);
        tiles.releaseOutside(page(), kept);
        return RenderTiles(view, tiles,
                           {.page = page(),
                            .screen = screen(),
                            .window = area == TileArea::around ? kept : screen(),
                            .wholeTiles = area != TileArea::seen,
                            .travel = {1, 1}});
    }
    std::vector<uint16_t> paint(PageTileCache& from) const {
        EngineBitmap bitmap;
        bitmap.create(kScreen.x, kScreen.y);
        // Grey fills what the page does not cover, so pixels beside it are the same in both
        // pictures that are compared.
        bitmap.fill(0x808080);
        from.paint(bitmap, page(), view.rotation);
        const auto* pixels = reinterpret_cast<const uint16_t*>(bitmap.getBits());
        return {pixels, pixels + kScreen.x * kScreen.y};
    }
    // The same without tiles.
    std::vector<uint16_t> paintDirectly() const {
        PageView whole = view;
        // The angle is applied by paint, so the page itself is painted upright, or it would be
        // turned twice.
        whole.rotation = 0;
        EngineBitmap picture;
        picture.create(SizeOf(page()).x, SizeOf(page()).y);
        PaintFakePage(whole, picture);
        PageTileCache afresh = PageTileCache::fromPageImage(std::move(picture), view.zoom);
        return paint(afresh);
    }

    PagePainterReplacement painter{PaintFakePage};
    PageView view{.currentPage = 7, .zoom = 40};
    VxPoint corner;
    PageTileCache tiles;
};

TEST_F(TileViewTest, ShowsThePageAfterAnyMovement) {
    std::mt19937 random(5);
    const auto upTo = [&](int32_t most) { return static_cast<int32_t>(random() % (most + 1)); };
    for (int run = 0; run < 400; ++run) {
        for (int steps = upTo(5); steps >= 0; --steps) {
            if (upTo(3) == 0) view.zoom = 20 + upTo(60);
            if (upTo(4) == 0) view.rotation = 90 * upTo(3);
            const VxPoint beyond(SizeOf(page()).x - screenSize().x, SizeOf(page()).y - screenSize().y);
            // A page larger than the screen is moved within its bounds, a smaller one is shifted
            // by up to 20 pixels. At zoom 40 the page is 160 by 240, so upright the corner goes
            // from 0 to -64 across and to -80 down.
            corner = {beyond.x > 0 ? -upTo(beyond.x) : upTo(20), beyond.y > 0 ? -upTo(beyond.y) : upTo(20)};
            // About half of the steps draw nothing, so several changes can pile up before the
            // tiles are fitted again.
            if (upTo(1) == 0) continue;
            ASSERT_TRUE(render(static_cast<TileArea>(upTo(2))));
        }
        ASSERT_TRUE(render(TileArea::seen));
        ASSERT_TRUE(tiles.isComplete(page(), screen()));
        ASSERT_EQ(paint(tiles), paintDirectly()) << "run " << run << ", zoom " << view.zoom << ", angle "
                                                 << view.rotation << ", at " << corner.x << " " << corner.y;
    }
}

TEST_F(TileViewTest, DrawsOnlyWhatAStepUncovers) {
    view.zoom = 60;
    std::vector<VxPoint> painted;
    const PagePainterReplacement counter([&](const PageView& part, EngineBitmap& bitmap) {
        painted.emplace_back(bitmap.width(), bitmap.height());
        PaintFakePage(part, bitmap);
    });
    render(TileArea::seen);
    painted.clear();
    corner.y = -25;
    render(TileArea::seen);
    // Moving the page up by 25 uncovers a strip of that height over the whole width, and the rest
    // must come from the tiles.
    EXPECT_THAT(painted, testing::ElementsAre(VxPoint(kScreen.x, 25)));
    painted.clear();
    corner.y = 0;
    render(TileArea::seen);
    EXPECT_THAT(painted, testing::IsEmpty());
}

TEST_F(TileViewTest, StandsInWhileThePageIsNotDrawn) {
    render(TileArea::around);
    const auto before = paint(tiles);
    view.zoom = 80;
    // At zoom 80 the page is 320 by 480 and covers the screen from this corner. What shows is 40
    // to 136 across and 40 to 200 down, which at zoom 40 was 20 to 68 and 20 to 100, all of it
    // drawn before.
    corner = {-40, -40};
    const PagePainterReplacement broken(
        [](const PageView&, EngineBitmap&) { throw DamagedData("a page that cannot be drawn"); });
    EXPECT_THROW(render(TileArea::screen), DamagedData);
    EXPECT_FALSE(tiles.isComplete(page(), screen()));
    const auto after = paint(tiles);
    EXPECT_NE(after, before);
    EXPECT_THAT(after, testing::Not(testing::Contains(0xFFFF)));  // all of it is covered by the old picture
}

TEST_F(TileViewTest, StopsDrawingAheadWhenMemoryIsShort) {
    const size_t screenBytes = size_t{2} * kScreen.x * kScreen.y;
    view.zoom = 200;
    corner = {-300, -500};
    SetEngineHeapLimit(8 << 20);
    // A screen takes 30,720 bytes. Filling the heap up to twelve of them leaves enough for the
    // screen itself, but not for drawing ahead without going below the six that must stay free.
    HeapBlock others = HeapBlock::uninitialised(EngineHeapFreeBytes() - 12 * screenBytes);
    EXPECT_TRUE(render(TileArea::screen));
    EXPECT_FALSE(render(TileArea::around));
    EXPECT_GE(EngineHeapFreeBytes(), 6 * screenBytes);

    // What is seen is drawn all the same, in the place of what is not.
    others = {};
    others = HeapBlock::uninitialised(EngineHeapFreeBytes() - screenBytes / 2);
    // From here on none of the part seen before is on the screen, and with half a screen of memory
    // left its tiles have to make room.
    corner = {-450, -800};
    EXPECT_TRUE(render(TileArea::screen));
    // The memory is given back before the comparison, which paints the whole page of 800 by 1200
    // at once.
    others = {};
    EXPECT_EQ(paint(tiles), paintDirectly());
    SetEngineHeapLimit(SIZE_MAX);
}

}  // namespace
}  // namespace kx
