/*
 * Builds small tables inside a short text, runs editing commands on them and compares the outcome
 * with strings that draw the table cell by cell. A test makes its table through the fixture, which
 * fills the cells with letters and leaves the caret in the last one, then puts the caret or a
 * block of cells where the command has to start. Commands work on the selection that the document
 * holds, so selecting must come before the call and again after anything that moves the caret.
 * Many tests then undo and redo, and compare either the picture or a dump of the whole model. Some
 * change cells, lines or text direction directly in the model, to get states that the commands
 * alone would not give.
 */
#include "engine/xwp/cells/table_commands.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/copied_cells.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/cells/table_touch.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/host/plain_text.h"
#include "engine/xwp/host/text_encoding.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// The fixture holds one document and the id of the table under test. Cells are looked up anew at
// each access, by their index in the grid, so an index refers to the table as it is at that
// moment: after a merge or an insertion the same number can mean another cell.
class TableCommands : public testing::Test {
protected:
    // Its cells have the letters of the alphabet.
    void make(int32_t rows, int32_t columns) {
        // Relies on the caret being in a cell of the new table afterwards, since the id is read
        // from the current cell. The table goes wherever the caret is, so a test that makes a
        // second one usually places the caret at the start of the document first.
        ASSERT_TRUE(insertTable(document, rows, columns, 0));
        tableId = selection().getCurrentCell()->getTable()->getFrame().getId();
        // The loop ends with the caret behind the letter of the last cell, and some tests start
        // from there. Letters repeat after 26 cells; in a table of 12 rows and 2 columns, cell 22
        // has 'w'.
        for (int32_t i = 0; i < rows * columns; ++i) {
            editTextAt(document, {cell(i).getFrame()->getFirstLine(), 0});
            typeChar(document, static_cast<char16_t>('a' + i % 26));
        }
    }
    // Of the paragraph at the caret, and of a table that is made there.
    void setDirection(bool isRightToLeft) {
        // Attributes are shared through a pool, so the set is copied, changed and entered again,
        // and the line gets the resulting index. Changing the pooled set in place would change
        // other lines that use it.
        CLine& line = *document.caret().getLine();
        CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
        attr.rightToLeft = isRightToLeft;
        line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    }
    CTableSelection& selection() { return *document.m_TableSelection; }
    // Goes through the id and not a kept pointer, so it also works after undo and redo have taken
    // the table away and brought it back.
    CTable& table() { return *document.findFrameById(tableId)->getTable(); }
    // Counts cells row by row, a merged cell once, at its first place. In "ad b c/ad e f/g h i/"
    // index 3 is therefore e and not the second "ad". An index past the end throws.
    CTableCell& cell(size_t index) { return *TableGrid(table()).getCells().at(index).cell; }
    // The block runs from anchor to focus and covers the rectangle between them: 0 and 3 in a
    // table of 3 columns select the two upper cells of the first column.
    void select(size_t anchor, size_t focus) { selection().select(cell(anchor), cell(focus)); }

    // The text at each place of the grid; a cell that spans several is there in each.
    std::string picture() {
        // Walks over all pairs of row and column edges and asks the grid which cell lies there. A
        // table of 2 by 2 gives "a b/c d/"; an empty cell is drawn as "." and a place without a
        // cell as "?", so a hole shows in the comparison.
        const TableGrid grid(table());
        const CellBlock all(grid, grid.getBounds());
        std::string drawn;
        for (int32_t y : all.getRowEdges()) {
            for (int32_t x : all.getColumnEdges()) {
                const GridCell* at = grid.findAt({x, y});
                std::string text = at ? ShownText(document, at->cell->getFrame()->getFirstLine()) : "?";
                // Takes out the caret and selection marks and the line ends, so that the picture
                // does not depend on where a command leaves the caret or on how many paragraphs a
                // merged cell has.
                std::erase_if(text, [](char c) { return c == '|' || c == '[' || c == ']' || c == '\n'; });
                drawn += (text.empty() ? "." : text) + " ";
            }
            // Turns the blank behind the last cell of the row into the row's end mark.
            drawn.back() = '/';
        }
        return drawn;
    }

    // The bar is the caret, so a table made without further placing splits the text into "before"
    // and "after".
    EditedDocument document{"before|after"};
    int32_t tableId = 0;
};

// In the shown text "@" stands for the table. One undo has to take away both the table and the
// split of the paragraph, and bring the caret back between the two words.
TEST_F(TableCommands, ANewTableStandsInAParagraphOfItsOwnAndIsOneStep) {
    ASSERT_TRUE(insertTable(document, 2, 2, 3));
    EXPECT_EQ(document.shown(), "before\n@\nafter");
    undo(document);
    EXPECT_EQ(document.shown(), "before|after");
    EXPECT_FALSE(insertTable(document, 0, 2, 0));

    document.type(u"typed");
    ASSERT_TRUE(insertTable(document, 2, 2, 3));
    undo(document);
    EXPECT_EQ(document.shown(), "beforetyped|after") << "what was typed before it stays";

    // Nothing is selected, so the size goes into the format for what is typed next. The mask
    // limits the change to the sizes; the new table has to take that format over into its cells.
    CCharFormat large{{}, kMaskSizes};
    large.attr.size = large.attr.size2 = 600;
    applyCharFormat(document, large);
    ASSERT_TRUE(insertTable(document, 1, 1, 0));
    EXPECT_EQ(document.caret().m_TypingAttr.size, 600) << "its cells have the format that was chosen";
    undo(document);

    // The caret is at the start of the numbered text here, so the table comes above it without
    // leaving an empty paragraph, and the number stays with the words.
    setNumbering(document, 1, false);
    document.place(3);
    ASSERT_TRUE(insertTable(document, 2, 2, 3));
    EXPECT_EQ(document.shown(), "@\n1. beforetypedafter") << "it is no list item";
}

TEST_F(TableCommands, TheLineBelowAHeadingIsItsOwn) {
    constexpr int32_t kRuled = 5;
    // Looks at the second cell of a row and tells whether its top and bottom lines have a dash
    // style, which is how a visible line differs from none here.
    const auto linesOf = [&](int32_t row) {
        const CCellBorders& lines = cell(row * 2 + 1).getBorders();
        return std::pair(lines.top.dashStyle != 0, lines.bottom.dashStyle != 0);
    };
    // Both ways put a new row directly below the heading: rows pasted with the caret in a row go
    // above that row, here row 1, and the insertion goes below row 0. So the same three
    // expectations hold for both.
    for (const bool isPasted : {false, true}) {
        document.place(0);
        make(4, 2);
        ASSERT_TRUE(setTableStyle(document, kRuled));
        editTextAt(document, {cell(4).getFrame()->getFirstLine(), 0});
        if (isPasted) {
            document.m_TableSelection->selectByOperation(CellOperation::rows);
            ASSERT_TRUE(copySelection(document));
            editTextAt(document, {cell(2).getFrame()->getFirstLine(), 0});
            ASSERT_TRUE(PasteClipboard(document));
        } else {
            editTextAt(document, {cell(0).getFrame()->getFirstLine(), 0});
            ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::below));
        }
        // Only the heading and the top of the new row share a line. If the new row copied the
        // heading's bottom line, or the old second row kept its top line, a further line would
        // show lower down.
        EXPECT_EQ(linesOf(0), std::pair(true, true)) << isPasted;
        EXPECT_EQ(linesOf(1), std::pair(true, false)) << isPasted;
        EXPECT_EQ(linesOf(2), std::pair(false, false)) << isPasted;
    }
}

// The caret is in the box after its insertion, so the table goes into it. The box has to grow with
// the table and yet stay on the page.
TEST_F(TableCommands, ATableInANewTextBoxHasRoomForWordsAndIsInTheBox) {
    for (const int32_t columns : {1, 2, 3, 9}) {
        const int32_t id = insertObject(document, {.kind = ObjectKind::textBox})->getId();
        ASSERT_TRUE(insertTable(document, 1, columns, 0));
        // The box is looked up again by its id after the table has been made, and the table is
        // reached from the cell that has the caret.
        const CFrame &box = *document.findFrameById(id),
                     &table = document.caret().getFrame()->m_pCell->getTable()->getFrame();
        const CPage& page = *document.m_Pages.getPage(1);
        EXPECT_TRUE(box.m_rcFrame.contains(table.m_rcFrame)) << columns;
        EXPECT_TRUE(VxRect(0, 0, page.m_Size.width, page.m_Size.height).contains(box.m_rcFrame)) << columns;
        const int32_t text = page.m_pColumns->getFirst()->getWidth();
        // Asks for 2000 units for a column as long as the page's text is wide enough. Nine columns
        // would need 18000, so a narrower text width is the limit there, less one unit for each
        // column as tolerance.
        EXPECT_GE(table.getWidth(), std::min(columns * 2000, text - columns)) << columns;
    }
}

