/*
 * Drives the sheet model through its own calls and compares the outcome with literals: names,
 * formats, references that follow moved sheets and lines, pasting, protection, sorting, selection,
 * loading and events. A typical test fills a TestBook, changes its structure, then reads back
 * formula text, values or a dump of the workbook. Formulas come in two kinds, entered ones and
 * ones stored as text, and several tests send both through the same change. References in strings
 * count from one, while row and column arguments count from zero, so B3 is row 2, column 1.
 */
#include "engine/sheet/edit/pasted_text.h"
#include "engine/sheet/edit/sheet_copy.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/data_edge.h"
#include "engine/sheet/model/cells/shift_cells.h"
#include "engine/sheet/model/cells/sort_lines.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/number_format/number_format.h"
#include "tests/formula/book.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {
namespace {

// Takes cells, whole rows such as 2:3 and whole columns such as B:D alike. The parser's result is
// unwrapped without a check, so the text has to be a valid reference.
xlsCellRange Cells(const char* text) { return parseRangeReference(Wide(text)).value(); }

// Joins the names without a separator, so that one string shows both which sheets there are and
// their order.
std::string Names(const xlsWorkbook& workbook) {
    std::string names;
    for (const auto& sheet : workbook.sheets()) names += Utf16ToUtf8(sheet->name());
    return names;
}

// The default range yields just the part in use: values pasted at B2 come out without an empty row
// or column before them.
std::string Text(xlsSheet& sheet, const xlsCellRange& range = xlsCellRange::wholeSheet()) {
    return Utf16ToUtf8(getRangeText(sheet, range));
}

void MakeBold(xlsSheet& sheet, const char* range) {
    sheet.changeFormats(Cells(range), [](xlsXF& xf) { xf.font = 1, xf.usedFont = true; });
}

TEST(Workbook, BeginsWithTheBuiltInFormatsAndASheet) {
    xlsWorkbook workbook;
    workbook.setupDefaults();
    EXPECT_EQ(Names(workbook), "Sheet1");
    EXPECT_EQ(workbook.formats.size(), kBuiltInXFCount + 1);  // and that of the headings
    // An index far beyond the table reads as the default format, and adding a format equal to one
    // that exists gives back its index instead of a new entry.
    EXPECT_EQ(workbook.addXF(workbook.getXF(9999)), kDefaultXF);
    // A font equal to that of the headings must get another index, so that cells do not share the
    // headings' entry.
    EXPECT_NE(workbook.addFont(workbook.fonts[xlsWorkbook::kHeadingFont]), xlsWorkbook::kHeadingFont);
    // 0.00% is one of the built-in formats and keeps its fixed number 10; 0.000 is not, and takes
    // the first number free for users.
    EXPECT_EQ(workbook.addNumFormat(xlsNumberFormat::fromFile(u"0.00%")), 10);
    EXPECT_EQ(workbook.addNumFormat(xlsNumberFormat::fromFile(u"0.000")), xlsWorkbook::kFirstUserFormat);

    ASSERT_TRUE(workbook.insertSheets(0, 2));
    EXPECT_EQ(Names(workbook), "Sheet2Sheet3Sheet1");
    // Sheet names are compared without regard to case, so this clashes with Sheet1, now at index
    // 2. A slash is refused in a name.
    EXPECT_FALSE(workbook.getSheet(0)->renameSheet("SHEET1"));
    EXPECT_FALSE(workbook.getSheet(0)->renameSheet("a/b"));
    // Deleting three of three would leave no sheet, and two from index 2 on would run past the
    // end. Likewise only one sheet is left beside the two to be moved, so they cannot go two
    // places on.
    EXPECT_FALSE(workbook.deleteSheets(0, 3));
    EXPECT_FALSE(workbook.deleteSheets(2, 2));
    EXPECT_FALSE(workbook.moveSheets(0, 2, 2));
}

TEST(Workbook, ReferencesAndNamesFollowTheirSheets) {
    TestBook book({"A", "B", "H", "X", "D"});
    xlsWorkbook& workbook = book.workbook;
    book.sheet(2).visibility = SheetVisibility::hidden;
    book.set("B!A1", 5);
    book.enter("D!A1", "B!A1*2");
    // The same sheet is referred to by an entered formula in D!A1 and by one stored as text in
    // D!A2; both have to follow it.
    book.sheet(4).createCellAt(1, 0).setStoredFormula({"IFERROR(B!A1,0)"});
    xlsDefinedName& local = workbook.appendName();
    local.setNameText("Print_Area");
    // Counts from one, so this is B, while findLocalName and activeSheet below count from zero.
    local.setSheet(2);
    ASSERT_TRUE(local.setDefinition(u"B!$A$1"));
    workbook.window.activeSheet = 1;

    // The hidden sheet H takes no part in the count: A and B go past the two visible sheets X and
    // D, and past H on the way.
    ASSERT_TRUE(workbook.moveSheets(0, 2, 2));
    EXPECT_EQ(Names(workbook), "HXDAB");
    ASSERT_TRUE(workbook.insertSheets(0, 1));
    // The order is now the new sheet, H, X, D, A, B, which puts B at 5 and D at 3. The blank in
    // the new name forces quotes in the formulas.
    ASSERT_TRUE(book.sheet(5).renameSheet("B b"));
    EXPECT_EQ(book.formula("D!A1"), "'B b'!A1*2");
    EXPECT_EQ(book.value("D!A1"), 10);
    EXPECT_EQ(getEditText(book.sheet(3), 1, 0), "=IFERROR('B b'!A1,0)");
    EXPECT_EQ(workbook.findLocalName(u"print_area", 5), &local);
    EXPECT_EQ(workbook.window.activeSheet, 5);

    // B was the last sheet as well as the active one, so the activity and the selection have to
    // pass to index 4, the new last.
    ASSERT_TRUE(workbook.deleteSheets(5, 1));
    EXPECT_EQ(book.value("D!A1"), CellError::Ref);
    EXPECT_FALSE(local.isUsable());
    EXPECT_TRUE(workbook.window.activeSheet == 4 && workbook.window.isSheetSelected(4));
}

TEST(Workbook, FormulasOfACopiedSheetUseTheNamesForItsOwnCells) {
    TestBook book({"One", "Other"});
    xlsWorkbook& workbook = book.workbook;
    xlsDefinedName& twice = workbook.appendName();  // local, and of the name that comes after it
    twice.setNameText("Twice");
    twice.setSheet(1);
    // The reference twice stays in use while more names are added, so the workbook must not move
    // the names it already holds.
    ASSERT_TRUE(workbook.defineName("Amounts", u"One!$A$1:$A$2"));
    ASSERT_TRUE(workbook.defineName("Rate", u"Other!$A$1"));
    ASSERT_TRUE(twice.setDefinition(u"SUM(Amounts)*2"));
    book.set("A1", 1.0);
    book.set("Other!A1", 3.0);
    book.enter("B1", "SUM(Amounts)");
    book.enter("B2", "Twice+Rate");

    ASSERT_TRUE(workbook.insertSheets(2, 1));
    book.sheet(2).setName("Copy");
    // The copied formulas keep their text but must read the copy's cells, also through Twice,
    // which itself uses Amounts; Rate still points to Other. With 100 in its A1 the copy gives 100
    // in B1 and 100*2+3 in B2, while the source keeps 1 and 1*2+3.
    CopySheet(book.sheet(), book.sheet(2));
    book.set("Copy!A1", 100.0);
    EXPECT_EQ(book.value("Copy!B1"), 100);
    EXPECT_EQ(book.value("Copy!B2"), 203);
    EXPECT_EQ(book.formula("Copy!B2"), "Twice+Rate");
    EXPECT_EQ(book.value("B1"), 1);
    EXPECT_EQ(book.value("B2"), 5);
}

TEST(Workbook, FormulasKeptAsTextFollowRenamedAndDeletedSheets) {
    TestBook book{{"Sum", "Jan", "Feb", "Mar"}};
    // Holds a span of sheets, a name and a range on one sheet, the same span in another workbook,
    // and a reference inside quotes. The last two must stay as they are in both steps.
    book.sheet().createCellAt(0, 0).setStoredFormula(
        {R"(X(Jan:Mar!A1,Jan!Rate,'Jan'!B2:B99999,[1]Jan:Mar!A1,"Jan!A1"))"});
    const auto text = [&] { return Utf16ToUtf8(getFormulaText(book.sheet(), 0, 0)); };

    ASSERT_TRUE(book.sheet(1).renameSheet(RefString(Wide("月（上）"))));
    EXPECT_EQ(text(), R"(X('月（上）:Mar'!A1,'月（上）'!Rate,'月（上）'!B2:B99999,[1]Jan:Mar!A1,"Jan!A1"))");
    // The span loses its first sheet and shrinks to Feb:Mar, whereas references to the deleted
    // sheet alone turn into #REF!.
    ASSERT_TRUE(book.workbook.deleteSheets(1, 1));
    EXPECT_EQ(text(), R"(X(Feb:Mar!A1,#REF!Rate,#REF!B2:B99999,[1]Jan:Mar!A1,"Jan!A1"))");
}

TEST(Workbook, FormulasKeptAsTextNameNoColumnBeyondTheLastOfTheirFile) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    sheet.createCellAt(0, 0).setStoredFormula({"X(C1:XFC1,D:XFC,XFD$7,C2:XFD3,C2:C1048576,XYZ12,XFB4)"});
    // One row down and one column left: C1:XFC1 becomes B2:XFB2. A range that ends in the last
    // column XFD or the last row 1048576 keeps that end, and XYZ12 lies beyond XFD, so it is no
    // cell and stays.
    EXPECT_EQ(Utf16ToUtf8(OffsetFormulaText(getFormulaText(sheet, 0, 0).view(), 1, -1)),
              "X(B2:XFB2,C:XFB,XFC$7,B3:XFD4,B3:B1048576,XYZ12,XFA5)");
    book.set("XFB4", 1);
    // Three new columns push XFC past XFD, where the ranges are cut off. The value in XFB4 does
    // not stop the insertion, but the text cannot name its new place and gives #REF!.
    ASSERT_TRUE(insertCells(sheet, Cells("B:D"), ShiftAxis::Horizontal));
    EXPECT_EQ(Utf16ToUtf8(getFormulaText(sheet, 0, 0)),
              "X(F1:XFD1,G:XFD,XFD$7,F2:XFD3,F2:F1048576,XYZ12,#REF!)");
}

