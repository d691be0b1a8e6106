// Tables, and the formulas that name their rows and columns.
#include "engine/sheet/model/table.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/sheet_copy.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/sheet/edit/edited_book.h"

namespace kx::sheet {
namespace {

// Tests what edits do to tables and to the formulas that name them. The fixture puts the table
// Sales in B2:D5 with headings in row 2, two rows of data and totals in row 5, and has F1 and A1
// of the second sheet refer to it from outside. Each test then edits through the frame's commands
// and compares entries, shown values and the table's range. Several compare whole dumps to see
// that undoing and redoing restore the same workbook.
class Tables : public EditedBook {
protected:
    // At the start C5 shows 6, D5 and F1 show 8, and the second sheet 2 + 3 + 4 + 5 = 14. The
    // numbers expected in the tests follow from these.
    Tables() {
        fill("B2:D5", {"Item", "Number", "Price", "Pear", "2", "3", "Fig", "4", "5", "Sum", "", ""});
        // The table has to exist before the formulas below are entered, since a name that isn't
        // known is refused. That is why its totals are first left empty.
        add("Sales", "B2:D5", true);
        // [Price] without a table's name is understood here because the cell lies in the table; F1
        // outside has to say Sales.
        fill("C5:D5", {"=SUM(Sales[Number])", "=SUM([Price])"});
        enter("F1", "=SUM(Sales[Price])");
        showSheet(1);
        enter("A1", "=SUM(Sales[[Number]:[Price]])");
        showSheet(0);
    }
    // The assertion sits in a void function of its own since a fatal one can't be used in a
    // constructor. If it fails, it ends this function but not its caller.
    void add(const char* name, const char* cells, bool hasTotals = false) {
        ASSERT_TRUE(addTable(sheet(), {.name = name, .range = Cells(cells), .hasTotals = hasTotals}));
    }
    // Takes as many rows as are selected: "3:5" means three, and new ones come before row 3.
    void shiftRows(const char* rows, bool inserts) {
        select(rows);
        ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = inserts});
    }
    void copy(const char* from, const char* to, EventCode code = EventCode::copy) {
        select(from);
        ASSERT_EQ(ask(code), kDone);
        // Kept before the next commands, which have results of their own. The paste hands back the
        // very text that copying gave out.
        const std::string text = result.clipboard.text;
        select(to);
        ASSERT_EQ(ask(EventCode::paste, ClipboardEvent{.text = text}), kDone);
    }
    // Reads the cell without showing its sheet, so the selection and the sheet being edited stay
    // as they are.
    std::string onSecondSheet() {
        return Utf16ToUtf8(getDisplayText(*frame->getWorkbook().getSheet(1), 0, 0));
    }
};

TEST_F(Tables, WhatTheEntryFieldShowsOfThemCanBeEnteredAgain) {
    // ROWS counts 2 for the data and 4 with [#All], which adds headings and totals. COUNTA over
    // headings and data of Item finds Item, Pear and Fig, not Sum. In F3 the row's own price 3
    // doubles to 6; in F4 it is 4 + 5.
    const struct {
        const char *cell, *typed, *shown, *value;
    } cases[] = {
        {"F2", "=sum(sales[price])", "=SUM(Sales[Price])", "8"},
        {"F2", "=ROWS(Sales)", "=ROWS(Sales)", "2"},
        {"F2", "=ROWS(Sales[])", "=ROWS(Sales)", "2"},
        {"F2", "=ROWS(Sales[#All])", "=ROWS(Sales[#All])", "4"},
        {"F2", "=Sales[[#Totals],[Price]]", "=Sales[[#Totals],[Price]]", "8"},
        {"F2", "=COUNTA(Sales[[#Headers],[#Data],[Item]])", "=COUNTA(Sales[[#Headers],[#Data],[Item]])", "3"},
        {"F3", "=Sales[[#This Row],[Price]]*2", "=Sales[@Price]*2", "6"},
        {"F4", "=SUM(Sales[@[Number]:[Price]])", "=SUM(Sales[@[Number]:[Price]])", "9"},
        {"F2", "=SUM(INDIRECT(\"Sales[Price]\"))", "=SUM(INDIRECT(\"Sales[Price]\"))", "8"},
    };
    for (const auto& [cell, typed, shownText, value] : cases) {
        ASSERT_EQ(enter(cell, typed), kDone) << typed;
        EXPECT_EQ(entries(cell), shownText);
        EXPECT_EQ(shown(cell), value) << typed;
        // What the field shows may be shorter than what was typed, as [@Price] is for [[#This
        // Row],[Price]]. Entering it has to give the same value again.
        ASSERT_EQ(enter(cell, entries(cell)), kDone) << typed;
        EXPECT_EQ(shown(cell), value) << typed;
    }
    // In order: no such column, a row reference from F1, which is beside no row of data, no such
    // part, no such table, and an unclosed bracket.
    for (const char* bad :
         {"=Sales[Lost]", "=Sales[@Price]", "=Sales[[#Later],[Price]]", "=Gone[Price]", "=Sales["})
        EXPECT_NE(enter("F1", bad), kDone) << bad;
}