TEST_F(TableCommands, ANewColumnLeavesTheTextOfTheNarrowestOne) {
    make(1, 3);
    CFrame &narrow = *cell(1).getFrame(), &last = *cell(2).getFrame();
    // Leaves the middle column just 1 unit wide, moving both sides of the shared edge so that no
    // gap arises. Its two edges must still count as two when the new column takes its width, or
    // "b" would be lost from the picture.
    narrow.m_rcFrame.right = last.m_rcFrame.left = narrow.m_rcFrame.left + 1;
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::right));
    EXPECT_EQ(picture(), "a . b c/");
}

TEST_F(TableCommands, ATableIsAsHighAsItsRowsWhateverTheSpacingAroundIt) {
    // Gives the paragraph that holds the table the same value under two rules. If the table's
    // height came from that spacing instead of from its four rows, the text behind would overlap
    // it or stand far below.
    for (const LineRule rule : {LineRule::exact, LineRule::percent}) {
        EditedDocument spaced("|\nbehind");
        CParaFormat spacing{{}, kMaskLineSpacing};
        spacing.attr.lineRule = rule;
        spacing.attr.lineValue = 200;
        applyParagraphChange(spaced, spacing);
        const CFrame& frame = AddTable(spaced, 4, 1).getFrame();
        const CLine& behind = *frame.m_pAnchorLine->getNextLine();
        // The line's top is relative to its frame, so the frame's top is added before the table's
        // bottom is subtracted. A negative gap means overlap.
        const int32_t gap = behind.getFrame()->m_rcFrame.top + behind.getTop() - frame.m_rcFrame.bottom;
        EXPECT_TRUE(gap >= 0 && gap < 100) << gap;
    }
}

TEST_F(TableCommands, RowsColumnsAndCellsComeAndGoAroundMergedOnes) {
    make(3, 3);
    const int32_t width = table().getFrame().getWidth();
    // The steps build on each other: each one starts from the table that the former left, and its
    // indices count the cells of that picture. In the second step, for instance, 1 is b, because
    // "ad" counts once although it is in two rows.
    const struct {
        size_t anchor, focus;
        std::function<bool()> command;
        std::string expected;
    } steps[] = {
        {0, 3, [&] { return mergeCells(document); }, "ad b c/ad e f/g h i/"},
        {1, 1, [&] { return insertRowsOrColumns(document, InsertSide::below); },
         "ad b c/ad . ./ad e f/g h i/"},
        {1, 2, [&] { return insertRowsOrColumns(document, InsertSide::left); },
         "ad . . b c/ad . . . ./ad . . e f/g . . h i/"},
        {1, 1, [&] { return deleteRowsOrColumns(document, Band::rows); }, "ad . . . ./ad . . e f/g . . h i/"},
        {1, 2, [&] { return deleteRowsOrColumns(document, Band::columns); }, "ad . ./ad e f/g h i/"},
        {7, 7, [&] { return splitCells(document, 2, 2); }, "ad . . ./ad e f f/g h i ./g h . ./"},
        {3, 4, [&] { return copySelection(document) && (select(5, 6), PasteClipboard(document)); },
         "ad . . ./ad e f f/e f i ./e f . ./"},
        {0, 3, [&] { return deleteCommand(document); }, ". . . ./. . f f/e f i ./e f . ./"},
    };
    // Each step is run, undone and redone before the next. The final redo is needed, since the
    // following step expects the changed table and not the one before it.
    for (const auto& [anchor, focus, command, expected] : steps) {
        const std::string before = picture();
        select(anchor, focus);
        ASSERT_TRUE(command()) << expected;
        ASSERT_EQ(picture(), expected);
        // This is the step that adds two columns for the two selected ones. They must take their
        // room from the existing columns, leaving the outer width as it was.
        if (expected.starts_with("ad . . b")) {
            EXPECT_EQ(table().getFrame().getWidth(), width);
        }
        undo(document);
        ASSERT_EQ(picture(), before);
        redo(document);
        ASSERT_EQ(picture(), expected);
    }
}

// As in many files.
TEST_F(TableCommands, TheEdgesOfAColumnMayDifferBetweenRows) {
    // Shifts the edge between d and e by 30 against the rows above and below. Both cells are
    // changed together so that they still meet.
    const auto makeUneven = [&] {
        make(3, 3);
        const int32_t edge = cell(3).getRight() + 30;
        cell(3).setRight(edge);
        cell(4).setLeft(edge);
    };
    // The difference of 30 must not count as a column of its own: an insertion gives one new cell
    // in each row, and a deletion takes exactly one. Moving the edge has to bring the rows back in
    // line, which the compared widths of cells 0 and 3 show.
    const struct {
        std::function<bool()> command;
        std::string expected;
    } commands[] = {
        {[&] { return insertRowsOrColumns(document, InsertSide::right); }, "a . b c/d . e f/g . h i/"},
        {[&] { return deleteRowsOrColumns(document, Band::columns); }, "b c/e f/h i/"},
        {[&] { return deleteCommand(document); }, ". b c/. e f/. h i/"},
        {[&] { return mergeCells(document); }, "adg b c/adg e f/adg h i/"},
        {[&] { return moveColumnEdge(document, cell(3), 500) && cell(0).getWidth() == cell(3).getWidth(); },
         "a b c/d e f/g h i/"},
    };
    for (const auto& [command, expected] : commands) {
        makeUneven();
        select(0, 6);
        EXPECT_TRUE(command());
        EXPECT_EQ(picture(), expected);
        // With the second argument the whole history is undone, including the making of the table,
        // so the next command gets a fresh one at the start of the document.
        undo(document, true);
        document.place(0);
    }
}

// A cell divided over two pages is still one cell, both for numbering and for the arrow keys; its
// rest on the next page must not be visited as if it were another.
TEST_F(TableCommands, ACellThatAPageBreakCutsIsNumberedAndPassedOnce) {
    make(12, 2);
    select(1, 23);
    ASSERT_TRUE(mergeCells(document));
    ASSERT_TRUE(cell(1).isPiece());
    selection().selectAllCells();
    ASSERT_TRUE(setNumbering(document, 1, false));
    // The numbers run cell by cell: a is 1, the merged right column with its 12 paragraphs gets 2
    // to 13, and the 11 remaining left cells get 14 to 24. Cell 12 is the last of them, w.
    // Numbering the merged cell's parts twice would raise this number.
    EXPECT_EQ(ShownText(document, getCellFirstLine(cell(12))), "24. w");

    undo(document, true);
    make(2, 2);
    editTextAt(document, {getCellFirstLine(cell(1)), 0});
    // The added lines make the first row higher than the room left on the page, so its left cell
    // gets a rest on the next page too. Down must pass over that empty rest and reach c.
    ASSERT_TRUE(insertText(document, u"many\nlines\nthat\ngo\non\non\nthe\nnext\npage\nand\nend\nthere\n"));
    ASSERT_TRUE(cell(0).isPiece());
    editTextAt(document, {getCellFirstLine(cell(0)), 0});
    dispatchKey(document, Key::down, {});
    EXPECT_EQ(selection().getCurrentCell(), &cell(2));
}

// The merged cell starts on one page but all its text stands on the next, so its first frame has
// no line. Saving and numbering must still treat the text as coming between a and c.
TEST_F(TableCommands, ACellWhoseTextIsAllBehindThePageBreakIsSavedAndNumberedInItsPlace) {
    make(3, 2);
    select(1, 5);
    ASSERT_TRUE(mergeCells(document));
    select(1, 1);
    setFontSize(document, 1000);
    // Pushes the table down one empty paragraph at a time until the cell is cut and nothing of its
    // text remains on the first page. The limit of 50 ends the test if that state is not reached.
    for (int32_t lines = 0; !cell(1).isPiece() || cell(1).getFrame()->getFirstLine(); ++lines) {
        ASSERT_LT(lines, 50);
        document.place(0);
        document.type(u"\n");
    }
    const TestFolder folder;
    SavePlainText(document, folder / "a.txt");
    std::u16string saved = DecodePlainText(BytesOf(ReadTestFile(folder / "a.txt")));
    // Only the order of the letters matters, so line ends are dropped, among them those typed
    // above to push the table down.
    std::erase_if(saved, [](char16_t unit) { return unit == u'\r' || unit == u'\n'; });
    EXPECT_EQ(saved, u"beforeabdfceafter");

    select(0, 1);
    selection().selectAllCells();
    ASSERT_TRUE(setNumbering(document, 1, false));
    // The first line is fetched with the helper, as the cell's own first frame has none. With a as
    // 1, the three paragraphs of the merged cell are 2 to 4 and c comes after them as 5.
    EXPECT_EQ(ShownText(document, getCellFirstLine(cell(1))), "2. b\n3. d\n4. f");
    EXPECT_EQ(ShownText(document, getCellFirstLine(cell(2))), "5. c");
}