TEST(Workbook, FindsNamesInAnyCaseAndThoseOfTheSheetFirst) {
    TestBook book;
    xlsWorkbook& workbook = book.workbook;
    for (std::u16string_view text : {u"Überschuss", u"Rate", u"Rate"})
        workbook.appendName().setNameText(RefString(text));
    workbook.getName(2)->setSheet(1);
    // Case is folded beyond ASCII too, as the umlaut shows. Without a sheet the common Rate is
    // found, with the sheet its local one.
    EXPECT_EQ(workbook.findName(u"überSCHUSS", nullptr), workbook.getName(0));
    EXPECT_EQ(workbook.findName(u"RATE", nullptr), workbook.getName(1));
    EXPECT_EQ(workbook.findName(u"rate", &book.sheet()), workbook.getName(2));
    // A renamed name must be found under its new text at once, and no longer hide the common Rate.
    workbook.getName(2)->setNameText("Discount");
    EXPECT_EQ(workbook.findName(u"rate", &book.sheet()), workbook.getName(1));
    EXPECT_EQ(workbook.findName(u"discount", &book.sheet()), workbook.getName(2));
    EXPECT_EQ(workbook.findName(u"discount", nullptr), nullptr);
}

TEST(Workbook, WhatIsHiddenUpToTheEndOfTheSheetStaysSoWhenLinesAreDeleted) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    sheet.setRowsHidden(9, kLastRow, true);
    sheet.setColumnsHidden(5, kLastColumn, true);
    // Three rows and one column go, so hiding now starts at row index 6 instead of 9 and at column
    // 4 instead of 5. The lines that move in at the far end must be hidden as well, or there would
    // be a third segment of rows.
    const xlsCellRange rows[] = {Cells("2:3"), Cells("5:5")}, column[] = {Cells("B:B")};
    deleteCells(sheet, rows, ShiftAxis::Vertical);
    deleteCells(sheet, column, ShiftAxis::Horizontal);
    EXPECT_TRUE(!sheet.isRowHidden(5) && sheet.isRowHidden(6) && sheet.isRowHidden(kLastRow));
    EXPECT_TRUE(!sheet.isColumnHidden(3) && sheet.isColumnHidden(4) && sheet.isColumnHidden(kLastColumn));
    EXPECT_EQ(sheet.rowRuns.segments().size(), 2u);
}