TEST_F(Tables, TheFilterMenuSortsAllRowsWhateverOneOfThemSums) {
    // I4 sums the two cells above it, as a total would, but Mon still follows it. The table is
    // added without totals, so every row below the headings has to be sorted.
    fill("H1:I5", {"Day", "Hours", "Wed", "3", "Fri", "5", "Tue", "=SUM(I2:I3)", "Mon", "7"});
    add("Week", "H1:I5");
    select("H2");
    toggleAutoFilter(*frame);
    ASSERT_EQ(sendFilterCommand(*frame, {0, true, "Ascending"}), kDone);
    EXPECT_EQ(shown("H2:H5"), "Fri|Mon|Tue|Wed");
}

TEST_F(Tables, AFirstAndALastRowCountInEveryTotal) {
    const std::string before = dump();
    shiftRows("3:3", true);
    fill("C3:D3", {"10", "20"});
    // Row 6 holds the totals by now, so this adds a last row of data just above them. C7 becomes
    // 10 + 2 + 4 + 100 = 116 and D7 20 + 3 + 5 + 200 = 228.
    shiftRows("6:6", true);
    fill("C6:D6", {"100", "200"});
    EXPECT_EQ(shown("C7:D7"), "116 228");
    EXPECT_EQ(shown("F1"), "228");
    EXPECT_EQ(onSecondSheet(), "344");
    const std::string after = dump();
    while (dump() != before && frame->history.editToUndo()) ask(EventCode::undo);
    // Undoing stops as soon as the dump is the earlier one, because the history may reach back to
    // what the fixture entered. If it runs out first, this comparison fails.
    EXPECT_EQ(dump(), before);
    while (frame->history.editToRedo()) ask(EventCode::redo);
    EXPECT_EQ(dump(), after);

    // Removes the row with 10 and 20 together with Pear and Fig. The row with 100 and 200 remains,
    // and the totals move up to row 4.
    shiftRows("3:5", false);
    EXPECT_EQ(shown("C4:D4"), "100 200");
    select("C:C");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1});
    // With column C gone F1 has become E1. The formula names the column and not its place, so it
    // still finds the prices.
    EXPECT_EQ(entries("E1"), "=SUM(Sales[Price])");
    EXPECT_EQ(shown("E1"), "200");
}

TEST_F(Tables, WhatMeansAllRowsMeansANewOneToo) {
    // The first two take in all rows of data. The third is a running sum, anchored at its start,
    // whose end belongs to one row and must not grow.
    fill("F2:F4", {"=SUM(D3:D4)", "=D3/SUM(D$3:D$4)", "=SUM(D$3:D4)"});
    select("B2:D4");
    ASSERT_EQ(ask(EventCode::insertChart, InsertChartEvent{.seriesIn = 1}), kDone);
    // The ranges of the first series, values and then categories, each followed by a space.
    const auto charted = [&] {
        auto* chart = chart::xlsChartObject::of(xlsDrawingList::of(sheet()).objects().front().get());
        std::string cells;
        for (const auto kind : {chart::ValueKind::values, chart::ValueKind::categories})
            cells += NameOf(chart->refs[0][kind].areas(sheet()).at(0).range) + " ";
        return cells;
    };
    const std::string before = dump();
    EXPECT_EQ(charted(), "C3:C4 B3:B4 ");
    shiftRows("5:5", true);
    enter("B5", "Plum");
    enter("D5", "7");
    // A row inserted just above the totals lies behind D3:D4, yet both sums over all rows now
    // reach D5. The running sum keeps its end at D4.
    EXPECT_EQ(entries("F2:F4"), "=SUM(D3:D5)|=D3/SUM(D$3:D$5)|=SUM(D$3:D4)");
    EXPECT_EQ(charted(), "C3:C5 B3:B5 ");
    // Inserted before the first row, which would otherwise push the ranges down to start at row 4.
    // They still start at 3 and now end at 6.
    shiftRows("3:3", true);
    enter("D3", "1");
    EXPECT_EQ(entries("F2"), "=SUM(D3:D6)");
    EXPECT_EQ(charted(), "C3:C6 B3:B6 ");
    while (dump() != before && frame->history.editToUndo()) ask(EventCode::undo);
    EXPECT_EQ(charted(), "C3:C4 B3:B4 ");

    add("Below", "H2:H4");
    fill("H2:I4", {"n", "=SUM(H3:H4)", "1", "", "2", ""});
    // Nothing is inserted here: a number typed right below a table without totals joins it, and a
    // formula over all its rows follows.
    enter("H5", "3");
    EXPECT_EQ(entries("I2"), "=SUM(H3:H5)") << "without a row for totals";
}