// Here the left cell of the last row is long and d is short, so d's rest on the next page has no
// text. Moving left from "after" must still lead into that cell and not past it.
TEST_F(TableCommands, TheCaretEntersACellWhoseRestOnTheNextPageIsEmpty) {
    make(2, 2);
    editTextAt(document, {getCellFirstLine(cell(2)), 0});
    ASSERT_TRUE(insertText(document, u"many\nlines\nthat\ngo\non\non\nthe\nnext\npage\nand\nend\nthere\n"));
    ASSERT_TRUE(cell(3).isPiece());
    document.place(9);
    // The table is in two parts, one on each page, and each is shown as "@".
    ASSERT_EQ(document.shown(), "before\n@@\n|after");
    dispatchKey(document, Key::left, {});
    dispatchKey(document, Key::left, {});
    EXPECT_EQ(selection().getCurrentCell(), &cell(3));
}

// The heading that is drawn again on a later page has no cells of its own there. A tap on it, or
// in the margin, has to end in a cell of the part on that page.
TEST_F(TableCommands, ATapOnARepeatedHeadingOrBesideALaterPartGoesToTheNearestCell) {
    make(40, 2);
    // The count of heading rows is set on all parts directly, so the layout has to run again
    // before positions are read.
    for (CTable* part = &table(); part; part = GetNextTablePart(*part)) part->m_nHeaderRows = 1;
    layoutDocument(document);
    const CTable& later = *GetNextTablePart(table());
    CPage& page = *later.getPage();
    const VxRect first = later.getFirstCell()->getRect();
    // Checks that the first real row starts below the top of the page body, which leaves the room
    // for the repeated heading. Without it the point 50 above the row would not test what is
    // meant.
    ASSERT_GT(first.top, page.getBodyRect().top);
    const auto hit = [&](VxPoint point) { return findTextFrameAtPoint(document, page, point); };
    EXPECT_EQ(hit({first.center().x, first.top - 50}), later.getFirstCell()->getFrame());
    EXPECT_EQ(hit({page.m_Size.width - 10, first.center().y}), later.getRow(0)->getCell(1)->getFrame());
}

// Keys follow the direction on the screen even where the text runs down or up. A key along the
// text moves through the letters first and leaves the cell at the end; a key across it leaves at
// once.
TEST_F(TableCommands, KeysGoWhereTheyPointInCellsWithVerticalText) {
    for (const uint8_t direction : {kTopToBottom, kBottomToTop}) {
        make(3, 3);
        CFrame& middle = *cell(4).getFrame();
        middle.m_nTextDirection = direction;
        middle.m_bVerticalText = true;
        layoutDocument(document);
        const bool goesUp = direction == kBottomToTop;
        const std::pair<Key, size_t> keys[] = {{Key::up, 1}, {Key::down, 7}, {Key::left, 3}, {Key::right, 5}};
        for (const auto& [key, neighbour] : keys) {
            // Puts the caret where the key can go no further in the cell. With text from bottom to
            // top, Up goes towards its end, so the caret starts behind the letter at 1; for Down
            // it starts at 0.
            const int32_t end = key == (goesUp ? Key::up : Key::down) ? 1 : 0;
            editTextAt(document, {cell(4).getFrame()->getFirstLine(), end});
            dispatchKey(document, key, {});
            EXPECT_EQ(selection().getCurrentCell(), &cell(neighbour)) << int{direction} << ' ' << int(key);
        }
        // The opposite case: from the start of the text the same key still has a letter to pass,
        // so the index goes from 0 to 1 and the caret stays in the cell.
        editTextAt(document, {cell(4).getFrame()->getFirstLine(), 0});
        dispatchKey(document, goesUp ? Key::up : Key::down, {});
        EXPECT_EQ(document.caret().getLocation().index, 1);
        undo(document, true);
    }
}

// The cells have one letter, so index 0 is before it and index 1 behind it. Going back with the
// extend modifier lands behind the text, not where Tab came from.
TEST_F(TableCommands, TabGoesToTheStartOfTheNextCellAndBackToTheEndOfThePreviousOne) {
    make(2, 2);
    editTextAt(document, {getCellFirstLine(cell(1)), 0});
    dispatchKey(document, Key::tab, {});
    EXPECT_EQ(selection().getCurrentCell(), &cell(2));
    EXPECT_EQ(document.caret().getLocation().index, 0);
    dispatchKey(document, Key::tab, {.extend = true});
    EXPECT_EQ(selection().getCurrentCell(), &cell(1));
    EXPECT_EQ(document.caret().getLocation().index, 1);
}

TEST_F(TableCommands, ArrowsLeadFromOneSelectedCellToTheNextAlsoPastTheEndOfARow) {
    make(2, 2);
    // Selects one cell as a block, presses the key and expects a block again, not a caret in the
    // text. At the two outer corners of the table the selection stays where it is.
    const auto goesTo = [&](size_t from, Key key, size_t to) {
        select(from, from);
        dispatchKey(document, key, {});
        EXPECT_TRUE(selection().hasCells());
        EXPECT_EQ(selection().getCurrentCell(), &cell(to)) << from;
    };
    goesTo(0, Key::right, 1);
    goesTo(1, Key::right, 2);
    goesTo(2, Key::left, 1);
    goesTo(0, Key::left, 0);
    goesTo(3, Key::right, 3);
    goesTo(3, Key::up, 1);

    // With several cells selected Home has no target here, and the focus must stay at d instead of
    // collapsing the block.
    select(0, 3);
    dispatchKey(document, Key::home, {});
    EXPECT_EQ(selection().getFocusCell(), &cell(3)) << "a key that leads nowhere changes nothing";
}

// The long text in the middle cell cuts the row in two. A search must read that cell to its end on
// the next page before it goes on to c, which starts on the page before.
TEST_F(TableCommands, ASearchReadsAllCellsOfARowThatAPageBreakCuts) {
    make(2, 3);
    editTextAt(document, {getCellFirstLine(cell(1)), 0});
    ASSERT_TRUE(insertText(document, u"many\nlines\nthat\ngo\non\non\nthe\nnext\npage\nand\nend\nthere\n"));
    ASSERT_TRUE(cell(2).isPiece());
    std::string forward, backward;
    for (std::string* text : {&forward, &backward}) {
        const bool isBack = text == &backward;
        CLocation at;
        ASSERT_TRUE(moveToSearchStart(document, isBack, at));
        do {
            // Reads the letter on the side that the movement will pass next. Line ends are left
            // out by the test for letters, and moving through objects takes the search into the
            // cells.
            const CTextChar* letter = at.getCharAround(isBack ? Side::before : Side::after);
            if (letter && letter->getKind() == CharKind::text && isalpha(letter->code))
                *text += static_cast<char>(letter->code);
        } while ((isBack ? at.moveBack(Through::objects) : at.moveForward(Through::objects)) != Moved::no);
    }
    EXPECT_EQ(forward, "beforeamanylinesthatgoononthenextpageandendtherebcdefafter");
    // The backward search collects the letters from the end, so its text is reversed before it is
    // compared.
    EXPECT_EQ(std::string(backward.rbegin(), backward.rend()), forward);
}