TEST(Workbook, EverythingFollowsRowsAndColumnsThatComeAndGo) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    pasteText(sheet, u"1\t2\n3\t4\n5\t6", {}, false);
    ASSERT_TRUE(book.workbook.defineName("Last", u"One!$B$3"));
    // The pasted numbers 1 to 6 add up to 21, and Last is the 6 in B3, which gives the 27 expected
    // below.
    book.enter("C4", "SUM(A1:B3)+Last");
    sheet.createCellAt(4, 2).setStoredFormula({"MAXIFS(B1:B3,A:A,$A$3)"});
    sheet.merged.add(Cells("D2:E3"));
    sheet.hyperlinks.push_back({Cells("B3"), xlsHyperlink::kWebAddress, "http://a"});
    sheet.comments.addOrReplace({2, 1}, "six");
    sheet.autoFilterInfo = xlsAutoFilter{Cells("A1:B3"), true, {{.columnId = 1, .values = {"4"}}}};
    sheet.setRowHeights(2, 2, 500);
    sheet.setColumnsHidden(1, 1, true);
    book.workbook.recalculate();
    const std::string before = DumpOf(book.workbook);

    // Two rows come in above row 3 and one column before B, so what was at B3 is now at C5. Ranges
    // that reach across the new lines grow: D2:E3 becomes E2:F5. The filter's columnId counts from
    // the filter's own first column and goes from 1 to 2.
    ASSERT_TRUE(insertCells(sheet, Cells("3:4"), ShiftAxis::Vertical));
    ASSERT_TRUE(insertCells(sheet, Cells("B:B"), ShiftAxis::Horizontal));
    EXPECT_EQ(book.formula("D6"), "SUM(A1:C5)+Last");
    EXPECT_EQ(Utf16ToUtf8(getFormulaText(sheet, 6, 3)), "MAXIFS(C1:C5,A:A,$A$5)");
    EXPECT_EQ(sheet.merged.ranges()[0], Cells("E2:F5"));
    EXPECT_TRUE(sheet.findHyperlink(Cells("C5")) && sheet.comments.textAt({4, 2}) == "six");
    EXPECT_EQ(sheet.autoFilterInfo->columns[0].columnId, 2);
    EXPECT_TRUE(sheet.getRowHeight(4) == 500 && sheet.isColumnHidden(2) && !sheet.isColumnHidden(1));

    deleteCells(sheet, Cells("B:B"), ShiftAxis::Horizontal);
    deleteCells(sheet, Cells("3:4"), ShiftAxis::Vertical);
    EXPECT_EQ(book.value("C4"), 27);
    // Taking out the inserted lines must undo everything the dump shows, down to results, heights
    // and hidden columns.
    EXPECT_EQ(DumpOf(book.workbook), before);

    // Row 3 carries the cell of Last, the link and the comment; the name breaks, and the other two
    // go with their cell.
    deleteCells(sheet, Cells("3:3"), ShiftAxis::Vertical);
    EXPECT_EQ(book.value("C3"), CellError::Ref);
    EXPECT_TRUE(sheet.hyperlinks.empty() && sheet.comments.comments.empty());

    // The last row is in use, so moving column A down would lose a value, and the insertion is
    // refused.
    book.set("A65536", 1);
    EXPECT_FALSE(insertCells(sheet, Cells("A1"), ShiftAxis::Vertical));
}