TEST_F(Tables, AColumnWrittenBehindOneBelongsToItsRows) {
    const std::string before = dump();
    // A cell filled right beside a row of data widens the table by that column, even before it has
    // a heading.
    enter("E4", "sweet");
    EXPECT_EQ(sheet().tables[0].range, Cells("B2:E5"));
    enter("E2", "Taste");
    enter("F3", "=C3*D3");
    EXPECT_EQ(sheet().tables[0].range, Cells("B2:F5"));
    select("B3");
    frame->sortRange = findSortRange(*frame, false);
    ask(EventCode::sort, SortEvent{true, {1}});
    // The added cells move with their rows: "sweet" goes with Fig, and the product is still 2 * 3
    // = 6 beside Pear.
    EXPECT_EQ(shown("B3:F4"), "Fig 4 5 sweet _|Pear 2 3 _ 6");
    EXPECT_EQ(entries("F1"), "=SUM(Sales[Price])");
    while (dump() != before && frame->history.editToUndo()) ask(EventCode::undo);
    EXPECT_EQ(sheet().tables[0].range, Cells("B2:D5"));
    EXPECT_EQ(dump(), before);

    select("E2");
    // One paste fills two headings and two cells of data, so the table has to grow by two columns
    // at once.
    ask(EventCode::paste, ClipboardEvent{.text = "Taste\tColour\nsour\tgreen"});
    EXPECT_EQ(sheet().tables[0].range, Cells("B2:F5"));
    enter("G5", "9");
    EXPECT_EQ(sheet().tables[0].range, Cells("B2:F5")) << "beside the totals";

    select("B3");
    toggleAutoFilter(*frame);
    enter("G5", "");
    // The filter's range grows with the table, but ends at row 4 and leaves out the totals.
    enter("G3", "yes");
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("B2:G4"));
}

TEST_F(Tables, OneThatLosesItsLastRowKeepsItsTotals) {
    const std::string before = dump();
    // The first pass deletes both rows of data, the second the single one that is left. Each time
    // an empty row stays between headings and totals, so that the formulas have cells to refer to
    // and count what is filled in next.
    for (const char* rows : {"3:4", "3:3"}) {
        shiftRows(rows, false);
        EXPECT_EQ(shown("B2:D4"), "Item Number Price|_ _ _|Sum 0 0") << rows;
        EXPECT_EQ(onSecondSheet(), "0");
        fill("C3:D3", {"7", "8"});
        EXPECT_EQ(shown("F1"), "8");
    }
    while (dump() != before && frame->history.editToUndo()) ask(EventCode::undo);
    EXPECT_EQ(dump(), before);
    // Now headings and totals go too, so no table is left for F1 to refer to.
    shiftRows("2:5", false);
    EXPECT_EQ(shown("F1"), "#REF!");
}

TEST_F(Tables, AFirstRowLooksLikeTheOthers) {
    select("B2:D2");
    // Changes the headings alone. The row inserted below them has to take its look from the data.
    ask(EventCode::fontAttributes, FontEvent{.mask = 0x20, .flags = 0x400});
    shiftRows("3:3", true);
    const auto isBold = [&](int32_t row) {
        return frame->getWorkbook().getFontOfXF(sheet().getCellOrEmptyXF(row, 1)).bold;
    };
    // Rows count from 0 here: 1 is the headings and 2 the new row.
    EXPECT_TRUE(isBold(1));
    EXPECT_FALSE(isBold(2));
}