TEST_F(TableCommands, UndoAndRedoLeadBackIntoTheCells) {
    make(3, 3);
    const std::function<bool()> commands[] = {
        [&] { return insertRowsOrColumns(document, InsertSide::below); },
        [&] { return deleteRowsOrColumns(document, Band::rows); },
        [&] { return mergeCells(document); },
        [&] { return splitCells(document, 2, 2); },
        [&] { return clearCellTexts(document); },
        [&] { return moveColumnEdge(document, cell(4), 200); },
    };
    // Describes the selection by its bounds in the grid, so it can be compared without relying on
    // pointers to cells.
    auto selected = [&] { return selection().getBlock(TableGrid(table())).bounds; };
    // Each command runs once with only the caret in the cell and once with a block of two. Undo
    // has to bring back the same kind of selection as well as its place.
    for (const bool isBlock : {false, true}) {
        for (const auto& command : commands) {
            SCOPED_TRACE(testing::Message()
                         << &command - commands << (isBlock ? " of a block" : " at the caret"));
            editTextAt(document, {getCellFirstLine(cell(4)), 1});
            if (isBlock) select(4, 5);
            const VxRect before = selected();
            // Some commands may refuse one of the two selections, as merging needs more than one
            // cell. There is then no step to undo, and an undo would take back the making of the
            // table instead.
            if (!command()) continue;
            undo(document);
            EXPECT_EQ(selection().hasCells(), isBlock);
            EXPECT_EQ(selected(), before);
            // After a redo only a current cell is asked for, because the command may have changed
            // which cells exist. The last undo restores the table for the next command.
            redo(document);
            EXPECT_TRUE(selection().getCurrentCell());
            undo(document);
        }
    }
}

// Divided over pages, as a floating table never is.
TEST_F(TableCommands, AFloatingTableThatGetsHigherThanAPageGoesOnInTheTextUntilThatIsUndone) {
    // The table starts in the text and is made floating by the square wrap. The dump taken after
    // that is the state to which all later undoing has to lead.
    make(2, 2);
    selectFrame(document, table().getFrame());
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::square));
    const std::string floating = ModelDump(document);
    const std::function<bool()> growths[] = {
        [&] { return insertRowsOrColumns(document, InsertSide::below); },
        [&] { return insertText(document, u"one more\nline\nfor it\n"); },
    };
    for (const auto& grow : growths) {
        editTextAt(document, {getCellFirstLine(cell(3)), 0});
        int32_t steps = 0;
        // Grows the table until it has a second part. As long as it has one part it must not be
        // higher than the page, so it may not run over the bottom edge before it is divided.
        for (; !GetNextTablePart(table()); ++steps) {
            ASSERT_TRUE(steps < 50 && grow());
            ASSERT_LE(table().getFrame().getHeight(), document.m_Pages.getPage(1)->m_Size.height);
        }
        // More than one step shows that it stayed floating at first and was not divided by the
        // very first growth.
        ASSERT_GT(steps, 1);
        EXPECT_TRUE(selection().getCurrentCell());
        const std::string divided = ModelDump(document);
        // Takes back exactly as many steps as were made, including the one that turned the table
        // into a divided one, then repeats them. The last loop leaves the floating table for the
        // other way of growing.
        for (int32_t i = 0; i < steps; ++i) undo(document);
        EXPECT_EQ(ModelDump(document), floating);
        for (int32_t i = 0; i < steps; ++i) redo(document);
        EXPECT_EQ(ModelDump(document), divided);
        for (int32_t i = 0; i < steps; ++i) undo(document);
    }
}

TEST_F(TableCommands, AFloatingTableGoesOnInTheTextOfShorterPages) {
    make(20, 2);
    selectFrame(document, table().getFrame());
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::square));
    const std::string floating = ModelDump(document);
    // No cell changes here: the table of 20 rows fits on the first page and only the new page
    // height of 6000 forces it to be divided. The undo of the page setup has to make it float
    // again.
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{12000, 6000}, .landscape = true}));
    EXPECT_TRUE(GetNextTablePart(table()));
    undo(document);
    EXPECT_EQ(ModelDump(document), floating);
    redo(document);
    EXPECT_TRUE(GetNextTablePart(table()));
}

// Where a floating table stands decides which side keeps its place when it gets narrower: at the
// right edge of the body that edge stays, elsewhere the left one does.
TEST_F(TableCommands, AFloatingTableStaysAtTheRightEdgeWithoutOneOfItsColumns) {
    make(2, 3);
    select(0, 0);
    // Takes one column away first, so that the table is narrower than the text and can be moved
    // sideways.
    ASSERT_TRUE(deleteRowsOrColumns(document, Band::columns));
    selectFrame(document, table().getFrame());
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::square));
    CPage& page = *document.m_Pages.getPage(1);
    const auto gap = [&] { return page.getBodyRect().right - table().getFrame().m_rcFrame.right; };
    for (const int32_t distance : {0, 400}) {
        // Moves so that the given distance remains. In the second round the table is still at the
        // edge with a gap of 0, so the movement is 0 - 400, which is to the left.
        moveSelectedFrames(document, page, {gap() - distance, 0});
        const std::string placed = ModelDump(document);
        const int32_t left = table().getFrame().m_rcFrame.left;
        editTextAt(document, {getCellFirstLine(cell(0)), 0});
        ASSERT_TRUE(deleteRowsOrColumns(document, Band::columns));
        EXPECT_EQ(distance == 0 ? gap() : table().getFrame().m_rcFrame.left, distance == 0 ? 0 : left);
        undo(document);
        EXPECT_EQ(ModelDump(document), placed);
        redo(document);
        EXPECT_TRUE(selection().getCurrentCell());
        undo(document);
        // Moving works on selected frames, but editing the cell has put the caret into the text,
        // so the frame is selected again for the next round.
        selectFrame(document, table().getFrame());
    }
}

TEST_F(TableCommands, CopiedCellsComeWhereTheCaretOrTheSelectionIs) {
    make(3, 3);
    // With only a caret, whole rows go in above its row and whole columns before its column;
    // another block is laid over the cells from there, and a single cell adds its text. On a
    // selected cell the contents are replaced. The table grows where the block does not fit: 2 by
    // 2 cells at i in a table of 3 by 3 give 4 by 4.
    const struct {
        size_t anchor, focus;  // what is copied
        size_t target;
        bool isSelected;  // the target, not only with the caret in it
        std::string expected;
    } cases[] = {
        {0, 2, 7, false, "a b c/d e f/a b c/g h i/"}, {3, 8, 0, false, "d e f/g h i/a b c/d e f/g h i/"},
        {0, 4, 4, false, "a b c/d a b/g d e/"},       {0, 4, 8, false, "a b c ./d e f ./g h a b/. . d e/"},
        {0, 3, 2, true, "a b a/d e d/g h i/"},        {0, 2, 7, true, "a b c ./d e f ./g a b c/"},
        {0, 0, 4, false, "a b c/d ae f/g h i/"},      {0, 0, 4, true, "a b c/d a f/g h i/"},
        {1, 7, 2, false, "a b b c/d e e f/g h h i/"}, {0, 7, 4, false, "a a b b c/d d e e f/g g h h i/"},
    };
    const std::string before = picture();
    for (const auto& [anchor, focus, target, isSelected, expected] : cases) {
        select(anchor, focus);
        ASSERT_TRUE(copySelection(document));
        isSelected ? select(target, target)
                   : editTextAt(document, {cell(target).getFrame()->getFirstLine(), 0});
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_EQ(picture(), expected);
        // The table is brought back after each case, also after the redo, because the indices of
        // the next case count the cells of the original.
        undo(document);
        ASSERT_EQ(picture(), before);
        redo(document);
        EXPECT_EQ(picture(), expected);
        undo(document);
    }
}