TEST(Workbook, ObjectsOfTheFileLoseTheirDeletedRows) {
    struct Case {
        const char *deleted, *today;
    };
    for (const auto& [deleted, today] :
         {Case{"3:8", "B3:C4"}, {"2:5", "B2:C6"}, {"7:8", "B5:C8"}, {"3:12", "B3:C3"}}) {
        TestBook book;
        SourceCells cells(book.workbook);
        // The sheet is registered before the deletion, which boxToday then works into a box given
        // in the file's rows. Of rows 5 to 10, deleting 3:8 leaves two, now 3 and 4; deleting 3:12
        // leaves none, and a single row stays at the place of the cut.
        const SourceSheet& source = cells.addSheet({&book.sheet()});
        deleteCells(book.sheet(), Cells(deleted), ShiftAxis::Vertical);
        EXPECT_EQ(cells.boxToday(source, Cells("B5:C10")), Cells(today)) << deleted;
    }
}

TEST(Workbook, WholeRowsAndColumnsTakeFormatsWithoutCells) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    sheet.applyNumberFormat(xlsCellRange::wholeSheet(), 2);
    sheet.applyNumberFormat(Cells("C:C"), 9);
    MakeBold(sheet, "2:3");
    // Just the crossings C2 and C3, where column and row formats meet, may need cells of their
    // own.
    EXPECT_LE(sheet.cells.getUsedRange().cellCount(), 2);
    for (auto [cell, format, font] :
         {std::tuple{"A1", 2, 0}, {"C1", 9, 0}, {"A2", 2, 1}, {"C3", 9, 1}, {"ZZ3", 2, 1}}) {
        const xlsXF& xf = sheet.getCellOrEmptyXF(Cells(cell).firstRow, Cells(cell).firstCol);
        EXPECT_EQ(std::pair(+xf.numberFormat, +xf.font), std::pair(format, font)) << cell;
    }
    // A2 must read as default although formats of the sheet and of its row lie beneath it.
    clearRange(sheet, Cells("A2"), ClearMode::everything, true);
    EXPECT_EQ(sheet.getXFIndexAt(1, 0), kDefaultXF);
}

