/*
 * Lays out small tables on pages that hold a known number of lines, and checks where their cells,
 * lines and borders end up. A line of text is 200 twips high and a letter 120 wide, so the
 * expected numbers can be worked out by hand. A table too high for its page is cut into parts,
 * each a table of its own in a chain that GetNextTablePart follows; the table first made stays the
 * head of that chain. Later tests change text or format after the layout and expect a reflow, or a
 * style put on the whole chain, to get all parts right.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/border_segments.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

using testing::ElementsAre;
using Texts = FlowDocument::Texts;

// The names count from 1 and row indices from 0, so "r30" is in row 29. Each row is one line high,
// which makes rows and lines of a page the same count.
std::vector<Texts> NumberedRows(int32_t count) {
    std::vector<Texts> rows;
    for (int32_t i = 1; i <= count; ++i) rows.push_back({u"r" + FlowDocument::Digits(i), u"x"});
    return rows;
}

std::vector<VxRect> CellRects(const CTable& table) {
    std::vector<VxRect> rects;
    for (const CTableCell* cell : table.getCells()) rects.push_back(cell->getRect());
    return rects;
}

// The cells fill the frame without a gap or an overlap, and hold their lines.
void ExpectSound(const CTable& part) {
    int64_t area = 0;
    for (const CTableCell* cell : part.getCells()) {
        // Widened before the product is taken, so that large cells cannot overflow 32 bits. As
        // each cell lies inside the frame, a sum that is too small shows a gap and one that is too
        // large an overlap.
        area += int64_t{cell->getWidth()} * cell->getHeight();
        EXPECT_TRUE(part.getRect().contains(cell->getRect()));
        // A cell without lines has no last line and passes.
        const CLine* last = cell->getFrame()->getLastLine();
        EXPECT_TRUE(!last || last->m_nBaseline <= cell->getHeight());
        // A cell that says it goes on must have a next piece that points back to it, and one that
        // says it ends must not.
        EXPECT_EQ(cell->hasNextPiece(), cell->getNextPiece() && cell->getNextPiece()->getPrevPiece() == cell);
    }
    EXPECT_EQ(area, int64_t{part.getFrame().getWidth()} * part.getFrame().getHeight());
}

TEST(TableGrid, IsMovedOntoThePageRoundedAndMirrored) {
    FlowDocument document;
    // Two twips cannot be shared among three columns, so no frame is made.
    EXPECT_FALSE(createTableFrame(document, nullptr, {0, 0, 2, 100}, 1, 3));
    const auto frame = createTableFrame(document, nullptr, {-100, 0, 900, 100}, 2, 3);
    // The frame is moved right by 100 to begin at 0. Its width of 1000 gives three columns of 333,
    // and the odd twip is dropped: 999.
    EXPECT_EQ(frame->m_rcFrame, VxRect(0, 0, 999, 100));

    CTable& table = *frame->getTable();
    // The result tells whether the cells were moved. A table that runs left to right is left
    // alone, and one already mirrored is not turned back by a second call. The first cell goes
    // from 0..333 to 666..999.
    EXPECT_FALSE(table.mirrorCells());
    table.m_bRightToLeft = true;
    EXPECT_TRUE(table.mirrorCells());
    EXPECT_FALSE(table.mirrorCells());
    EXPECT_EQ(table.getFirstCell()->getRect(), VxRect(666, 0, 999, 50));

    const auto copy = copyFrame(document, *frame);
    EXPECT_EQ(CellRects(*copy->getTable()), CellRects(table));
    // The cells of the copy must belong to the copied frame and not to the one they were copied
    // from.
    EXPECT_EQ(copy->getTable()->getLastCell()->getFrame()->m_pCell->getTableFrame(), copy.get());
    EXPECT_NE(copy->getTableId(), frame->getTableId());
}

TEST(TableRows, FollowTheirTextAndWhatTheyAskFor) {
    FlowDocument document(20, 30);
    CTable& table =
        document.addTable({{u"1\n2\n3\n4", u"a"}, {u"^", u"b"}, {u"c", u"d"}, {u"1\n2\n3", u"e"}}, 600);
    // The "^" makes no cell of its own, so there are seven: 0 is the tall one over two rows, 1 and
    // 2 are "a" and "b", 3 and 4 are "c" and "d", 5 and 6 the last row.
    const std::vector<CTableCell*> cells = table.getCells();
    cells[3]->m_nMinHeight = 500;
    cells[4]->getFrame()->m_nTextAnchor = TextAnchor::bottom;
    for (CTableCell* cell : {cells[5], cells[6]}) cell->m_nMinHeight = 350, cell->m_bExactHeight = true;
    CLine& after = document.add(u"after");
    document.layOut();

    auto heights = [&] {
        std::vector<int32_t> all;
        for (const CTableCell* cell : cells) all.push_back(cell->getHeight());
        return all;
    };
    // The tall cell needs four lines, 800. Row "a" takes its 200 and row "b" gets the other 600.
    // The least height of "c" lifts its whole row to 500, while the exact 350 holds though three
    // lines would need 600.
    EXPECT_THAT(heights(), ElementsAre(800, 200, 600, 500, 500, 350, 350));
    // At the bottom of a cell 500 high, a line of 200 begins at 300.
    EXPECT_EQ(cells[4]->getFrame()->getFirstLine()->getTop(), 300);
    // The third line finds no room in the 350 twips, and so it is given no place.
    EXPECT_FALSE(cells[5]->getFrame()->getLastLine()->isPlaced());

    CLine& edited = *cells[1]->getFrame()->getFirstLine();
    insertCharsAt(document, edited, 0, document.cellsOf(u"1\n2\n3\n"), Undo::unrecorded);
    reflowRange(document, &edited);
    // "a" now has four lines, 800, so row "b" falls back to the 200 of its own text and the tall
    // cell grows to 1000. The text behind the table begins at 1000 + 500 + 350 = 1850.
    EXPECT_THAT(heights(), ElementsAre(1000, 800, 200, 500, 500, 350, 350));
    EXPECT_EQ(after.getTop(), 1850);
}

TEST(TableParts, CutAtAnyHeightAndJoinedAreTheTableAgain) {
    const std::vector<Texts> rows{{u"a\nb\nc\nd\ne\nf", u"1", u"x\ny"},
                                  {u"^", u"2\n3\n4", u"^"},
                                  {u"g", u"^", u"z"},
                                  {u"h\ni", u"5", u"w"}};
    std::vector<VxRect> undivided;
    std::u16string text;
    // The table needs nine lines, so on the first page of twelve it stays whole and sets the
    // measure for the others. The count must go down for that reason. With one line to a page,
    // even the smallest cuts are tried.
    for (int32_t lines = 12; lines >= 1; --lines) {
        FlowDocument document(20, lines);
        CTable& table = document.addTable(rows, 600);
        document.layOut();
        for (const CTable* part = &table; part; part = GetNextTablePart(*part)) {
            ExpectSound(*part);
            // No part may reach below the column it stands in.
            EXPECT_LE(part->getRect().bottom, document.column().m_rcFrame.bottom) << lines;
        }

        std::u16string joined;
        // The call gets the last part and gathers all of them back into the first, so table is
        // whole again afterwards and must match the undivided one in text and cells.
        for (const CFrame* cell : joinTableParts(document, GetLastTablePart(table)).getCellFrames())
            joined += cell->getPlainText();
        if (undivided.empty()) undivided = CellRects(table), text = joined;
        EXPECT_EQ(joined, text) << lines;
        // The frames of the other parts must be gone from the document.
        EXPECT_EQ(document.m_Frames.getCount(), 1);
        EXPECT_EQ(CellRects(table), undivided) << lines;
    }
}

TEST(TableParts, RepeatTheHeadingAndNeverLeaveItAlone) {
    FlowDocument document(20, 5);
    // Four lines leave room for one on page 1, enough for the heading but for no row below it, so
    // the table has to begin on page 2.
    document.addFillers(4);
    CTable& table = document.addTable(NumberedRows(30), 600);
    table.m_nHeaderRows = 1;
    document.layOut();
    EXPECT_EQ(table.getPage(), &document.page(2));
    // Each page holds the heading and four more rows. The 29 rows below the heading need eight
    // pages, and the page of the fillers is the ninth.
    EXPECT_EQ(document.m_Pages.getCount(), 9);

    const CTable& second = *GetNextTablePart(table);
    // The part's own cells begin one line lower, since the repeated heading is drawn above them
    // and is not among them.
    EXPECT_EQ(second.getFirstCell()->getTop() - second.getRect().top, 200);
    // Addresses count through the whole table: the first part has rows 0 to 4, the second 5 to 8.
    EXPECT_EQ(GetCellAddress(second.getLastCell()), (CellAddress{8, 1}));
    EXPECT_EQ(GetCellAtIndex(table, {29, 0})->getFrame()->getPlainText(), u"r30\r\n");
    // The id of a later part leads to the frame of the first.
    EXPECT_EQ(findTableById(document, second.getId()), &table.getFrame());
}

TEST(TableParts, KeepARowWholeUnlessNoPageHoldsIt) {
    FlowDocument document(20, 4);
    CTable& table = document.addTable({{u"a"}, {u"1\n2\n3\n4\n5\n6"}}, 600);
    CTableCell& high = *table.getLastCell();
    // The row does not fit below "a" and moves to page 2 as a whole. Its six lines are too many
    // for that page too, so there it is cut after four, and "5" and "6" are left over.
    high.m_bKeepWhole = true;
    document.layOut();
    EXPECT_EQ(high.getFrame()->m_pPage, &document.page(2));
    EXPECT_THAT(FlowDocument::LinesOf(high.getNextPiece()->getFrame()), ElementsAre(u"5", u"6"));
}

TEST(TableParts, BreakAboveRowsThatAreKeptWithTheNext) {
    // A break may not come right below a row kept with the next. If rows 3 and 4 are kept, the
    // first page ends above row 3, the second takes rows 3 to 7 and the third the last two. Below
    // two lines, kept rows at the top take the whole table to the next page. If every row is kept,
    // the chain is longer than a page and is cut where the page is full.
    const struct {
        int32_t linesAbove, firstKept, lastKept;  // on pages of five lines
        std::vector<int32_t> partRows;
    } kCases[] = {{0, 9, 9, {5, 5}}, {0, 3, 4, {3, 5, 2}}, {2, 0, 3, {5, 5}}, {2, 0, 9, {5, 5}}};
    for (const auto& [linesAbove, firstKept, lastKept, partRows] : kCases) {
        FlowDocument document(20, 5);
        document.addFillers(linesAbove);
        CTable& table = document.addTable(NumberedRows(10), 600);
        // Laid out once before the format changes, so that each reflow has to move rows between
        // parts that are already there.
        document.layOut();
        document.para.keepWithNext = true;
        for (int32_t row = firstKept; row <= lastKept; ++row) {
            // The row is looked up through the first part but may stand in any of them.
            CLine& line = *GetCellAtIndex(table, {row, 0})->getFrame()->getFirstLine();
            line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(document.para);
            reflowRange(document, &line);
        }
        std::vector<int32_t> rows;
        for (const CTable* part = &table; part; part = GetNextTablePart(*part))
            rows.push_back(part->getRowCount());
        EXPECT_EQ(rows, partRows) << linesAbove << " lines, row " << firstKept;
    }
}

TEST(TableParts, GoWithTheTextBehindThemIfAllRowsAreKept) {
    // Two lines and three rows fill page 1, so the caption goes to page 2. The table follows it
    // only if every row, the last included, is kept with what comes next.
    for (const bool isLastKept : {true, false}) {
        FlowDocument document(20, 5);
        document.addFillers(2);
        document.para.keepWithNext = true;
        CTable& table = document.addTable(NumberedRows(3), 600);
        document.para.keepWithNext = false;
        // Only the first cell of the last row is changed. The cell beside it still asks to be
        // kept, which shows that the first one decides for the row.
        if (!isLastKept)
            table.getLastRow()->getFirst()->getFrame()->getFirstLine()->m_nParaAttr =
                document.m_ParaAttrPool.findOrAdd(document.para);
        document.add(u"caption");
        document.layOut();
        EXPECT_EQ(table.getPage(), &document.page(isLastKept ? 2 : 1));
    }
}

TEST(TableParts, CutTheTablesInTheirCellsToo) {
    FlowDocument document(20, 4);
    CTableCell& outer = *document.addTable({{u"top"}}, 1500).getFirstCell();
    CTable& inner = document.addTable(NumberedRows(6), 600, outer.getFrame());
    document.layOut();
    // "top" takes one of the four lines, which leaves room for three of the six inner rows.
    EXPECT_EQ(inner.getRowCount(), 3);
    // The rest of the inner table must hang on a line in the next piece of the outer cell, and not
    // in the first piece or the page itself.
    EXPECT_EQ(GetNextTablePart(inner)->getFrame().m_pAnchorLine->getFrame(),
              outer.getNextPiece()->getFrame());
    // It begins at the top of the next column, with two columns of 600 and three rows of 200.
    EXPECT_EQ(GetNextTablePart(inner)->getRect(), VxRect(1000, 1000, 2200, 1600));
}

TEST(TableParts, AreReadCellByCell) {
    FlowDocument document(20, 2);
    document.addTable({{u"a\nb\nc", u"d"}, {u"e", u"f"}}, 600);
    document.add(u"g");
    document.layOut();
    std::u16string read;
    for (CLine* line = getFirstLine(document); line; line = getNextLineInReadingOrder(document, *line))
        read += FlowDocument::TextOf(*line);
    // "c" is on the next page but is read before "d", since a cell is read to its end through all
    // its pieces before the next one begins.
    EXPECT_EQ(read, u"@@abcdefg");
}

TEST(TableBorders, AreDrawnOnceAndJoinedAtTheCorners) {
    FlowDocument document;
    CTable& table = document.addTable({{u"a", u"b"}, {u"^", u"c"}}, 600);
    const CBorderLine thick{.width = 60};
    applyFormatToTable(table, {{thick, thick, thick, thick}, {}, {}});
    document.layOut();
    auto linesOf = [&](size_t index) {
        std::vector<VxRect> lines;
        for (const BorderSegment& segment : getBorderSegments(*table.getCells()[index], 30))
            lines.emplace_back(segment.from, segment.to);
        return lines;
    };
    const int32_t top = 1025;  // the text before the table is not covered
    // The edges run around the cell: up the left side, along the top, down the right side and back
    // along the bottom. The upright ones stop 30, half the border's width, short of each end,
    // because the level ones fill the corners; at the outer left these begin 30 further out, at
    // 970.
    EXPECT_THAT(linesOf(0), ElementsAre(VxRect(1000, top + 434, 1000, top + 30), VxRect(970, top, 1600, top),
                                        VxRect(1600, top + 30, 1600, top + 434),
                                        VxRect(1600, top + 464, 970, top + 464)));
    EXPECT_EQ(linesOf(1).size(), 3u);  // the cell below draws the edge between them
}

TEST(CellShading, AColourAlsoReplacesAPatternThatHasIt) {
    constexpr uint32_t kRed = 0x0000FF;
    CFrame cell(FrameType::cell);
    setCellShading(cell, kRed);
    // The colour stays the same and only the kind of fill changes. Setting red again must
    // therefore not be skipped as if nothing were to be done.
    cell.m_pShapeAttr->m_Fill.setPattern(3);
    setCellShading(cell, kRed);
    EXPECT_EQ(cell.m_pShapeAttr->m_Fill.kind, FillKind::solid);
}

TEST(TableStyles, BandTheRowsOfAllParts) {
    FlowDocument document(20, 3);
    CTable& table = document.addTable(NumberedRows(5), 600);
    document.layOut();
    // A style that does not exist is refused with false.
    EXPECT_FALSE(applyTableStyle(document, table, 7));
    ASSERT_TRUE(applyTableStyle(document, table, 3));

    std::vector<uint32_t> fills;
    for (int32_t row = 0; row < 5; ++row)
        fills.push_back(getCellShading(*GetCellAtIndex(table, {row, 1})->getFrame()));
    // Five rows on pages of three lines make two parts, and row 3 is the first of the second part.
    // The bands go on there as if the table were whole; the colour of the heading must not come
    // back.
    EXPECT_THAT(fills, ElementsAre(0xBD814F, 0xE4CCB8, 0xF1E5DB, 0xE4CCB8, 0xF1E5DB));
    EXPECT_EQ(document.getCharAttr(*table.getFirstCell()->getFrame()->getFirstLine()->getChar(0)).effects,
              kBold);
    EXPECT_EQ(GetCellAtIndex(table, {1, 0})->m_Borders.top.width, 50);
}

TEST(TableStyles, TakeBackTheLettersOfTheLastHeading) {
    FlowDocument document;
    CTable& table = document.addTable({{u"a", u"b"}, {u"c", u"d"}}, 600);
    document.layOut();
    const auto lookOf = [&](CellAddress cell) {
        const CCharAttr& look =
            document.getCharAttr(*GetCellAtIndex(table, cell)->getFrame()->getFirstLine()->getChar(0));
        return std::pair(look.textColor, look.effects & kBold);
    };
    CTextCharArray& own = GetCellAtIndex(table, {1, 1})->getFrame()->getFirstLine()->m_Chars;
    document.look.effects = kBold;
    // This cell is bold of its own accord before any style is applied, and it has to stay so
    // through all the changes below.
    own = document.cellsOf(u"d\n");
    // Styles 6 and 5 are each followed by 4, and the cell at {1, 0} must then be plain again: what
    // one style gave the letters may not stay behind under the next.
    for (const int32_t last : {6, 5}) {
        ASSERT_TRUE(applyTableStyle(document, table, last));
        ASSERT_TRUE(applyTableStyle(document, table, 4));
        EXPECT_EQ(lookOf({0, 0}), std::pair(0xFFFFFFu, int{kBold}));
        EXPECT_EQ(lookOf({1, 0}), std::pair(0u, 0)) << last;
        EXPECT_EQ(lookOf({1, 1}), std::pair(0u, int{kBold})) << "what nobody took for a heading";
    }
}

TEST(TableStyles, SetTheFirstColumnApartWhereTheTextBegins) {
    constexpr uint32_t kPale = 0xF1E5DB;
    for (const bool isRightToLeft : {false, true}) {
        FlowDocument document;
        CTable& table = document.addTable({{u"a", u"b"}, {u"c", u"d"}}, 600);
        table.m_bRightToLeft = isRightToLeft;
        // This moves cells only in the table that runs right to left, so it can be called for
        // both.
        table.mirrorCells();
        document.layOut();
        ASSERT_TRUE(applyTableStyle(document, table, 5));
        // The first cell in the list is where the text begins, on the right in a mirrored table.
        // Its fill follows the list, while its borders are named by side and so change places.
        const CTableCell& first = *table.getRow(1)->getFirst();
        const CTableCell& second = *first.getNextInList();
        EXPECT_EQ(getCellShading(*first.getFrame()), kPale);
        EXPECT_EQ(getCellShading(*second.getFrame()), kNoColor);
        const CCellBorders& borders = first.m_Borders;
        EXPECT_EQ((isRightToLeft ? borders.right : borders.left).compoundKind, 0);
        EXPECT_EQ((isRightToLeft ? borders.left : borders.right).compoundKind, 1);
    }
}

TEST(NewTables, StandOnALineOfTheirOwnAndFitTheirColumns) {
    FlowDocument document;
    CLine& line = document.add(u"before");
    document.layOut();
    NewTableRequest request{.rows = 2, .columns = 4, .charAttr = line.getChar(0)->attrIndex};
    // Index 6 is behind the last letter of "before". The table gets a line of its own, shown as
    // "@", and an empty line is left below it.
    CTable* table = insertTableAt(document, {&line, 6}, request);
    reflowRange(document, &line);
    EXPECT_THAT(document.linesOn(1), ElementsAre(u"before", u"@", u""));
    // The table begins one line below the top of the column and shares its 2400 twips among four
    // columns of 600.
    EXPECT_EQ(table->getRect(), VxRect(1000, 1200, 3400, 1848));

    CTableCell& cell = *table->getFirstCell();
    insertCharsAt(document, *cell.getFrame()->getFirstLine(), 0, document.cellsOf(u"ab cde"),
                  Undo::unrecorded);
    // Unbroken, the text is six letters, 720 wide, and the cell adds 120 for its sides.
    EXPECT_EQ(measureCellContentWidth(document, cell), 720 + 120);
    // Within 600 only 480 are left for text, so it breaks at the space, and the longest word,
    // "cde" with 360, sets the width.
    EXPECT_EQ(measureCellContentWidth(document, cell, 600), 360 + 120);
    fitTableWidth(document, *table, 2000);
    // Four columns share 2000. In 500 less the sides the text needs two lines, which makes the row
    // 200 higher than its former 324: 1200 + 524 = 1724.
    EXPECT_EQ(cell.getRect(), VxRect(1000, 1200, 1500, 1724));
}

}  // namespace
}  // namespace kx