// A row of four is put into a table of two equal columns without changing its width. Each old cell
// then lies above two of the new ones, so a, b, c and d are drawn twice in their old rows.
TEST_F(TableCommands, CopiedRowsFitIntoATableWithOtherColumns) {
    make(1, 4);
    select(0, 3);
    ASSERT_TRUE(copySelection(document));
    document.place(0);
    make(2, 2);
    const int32_t width = table().getFrame().getWidth();
    editTextAt(document, {cell(2).getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(picture(), "a a b b/a b c d/c c d d/");
    EXPECT_EQ(table().getFrame().getWidth(), width);
}

// After the merge the heading is cell 0, d is 1, e is 2 and f is 3. Copying the column of e and
// pasting it at f must widen the heading, not cut it or add a second one.
TEST_F(TableCommands, CopiedColumnsLeaveAHeadingThatGoesAcrossThem) {
    make(3, 3);
    select(0, 2);
    ASSERT_TRUE(mergeCells(document));
    const auto paste = [&](size_t from, size_t to) {
        editTextAt(document, {cell(from).getFrame()->getFirstLine(), 0});
        selection().selectByOperation(CellOperation::columns);
        ASSERT_TRUE(copySelection(document));
        editTextAt(document, {cell(to).getFrame()->getFirstLine(), 0});
        ASSERT_TRUE(PasteClipboard(document));
    };
    paste(2, 3);
    EXPECT_EQ(picture(), "abc abc abc abc/d e e f/g h h i/");

    document.place(0);
    // The clipboard still has the column from the first table. Here there is no heading to widen,
    // so its "abc" comes along as a cell, and two rows are added because the new table has just
    // one.
    make(1, 2);
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(picture(), "abc a b/e . ./h . ./") << "the table gets the rows that it lacks";
}

// Many forms and letters stand in tables.
TEST_F(TableCommands, CellsOfAnotherTableLeaveTheTextsThatNobodyHasSelected) {
    // With the caret behind a letter the copied cells become a table within that cell, shown as
    // "@", and the existing text stays. With the cell selected they replace it.
    make(2, 3);
    const int32_t source = tableId;
    const struct {
        std::pair<size_t, size_t> copied;
        int32_t rows, columns;
        std::string text;  // of the table they come into
    } cases[] = {{{0, 1}, 2, 2, "a@ b/c d/"}, {{0, 1}, 1, 1, "a@/"}, {{0, 2}, 1, 1, "a@/"}};
    for (const auto& [copied, rows, columns, expected] : cases) {
        // Making a table changes the id that the helpers use, so each case first goes back to the
        // table that is copied from. The new tables are placed before it and remain in the
        // document.
        tableId = source;
        select(copied.first, copied.second);
        ASSERT_TRUE(copySelection(document));
        document.place(0);
        make(rows, columns);
        const std::string before = picture();
        // Puts the caret at the end of the cell's text, so the inserted table must come behind the
        // letter.
        editTextAt(document, getFlowAt({cell(0).getFrame()->getFirstLine(), 0}).end);
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_EQ(picture(), expected);
        undo(document);
        EXPECT_EQ(picture(), before);
        select(0, 0);
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_THAT(picture(), testing::StartsWith("a b"));
        undo(document);
    }
}

TEST_F(TableCommands, CopiedRowsLookLikeTheirNewNeighboursButKeepTheirLookOutsideOfTables) {
    constexpr int32_t kBanded = 3;
    ASSERT_TRUE(insertTable(document, 4, 1, kBanded));
    // This table is not made by the helper, because it needs another style, so its id has to be
    // set here for the cell lookups.
    tableId = selection().getCurrentCell()->getTable()->getFrame().getId();
    for (size_t i = 0; i < 4; ++i) {
        editTextAt(document, {cell(i).getFrame()->getFirstLine(), 0});
        insertText(document, u"x");
    }
    // Sums up what a style gives a cell: shading, text colour and effects such as bold. A letter
    // is needed in each cell to read the last two.
    const auto lookOf = [&](const CTableCell& at) {
        const CCharAttr& letter = document.getCharAttr(*at.getFrame()->getFirstLine()->getChar(0));
        return std::tuple(getCellShading(*at.getFrame()), letter.textColor, letter.effects);
    };
    const auto heading = lookOf(cell(0)), odd = lookOf(cell(1)), even = lookOf(cell(2));
    const std::string before = ModelDump(document);
    // Pasted into the third row, the copy becomes row 2 and the old row 2 becomes row 3. A copied
    // heading must therefore look like an even row, and the rows below it change their look so
    // that the bands still alternate.
    for (const size_t copied : {0, 1, 2}) {
        selection().select(cell(copied), cell(copied), CTableSelection::Shape::rows);
        ASSERT_TRUE(copySelection(document));
        editTextAt(document, {cell(2).getFrame()->getFirstLine(), 0});
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_EQ(lookOf(cell(0)), heading);
        for (const size_t row : {1, 2, 3, 4})
            EXPECT_EQ(lookOf(cell(row)), row % 2 == 1 ? odd : even) << copied;
        undo(document);
        EXPECT_EQ(ModelDump(document), before);
    }
    // Outside a table there are no neighbours to follow, so the copied heading keeps its own look.
    // The table just made is taken from the end of the list of frames.
    select(0, 0);
    ASSERT_TRUE(copySelection(document));
    document.place(0);
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(lookOf(*document.m_Frames.getLast()->getTable()->getFirstCell()), heading);
}

TEST_F(TableCommands, ANewTableComesBehindTheSelectedWords) {
    // Selects "fo". A new table does not replace the selection but comes behind it, so both
    // letters stay.
    document.select(2, 4);
    ASSERT_TRUE(insertTable(document, 1, 1, 0));
    EXPECT_EQ(document.shown(), "befo\n@\nreafter");
    undo(document);
    EXPECT_THAT(document.shown(), testing::HasSubstr("fo"));
}

// Tabs separate fields and line ends separate rows, so the text fills the block of 2 by 2 cells.
// With a single cell selected it is plain text for that cell, and the tab stays in it.
TEST_F(TableCommands, FieldsFromAnotherProgramReplaceTheSelectedCells) {
    make(3, 2);
    select(0, 3);
    ASSERT_TRUE(pastePlainText(document, u"1\t2\r\n3\t4\r\n"));
    EXPECT_EQ(picture(), "1 2/3 4/e f/");
    undo(document);
    select(0, 0);
    ASSERT_TRUE(pastePlainText(document, u"1\t2"));
    EXPECT_THAT(picture(), testing::StartsWith("1\t2 b/"));
}

TEST_F(TableCommands, ACutTakesWholeRowsAndTablesAway) {
    // A whole row that is cut disappears, but a whole column is only emptied. With all cells
    // selected the table itself goes, and undo brings it back under the same id, on which the last
    // picture depends.
    make(3, 2);
    select(2, 3);
    ASSERT_TRUE(deleteCutCells(document));
    EXPECT_EQ(picture(), "a b/e f/");
    undo(document);
    select(0, 4);
    ASSERT_TRUE(deleteCutCells(document));
    EXPECT_EQ(picture(), ". b/. d/. f/");
    undo(document);
    selection().selectAllCells();
    ASSERT_TRUE(deleteCutCells(document));
    EXPECT_EQ(document.findFrameById(tableId), nullptr);
    undo(document);
    EXPECT_EQ(picture(), "a b/c d/e f/");
}

TEST_F(TableCommands, ATableBehindAnItemLeavesNoEmptyOne) {
    EditedDocument items("[one\ntwo]");
    setNumbering(items, 1, false);
    CLine& first = *items.at(0).line;
    // The last character of the line is its end, so one less than the count is the place behind
    // "one". What remains between the table and the second item gets no number, or "two" would
    // become 3.
    editTextAt(items, {&first, first.getCharCount() - 1});
    ASSERT_TRUE(insertTable(items, 1, 1, 0));
    EXPECT_EQ(items.shown(), "1. one\n@\n\n2. two");
}

// A single merged cell can fill its whole row. Cutting it must empty it as with any single cell
// and not delete the row, so that pasting can fill it again.
TEST_F(TableCommands, ACellThatIsARowOfItsOwnIsCutAsOthersAre) {
    make(2, 2);
    select(0, 1);
    ASSERT_TRUE(mergeCells(document));
    select(0, 0);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    EXPECT_EQ(picture(), ". ./c d/");
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(picture(), "ab ab/c d/");
}

// List and alignment belong to the paragraphs and must survive the clipboard, both when the row
// returns to its old place and when it is pasted above the first row.
TEST_F(TableCommands, RowsKeepTheirListsAndAlignmentWhereverTheyArePasted) {
    make(3, 2);
    const auto enter = [&](size_t at) { editTextAt(document, {cell(at).getFrame()->getFirstLine(), 0}); };
    enter(2);
    setBullets(document, 1);
    enter(3);
    setAlignment(document, ParaAlign::center);
    const auto formats = [&](size_t at) {
        const CLine& line = *cell(at).getFrame()->getFirstLine();
        return std::pair(line.m_nBulletId, document.m_ParaAttrPool.get(line.m_nParaAttr).align);
    };
    const auto item = formats(2), centred = formats(3);
    enter(2);
    selection().select(cell(2), cell(3), CTableSelection::Shape::rows);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(formats(2), item);
    EXPECT_EQ(formats(3), centred);
    enter(0);
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(formats(0), item);
    EXPECT_EQ(formats(1), centred);
}

// The edge in the second row is moved 200 to the left alone, so the first row's cell is wider than
// c. Deleting the column of c would leave 200 of it, too little for the long word in it.
TEST_F(TableCommands, WhatADeletedColumnLeavesOfACellHasRoomForItsWords) {
    make(2, 2);
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 1});
    insertText(document, u"mountain");
    select(2, 2);
    ASSERT_TRUE(moveBlockEdge(document, cell(2), -200));
    ASSERT_TRUE(deleteRowsOrColumns(document, Band::columns));
    // Three cells remain because the wider one lost only part of its width and was not deleted
    // with c.
    EXPECT_EQ(TableGrid(table()).getCells().size(), 3u);
    EXPECT_GE(cell(0).getWidth(), measureCellContentWidth(document, cell(0)));
}