TEST(Workbook, ACopiedSheetKeepsEveryLookWithoutItsSource) {
    auto source = std::make_unique<TestBook>();
    TestBook& book = *source;
    xlsWorkbook& workbook = book.workbook;
    // Shifts the indices of the formats that follow, so that a copy which took over bare indices
    // would not match.
    for (uint16_t other = 1; other < 9; ++other) workbook.addXF({.numberFormat = other});
    const uint16_t font = workbook.addFont({"Serif", 300, workbook.palette.findOrAppend(0x123456)});
    book.sheet().changeFormats(Cells("A1:B1"), [&](xlsXF& xf) {
        xf.font = font;
        xf.numberFormat = workbook.addNumFormat(xlsNumberFormat::fromFile(u"0.000"));
        xf.fill = workbook.addFill({xlsFill::kSolid, workbook.palette.findOrAppend(0x654321)});
    });
    MakeBold(book.sheet(), "D:D");
    book.enter("B1", "One!A2&A3");
    book.sheet().createCellAt(1, 0).setRichText("rich",
                                                std::make_shared<std::vector<RichRun>>(1, RichRun{2, font}));
    const std::string before = DumpOf(workbook);

    TestBook other;
    other.sheet().copyFrom(book.sheet());
    // The source is gone before the copy is looked at, so nothing in the copy may still point into
    // it.
    source.reset();
    EXPECT_EQ(DumpOf(other.workbook), before);
    EXPECT_EQ(other.value("B1"), RefString("rich"));
}

TEST(Workbook, TextIsPastedAsValuesAndOfferedForEditing) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    // Two lines of up to four fields from B2 on fill B2:E3; the final line feed adds no row, and
    // the short second line is padded with tabs when read back.
    EXPECT_EQ(pasteText(sheet, u"12.5%\t2024-03-14 18:00\t\tx\r\n1E-12\ttrue\n", {1, 1}, false),
              Cells("B2:E3"));
    EXPECT_EQ(Text(sheet), "12.50%\t2024-03-14 18:00\t\tx\n1.00E-12\tTRUE\t\t\n");
    EXPECT_EQ(getEditText(sheet, 1, 1), "12.5%");
    EXPECT_EQ(getEditText(sheet, 1, 2), "2024-03-14 6:00:00 PM");
    EXPECT_EQ(getEditText(sheet, 2, 1), "0.000000000001");
    EXPECT_FALSE(pasteText(sheet, u"1\n2", {kLastRow, 0}, false));

    sheet.merged.add(Cells("C2:D3"));
    // The merged C2:D3 counts as one column, so three columns give two fields a line. The value in
    // C3 is still written, although the merge covers it.
    EXPECT_EQ(Text(sheet, Cells("C2:E3")), "2024-03-14 18:00\tx\nTRUE\t\n");
    clearRange(sheet, Cells("2:2"), ClearMode::contents);
    // B2 stays as an empty cell because of its percent format, while E2 was plain text and
    // disappears.
    EXPECT_TRUE(sheet.getCell(1, 1) && !sheet.hasValue(1, 1) && !sheet.getCell(1, 4));
}

