/*
 * Checks where the view of a sheet scrolls to when a cell is to be shown. Small cells test which
 * cell comes first on the screen; a cell larger than the screen tests the offset inside it, which
 * follows the alignment of the text or a marked match.
 */
#include "engine/viewer/find/cell_text_place.h"

#include <gtest/gtest.h>

#include "engine/viewer/memo/memo_table.h"
#include "tests/viewer/view_of_page.h"

namespace kx {

namespace {

// 40 rows of 20 pixels and 30 columns of 100, on a screen of 300 x 200.
class ShownCell : public testing::Test {
protected:
    // The table measures 15 units to a pixel: a width of 1500 gives 100 pixels and a height of 300
    // gives 20. The screen thus holds 3 columns and 10 rows.
    ShownCell() : m_view({30, 40}, {300, 200}), m_table(m_view->page->addItem<MemoItem>()) {
        Globals().document.type = DocumentType::xls;
        m_view->grid.count = {40, 30};
        m_view->document->m_Fonts.push_back({.m_FaceName = u"Liberation Sans", .m_nSize = 300});
        m_table.m_nDefaultColumnWidth = 1500;
        m_table.m_nDefaultRowHeight = 300;
        m_table.m_Rows.resize(40);
    }

    // Answers the live grid of the view, so a result has to be read before the next call.
    const GridPosition& show(int32_t row, int32_t column) {
        ShowCell(m_view.view(), {row, column});
        return m_view->grid;
    }

    ViewOfPage m_view;
    MemoItem& m_table;
};

TEST_F(ShownCell, StandsNearTheMiddle) {
    using Cell = GridPosition::Cell;
    EXPECT_EQ(show(0, 2).first, (Cell{0, 2}));
    EXPECT_EQ(show(3, 0).first, (Cell{0, 0}));
    // Half the screen is 100 pixels or five rows, so row 20 is shown with row 15 at the top. The
    // scroll is then 5 * 100 across and 15 * 20 down.
    EXPECT_EQ(show(20, 5).first, (Cell{15, 5}));
    EXPECT_EQ(m_view->scroll, VxPoint(500, 300));
}

TEST_F(ShownCell, LargerThanTheScreenShowsItsText) {
    m_table.m_Bands = {
        {.m_nAxis = MemoAxis::columns, .m_nFirst = 1, .m_nLast = 1, .m_nSize = 15000},  // 1000 pixels
        {.m_nAxis = MemoAxis::rows, .m_nFirst = 4, .m_nLast = 4, .m_nSize = 9000}};     // 600
    auto& cells = m_table.m_Rows[4].m_Cells;
    cells.resize(2);
    cells[1] = std::make_unique<MemoCell>();
    MemoCell& cell = *cells[1];
    cell.m_Text = u"text";
    struct Case {
        uint8_t horizontal, vertical;
        VxPoint offset;
    };
    MemoFormatRecord& format = m_view->document->m_Formats.emplace_back();
    // The cell exceeds the screen by 1000 - 300 = 700 pixels across and 600 - 200 = 400 down. Text
    // at the far end needs the whole excess, centred text half of it, and text at the beginning
    // none.
    for (const auto& [horizontal, vertical, offset] :
         {Case{1, 0, {0, 0}}, {3, 2, {700, 400}}, {2, 1, {350, 200}}}) {
        format.horizontalAlign = horizontal;
        format.verticalAlign = vertical;
        const VxPoint shown = show(4, 1).offset;
        EXPECT_NEAR(shown.x, offset.x, 15) << int{horizontal};
        EXPECT_NEAR(shown.y, offset.y, 15) << int{vertical};
    }
    // A match far behind the beginning.
    format.horizontalAlign = 1;
    cell.m_Text = std::u16string(100, u'm');
    cell.setMarks(40, 1, kMemoCurrent);
    // The text begins at the left, so an offset beyond the screen width of 300 can come only from
    // the mark at character 40.
    EXPECT_GT(show(4, 1).offset.x, 300);
}

}  // namespace

}  // namespace kx