TEST_F(TableCommands, AColumnThatComesAndGoesLeavesTheWidthsOfTheOthers) {
    make(2, 3);
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 1});
    insertText(document, u"mountain");
    // Moves the edge by the difference between what the word needs and what the cell has, so the
    // cell is exactly as wide as its content. A new column taking even a little from it would
    // break the word.
    moveColumnEdge(document, cell(0), measureCellContentWidth(document, cell(0)) - cell(0).getWidth());
    const int32_t narrow = cell(0).getWidth(), width = table().getFrame().getWidth();
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::right));
    EXPECT_EQ(cell(0).getWidth(), narrow) << "its word is still in one line";
    ASSERT_TRUE(deleteRowsOrColumns(document, Band::columns));
    EXPECT_EQ(table().getFrame().getWidth(), width);
}

TEST_F(TableCommands, ANewTableComesToWhereTheUserWroteAlsoWithAFloatingObjectSelected) {
    // The ellipse is selected and not the text, but the table must still split the text at the
    // caret's place.
    selectFrame(document, *insertObject(document, {.kind = ObjectKind::ellipse}));
    ASSERT_TRUE(insertTable(document, 1, 1, 0));
    EXPECT_EQ(document.shown(), "@before\n@\nafter");  // the first is its anchor
}

// The caret is in the heading when the row is inserted, so a plain copy would be bold. The new
// cells 2 and 3 must look like body cells, and their shading must differ from that of the old row,
// now cells 4 and 5.
TEST_F(TableCommands, ANewRowBelowAHeadingLooksLikeTheOthers) {
    ASSERT_TRUE(insertTable(document, 2, 2, 3));
    tableId = selection().getCurrentCell()->getTable()->getFrame().getId();
    ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::below));
    const auto isBold = [&](size_t index) {
        return (document.getCharAttr(*cell(index).getFrame()->getFirstLine()->getChar(0)).effects & kBold) !=
               0;
    };
    EXPECT_TRUE(isBold(0));
    EXPECT_FALSE(isBold(2) || isBold(4));
    EXPECT_NE(getCellShading(*cell(2).getFrame()), getCellShading(*cell(4).getFrame())) << "in turns";
}

// The note's text leaves the document when its cell is emptied, so the paste can only bring it
// back if the clipboard has the note itself and not just a reference.
TEST_F(TableCommands, AFootnoteGoesAlongWhenItsCellIsPastedIntoAnother) {
    make(2, 2);
    editTextAt(document, {cell(0).getFrame()->getFirstLine(), 1});
    AddNote(document, kFootnoteRef, u"the note");
    select(0, 1);
    ASSERT_TRUE(copySelection(document) && deleteCommand(document));
    ASSERT_THAT(ModelDump(document), testing::Not(testing::HasSubstr("the note")));
    select(2, 3);
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_THAT(ModelDump(document), testing::HasSubstr("the note"));
}

TEST_F(TableCommands, WhatWouldLeaveNoTableOrNoRectangleIsRefused) {
    make(2, 3);
    select(0, 1);
    ASSERT_TRUE(mergeCells(document));
    // After the merge 3 is e and 1 is c. The rectangle between them would cut through "ab", so
    // neither merging nor splitting is possible.
    select(3, 1);
    EXPECT_FALSE(canMergeCells(document));
    EXPECT_FALSE(splitCells(document, 5, 5));
    selection().selectAllCells();
    // Deleting all rows succeeds as a command but leaves the cells alone and selects the table as
    // an object instead.
    ASSERT_TRUE(deleteRowsOrColumns(document, Band::rows));
    EXPECT_EQ(picture(), "ab ab c/d e f/");
    EXPECT_EQ(document.m_ObjectSelection.getFirstFrame(), &table().getFrame());
}

// The line below b is also the line above d, so both cells must get it. The summary gives a
// shading only if the whole selection has it: a and b do, while b and d differ.
TEST_F(TableCommands, LinesReachTheNeighboursAndTheSummaryHasWhatIsCommon) {
    make(2, 2);
    select(0, 1);
    CellFormatRecord format{
        .mask = 1 << kBottomLine, .setsKind = true, .setsWidth = true, .shading = 0x00FFFF};
    format.lines.fill(BorderFromLineCode(kLineWide));
    ASSERT_TRUE(applyCellFormat(document, format));
    EXPECT_EQ(LineCodeFromBorder(cell(3).m_Borders.top), kLineWide);
    EXPECT_EQ(summarizeForQuery(document)->shading, 0x00FFFFu);
    select(1, 3);
    EXPECT_FALSE(summarizeForQuery(document)->shading);
    // A block one column wide has no line between columns, so that kind is missing from the mask.
    EXPECT_EQ(summarizeForQuery(document)->mask, kStraightLines & ~(1u << kInnerVertical));
}

// Cells that meet have the same line between them, and the table stays boxed.
TEST_F(TableCommands, RowsAndColumnsComeAndGoWithinTheOuterLines) {
    make(2, 2);
    CellFormatRecord box{.mask = 1 << kLeftLine | 1 << kTopLine | 1 << kRightLine | 1 << kBottomLine,
                         .setsKind = true,
                         .setsWidth = true};
    box.lines.fill(BorderFromLineCode(kLineWide));
    selection().selectAllCells();
    ASSERT_TRUE(applyCellFormat(document, box));
    // The steps work on one table without undoing. The rows grow from 2 to 5 and the columns to 4,
    // so 7 and 12 are cells of the last row at their turn; the deletions then lead to 3 by 2, and
    // the first cell is split.
    const struct {
        size_t at;  // the place of a cell
        std::function<bool()> command;
    } steps[] = {{0, [&] { return insertRowsOrColumns(document, InsertSide::above); }},
                 {0, [&] { return insertRowsOrColumns(document, InsertSide::below); }},
                 {7, [&] { return insertRowsOrColumns(document, InsertSide::below); }},
                 {0, [&] { return insertRowsOrColumns(document, InsertSide::left); }},
                 {2, [&] { return insertRowsOrColumns(document, InsertSide::right); }},
                 {0, [&] { return deleteRowsOrColumns(document, Band::rows); }},
                 {12, [&] { return deleteRowsOrColumns(document, Band::rows); }},
                 {0, [&] { return deleteRowsOrColumns(document, Band::columns); }},
                 {2, [&] { return deleteRowsOrColumns(document, Band::columns); }},
                 {0, [&] { return splitCells(document, 3, 3); }}};
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        editTextAt(document, {cell(step.at).getFrame()->getFirstLine(), 0});
        ASSERT_TRUE(step.command());
        const TableGrid grid(table());
        const VxRect& all = grid.getBounds();
        for (const auto& [own, rect] : grid.getCells()) {
            const CCellBorders& lines = own->m_Borders;
            const std::tuple<CBorderLine, int32_t, int32_t> sides[] = {
                {lines.left, rect.left, all.left},
                {lines.top, rect.top, all.top},
                {lines.right, rect.right, all.right},
                {lines.bottom, rect.bottom, all.bottom}};
            // Tests both directions at once: a side on the table's outline must have the wide
            // line, and a side inside must not. A new inner row that copied the outline, or a new
            // outer one without it, would fail.
            for (const auto& [line, place, edge] : sides)
                EXPECT_EQ(LineCodeFromBorder(line) == kLineWide, place == edge) << picture();
        }
    }
}

// After a split the typed letter goes behind the existing text and clears nothing. Only a
// selection made by the user is replaced; since b covers both rows, the block from 0 to 1 takes in
// the new empty cell as well.
TEST_F(TableCommands, TypingReplacesOnlyCellsThatTheUserHasSelected) {
    make(2, 2);
    editTextAt(document, {getCellFirstLine(cell(0)), 0});
    ASSERT_TRUE(splitCells(document, 2, 1));
    ASSERT_TRUE(insertText(document, u"x"));
    EXPECT_EQ(picture(), "ax b/. b/c d/");
    select(0, 1);
    ASSERT_TRUE(insertText(document, u"y"));
    EXPECT_EQ(picture(), "y ./. ./c d/");
}