TEST(Workbook, TextsOfSeveralLinesAreOneFieldInQuotes) {
    // Quotes enclose a field only if it holds a tab or line break and the closing quote is
    // followed by a tab, a line end or the end of the text. Otherwise they are ordinary
    // characters, as in "a" or in a quote that never closes.
    const std::pair<const char16_t*, std::vector<const char*>> cases[] = {
        {u"a\t\"two\r\n\"\"lines\"\"\"\tb\n1\t\"x\ty\"", {"a", "two\n\"lines\"", "b", "1", "x\ty", ""}},
        {u"\"a\"\t\"b\tc\"d\n\"e\t5\"\t\"", {"\"a\"", "\"b", "c\"d", "e\t5", "\"", ""}},
        {u"\"\"\"\t\"\"\n\"no end\t1", {"\"\"\"", "\"\"", "", "\"no end", "1", ""}},
    };
    for (const auto& [text, fields] : cases) {
        TestBook book;
        xlsSheet& sheet = book.sheet();
        // An empty third field in the list means that the text has only two columns.
        ASSERT_EQ(pasteText(sheet, text, {}, false), Cells(fields[2][0] ? "A1:C2" : "A1:B2"));
        for (int32_t i = 0; i < 6; ++i)
            EXPECT_EQ(Utf16ToUtf8(getDisplayText(sheet, i / 3, i % 3)), fields[i]) << i;
    }
    TestBook book;
    xlsSheet& sheet = book.sheet();
    pasteText(sheet, cases[0].first, {}, false);
    EXPECT_TRUE(sheet.getCellOrEmptyXF(0, 1).wrapText);
    EXPECT_EQ(Text(sheet), "a\t\"two\n\"\"lines\"\"\"\tb\n1\t\"x\ty\"\t\n");
}

TEST(Workbook, LockedCellsAndPartsOfArraysAreGuarded) {
    TestBook book;
    xlsSheet& sheet = book.sheet();
    book.enter("A1", "{1,2}", {.kind = FormulaKind::Array, .arrayBlock = Cells("A1:B1")});
    EXPECT_EQ(getEditText(sheet, 0, 1, true), "{={1,2}}");
    // B1:C1 cuts through the array in A1:B1; the whole of row 1 contains it entirely and may be
    // changed.
    EXPECT_EQ(checkRange(sheet, Cells("B1:C1")), RangeVerdict::partOfArray);
    EXPECT_EQ(checkRange(sheet, Cells("1:1")), RangeVerdict::allowed);

    sheet.changeFormats(Cells("D:E"), [](xlsXF& xf) { xf.locked = false, xf.usedProtection = true; });
    sheet.setProtected(true);
    EXPECT_EQ(checkRange(sheet, Cells("D:E")), RangeVerdict::allowed);
    EXPECT_EQ(checkRange(sheet, Cells("D9:F9")), RangeVerdict::locked);
    // The new cell E901 has a format of its own, which is locked, and that outweighs the unlocked
    // format of its column.
    sheet.cells.getOrCreateCell(900, 4);
    EXPECT_EQ(checkRange(sheet, Cells("D:E")), RangeVerdict::locked);
}

TEST(Workbook, JumpsEndAtTheEdgeOfDataAndSortsKeepEqualLines) {
    TestBook book;
    pasteText(book.sheet(), u"2\nb\n2\n\n\n1\nA", {}, false);
    std::vector<int32_t> stops{0};
    // From row 0 the jumps go to the end of the first block, over the gap to 5, to the end of the
    // second block, and then to the last row.
    while (stops.back() < kLastRow)
        stops.push_back(findDataEdge(book.sheet(), Direction::down, {stops.back(), 0}).row);
    EXPECT_EQ(stops, (std::vector{0, 2, 5, 6, kLastRow}));
    // Sorted downwards: b, A, then the two 2s in their old order 0 and 2, then 1. Empty lines come
    // last in this direction too.
    EXPECT_EQ(sortLines(book.sheet(), {Cells("A1:A7"), true, {{0, true}}}),
              (std::vector{1, 6, 0, 2, 5, 3, 4}));
}

