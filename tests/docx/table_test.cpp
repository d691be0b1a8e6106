/*
 * Builds small word processing documents as XML strings, loads them and checks what the loader
 * makes of their tables. The string helpers nest text into cells, rows and tables, ReadDocx or
 * OpenDocx turns the parts into a document, and BodyFrames hands back the frames in which the
 * tables sit. Structure is compared through Outline, where braces enclose a frame, square brackets
 * a row, round ones a bookmark, and a bar ends a paragraph. Places and widths are compared in
 * twips, twentieths of a point. Tests of page numbers and of measured row or table heights call
 * finishLoading before they look, because those values come from the finished layout.
 */
#include <gtest/gtest.h>

#include "engine/xwp/host/step_load.h"
#include "engine/xwp/table/table_build.h"
#include "tests/docx/outline.h"

namespace kx {
namespace {

// Content that begins with '<' is taken as finished block XML, such as a nested table or several
// paragraphs. Anything else, the empty string included, becomes the text of one paragraph, so
// plain text for a cell must not begin with that sign.
std::string Cell(const std::string& content, const std::string& props = "") {
    return "<w:tc><w:tcPr>" + props + "</w:tcPr>" + (content.starts_with('<') ? content : P(content)) +
           "</w:tc>";
}
std::string Row(const std::string& cells, const std::string& props = "") {
    return "<w:tr><w:trPr>" + props + "</w:trPr>" + cells + "</w:tr>";
}
// An empty grid still writes a w:tblGrid element, only without columns. That is how a test asks
// for a table whose column widths must come from somewhere else.
std::string Table(std::initializer_list<int> grid, const std::string& rows, const std::string& props = "") {
    std::string xml = "<w:tbl><w:tblPr>" + props + "</w:tblPr><w:tblGrid>";
    for (int width : grid) xml += "<w:gridCol w:w='" + std::to_string(width) + "'/>";
    return xml + "</w:tblGrid>" + rows + "</w:tbl>";
}
// Zero writes the kind nil, which is an explicit wish for no line and not the same as leaving the
// side out. The size is in eighths of a point, so 12 stands for 1.5 points or 30 twips.
std::string Border(const std::string& side, int eighths) {
    return "<w:" + side + " w:val='" + (eighths ? "single" : "nil") + "' w:sz='" + std::to_string(eighths) +
           "'/>";
}

// Lists the left and right edge of each cell in the order of the row. Fillers beside a gap are
// cells of the row too and would appear here.
std::vector<std::pair<int32_t, int32_t>> Spans(const CTableRow& row) {
    std::vector<std::pair<int32_t, int32_t>> spans;
    for (const CTableCell& cell : row) spans.emplace_back(cell.getLeft(), cell.getRight());
    return spans;
}

// The grid has its edges at 0, 1000, 3000 and 6000. The deleted row vanishes with its text, and
// the row in the content control counts like any other. The text of the cell that continues the
// merge moves up into the cell where the merge began, so nothing is lost. The cell with "d" also
// claims to continue a merge, but the cell above it began none, so it stays a cell of its own.
TEST(DocxTables, MergedAndNestedCellsHoldEveryTextOnce) {
    const std::string restart = Val("vMerge", "restart"), below = "<w:vMerge/>";
    const auto document = ReadDocx(
        {{"document", Table({1000, 2000, 3000},
                            Row(Cell("a", restart) + Cell("b", Val("gridSpan", "2"))) +
                                Row(Cell("gone"), "<w:del/>") + "<w:sdt><w:sdtContent>" +
                                Row(Cell("hidden", below) + Cell(Table({500}, Row(Cell("inner"))) + P("c")) +
                                    Cell("d", below)) +
                                "</w:sdtContent></w:sdt>" +
                                Row(Cell("e"), Val("gridBefore", "1") + Val("trHeight", "2000000000")))}});
    // The bar behind the closing brace ends the paragraph in which the table hangs. The last one
    // is an empty paragraph behind a table that ends the body.
    EXPECT_EQ(Outline(*document), "{[a|hidden|b|][{[inner|]}|c|d|][|e|]}||");
    const CTable& table = *BodyFrames(*document)[0]->getTable();
    EXPECT_EQ(Spans(*table.getRow(0)), (std::vector<std::pair<int32_t, int32_t>>{{0, 1000}, {1000, 6000}}));
    // The deleted row leaves no index behind, so row 2 is the one with "e". The merged cell covers
    // rows 0 and 1 and must end exactly where row 2 begins.
    EXPECT_EQ(table.getFirstCell()->getBottom(), table.getRow(2)->getFirst()->getTop());
    // The skipped grid column before "e" is filled with a cell that is marked as a filler, so the
    // row still begins at the table's left edge.
    EXPECT_TRUE(table.getRow(2)->getFirst()->m_bFiller);
    // The file asks for a row of two billion twips. The minimum height has to be cut to less than
    // an A4 page, which is 16838 twips high.
    EXPECT_LT(table.getLastCell()->m_nMinHeight, 16838);
}

// Here a merge over columns is written as one cell that restarts and others that continue it,
// instead of a single cell with a span. The element without a value means continue, as the third
// cell of the first row shows. The text "b" in a continued cell is kept as a further paragraph,
// while empty continued cells add none.
TEST(DocxTables, TheOldFormOfMergingColumnsIsOneCell) {
    const std::string first = Val("hMerge", "restart"), next = Val("hMerge", "continue");
    const auto document =
        ReadDocx({{"document", Table({1000, 2000, 3000},
                                     Row(Cell("a", first) + Cell("", next) + Cell("b", "<w:hMerge/>")) +
                                         Row(Cell("c") + Cell("d", first) + Cell("", next)))}});
    EXPECT_EQ(Outline(*document), "{[a|b|][c|d|]}||");
    const CTable& table = *BodyFrames(*document)[0]->getTable();
    EXPECT_EQ(Spans(*table.getRow(0)), (std::vector<std::pair<int32_t, int32_t>>{{0, 6000}}));
    EXPECT_EQ(Spans(*table.getRow(1)), (std::vector<std::pair<int32_t, int32_t>>{{0, 1000}, {1000, 6000}}));
}

// The default size is 60 half-points, which is 600 twips, while the cells are set in 10
// half-points, or 100 twips. A filler that took the default for its empty line would push its row
// far above 400. The size is given for the paragraph mark as well as for the run, because a mark
// left at the default would make the line high by itself.
TEST(DocxTables, ARowIsNoHigherForTheGapsBesideItsCells) {
    const std::string small = "<w:r><w:rPr><w:sz w:val='10'/></w:rPr><w:t>a</w:t></w:r>",
                      cell = Cell(P(small, "<w:rPr><w:sz w:val='10'/></w:rPr>"));
    const auto document =
        ReadDocx({{"document",
                   Table({1000, 1000, 1000}, Row(cell + cell + cell) +
                                                 Row(cell, Val("gridBefore", "1") + Val("gridAfter", "1")) +
                                                 Row(cell + cell, Val("gridAfter", "1"))) +
                       P("")},
                  {"styles",
                   "<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val='60'/></w:rPr></w:rPrDefault>"
                   "</w:docDefaults>"}});
    finishLoading(*document);
    const CTable& table = *BodyFrames(*document)[0]->getTable();
    const int32_t height = table.getRow(0)->getFirst()->getHeight();
    EXPECT_LT(height, 400);
    // The row number is printed on failure, since both rounds compare with the same height.
    for (const int32_t row : {1, 2}) EXPECT_EQ(table.getRow(row)->getFirst()->getHeight(), height) << row;
}

// All three rows would get a line at the right of their first cell from the table's own borders.
// Only the first cell of row 0 refuses it, and with a gap beside it there is no neighbour whose
// line could stand there instead. Row 1 has the same gap without the refusal and keeps its line.
TEST(DocxTables, ACellWithoutALineHasNoneBesideAGap) {
    const std::string none = "<w:tcBorders><w:right w:val='nil'/></w:tcBorders>",
                      lines =
                          "<w:tblBorders><w:right w:val='single' w:sz='8'/><w:insideV w:val='single' "
                          "w:sz='8'/></w:tblBorders>";
    const auto document =
        ReadDocx({{"document", Table({1000, 1000},
                                     Row(Cell("a", none), Val("gridAfter", "1")) +
                                         Row(Cell("b"), Val("gridAfter", "1")) + Row(Cell("c") + Cell("d")),
                                     lines)}});
    const CTable& table = *BodyFrames(*document)[0]->getTable();
    const auto hasLine = [&](int32_t row) {
        return table.getRow(row)->getFirst()->m_Borders.right.dashStyle != 0;
    };
    EXPECT_EQ((std::vector{hasLine(0), hasLine(1), hasLine(2)}), (std::vector{false, true, true}));
}

// The marks stand where no text can be, between rows and cells, so each one moves forward to the
// next paragraph. The end of bookmark 2 follows the last cell of its row and therefore lands
// before "c" in the next row. The end of bookmark 1 follows the last row and lands before "d",
// outside the table.
TEST(DocxTables, BookmarksBetweenCellsGoToTheNextText) {
    const auto start = [](const std::string& id) {
        return "<w:bookmarkStart w:id='" + id + "' w:name='n" + id + "'/>";
    };
    const auto end = [](const std::string& id) { return "<w:bookmarkEnd w:id='" + id + "'/>"; };
    const auto document = ReadDocx(
        {{"document", "<w:tbl>" + start("1") + "<w:tr>" + Cell("a") + start("2") + Cell("b") + end("2") +
                          "</w:tr>" + "<w:tr>" + Cell("c") + "</w:tr>" + end("1") + "</w:tbl>" + P("d")}});
    EXPECT_EQ(Outline(*document), "{[(a|(b|][)c|]}|)d|");
}

// In the first table "a" asks for 1250 fiftieths of a percent, a quarter of 8000, which is 2000.
// The other two cells name no width and share the remaining 6000 evenly. The later tables have a
// grid that does not match their width, so its columns are stretched in proportion.
TEST(DocxTables, ColumnsWithoutAGridShareTheRoom) {
    const auto document =
        ReadDocx({{"document",
                   Table({}, Row(Cell("a", "<w:tcW w:w='1250' w:type='pct'/>") + Cell("b") + Cell("c")),
                         "<w:tblW w:w='8000' w:type='dxa'/>") +
                       Table({100, 100}, Row(Cell("a") + Cell("b")), "<w:tblW w:w='50%' w:type='pct'/>") +
                       Table({1}, "") +
                       Table({1500, 500}, Row(Cell("a") + Cell("b")), "<w:tblW w:w='5000' w:type='pct'/>") +
                       Table({1500, 500}, Row(Cell("a") + Cell("b")), "<w:tblW w:w='4000' w:type='dxa'/>")}});
    const std::vector<CFrame*> tables = BodyFrames(*document);
    // Five tables are written, but the one without rows leaves no frame. The size is asserted
    // before any indexing because the lines below would otherwise read past the end.
    ASSERT_EQ(tables.size(), 4u);
    EXPECT_EQ(Spans(*tables[0]->getTable()->getFirst()),
              (std::vector<std::pair<int32_t, int32_t>>{{0, 2000}, {2000, 5000}, {5000, 8000}}));
    // The width of an A4 page without its two side margins of 1440 each, which is 9026.
    constexpr int32_t kTextWidth = 11906 - 2880;
    // Percentages come in two spellings. The text "50%" is half of the room, and the plain number
    // 5000 below is in fiftieths of a percent, so it means all of it.
    EXPECT_NEAR(tables[1]->getWidth(), kTextWidth / 2, 2);
    EXPECT_NEAR(tables[2]->getTable()->getFirstCell()->getWidth(), kTextWidth * 3 / 4, 2);
    // The grid of 1500 and 500 gives the first column three quarters, here 3000 of 4000.
    EXPECT_EQ(tables[3]->getTable()->getFirstCell()->getWidth(), 3000);
}

// The cells ask for 2000 and 6000 while the grid says something else, and the cases below settle
// which of the two is believed. The width of the first cell is enough to tell them apart.
TEST(DocxTables, ColumnsAreAsWideAsTheirCellsIfTheGridWasNeverComputed) {
    const std::string row =
        Row(Cell("a", "<w:tcW w:w='2000' w:type='dxa'/>") + Cell("b", "<w:tcW w:w='6000' w:type='dxa'/>"));
    const auto firstWidth = [&](std::initializer_list<int32_t> grid, const std::string& rows,
                                const char* format) {
        const auto document = ReadDocx({{"document", Table(grid, rows, format)}});
        return BodyFrames(*document).front()->getTable()->getFirstCell()->getWidth();
    };
    const char* const free = "<w:tblW w:w='0' w:type='auto'/>";
    const char* const fixed = "<w:tblLayout w:type='fixed'/>";
    // A grid of equal columns under cells of different widths is not taken for a computed one, so
    // the cells decide.
    EXPECT_EQ(firstWidth({4000, 4000}, row, free), 2000);
    // With a fixed layout the cells win over an uneven grid too. In the next case the same grid
    // wins, because without a fixed layout its widths may be the result of fitting the text.
    EXPECT_EQ(firstWidth({5000, 3000}, row, fixed), 2000);
    EXPECT_EQ(firstWidth({5000, 3000}, row, free), 5000) << "the text needed more";
    // This row wants 3000 for a column for which the first row wants 2000, and its second cell
    // names no width. Without agreement the grid is kept.
    const std::string other = Row(Cell("c", "<w:tcW w:w='3000' w:type='dxa'/>") + Cell("d"));
    EXPECT_EQ(firstWidth({4000, 4000}, row + other, fixed), 4000) << "the cells do not agree";

    // A row that stops early still agrees with the others as far as it goes, so the widths of the
    // cells hold.
    const std::string shortRow = "<w:tr><w:trPr><w:gridAfter w:val='1'/></w:trPr>" +
                                 Cell("c", "<w:tcW w:w='2000' w:type='dxa'/>") + "</w:tr>";
    EXPECT_EQ(firstWidth({4000, 4000}, row + shortRow, free), 2000);
    // Together the cells want 40000, far more than the 9026 of the text. Unless the layout is
    // fixed they are shrunk, and a quarter of the room is about 2256, below the limit of 3000. A
    // fixed layout keeps the 10000.
    const std::string wide =
        Row(Cell("a", "<w:tcW w:w='10000' w:type='dxa'/>") + Cell("b", "<w:tcW w:w='30000' w:type='dxa'/>"));
    EXPECT_LT(firstWidth({4000, 4000}, wide, free), 3000) << "the page is not that wide";
    EXPECT_EQ(firstWidth({4000, 4000}, wide, fixed), 10000);
    // Grid and cells agree here, so the table is left wider than the page even without a fixed
    // layout.
    const std::string outdented =
        Row(Cell("a", "<w:tcW w:w='15000' w:type='dxa'/>") + Cell("b", "<w:tcW w:w='15000' w:type='dxa'/>"));
    EXPECT_EQ(firstWidth({15000, 15000}, outdented, free), 15000) << "computed, and as wide as wanted";
}

// The text is 9026 wide, and without the gap of 1026 two columns of 4000 remain. The first table
// wants 9000 and is shrunk to its column. The result 3999 fits widths of 1333 and 2666, each
// rounded down. The fixed table keeps its 9000, and the narrow one is not stretched.
TEST(DocxTables, StayWithinTheirColumnOfSeveral) {
    const std::string row = Row(Cell("a") + Cell("b")), fixed = "<w:tblLayout w:type='fixed'/>";
    const auto document = ReadDocx(
        {{"document", Table({3000, 6000}, row) + Table({3000, 6000}, row, fixed) + Table({300, 600}, row) +
                          P("") + "<w:sectPr><w:cols w:num='2' w:space='1026'/></w:sectPr>"}});
    std::vector<int32_t> widths;
    for (const CFrame* table : BodyFrames(*document)) widths.push_back(table->getWidth());
    EXPECT_EQ(widths, (std::vector<int32_t>{3999, 9000, 900}));
}

TEST(DocxTables, NeighboursAgreeOnTheirBordersAndStylesFormatTheirPlaces) {
    const std::string borders = "<w:tblBorders>" + Border("top", 12) + Border("left", 12) +
                                Border("insideH", 4) + Border("insideV", 4) + "</w:tblBorders>";
    const auto document = ReadDocx(
        {{"styles", "<w:style w:type='table' w:styleId='Grid'><w:tblPr>" + borders +
                        "</w:tblPr>"
                        "<w:tblStylePr w:type='firstRow'><w:tcPr><w:shd w:val='clear' "
                        "w:fill='000000'/></w:tcPr></w:tblStylePr>"
                        "<w:tblStylePr w:type='firstCol'><w:rPr><w:b/></w:rPr></w:tblStylePr></w:style>"},
         {"document", Table({900, 900},
                            Row(Cell("a") + Cell("b")) +
                                Row(Cell("c") + Cell("d", "<w:tcBorders>" + Border("left", 0) +
                                                              Border("top", 24) + "</w:tcBorders>")),
                            Val("tblStyle", "Grid") + Val("tblLook", "0020"))}});
    // The cells come row by row, so indices 0 to 3 are "a" to "d".
    const std::vector<CTableCell*> cells = BodyFrames(*document)[0]->getTable()->getCells();
    auto widths = [&](size_t i) {
        const CCellBorders& lines = cells[i]->m_Borders;
        return std::tuple(lines.left.width, lines.top.width, lines.right.width, lines.bottom.width);
    };
    EXPECT_EQ(widths(0), std::tuple(30, 30, 10, 10));
    // The bottom of "b" is 60 because "d" below it asks for a top line of 24 eighths, which
    // replaces the inner line of 10 on both sides of the shared edge.
    EXPECT_EQ(widths(1), std::tuple(10, 30, 0, 60));
    // "d" refuses its left line, yet the right line of "c" stays at 10. One neighbour's refusal
    // does not take away the line of the other.
    EXPECT_EQ(widths(2), std::tuple(30, 10, 10, 0));
    // The look value 0020 switches on the format of the first row but not that of the first
    // column. So the cells above are black, and "a" is not bold.
    EXPECT_EQ(getCellShading(*cells[1]->getFrame()), 0u);
    const CCharAttr& heading = document->getCharAttr(*cells[0]->getFrame()->getFirstLine()->getFirstChar());
    // No text colour is given, so the text turns white by itself on the black shading.
    EXPECT_EQ(std::pair(heading.textColor, heading.effects), std::pair(0xFFFFFFu, uint16_t{0}));
}

// Bands of columns are counted from the first, so "a" is struck through and "b" is not. "c" would
// be in an odd band again, but the format of the last column takes its place and leaves italics
// alone. "d" spans two columns and takes the band in which it begins. In the last row bold is
// added to what the column gives.
TEST(DocxTables, TheEndsAndColumnsOfATableHaveFormatsOfTheirOwn) {
    const auto format = [](const std::string& place, const std::string& run) {
        return "<w:tblStylePr w:type='" + place + "'><w:rPr>" + run + "</w:rPr></w:tblStylePr>";
    };
    const auto document = ReadDocx(
        {{"styles", "<w:style w:type='table' w:styleId='Grid'>" + format("lastRow", "<w:b/>") +
                        format("lastCol", "<w:i/>") + format("band1Vert", "<w:strike/>") + "</w:style>"},
         {"document",
          Table({900, 900, 900},
                Row(Cell("a") + Cell("b") + Cell("c")) + Row(Cell("d", Val("gridSpan", "2")) + Cell("e")),
                Val("tblStyle", "Grid") + "<w:tblLook w:lastRow='1' w:lastColumn='1' w:noVBand='0'/>")}});
    std::vector<int> effects;
    for (const CTableCell* cell : BodyFrames(*document)[0]->getTable()->getCells())
        effects.push_back(document->getCharAttr(*cell->getFrame()->getFirstLine()->getFirstChar()).effects);
    EXPECT_EQ(effects,
              (std::vector<int>{kStrikeThrough, 0, kItalic, kBold | kStrikeThrough, kBold | kItalic}));
}

// The indent belongs to the paragraph in which the table hangs. With compatibility mode 15 the
// given 300 is where the edge of the table lies. A file without that setting counts as an older
// one, and there the edge moves out by 99 so that the text in the cell begins near 300. The lambda
// returns the number by value, since the document is gone when it ends.
TEST(DocxTables, OlderFilesIndentTheTextOfATableAndNotItsEdge) {
    const auto indentIn = [](const std::string& settings) {
        return FormatOf(*ReadDocx({{"document", Table({900}, Row(Cell("a")), "<w:tblInd w:w='300'/>")},
                                   {"settings", settings}}),
                        0)
            .leftIndent;
    };
    EXPECT_EQ(indentIn("<w:compat><w:compatSetting w:name='compatibilityMode' w:val='15'/></w:compat>"), 300);
    EXPECT_EQ(indentIn(""), 300 - 99);
}

// Paragraph 0 is the one that holds the table. If the table is deleted, text typed there takes its
// look from the end of that paragraph, so it must match the default style: 30 half-points, or 300
// twips, and the same line spacing as "b".
TEST(DocxTables, WhatIsTypedInThePlaceOfATableLooksLikeOtherText) {
    const auto document = ReadDocx({{"styles",
                                     "<w:style w:type='paragraph' w:default='1' w:styleId='N'>"
                                     "<w:name w:val='Normal'/><w:rPr><w:sz w:val='30'/></w:rPr></w:style>"},
                                    {"document", Table({900}, Row(Cell("a"))) + P("b")}});
    const auto lookOf = [&](int32_t index) {
        return document->getCharAttr(*Paragraph(*document, index).getLastChar());
    };
    EXPECT_EQ(lookOf(0).size, 300);
    EXPECT_EQ(lookOf(0), lookOf(1));
    EXPECT_EQ(FormatOf(*document, 0).lineValue, FormatOf(*document, 1).lineValue);
}

// Only the break in the first paragraph of the first cell counts for the whole table. The same
// property in the second cell leaves the table on page 1 behind "before".
TEST(DocxTables, ABreakBeforeItsFirstParagraphSendsATableToANewPage) {
    auto begins = [](const std::string& first, const std::string& second) {
        const auto document =
            OpenDocx(BuildDocx({{"document", P("before") + Table({1000, 1000}, Row(Cell(P("a", first)) +
                                                                                   Cell(P("b", second))))}}));
        finishLoading(*document);
        return BodyFrames(*document).at(0)->m_pAnchorLine->getPage()->m_nPageNumber;
    };
    EXPECT_EQ(begins("<w:pageBreakBefore/>", ""), 2);
    EXPECT_EQ(begins("", "<w:pageBreakBefore/>"), 1);
}

// The row asks for only 60 twips, and an empty paragraph of normal size would make it much higher.
// With w:hideMark the end of a single empty paragraph no longer counts. Text does count, and so
// does a second paragraph, even if both are empty. The row with "a" is the same in all documents,
// so differences come from the spacer alone.
TEST(DocxTables, ASpacerRowIsOnlyHighWhenItHasText) {
    const auto heightWith = [](const std::string& properties, const std::string& paragraph) {
        const std::string cell = "<w:tc><w:tcPr>" + properties + "</w:tcPr>" + paragraph + "</w:tc>";
        const auto document = OpenDocx(
            BuildDocx({{"document",
                        Table({900}, Row(cell, "<w:trHeight w:val='60'/>") + Row(Cell("a"))) + P("below")}}));
        finishLoading(*document);
        return BodyFrames(*document)[0]->getHeight();
    };
    const int32_t high = heightWith("", "<w:p/>");
    EXPECT_LT(heightWith("<w:hideMark/>", "<w:p/>"), high - 100);
    EXPECT_EQ(heightWith("<w:hideMark/>", P("b")), high);
    EXPECT_EQ(heightWith("<w:hideMark/>", "<w:p/><w:p/>"), heightWith("", "<w:p/><w:p/>"));
}

// A cell must end with a paragraph, so a nested table is followed by one even when nothing was
// written there.
TEST(DocxTables, TheEmptyParagraphBehindANestedTableTakesNoRoom) {
    const auto heightWith = [](const std::string& last) {
        const auto document = OpenDocx(BuildDocx(
            {{"document", Table({3000}, Row(Cell(Table({900}, Row(Cell("a"))) + last))) + P("below")}}));
        finishLoading(*document);
        // The first line of the page holds the table, and the next one is "below". Its top
        // therefore shows how high the table became.
        return document->m_Pages.getPage(1)->getFirstLine()->getNextLine()->getTop();
    };
    EXPECT_GT(heightWith(P("b")), heightWith("<w:p/>") + 200);
    EXPECT_GT(heightWith("<w:p/><w:p/>"), heightWith("<w:p/>") + 200);
    // A paragraph with nothing but a bookmark counts as empty too.
    EXPECT_EQ(heightWith(P("<w:bookmarkStart w:id='1' w:name='b'/>")), heightWith("<w:p/>"));
}

// The floating table gets no paragraph of its own, so "beside" follows directly behind its brace.
// Centred on the page it lies at (11906 - 2000) / 2 = 4953. The same properties on a table of a
// hundred rows are dropped in favour of an inline table, which can be broken over pages.
TEST(DocxTables, AFloatingTableHangsInTheNextParagraphUnlessItNeedsSeveralPages) {
    const std::string floating =
        "<w:tblpPr w:horzAnchor='page' w:tblpXSpec='center' w:vertAnchor='text' w:tblpY='10'/>";
    std::string manyRows;
    for (int i = 0; i < 100; ++i) manyRows += Row(Cell("x"));
    const auto document = ReadDocx({{"document", Table({2000}, Row(Cell("a")), floating) + P("beside") +
                                                     Table({2000}, manyRows, floating)}});
    const std::vector<CFrame*> tables = BodyFrames(*document);
    EXPECT_TRUE(Outline(*document).starts_with("{[a|]}beside|"));
    EXPECT_EQ(std::tuple(tables[0]->isInline(), tables[0]->m_nPosX, tables[0]->m_nVertRelative),
              std::tuple(false, 4953, VertRelative::paragraph));
    EXPECT_TRUE(tables[1]->isInline());

    const auto placed = ReadDocx({{"document", Table({2000}, Row(Cell("a")), "<w:tblpPr w:tblpX='700'/>")}});
    EXPECT_NEAR(BodyFrames(*placed)[0]->m_nPosX, 700 - 108, 10);  // its text begins there
}

// The bottom edge should lie at 16838 - 1440 = 15398 however high the table turns out. Thirty line
// breaks make the first cell far higher than its single paragraph suggests, so the place has to be
// corrected after the real height is known.
TEST(DocxTables, ATableAtTheFootOfThePageKeepsAllItsTextThere) {
    constexpr int32_t kPageHeight = 16838, kMargin = 1440;
    const std::string atFoot = "<w:tblpPr w:vertAnchor='margin' w:tblpYSpec='bottom'/>";
    const auto bottomWith = [&](const std::string& content) {
        const auto document =
            ReadDocx({{"document", Table({2000}, Row(Cell(content)) + Row(Cell("last")), atFoot) + P("b")}});
        finishLoading(*document);
        return BodyFrames(*document)[0]->m_rcFrame.bottom;
    };
    EXPECT_NEAR(bottomWith(P("a") + P("b") + P("c")), kPageHeight - kMargin, 100);
    std::string breaks;  // of which the estimated height knows nothing
    for (int i = 0; i < 30; ++i) breaks += "<w:br/>";
    EXPECT_NEAR(bottomWith("<w:p><w:r>" + breaks + "</w:r></w:p>"), kPageHeight - kMargin, 100);
}

// The 48 lines leave too little room on page 1 for a table of 30 rows. The table and the line to
// which it is anchored must go together, because the one is placed relative to the other.
TEST(DocxTables, AFloatingTableThatWouldRunOffThePageGoesToTheNextWithItsText) {
    std::string lines, rows;
    for (int i = 0; i < 48; ++i) lines += P("line");
    for (int i = 0; i < 30; ++i) rows += Row(Cell("row"));
    const auto document =
        ReadDocx({{"document",
                   lines + Table({2000}, rows, "<w:tblpPr w:vertAnchor='text' w:tblpY='100'/>") + P("b")}});
    finishLoading(*document);
    const CFrame& table = *BodyFrames(*document)[0];
    EXPECT_EQ(table.m_pPage->m_nPageNumber, 2);
    EXPECT_EQ(table.m_pAnchorLine->getPage(), table.m_pPage);
    EXPECT_LT(table.m_rcFrame.bottom, table.m_pPage->m_Size.height);
    // The first attempt to place the table must leave no area behind around which the text of page
    // 1 would still flow.
    EXPECT_EQ(document->m_Pages.getPage(1)->m_WrapRects.getCount(), 0);
}

// Fifty rows fit on a page, but not 6000 twips below their paragraph. A new page would not help,
// so the table stays on page 1 and moves up, though not above the first line of text.
TEST(DocxTables, AFloatingTableBeginsHigherWhenItWouldRunOffEveryPage) {
    std::string rows;
    for (int i = 0; i < 50; ++i) rows += Row(Cell("row"));
    const auto document =
        ReadDocx({{"document",
                   P("a") + Table({2000}, rows, "<w:tblpPr w:vertAnchor='text' w:tblpY='6000'/>") + P("b")}});
    finishLoading(*document);
    const CFrame& table = *BodyFrames(*document)[0];
    EXPECT_EQ(table.m_pPage->m_nPageNumber, 1);
    EXPECT_GE(table.m_rcFrame.top, getFirstLine(*document)->m_nBaseline);
    EXPECT_LT(table.m_rcFrame.bottom, table.m_pPage->m_Size.height);
}

// Three hundred levels may be more than the loader keeps as tables. The test asks only that the
// text comes through, not how many frames are left around it.
TEST(DocxTables, TextSurvivesAnyDepthOfNesting) {
    std::string xml = P("deep");
    for (int i = 0; i < 300; ++i) xml = "<w:tbl><w:tr><w:tc>" + xml + "</w:tc></w:tr></w:tbl>";
    EXPECT_NE(Outline(*ReadDocx({{"document", xml}})).find("deep"), std::string::npos);
}

}  // namespace
}  // namespace kx