// Files may give the line between two cells to one of them.
TEST_F(TableCommands, NewCellsHaveTheLineThatIsSeenBetweenTheOthers) {
    make(2, 1);
    const CBorderLine none = BorderFromLineCode(kLineNone);
    // The upper cell says there is no line, but the lower one still has a thin top, and that is
    // what is seen. The two halves of the split cell must get that line between them.
    cell(0).m_Borders.bottom = none;
    editTextAt(document, {getCellFirstLine(cell(0)), 0});
    ASSERT_TRUE(splitCells(document, 2, 1));
    EXPECT_EQ(LineCodeFromBorder(cell(0).m_Borders.bottom), kLineThin);
    // Now the line above the last cell comes only from the bottom of the cell over it. The new row
    // below takes the same wide line.
    cell(2).m_Borders.top = none;
    cell(1).m_Borders.bottom = BorderFromLineCode(kLineWide);
    editTextAt(document, {getCellFirstLine(cell(2)), 0});
    ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::below));
    EXPECT_EQ(LineCodeFromBorder(cell(3).m_Borders.top), kLineWide);
}

// A narrower row is completed by a gap, or by an empty cell that leaves the outline open.
TEST_F(TableCommands, ARowBesideANarrowerOneIsAsNarrow) {
    for (const bool isCell : {false, true}) {
        SCOPED_TRACE(isCell);
        // The lower right cell is emptied and made into one of the two forms. The real cell keeps
        // its left and top lines, while the gap loses all four.
        make(2, 2);
        const CBorderLine none = BorderFromLineCode(kLineNone);
        CTableCell& gap = cell(3);
        deleteRange(document, CRange({getCellFirstLine(gap), 0}, {getCellFirstLine(gap), 1}));
        gap.m_bFiller = !isCell;
        gap.m_Borders.right = gap.m_Borders.bottom = none;
        if (!isCell) gap.m_Borders.left = gap.m_Borders.top = none;
        editTextAt(document, {getCellFirstLine(cell(2)), 0});
        ASSERT_TRUE(insertRowsOrColumns(document, InsertSide::below));
        // The new row repeats the form of the row it came from: a gap below a gap, a cell below a
        // cell, and no line between those two. The cell on the left still gets its line.
        EXPECT_EQ(isGap(cell(5)), !isCell);
        EXPECT_EQ(cell(5).m_Borders.top, none);
        EXPECT_EQ(LineCodeFromBorder(cell(4).m_Borders.top), kLineThin);
        editTextAt(document, {getCellFirstLine(cell(2)), 0});
        ASSERT_TRUE(deleteRowsOrColumns(document, Band::columns));
        // With the first column gone, b is at the left outline and needs a line there, while the
        // gap or open cell below it must stay without one.
        EXPECT_EQ(LineCodeFromBorder(cell(0).m_Borders.left), kLineThin);
        EXPECT_EQ(cell(1).m_Borders.left, none);
    }
}

// The left side starts without dash, width or colour, and the format sets only kind and width. The
// line must still end up equal to the right one, so a colour is supplied for it too.
TEST_F(TableCommands, ALineThatGetsAKindIsSeen) {
    make(1, 1);
    cell(0).m_Borders.left = {.color = kNoColor, .dashStyle = 0, .compoundKind = 0, .width = 0};
    CellFormatRecord format{.mask = kStraightLines, .setsKind = true, .setsWidth = true};
    format.lines.fill(BorderFromLineCode(kLineWide));
    ASSERT_TRUE(applyCellFormat(document, format));
    EXPECT_EQ(cell(0).m_Borders.left, cell(0).m_Borders.right);
}

// The caret is in the heading row when the style changes. The format for typing must follow the
// new style, or the letter would look like the old one.
TEST_F(TableCommands, WhatIsTypedNextHasTheLookOfTheNewStyle) {
    ASSERT_TRUE(insertTable(document, 2, 2, 1) && setTableStyle(document, 2));
    typeChar(document, u'a');
    const CCharAttr& look = document.getCharAttr(*document.caret().getLine()->getChar(0));
    EXPECT_TRUE(look.effects & kBold);
    EXPECT_EQ(look.textColor, kWhite);
}

// The heading's colour is read from the second cell. When the row is deleted, the next row becomes
// the first and both its cells must take that colour.
TEST_F(TableCommands, ANewFirstRowLooksTheSameInAllItsCells) {
    make(3, 2);
    ASSERT_TRUE(setTableStyle(document, 5));
    const auto fill = [&](int32_t index) { return cell(index).getFrame()->m_pShapeAttr->m_Fill.color; };
    const uint32_t heading = fill(1);
    ASSERT_NE(fill(2), heading);
    editTextAt(document, {getCellFirstLine(cell(0)), 0});
    ASSERT_TRUE(deleteRowsOrColumns(document, Band::rows));
    EXPECT_EQ(fill(0), heading);
    EXPECT_EQ(fill(1), heading);
}

TEST_F(TableCommands, KeysJoinNoTextWithTheParagraphOfATable) {
    make(1, 1);
    ASSERT_EQ(document.shown().substr(0, 6), "before");
    const std::string before = ModelDump(document);
    // Place 6 is the end of "before", and 9 is the start of "after", behind a line end, the table
    // and another line end. Deleting towards the table from either side must refuse and change
    // nothing.
    document.place(6);
    EXPECT_FALSE(deleteChar(document, Side::after));
    document.place(9);
    EXPECT_FALSE(deleteChar(document, Side::before));
    EXPECT_EQ(ModelDump(document), before);
    document.place(6);
    document.type(u"\n");
    EXPECT_TRUE(deleteChar(document, Side::after)) << "an empty paragraph goes";
    EXPECT_EQ(ModelDump(document), before);
}

TEST_F(TableCommands, AColourForAllLinesMakesNoNewOnes) {
    make(1, 2);
    select(0, 0);
    // Gives the cell one diagonal first. The later format names all lines, with a bit set for each
    // kind, but sets only the colour, so the other diagonal must stay absent.
    CellFormatRecord format{.mask = 1 << kDownDiagonal, .setsKind = true, .setsWidth = true};
    ASSERT_TRUE(applyCellFormat(document, format));
    format = {.mask = (1 << kCellLineCount) - 1, .setsColor = true};
    format.lines.fill({.color = 0x0000FF});
    ASSERT_TRUE(applyCellFormat(document, format));
    EXPECT_EQ(cell(0).m_Borders.left.color, 0x0000FFu);
    EXPECT_EQ(cell(0).m_Diagonals.down, CBorderLine{.color = 0x0000FF});
    EXPECT_FALSE(cell(0).m_Diagonals.up);
}