TEST(Workbook, EnterStepsThroughTheSelection) {
    TestBook book;
    book.sheet().merged.add(Cells("A1:B2"));
    xlsSelection& selection = book.sheet().window.selection();
    const auto walk = [&](xlsSelection::Step step, int count) {
        std::string cells;
        while (count-- > 0)
            selection.moveWithinSelection(step), cells += Utf16ToUtf8(CellRefText(selection.activeCell()));
        return cells;
    };
    // With one area selected that is just the merged A1:B2, the steps walk the sheet and pass over
    // the block as if it were one cell.
    EXPECT_EQ(walk(xlsSelection::Step::down, 2), "A3A4");
    EXPECT_EQ(walk(xlsSelection::Step::up, 2), "A3A1");
    // Within several areas the steps go through one after the other and wrap round at the end; B1
    // and B2 are left out, being covered by A1.
    selection.restore(std::vector{Cells("A1:B3"), Cells("E5")}, {0, 0}, 0);
    EXPECT_EQ(walk(xlsSelection::Step::down, 4), "A3B3E5A1");
    EXPECT_EQ(walk(xlsSelection::Step::left, 4), "E5B3A3A1");

    // Rows 5 to 7 and column D are hidden, which leaves C4 and E4 of the first area and E8:F9 of
    // the second.
    book.sheet().setRowsHidden(4, 6, true);
    book.sheet().setColumnsHidden(3, 3, true);
    selection.restore(std::vector{Cells("C4:E7"), Cells("D5:F9")}, {3, 2}, 0);
    EXPECT_EQ(walk(xlsSelection::Step::down, 4), "E4E8E9F8");
    EXPECT_EQ(walk(xlsSelection::Step::left, 4), "E8E4C4F9");
}

TEST(Workbook, SheetsBesideTheActiveOneAreReadFirst) {
    struct Source : WorkbookSource {
        explicit Source(std::string& read) : names(read) {}
        void loadSheet(xlsSheet& sheet) override { names += Utf16ToUtf8(sheet.name()); }
        std::string& names;
    };
    std::string read;
    auto workbook = std::make_unique<xlsWorkbook>();
    workbook->setupDefaults();
    workbook->setSheetCount(5);
    workbook->setSource(std::make_unique<Source>(read));
    for (const auto& sheet : workbook->sheets()) sheet->isLoaded = false;
    workbook->window.activeSheet = 3;
    xlsFrame frame(std::move(workbook), FileVersion());
    while (frame.readOn(1)) {
    }
    // The active sheet comes first, then its right neighbour, then those to the left going
    // outwards.
    EXPECT_EQ(read, "Sheet4Sheet5Sheet3Sheet2Sheet1");
}

TEST(Workbook, ListenersHearOfChanges) {
    struct Listener : xlsWorkbookListener {
        void onCellsChanged(uint32_t flags, uint32_t, const ChangedArea& area) override {
            heard += flags == kRowsChanged ? "rows " + std::to_string(area.firstSheet) + ":" +
                                                 std::to_string(area.cells.firstRow) + ","
                                           : "layout,";
        }
        void onRefreshRequest() override { heard += "results,"; }
        void onSheetLeaving(xlsSheet& sheet) override { heard += Utf16ToUtf8(sheet.name()) + " leaves,"; }
        std::string heard;
    } listener;
    TestBook book({"One", "Two"});
    book.workbook.addListener(listener);
    book.enter("Two!B3", "1+1");
    book.workbook.recalculate();
    // A sheet that does not belong to the list of the workbook changes without an event.
    xlsSheet(book.workbook).setCellValue(0, 0, 1);
    // The leaving sheet is announced before the layout changes, while its name can still be read.
    book.workbook.deleteSheets(1, 1);
    book.workbook.removeListener(listener);
    book.set("A1", 1);
    EXPECT_EQ(listener.heard, "rows 1:2,results,Two leaves,layout,");
}

}  // namespace
}  // namespace kx::sheet
