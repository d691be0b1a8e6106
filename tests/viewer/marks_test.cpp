/*
 * Checks what marks and the selection leave on the screen by painting them alone on white and
 * measuring the changed pixels. The tests set the view's state directly, without events, and
 * compare the measured rectangle with page units divided by 15.
 */
#include "engine/viewer/draw/marks.h"

#include <gtest/gtest.h>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "tests/viewer/view_of_page.h"

namespace kx {

namespace {

// What is drawn on a white screen; empty for nothing.
VxRect DrawnPart(const std::function<void(EngineBitmap&)>& draw) {
    // The fill is given in 24-bit colour but the pixels are read as 16-bit ones, where white is
    // 0xFFFF.
    EngineBitmap screen;
    screen.create(GetScreenWidth(), GetScreenHeight());
    screen.fill(0xFFFFFF);
    draw(screen);
    std::vector<VxPoint> drawn;
    for (int32_t y = 0; y < screen.height(); ++y) {
        for (int32_t x = 0; x < screen.width(); ++x) {
            if (screen.pixels()->row16(y)[x] != 0xFFFF) drawn.emplace_back(x, y);
        }
    }
    // The right and bottom edges are the last changed pixels, not the ones after them.
    return drawn.empty() ? VxRect() : BoundingRectOfPoints(drawn);
}

TEST(Marks, StandOnTheirPage) {
    ViewOfPage view({2880, 1440});  // 192 x 96 pixels
    const VxRect page = view->layout->findLayoutPageRect(1);
    // The second mark would cover the whole page, but it belongs to page 7, so it must not widen
    // the measured part.
    view->marks.list = {{1, 1, {150, 300, 1350, 300}}, {2, 7, {0, 0, 2880, 1440}}};
    const auto drawMarks = [&](EngineBitmap& screen) { DrawMarkList(view.view(), screen); };

    const VxRect mark = DrawnPart(drawMarks);
    EXPECT_EQ(mark.left, page.left + 10);
    EXPECT_NEAR(mark.right, page.left + 90, 1);
    EXPECT_NEAR(mark.top, page.top + 20, 1);
    EXPECT_LE(mark.height(), 2);
    // Marks are left out altogether while the view is turned.
    view->rotation = 90;
    EXPECT_TRUE(DrawnPart(drawMarks).isEmpty());
}

TEST(Marks, TheSelectionIsABoxWhereItsCharactersAreNotMarked) {
    ViewOfPage view({2880, 1440});
    const VxRect page = view->layout->findLayoutPageRect(1);
    const auto drawSelection = [&](EngineBitmap& screen) { DrawHighlightRect(view.view(), screen); };
    view->selection.place = {150, 300, 1350, 600};
    // A place alone draws nothing; the box appears once boxPage names the page.
    EXPECT_TRUE(DrawnPart(drawSelection).isEmpty());
    view->selection.boxPage = 1;
    const VxRect box = DrawnPart(drawSelection);
    // 1350 and 600 units are 90 and 40 pixels, so the last pixels painted are 89 and 39.
    EXPECT_EQ(box, VxRect(page.left + 10, page.top + 20, page.left + 89, page.top + 39));
}

}  // namespace

}  // namespace kx