// Cells that are shifted out of the table go on counting.
TEST_F(Tables, ATornTableLeavesItsTotalsRight) {
    select("D3");
    // Shifts the cells from D3 on while the other columns stay, so the table's columns no longer
    // line up.
    ask(EventCode::shiftCells, SheetInsertEvent{.kind = 1, .insert = true});
    EXPECT_EQ(shown("F1"), "8") << entries("F1");
}

TEST_F(Tables, SortingLeavesHeadingsAndTotalsInPlace) {
    // A single cell, whole columns and the whole table all lead to the rows of data. The last
    // range found is the one sorted below.
    for (const char* selected : {"B4", "B:D", "B2:D5"}) {
        select(selected);
        frame->sortRange = findSortRange(*frame, false);
        EXPECT_EQ(NameOf(*frame->sortRange), "B3:D4") << selected;
    }
    ask(EventCode::sort, SortEvent{true, {1}});
    const std::string sorted = "Item Number Price|Fig 4 5|Pear 2 3|Sum 6 8";
    EXPECT_EQ(shown("B2:D5"), sorted);
    // Its columns keep their order, since formulas name them.
    EXPECT_EQ(ask(EventCode::sort, SortEvent{false, {-1}}), kNothingDone);
    EXPECT_EQ(shown("B2:D5"), sorted);
}

TEST_F(Tables, FilteringLeavesTheirTotalsToBeSeen) {
    fill("F10:G12", {"Item", "Number", "Pear", "1", "Fig", "2"});
    // This table has no totals; the sum in G13 stands right beneath it and is no part of it.
    add("Plain", "F10:G12");
    enter("G13", "=SUM(Plain[Number])");
    const struct {
        const char* selected;
        int32_t fig;
    } cases[] = {{"B3", 3}, {"B2:D5", 3}, {"F11", 11}};
    for (const auto& [selected, fig] : cases) {
        select(selected);
        toggleAutoFilter(*frame);
        EXPECT_EQ(sendFilterCommand(*frame, {0, false, "Pear"}), kDone);
        // Rows count from 0, so 3 is row 4 with Fig and 4 the totals. For the second table 11 is
        // row 12, and the row after it holds G13.
        EXPECT_TRUE(sheet().isRowHidden(fig)) << selected;
        EXPECT_FALSE(sheet().isRowHidden(fig + 1)) << selected;
        // Takes the filter away again, or the toggle of the next case would remove it and not set
        // one.
        toggleAutoFilter(*frame);
    }
}

TEST_F(Tables, ACopyHasTotalsOfItsOwn) {
    copy("B2:D5", "B12");
    enter("C13", "1000");
    // The copy adds its own cells, 1000 + 4, and the original below keeps 6. After another row
    // with 1 the copy comes to 1005.
    EXPECT_EQ(shown("C15:D15"), "1004 8");
    EXPECT_EQ(shown("C5:D5"), "6 8");
    shiftRows("13:13", true);
    enter("C13", "1");
    EXPECT_EQ(shown("C16"), "1005") << entries("C16");

    copy("F1", "F20");
    EXPECT_EQ(entries("F20"), "=SUM(Sales[Price])");
    // Pasted onto itself the table keeps its name, and its totals go on naming Sales.
    copy("B2:D5", "B2");
    EXPECT_EQ(entries("C5"), "=SUM(Sales[Number])");

    frame->getWorkbook().setSheetCount(4);
    xlsSheet& other = *frame->getWorkbook().getSheet(3);
    // On the copied sheet the formula follows the table beside it: 30 + 5 = 35. The first sheet
    // still shows 3 + 5.
    CopySheet(sheet(), other);
    frame->showSheet(other);
    enter("D3", "30");
    EXPECT_EQ(shown("F1"), "35") << entries("F1");
    showSheet(0);
    EXPECT_EQ(shown("F1"), "8");
}

TEST_F(Tables, MovedCellsTakeTheirTableAlong) {
    copy("B2:D5", "H20", EventCode::cut);
    // Inserting a row tells whether the table itself moved or just its cells: the 100 typed there
    // counts only if the table now lies at H20. The second sheet comes to 14 + 100.
    shiftRows("21:21", true);
    enter("J21", "100");
    EXPECT_EQ(shown("F1"), "108") << entries("F1");
    EXPECT_EQ(onSecondSheet(), "114");
    while (frame->history.editToUndo()) ask(EventCode::undo);
    while (frame->history.editToRedo()) ask(EventCode::redo);
    EXPECT_EQ(entries("F1"), "=SUM(Sales[Price])");
    EXPECT_EQ(shown("F1"), "108");
}