TEST_F(TableCommands, EdgesMoveAsFarAsTheCellsAllowAndAreMadeEvenAgain) {
    make(2, 3);
    const int32_t width = cell(0).getWidth(), height = cell(0).getHeight();
    // A movement that is too far is shortened, not refused: the middle column shrinks to 120 and
    // the edge stops there.
    ASSERT_TRUE(moveColumnEdge(document, cell(0), 100'000));
    EXPECT_EQ(cell(4).getWidth(), 120);
    ASSERT_TRUE(moveBoundary(document, cell(0), 600));
    EXPECT_GE(cell(2).getHeight(), height + 600);
    selection().selectAllCells();
    // Distributing evens out both directions. The columns were equal at first and the outer width
    // did not change, so the original width comes back; the rows only have to be equal to each
    // other.
    ASSERT_TRUE(distributeRowsOrColumns(document, true, true));
    EXPECT_EQ(cell(4).getWidth(), width);
    EXPECT_EQ(cell(0).getHeight(), cell(3).getHeight());
}

// The caret is behind b after the table is made, so the note's mark is in the second cell, shown
// as "^1". The merge has to move both the mark and the note's text.
TEST_F(TableCommands, MergedCellsKeepTheirNotes) {
    make(1, 2);
    AddNote(document, kFootnoteRef, u"a note");
    const std::string first = ModelDump(document);
    select(0, 1);
    ASSERT_TRUE(mergeCells(document));
    EXPECT_EQ(picture(), "ab^1/");
    EXPECT_NE(ModelDump(document).find("a note"), std::string::npos);
    undo(document);
    EXPECT_EQ(ModelDump(document), first);
}

TEST_F(TableCommands, TheEdgeOfABlockMovesAloneAndTheOthersSnapToIt) {
    make(2, 2);
    const int32_t width = cell(0).getWidth();
    select(0, 0);
    // With a block selected only its own row moves, so the edges of the two rows are 400 apart
    // afterwards.
    ASSERT_TRUE(moveBlockEdge(document, cell(0), 400));
    EXPECT_EQ(cell(0).getWidth(), width + 400);
    EXPECT_EQ(cell(2).getWidth(), width);
    // A shift of 370 is within 45 of the other row's edge at 400 and is pulled to it. A shift of
    // 300 is 100 away and stays.
    EXPECT_EQ(snapColumnEdge(cell(2), 370, 45), 400);
    EXPECT_EQ(snapColumnEdge(cell(2), 300, 45), 300);
    EXPECT_FALSE(moveBoundary(document, cell(0), 100'000));
}

TEST_F(TableCommands, RowsWithOtherColumnsCountOnce) {
    // In a table from right to left the first column is on the right, so its inner edge is moved
    // and new columns are added with the opposite sign and side.
    for (const bool isRightToLeft : {false, true}) {
        setDirection(isRightToLeft);
        make(2, 2);
        const int32_t height = cell(0).m_nMinHeight + cell(2).m_nMinHeight;
        select(0, 0);
        ASSERT_TRUE(moveBlockEdge(document, {cell(0), isRightToLeft}, isRightToLeft ? -400 : 400));
        select(0, 3);
        ASSERT_TRUE(insertRowsOrColumns(document, isRightToLeft ? InsertSide::left : InsertSide::right));
        // The shifted edge gives the grid three column intervals, but each row has only two cells.
        // Two new cells in each row make 4 + 4 = 8; counting intervals would add more.
        EXPECT_EQ(TableGrid(table()).getCells().size(), 8u);
        selection().selectAllCells();
        ASSERT_TRUE(mergeCells(document));
        EXPECT_EQ(cell(0).m_nMinHeight, height);
        undo(document, true);
        document.place(0);
    }
}

// The handle must belong to the outer edge of the selected column, which is on the left when the
// direction is from right to left. Dragging it inwards makes the column narrower in both cases.
TEST_F(TableCommands, TheHandleOfABlockDragsItsOuterEdge) {
    for (const bool isRightToLeft : {false, true}) {
        setDirection(isRightToLeft);
        make(8, 1);  // if it were lower, the handle at its end would be nearer
        select(0, 7);
        const int32_t width = cell(0).getWidth();
        const VxPoint handle = *getBlockHandles(document)->column;
        ASSERT_TRUE(beginTableDrag(document, handle));
        // The points are on the screen while widths are in document units, so 20 here shrinks the
        // cell by more than 100.
        moveTableDrag(document, {handle.x + (isRightToLeft ? 20 : -20), handle.y});
        EXPECT_TRUE(endTableDrag(document));
        EXPECT_LT(cell(0).getWidth(), width - 100);
        undo(document, true);
        document.place(0);
    }
}

TEST_F(TableCommands, ATapBeforeTheTextOfARowSelectsItsFirstCell) {
    make(2, 2);
    // Presses and lifts without moving. The caret is first put into the first cell, so that a
    // selection from an earlier tap cannot be taken for the result.
    const auto tap = [&](const CTableCell& touched, int32_t x) {
        editTextAt(document, {getCellFirstLine(cell(0)), 0});
        const VxRect& rect = touched.getRect();
        const VxPoint place(rect.left + x, rect.top + 100);
        beginTableDrag(document, document.m_CmdEngine->docToScreenPoint(touched.getFrame()->m_pPage, place));
        endTableDrag(document);
        return selection().collectSelectedCells();
    };
    EXPECT_EQ(tap(cell(2), 45), (std::vector<std::vector<CFrame*>>{{cell(2).getFrame()}}));
    EXPECT_TRUE(tap(cell(0), 90).empty()) << "there is text";

    select(0, 2);
    ASSERT_TRUE(mergeCells(document));
    // After the merge 2 is d, which is not the first cell of its row, as the merged cell reaches
    // down to it. The strip before its text therefore does not select.
    EXPECT_TRUE(tap(cell(2), 45).empty()) << "the merged cell is the first of this row";
}

TEST_F(TableCommands, AtTheTablesEdgeAFingerSelectsTheRowOrColumnThatItPointsAt) {
    make(3, 3);
    select(0, 2);
    ASSERT_TRUE(mergeCells(document));
    select(1, 4);
    ASSERT_TRUE(mergeCells(document));
    ASSERT_EQ(picture(), "abc abc abc/dg e f/dg h i/");
    // A zero coordinate in the edge point means that it is taken from the given cell, 200 from its
    // left or 100 from its top. The other coordinate puts the finger just inside the table's edge.
    const auto touch = [&](const CTableCell& column, const CTableCell& row, VxPoint edge) {
        editTextAt(document, {getCellFirstLine(cell(0)), 0});
        const VxPoint place(edge.x ? edge.x : column.getRect().left + 200,
                            edge.y ? edge.y : row.getRect().top + 100);
        const VxPoint point = document.m_CmdEngine->docToScreenPoint(column.getFrame()->m_pPage, place);
        EXPECT_TRUE(beginTableDrag(document, point) && holdTableDrag(document));
        endTableDrag(document);
        std::string words;
        for (const auto& cells : selection().collectSelectedCells())
            for (const CFrame* each : cells) words += ShownText(document, each->getFirstLine());
        return words;
    };
    const VxRect& all = table().getRect();
    // Pointing at the column of e gives only e and h, as the heading covers more than that column.
    // Pointing at the row of h gives h and i, without the merged cell that begins a row higher.
    EXPECT_EQ(touch(cell(2), cell(0), {0, all.top + 10}), "eh");
    EXPECT_EQ(touch(cell(0), cell(4), {all.left + 10, 0}), "hi");
}

TEST_F(TableCommands, AtTheEdgeOfItsTextTheCaretJumpsToTheEndsOfRowAndColumn) {
    make(3, 3);
    // The keys build on each other. The caret starts behind the letter of the last cell, so the
    // first Home only reaches the start of its text; the second goes to the first cell of the row
    // and Page Up to the top of that column.
    for (const auto& [key, index] : {std::pair(Key::home, 8), {Key::home, 6}, {Key::pageUp, 0}}) {
        dispatchKey(document, key, {});
        EXPECT_EQ(selection().getCurrentCell(), &cell(index));
    }
}

// Runs 12 rounds of 20 commands. The seed is fixed, so a failure comes back the same way, and the
// trace names round, step, kind and the picture before the command.
TEST_F(TableCommands, RandomCommandsOnATableOverSeveralPagesLeaveNoHoleAndAreAllUndone) {
    make(24, 3);
    AddNote(document, kFootnoteRef, u"a note");
    AddTextBox(document, u"a box");
    ASSERT_TRUE(GetNextTablePart(table()));
    std::mt19937 random(1);
    for (int round = 0; round < 12; ++round) {
        // Forgets the making of the table, the note and the box, so that undoing everything leads
        // back to the start of the round and not to an empty document.
        document.m_Undo->clear(CUndoManager::Notice::none);
        const std::string first = ModelDump(document);
        for (int i = 0; i < 20; ++i) {
            const size_t count = TableGrid(table()).getCells().size(), anchor = random() % count;
            // The focus is at most 4 cells behind the anchor and is held at the last cell, since
            // the count changes with the commands.
            select(anchor, std::min(count - 1, anchor + random() % 5));
            const auto kind = random() % 8, value = random() % 4;
            SCOPED_TRACE(testing::Message() << round << "." << i << ": " << kind << " in " << picture());
            // Results are ignored, as a refused command is as good a case as one that works. The
            // values cover both signs where an edge is moved: kind 4 gives -150, -50, 50 and 150,
            // and kind 5 gives -200, 100, 400 and 700.
            if (kind == 0) insertRowsOrColumns(document, static_cast<InsertSide>(value));
            if (kind == 1) deleteRowsOrColumns(document, value == 0 ? Band::columns : Band::rows);
            if (kind == 2) mergeCells(document);
            if (kind == 3) splitCells(document, 1 + value % 2, 1 + value / 2);
            if (kind == 4) moveColumnEdge(document, cell(anchor), 100 * value - 150);
            if (kind == 5) moveBoundary(document, cell(anchor), 300 * value - 200);
            if (kind == 6) distributeRowsOrColumns(document, value % 2, value / 2);
            if (kind == 7) value == 0 ? copySelection(document) : PasteClipboard(document);
            const TableGrid grid(table());
            // Checked after each command: the cells must fill the whole bounds of the table
            // without a hole, however the edges were moved, split or merged.
            ASSERT_TRUE(CellBlock(grid, grid.getBounds()).isRectangular()) << picture();
        }
        const std::string last = ModelDump(document);
        undo(document, true);
        ASSERT_EQ(ModelDump(document), first);
        redo(document, true);
        ASSERT_EQ(ModelDump(document), last);
        // The next round starts from the same document, and the history left over from this one is
        // cleared there.
        undo(document, true);
    }
}

}  // namespace
}  // namespace kx
