/*
 * Scrolls a spreadsheet page, where the view comes to rest at the beginning of a cell unless that
 * cell is larger than the screen. The fixture puts a table with known sizes on the page; the tests
 * move it and compare the first visible cell, the offset within it and the scroll position. Cells
 * are written as row and column, counted from 0, while points are x and y, in pixels.
 */
#include "engine/viewer/view/grid_scroll.h"

#include <gtest/gtest.h>

#include "engine/common/platform.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/view_record.h"
#include "engine/viewer/view/scroll.h"
#include "tests/support/independent.h"
#include "tests/viewer/view_of_page.h"

namespace kx {
namespace {

using Cell = GridPosition::Cell;

// A hundred rows of 20 and columns of 50 pixels on a screen of 480 x 800. Rows 3 and 4 are hidden, row 10 is
// 2000 pixels high, and column 2 is 1000 wide.
class GridTest : public ::testing::Test {
protected:
    static constexpr int32_t kTwips = 15;  // of a pixel

    GridTest() : view(PageSize{100, 100}) {
        Globals().document.type = DocumentType::xls;
        auto& table = view->page->addItem<MemoItem>();
        table.m_nDefaultColumnWidth = 50 * kTwips;
        table.m_nDefaultRowHeight = 20 * kTwips;
        // Bands replace the default sizes for a range of rows or columns, with both ends included.
        table.m_Bands = {
            {.m_nAxis = MemoAxis::columns, .m_nFirst = 2, .m_nLast = 2, .m_nSize = 1000 * kTwips},
            {.m_nAxis = MemoAxis::rows, .m_nFirst = 3, .m_nLast = 4, .m_bHidden = true},
            {.m_nAxis = MemoAxis::rows, .m_nFirst = 10, .m_nLast = 10, .m_nSize = 2000 * kTwips}};
        view->grid.count = {100, 100};
        view->grid.pageSize = {5950 * kTwips, 3920 * kTwips};
    }

    void drag(int32_t dx, int32_t dy) { ScrollGridBy(view.view(), {dx, dy}); }
    Cell first() { return view->grid.first; }

    ViewOfPage view;
};

TEST_F(GridTest, MovesByWholeCellsAndPassesHiddenOnes) {
    // Each step starts where the last one ended. From row 1 at 20, a drag by 40 leads to 60, where
    // row 5 begins since rows 3 and 4 take no space; the 3 pixels across are dropped. A drag by a
    // single pixel still moves a whole cell. Row 98 begins at 3900: 95 visible rows of 20 and one
    // of 2000.
    const struct {
        VxPoint drag;
        Cell first;
        VxPoint scroll;
    } steps[] = {
        {{0, 1}, {1, 0}, {0, 20}},   {{3, 40}, {5, 0}, {0, 60}},       {{0, -1}, {2, 0}, {0, 40}},
        {{40, 3}, {2, 1}, {50, 40}}, {{0, 9999}, {98, 1}, {50, 3900}}, {{-9, -9999}, {0, 1}, {50, 0}},
    };
    for (const auto& step : steps) {
        drag(step.drag.x, step.drag.y);
        EXPECT_EQ(first(), step.first) << step.drag.x << ", " << step.drag.y;
        EXPECT_EQ(view->scroll, step.scroll);
    }
}

TEST_F(GridTest, MovesThroughACellThatIsLargerThanTheScreen) {
    // Column 2 begins at 2 * 50 = 100. Row 10 begins at 160, after eight visible rows of 20.
    ScrollGridTo(view.view(), {100, 160});
    ASSERT_EQ(first(), (Cell{10, 2}));
    drag(0, 700);
    EXPECT_EQ(view->grid.offset, VxPoint(0, 700));
    drag(0, 700);
    // Row 10 is 2000 high and the screen 800, so the offset ends at 1200, where the row's end
    // meets the bottom of the screen. The second drag would reach 1400 and is cut short; only the
    // next one leaves the row.
    EXPECT_EQ(view->grid.offset, VxPoint(0, 1200));
    drag(0, 1);
    EXPECT_EQ(first(), (Cell{11, 2}));
    EXPECT_EQ(view->grid.offset.y, 0);
    // From below, its end is seen first.
    drag(0, -1);
    EXPECT_EQ(first(), (Cell{10, 2}));
    EXPECT_EQ(view->grid.offset.y, 1200);
}

TEST_F(GridTest, GoesToTheEndsAndTellsSo) {
    drag(0, ScrollMessage::kToEdge);
    EXPECT_EQ(first(), (Cell{98, 0}));
    // In the lower left corner the ways up and right are open, and the opposite corner below has
    // the other two.
    EXPECT_EQ(GetScrollAvailability(view.view()), kCanScrollUp | kCanScrollRight);
    drag(ScrollMessage::kToEdge, 0);
    drag(0, -ScrollMessage::kToEdge);
    EXPECT_EQ(first(), (Cell{0, 99}));
    EXPECT_EQ(GetScrollAvailability(view.view()), kCanScrollLeft | kCanScrollDown);
}

TEST_F(GridTest, KeepsTheFirstCellWhenZooming) {
    // Row 11 begins at 160 + 2000 = 2160, and 340 pixels further down, 17 rows of 20, row 28
    // begins.
    ScrollGridTo(view.view(), {0, 2500});
    ASSERT_EQ(first(), (Cell{28, 0}));
    SetZoom(view.view(), 200);
    EXPECT_EQ(first(), (Cell{28, 0}));
    // After zooming the scroll position is that of the first cell at the new zoom. Going back to
    // 100 must give 2500 exactly, without a rest from rounding.
    EXPECT_EQ(view->scroll, GetGridOrigin(view.view()));
    SetZoom(view.view(), 100);
    EXPECT_EQ(view->scroll.y, 2500);
}

TEST_F(GridTest, ComesBackToTheCellWhereItWasLeft) {
    const TestFolder folder;
    impNativeSetBookMarkPath(folder.path());
    // The path is set before saving because the position is looked up by the same path below.
    Globals().document.path = folder / "cells.xls";
    WriteTestFile(Globals().document.path, "cells");
    UpdateZoomRange(view.view());
    ScrollGridTo(view.view(), {0, 2500});
    ASSERT_TRUE(SaveViewRecord(view.view()));
    // Leaves the saved place first; otherwise the checks would pass even if GoToPlace did nothing.
    drag(0, -ScrollMessage::kToEdge);
    // The result is dereferenced without a check, which relies on the record that was saved just
    // above.
    GoToPlace(view.view(), *loadPosition(Globals().document.path));
    EXPECT_EQ(first(), (Cell{28, 0}));
    EXPECT_EQ(view->scroll.y, 2500);
}

}  // namespace
}  // namespace kx