TEST_F(Tables, OneWithoutTotalsTakesInWhatIsTypedBelow) {
    fill("H1:I3", {"Name", "Age", "Ann", "30", "Bob", "40"});
    add("People", "H1:I3");
    enter("K1", "=SUM(People[Age])");
    fill("H4:I4", {"Cid", "50"});
    EXPECT_EQ(shown("K1"), "120");
    // One step takes back the last entry, 50, and leaves 30 + 40.
    ask(EventCode::undo);
    EXPECT_EQ(shown("K1"), "70");
    ask(EventCode::redo);
    EXPECT_EQ(shown("K1"), "120");
    // Dan's number is missing, yet Eve's row below still joins, and 120 + 7 gives 127.
    fill("H5:I6", {"Dan", "", "Eve", "=5+2"});
    EXPECT_EQ(shown("K1"), "127") << "the line above has no number yet";
    enter("I5", "1");
    EXPECT_EQ(shown("K1"), "128");
    // A sum over the rows above is a total and not another person. Taken in, it would count
    // everything twice.
    fill("H7:I7", {"Total", "=SUM(I2:I6)"});
    EXPECT_EQ(shown("I7:K7"), "128 _ _");
    fill("H7:I8", {"All", "", "Most", "50"});
    EXPECT_EQ(shown("K1"), "128");

    fill("H11:I12", {"Name", "Age", "Ann", "30"});
    add("Others", "H11:I12");
    // The cell below the table is now merged with its neighbour, so the 50 typed there must not
    // extend the table.
    sheet().merged.add(Cells("I13:J13"));
    fill("K2:K3", {"=SUM(Others[Age])", ""});
    enter("I13", "50");
    EXPECT_EQ(shown("K2"), "30") << "merged cells are in no table";
}

TEST_F(Tables, ColumnsAreCalledAsTheirHeadingsRead) {
    enter("D2", "Cost [net]");
    // Brackets delimit names in such a formula, so those within a heading are shown with an
    // apostrophe before each. The next line checks that this form is read back.
    EXPECT_EQ(entries("F1"), "=SUM(Sales[Cost '[net']])");
    ASSERT_EQ(enter("F1", entries("F1")), kDone);
    EXPECT_EQ(shown("F1"), "8");
    // C2 is already called Number. A formula has to tell the two apart, so the later one is named
    // Number2.
    enter("D2", "Number");
    EXPECT_EQ(entries("F1"), "=SUM(Sales[Number2])");
    ask(EventCode::undo);
    EXPECT_EQ(entries("F1"), "=SUM(Sales[Cost '[net']])");
}

TEST_F(Tables, DamagedOnesAreLeftOut) {
    // Each breaks one rule: no name, a character that names can't have, a name that reads as a
    // cell, one that differs from Sales in case alone, cells shared with Sales, headings without
    // data, rows past the sheet's end, an inverted range, and totals without data.
    const xlsTable bad[] = {
        {.range = Cells("H1:I3")},
        {.name = "o'x", .range = Cells("H1:I3")},
        {.name = "Q1", .range = Cells("H1:I3")},
        {.name = "sales", .range = Cells("H1:I3")},
        {.name = "Over", .range = Cells("D5:H9")},
        {.name = "Empty", .range = Cells("H1:I1")},
        {.name = "Outside", .range = {65535, 0, 65537, 2}},
        {.name = "Inverted", .range = {9, 9, 5, 5}},
        {.name = "OnlyTotals", .range = Cells("H1:I2"), .hasTotals = true},
    };
    for (const xlsTable& table : bad)
        EXPECT_FALSE(addTable(sheet(), table)) << Utf16ToUtf8(table.name.view());
    // Three columns but one name: the others are given names by position, so Column3 can be used
    // at once.
    ASSERT_TRUE(addTable(sheet(), {.name = "Short", .range = Cells("H1:J3"), .columns = {{"One"}}}));
    EXPECT_EQ(enter("L1", "=COLUMNS(Short[[One]:[Column3]])"), kDone);
    EXPECT_EQ(shown("L1"), "3");
}

}  // namespace
}  // namespace kx::sheet
