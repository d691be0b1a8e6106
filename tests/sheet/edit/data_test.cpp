// Filling, summing, sorting, filtering, replacing and the clipboard.
#include <random>
#include <regex>

#include "engine/api/protocol/events_objects.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/chart/object/data_range.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/edit/find_replace.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "tests/sheet/edit/edited_book.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

using Data = EditedBook;

// Two numbers or dates go on by their step. A single number is copied, while a single date, time
// or weekday goes on by one. A target above the seed counts backwards: 1 and 3 give -5, -3, -1
// from the top down. The day of a month is reckoned from the seed and not from the cell before, so
// November 30 and December 30 lead to February 28 and then to March 30 again. Names that don't
// follow one another, such as Mon and Wed, are repeated.
TEST_F(Data, AFillCopiesOrGoesOn) {
    const struct {
        const char* seed;
        std::vector<std::string> texts;
        const char *target, *filled;
        // Swaps the two ways: a lone 5 counts on to 6 and 7, and 1 and 3 are repeated instead of
        // continued.
        bool inverted = false;
    } cases[] = {
        {"B5", {"5"}, "B6:B7", "5|5"},
        {"B5", {"5"}, "B6:B7", "6|7", true},
        {"B5:B6", {"1", "3"}, "B7:B9", "5|7|9"},
        {"B5:B6", {"1", "3"}, "B2:B4", "-5|-3|-1"},
        {"B5:B6", {"1", "3"}, "B7:B9", "1|3|1", true},
        {"B5:C5", {"0.1", "0.2"}, "D5:E5", "0.3 0.4"},
        {"B5:B6", {"1", "a"}, "B7:B9", "2|a|3"},
        {"B5", {"2024-02-28"}, "B6:B7", "2024-02-29|2024-03-01"},
        {"B5:B6", {"2024-01-31", "2024-02-29"}, "B7:B8", "2024-03-31|2024-04-30"},
        {"B5:B6", {"2024-11-30", "2024-12-30"}, "B7:B9", "2025-01-30|2025-02-28|2025-03-30"},
        {"B5:B6", {"2024-03-01", "2024-06-01"}, "B3:B4", "2023-09-01|2023-12-01"},
        {"B5:B6", {"2024-01-01", "2024-01-29"}, "B7", "2024-02-26"},
        {"B5:B6", {"2024-01-05 10:00", "2024-02-05 10:00"}, "B7", "2024-03-05 10:00:00 AM"},
        {"B5", {"9:00"}, "B6", "10:00:00 AM"},
        {"B5:B6", {"24:00", "768:00"}, "B7", "1512:00:00"},
        {"B5", {"SAT"}, "C5:D5", "SUN MON"},
        {"B5", {"january"}, "B3:B4", "november|december"},
        {"B5:B6", {"April", "May"}, "B7", "June"},
        {"B5:B6", {"Mon", "Wed"}, "B7:B8", "Mon|Wed"},
        {"B5:C6", {"1", "=B5*$A$1", "2", ""}, "B7:C8", "3 =B7*$A$1|4 _"},
    };
    for (const auto& each : cases) {
        open(NewBook());
        fill(each.seed, each.texts);
        EXPECT_EQ(fillCells(*frame, Cells(each.seed), Cells(each.target), each.inverted), kDone);
        // In expected strings a space parts columns, a bar parts rows and an underscore is an
        // empty cell. The other tests here read the same way.
        EXPECT_EQ(entries(each.target), each.filled) << each.texts[0];
    }
}

// The proposal takes the nearest run of numbers and ends at an earlier total, so that nothing is
// counted twice: for B6, the 3 and 4 behind =SUM(B1:B2) give B4:B5. A formula that merely contains
// SUM, such as =SUM(B1+5), is an amount like others. If the nearest thing is just the total of the
// numbers above it, those numbers are proposed again and not their total.
TEST_F(Data, AutoSumProposesTheNumbersNextToOneCell) {
    const struct {
        const char* range;
        std::vector<std::string> texts;
        const char *cell, *proposed;
    } cases[] = {
        {"B1:B4", {"", "1", "2", "3"}, "B5", "=SUM(B2:B4)"},
        {"B1:B4", {"1", "", "2", "3"}, "B6", "=SUM(B3:B5)"},
        {"B1:B4", {"1", "=SUBTOTAL(9,B1)", "2", "3"}, "B5", "=SUM(B3:B4)"},
        {"B1:B2", {"1", "=SUM(B1+5)"}, "B3", "=SUM(B1:B2)"},
        {"B1:B3", {"1", "2", "=B1+B2"}, "B5", "=SUM(B1:B2)"},
        {"B1:B5", {"1", "2", "=SUM(B1:B2)", "3", "4"}, "B6", "=SUM(B4:B5)"},
        {"B1:B4", {"1", "=SUM(B1)", "2", "3"}, "B5", "=SUM(B3:B4)"},
        // A tip, the tax on a subtotal, and a summary of other lists are amounts.
        {"B1:B3", {"1", "2", "=(B1+B2)*10%"}, "B4", "=SUM(B1:B3)"},
        {"B1:B4", {"1", "2", "=SUM(B1:B2)", "=B3*20%"}, "B5", "=SUM(B3:B4)"},
        {"B1:B5", {"1", "2", "=SUM(B1:B2)", "=B3", "=B3*20%"}, "B6", "=SUM(B4:B5)"},  // carried forward
        {"B1:B5", {"1", "2", "", "=SUM(B1:B2)", "=MAX(B1:B2)"}, "B6", "=SUM(B1:B3)"},
        {"B1:C5", {"1", "2", "3", "4", "", "", "=SUM(B1:B2)", "", "=SUM(C1:C2)", ""}, "B6", "=SUM(B4:B5)"},
        {"A2:C2", {"name", "1", "2"}, "D2", "=SUM(B2:C2)"},
        {"A1", {"text"}, "A2", "=SUM()"},
    };
    for (const auto& each : cases) {
        open(NewBook());
        fill(each.range, each.texts);
        select(each.cell);
        // With one cell selected the command begins an entry and writes nothing yet: the formula
        // waits in the field until press() commits it.
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{0}), kEntryHasBegun);
        EXPECT_EQ(field, each.proposed);
        press();
        // =SUM() without a range isn't accepted as an entry, so the cell stays empty.
        EXPECT_EQ(entries(each.cell), field == "=SUM()" ? "_" : each.proposed);
    }
}

// Totals go into the empty last row or column of the selection, or into the row below if it has
// none. In A1:C3 both are empty, so column C gets the totals of the rows, row 3 those of the
// columns, and the corner C3 covers row 3.
TEST_F(Data, AutoSumTotalsASelection) {
    const std::array<const char*, 3> cases[] = {
        {"A1:A3", "A3:B3", "=MAX(A1:A2) _"},
        {"A1:A2", "A3:B3", "=MAX(A1:A2) _"},
        {"C1:C2", "C1:C2", "=MAX(A1:B1)|=MAX(A2:B2)"},
        {"A3:B3", "A3:B3", "=MAX(A1:A2) =MAX(B1:B2)"},
        {"A1:C3", "B2:C3", "4 =MAX(A2:B2)|=MAX(B1:B2) =MAX(A3:B3)"},
        {"A1:B2", "B2:C3", "4 =MAX(A2:B2)|=MAX(B1:B2) _"},
        {"B:B", "B3", "=MAX(B1:B2)"},
    };
    fill("A1:B2", {"1", "2", "3", "4"});
    for (const auto& [selection, written, totals] : cases) {
        select(selection);
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{1}), kDone);
        EXPECT_EQ(entries(written), totals) << selection;
        // Another function takes the place of the first.
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{2}), kDone);
        // By now the first totals are formulas in the sheet. The second command has to know them
        // as totals and replace them, not reckon with them or write a further row.
        EXPECT_EQ(entries(written), std::regex_replace(totals, std::regex("MAX"), "MIN")) << selection;
        // And so it does again after undo.
        ask(EventCode::undo);
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{2}), kDone);
        EXPECT_EQ(entries(written), std::regex_replace(totals, std::regex("MAX"), "MIN")) << selection;
        // Takes back the second MIN and the MAX beneath it, so that the next selection starts from
        // the four numbers alone.
        for (int32_t step = 0; step < 2; ++step) ask(EventCode::undo);
    }
}

// Subtotals are left out where the amounts they add up are selected too: 1, 2, 3 and 4 give 10,
// not 20. In the second case the selection starts at the subtotal itself, so it counts as an
// amount, as do the 20% of it and =90-A5.
TEST_F(Data, AutoSumCountsEachSelectedAmountOnce) {
    const struct {
        std::vector<std::string> texts;
        const char *selection, *total;
    } cases[] = {
        {{"1", "2", "=SUM(A1:A2)", "3", "4", "=SUM(A4:A5)"}, "A1:A7", "=SUM(A1:A2,A4:A5)"},
        {{"1", "2", "=SUM(A1:A2)", "=A3*20%", "3", "=90-A5"}, "A3:A7", "=SUM(A3:A6)"},
        {{"1", "2", "3", "4", "5", "=A7*10%"}, "A1:A7", "_"},  // it would count itself
    };
    for (const auto& [texts, selection, total] : cases) {
        open(NewBook());
        fill("A1:A6", texts);
        fill("C1", {"=A7"});
        select(selection);
        ask(EventCode::sheetFunction, NumberEvent{0});
        EXPECT_EQ(entries("A7"), total);
    }
    // Still the workbook of the last case, where A6 reads A7, so a total in A7 would be circular.
    // C1 reads A7 as well and has to stay at 0.
    autoSum(*frame, 0);
    EXPECT_EQ(sheet().getCell(0, 2)->value(), xlsOperand(0.0)) << "it knows nothing of the refused total";
}

// Row 3 holds formulas that show a text, an error or a number. Whatever they show, their cells
// count as taken, and the total moves on to row 4. With A3:B3 selected, where both cells are
// taken, it goes to the right into C3.
TEST_F(Data, AutoSumWritesIntoEmptyCellsAlone) {
    const std::array<const char*, 4> cases[] = {
        {"=IF(A1>0,\"ok\",\"\")", "A1:A2", "A4", "=SUM(A1:A2)"},
        {"=A1/0", "A1:A2", "A4", "=SUM(A1:A2)"},
        {"=SUBTOTAL(9,A1:A2)", "A1:A2", "A4", "=SUM(A1:A2)"},
        {"=SUBTOTAL(9,A1:A2)", "A1:A3", "A4", "=SUM(A1:A2)"},
        {"=SUBTOTAL(1,A1:A2)", "A1:B3", "A4:B4", "=SUM(A1:A2) =SUM(B1:B2)"},
        {"=SUBTOTAL(1,A1:A2)", "A1:B4", "A4:B4", "=SUM(A1:A2) =SUM(B1:B2)"},
        {"=SUBTOTAL(1,A1:A2)", "A3:B3", "C3", "=SUM(A3:B3)"},
    };
    for (const auto& [last, selection, written, totals] : cases) {
        open(NewBook());
        fill("A1:B3", {"1", "2", "3", "4", last, "=IF(COUNT(B1:B2),\"ok\",\"\")"});
        const std::string before = entries("A1:B3");
        select(selection);
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{0}), kDone);
        EXPECT_EQ(entries("A1:B3"), before) << last << " " << selection;
        EXPECT_EQ(entries(written), totals) << last << " " << selection;
    }
}

TEST_F(Data, AutoSumTotalsColumnsBesideTheirLabels) {
    fill("A1:C3", {"", "Q1", "Q2", "Pens", "1", "2", "Pads", "3", "4"});
    // The label column gets no total, whether its cell is empty or already says Total. The columns
    // of numbers do, and their headings stay out of the sums.
    for (const std::string label : {"_", "Total"}) {
        if (label != "_") fill("A4", {label});
        select("A4:C4");
        EXPECT_EQ(ask(EventCode::sheetFunction, NumberEvent{0}), kDone);
        EXPECT_EQ(entries("A4:C4"), label + " =SUM(B2:B3) =SUM(C2:C3)");
        ask(EventCode::undo);
    }
}

// 40000 rows are more than a signed 16-bit row number can count. The expected order comes from the
// standard stable sort and is compared through the column that holds the old row numbers.
TEST_F(Data, ASortIsStableBeyondSixteenBitsAndIsUndone) {
    struct Row {
        int32_t first, second, place;
    };
    std::mt19937 random(1);
    std::vector<Row> rows;
    for (int32_t row = 0; row < 40000; ++row) {
        rows.push_back({int32_t(random() % 50), int32_t(random() % 50), row});
        // The old row number is stored twice: column C is sorted along with the keys, while column
        // D lies outside the range and must keep its order.
        for (int32_t col = 0; int32_t value : {rows[row].first, rows[row].second, row, row})
            sheet().setCellValue(row, col++, value);
    }
    std::ranges::stable_sort(rows, {}, [](const Row& row) { return std::pair(-row.second, row.first); });
    frame->sortRange = Cells("A:C");
    // Keys are column numbers that start at 1. A negative one sorts downwards and 0 adds no key:
    // here column B descending, then column A ascending, and equal rows keep their old order.
    ASSERT_EQ(ask(EventCode::sort, SortEvent{true, {-2, 1, 0}}), kDone);
    for (int32_t row = 0; row < 40000; ++row) {
        ASSERT_EQ(sheet().valueAt(row, 2), xlsOperand(rows[row].place));
        ASSERT_EQ(sheet().valueAt(row, 3), xlsOperand(row));
    }
    ask(EventCode::undo);
    EXPECT_EQ(shown("C39999:C40000"), "39998|39999");
}

TEST_F(Data, ASortTakesFormulasAndCommentsAlong) {
    fill("B2:D4", {"b", "2", "=C2*2", "", "9", "=C3*2", "A", "1", "=C4*2"});
    sheet().comments.addOrReplace({3, 1}, "first");
    frame->sortRange = findList(sheet(), Cells("C3"))->lines();
    // The list is three columns wide, so there is no fourth to sort by and nothing happens.
    EXPECT_EQ(ask(EventCode::sort, SortEvent{true, {4}}), kNothingDone);
    ask(EventCode::sort, SortEvent{true, {1}});
    // Letter case doesn't decide, so A comes before b, and the empty cell goes last. References to
    // a formula's own row move with it: =C4*2 becomes =C2*2 and still doubles the 1.
    EXPECT_EQ(shown("B2:D4"), "A 1 2|b 2 4|_ 9 18");
    EXPECT_EQ(sheet().comments.textAt({1, 1}), RefString("first"));
    frame->sortRange = Cells("B2:C4");
    // With false it is the columns that change places, by the values in their first row, where the
    // number 1 comes before the text A.
    ask(EventCode::sort, SortEvent{false, {1}});
    EXPECT_EQ(shown("B2:C4"), "1 A|2 b|9 _");
    // A merged block in the range makes the sort fail with -3 in place of tearing the block apart.
    sheet().merged.add(Cells("B4:C4"));
    EXPECT_EQ(ask(EventCode::sort, SortEvent{true, {1}}), -3);
}

TEST_F(Data, ASortTakesThePhotosOfItsRowsAlong) {
    fill("A1:B3", {"c", "3", "a", "1", "b", "2"});
    const auto add = [&](const xlsClientAnchor& corners, Placement placement = Placement::move) {
        xlsShapeBase& photo = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
        photo.anchor.setCorners(corners);
        photo.anchor.placement = placement;
        return &photo;
    };
    // The first two belong to row 1, the second although its lower edge reaches a little into row
    // 2. The third spans three rows and the last isn't bound to its cells, so neither has a row to
    // follow.
    const xlsShapeBase* const photos[] = {
        add({{0, 1}, 100, 20, 900, 200}), add({{0, 2, 1, 2}, 100, 20, 900, 40}),
        add({{0, 3, 2, 3}, 0, 0, 900, 200}), add({{0, 4}, 0, 0, 900, 200}, Placement::free)};
    const auto places = [&] {
        std::string all;
        for (const xlsShapeBase* photo : photos) all += NameOf(photo->anchor) + ' ';
        return all;
    };
    const std::string before = places();
    frame->sortRange = Cells("A1:B3");
    ask(EventCode::sort, SortEvent{true, {1}});
    // Rows c, a, b become a, b, c, so what stood on row 1 is found on row 3.
    EXPECT_EQ(places(), "B3 C3:C4 D1:D3 E1 ") << "beside the list, too, but not what lies on several rows";
    ask(EventCode::undo);
    EXPECT_EQ(places(), before);
}

// From one of its cells, and from its columns.
TEST_F(Data, HeadingsStayAboveWhatIsSorted) {
    // A heading is known by one of three signs: texts above numbers, a format that sets the first
    // row apart, or panes frozen below it. A first row with none of them is sorted like the
    // others, so pear ends below apple and fig.
    struct Table {
        std::vector<std::string> cells;
        std::function<void()> prepare;
        const char* sorted;
    };
    const auto makeBold = [&] {
        select("A1:B1");
        ask(EventCode::fontAttributes, FontEvent{.mask = 0x20, .flags = 0x400});
    };
    const auto freeze = [&] {
        select("A2");
        ask(EventCode::freezePanes);
    };
    const Table tables[] = {
        {{"Name", "Age", "Zoe", "30", "Ann", "40"}, [] {}, "Name Age|Ann 40|Zoe 30"},
        {{"Town", "Land", "Rome", "Italy", "Bern", "Swiss"}, makeBold, "Town Land|Bern Swiss|Rome Italy"},
        {{"Town", "Land", "Rome", "Italy", "Bern", "Swiss"}, freeze, "Town Land|Bern Swiss|Rome Italy"},
        {{"pear", "ripe", "fig", "dry", "apple", "red"}, [] {}, "apple red|fig dry|pear ripe"},
        {{"9", "x", "3", "y", "5", "z"}, [] {}, "3 y|5 z|9 x"},
    };
    for (const auto& [cells, prepare, sorted] : tables) {
        open(NewBook());
        fill("A1:B3", cells);
        prepare();
        for (const char* selected : {"B2", "A:B"}) {
            select(selected);
            frame->sortRange = findSortRange(*frame, false);
            ask(EventCode::sort, SortEvent{true, {1}});
            EXPECT_EQ(shown("A1:B3"), sorted) << selected;
            ask(EventCode::undo);
        }
    }
}

TEST_F(Data, TotalsStayBelowTheListThatIsSorted) {
    // A row of totals is told from data by what its formulas read. A sum over the list above, or
    // something reckoned from such a sum, ends the list. Sums over another list are data
    // themselves, so rows 7 and 8 of the summary form a list. Where groups follow one another, the
    // selected cell decides which is meant: B3 gives the first group, B9 the last.
    const struct {
        const char *name, *cell;
        std::vector<std::string> below;
        const char* list;
    } cases[] = {
        {"a total, and what is reckoned from it", "B3", {"Total", "=SUM(B2:B4)", "Each", "=B5/3"}, "A2:B4"},
        {"from the cell below", "A7", {"Total", "=SUM(B2:B4)", "Each", "=B5/3"}, "A2:B4"},
        {"whole columns", "A:B", {"Total", "=SUM(B2:B4)"}, "A2:B4"},
        {"all of its cells", "A1:B5", {"Total", "=SUM(B2:B4)"}, "A1:B4"},
        {"a total of totals", "B3", {"Net", "=SUM(B2:B4)", "Tax", "=B5*0.2", "Due", "=SUM(B5:B6)"}, "A2:B4"},
        {"each amount by its name", "B3", {"Total", "=B2+B3+B4"}, "A2:B4"},
        {"groups", "B3", {"Sum", "=SUM(B2:B4)", "d", "1", "e", "2", "Sum", "=SUM(B6:B7)"}, "A2:B4"},
        {"the last of them", "B9", {"Sum", "=SUM(B2:B4)", "d", "1", "e", "2", "Sum", "=SUM(B6:B7)"}, "A6:B7"},
        {"a summary of another list",
         "B8",
         {"", "", "Team", "Sum", "b", "=SUM(B2:B3)", "all", "=SUM(B2:B4)"},
         "A7:B8"},
        {"formulas of every row",
         "B3",
         {"=SUM(B2:B4)", "=SUM(B3:B4)", "=SUM(B3:B5)", "=SUM(B4:B5)"},
         "A2:B6"},
    };
    for (const auto& [name, cell, below, list] : cases) {
        open(NewBook());
        fill("A1:B4", {"Team", "Points", "b", "5", "a", "6", "c", "9"});
        fill("A5:B9", below);
        select(cell);
        // A cell or whole columns lead to a range without the heading, while a block selected by
        // hand keeps its first row and loses just the total.
        EXPECT_EQ(findSortRange(*frame, false), Cells(list)) << name;
    }
}

TEST_F(Data, FiltersAndChartsTakeAllGroupsOfTheListAroundACell) {
    // Unlike a sort range, this range includes the heading and the subtotal between two groups. It
    // ends at B6, above the total of the last group and the grand total, from whichever of these
    // cells the search begins.
    fill("A1:B8", {"Item", "Price", "Milk", "20", "Bread", "10", "Food", "=SUM(B2:B3)", "Taxi", "40", "Bus",
                   "30", "Trip", "=SUM(B5:B6)", "All", "=B4+B7"});
    for (const char* cell : {"A2", "B4", "B6", "A8"}) {
        select(cell);
        toggleAutoFilter(*frame);
        ASSERT_TRUE(sheet().autoFilterInfo) << cell;
        EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("A1:B6")) << cell;
        // Takes the filter off again, so that the chart must find the range without its help.
        toggleAutoFilter(*frame);
        ASSERT_EQ(ask(EventCode::insertChart, InsertChartEvent{.seriesIn = 1}), kDone);
        const auto& object = *chart::xlsChartObject::of(xlsDrawingList::objectsOf(sheet()).front().get());
        EXPECT_EQ(chart::getDataRange(object)->area.range, Cells("A1:B6")) << cell;
        ask(EventCode::undo);
    }
    select("B6");
    toggleAutoFilter(*frame);
    ASSERT_EQ(sendFilterCommand(*frame, {0, true, "Ascending"}), kDone);
    // Each group is sorted above its own subtotal: Bread and Milk stay above Food, Bus and Taxi
    // above Trip.
    EXPECT_EQ(shown("A2:B8"), "Bread 10|Milk 20|Food 30|Bus 30|Taxi 40|Trip 70|All 100");
}

// Puts a filter on a small list in A1:B5: pear 10, Apple 2, pear 2 and apple 7 below two headings.
// Tests send choices as the menu would, then read back the items of the menu and the rows that are
// still visible.
class Filter : public EditedBook {
protected:
    Filter() {
        fill("A1:B5", {"fruit", "n", "pear", "10", "Apple", "2", "pear", "2", "apple", "7"});
        select("B3");
        toggleAutoFilter(*frame);
    }
    // isFixed tells the commands All, Ascending and Descending from a cell value that happens to
    // have the same text.
    int32_t choose(int32_t menu, const char* text, bool isFixed = false) {
        return sendFilterCommand(*frame, {menu, isFixed, text});
    }
    std::string menu(int32_t index) {
        std::string all;
        for (const VxFilterMenuItem& item : buildFilterMenu(sheet(), index))
            all += std::string(item.checked ? " +" : " ") + item.text.text();
        return all;
    }
    std::string rowsShown() {
        std::string all;
        // Looks at rows 2 to 5 alone. Rows that are added below the list don't appear here and
        // need isRowHidden().
        for (int32_t row = 1; row < 5; ++row)
            all += sheet().isRowHidden(row) ? "" : shown(NameOf({row, 0, row, 1})) + ";";
        return all;
    }
};

TEST_F(Filter, ItsColumnsHoldTogetherAlsoAfterASave) {
    // Numbers are listed by size, with 10 behind 7, and the 2 that stands in two rows is listed
    // once.
    EXPECT_EQ(menu(1), " +All Ascending Descending +2 +7 +10");
    // pear is a value and no command, and there is no third column. Both choices must be refused.
    EXPECT_EQ(choose(0, "pear", true), kNothingDone);
    EXPECT_EQ(choose(2, "All", true), kNothingDone);
    choose(1, "2");
    choose(0, "Apple");
    // Both columns have to agree: Apple alone would also let apple 7 through, and 2 alone also
    // pear 2.
    EXPECT_EQ(rowsShown(), "Apple 2;");

    const TestFolder folder;
    // The second file is saved from the workbook that was read out of the first, so the undo at
    // the end of the loop has to bring back the choice in column A.
    for (const char* name : {"filtered.xlsx", "filtered.xls"}) {
        ASSERT_EQ(frame->save(folder / name), kDone);
        open(WorkbookOpen(folder / name));
        frame->getWorkbook().loadAllSheets();
        EXPECT_EQ(rowsShown(), "Apple 2;");
        EXPECT_EQ(menu(0), " All Ascending Descending +Apple pear") << name;
        choose(0, "All", true);
        EXPECT_EQ(rowsShown(), "Apple 2;pear 2;") << name;
        ask(EventCode::undo);
    }
}

TEST_F(Filter, BeginsAtTheHeadingsThatAreSelected) {
    // Switches off the filter of the fixture; otherwise the first toggle below would end that one
    // and begin none.
    toggleAutoFilter(*frame);
    fill("D1:E5", {"Flats of this year", "", "City", "Rent", "Rome", "5", "Bern", "7", "Sum", "=SUM(E3:E4)"});
    for (const auto& [selected, filtered] : {std::pair("D2:E4", "D2:E4"),
                                             {"D2:E2", "D2:E4"},
                                             {"E2:E3", "E2:E3"},
                                             {"D3", "D2:E4"},
                                             {"D5:E5", "D2:E4"},
                                             {"D:E", "D2:E4"}}) {
        select(selected);
        toggleAutoFilter(*frame);
        // Headings selected with rows beneath them are taken as they stand. Headings alone, a
        // single cell, the row of the sum or whole columns lead to the entire list D2:E4. The
        // title above it and the sum below stay outside.
        EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells(filtered)) << selected;
        toggleAutoFilter(*frame);
    }
}

TEST_F(Filter, RowsWrittenBelowItBelongToItButNotTheirTotal) {
    fill("A6:B8", {"fig", "4", "pear", "1", "Total", "=SUM(B2:B7)"});
    EXPECT_EQ(menu(0), " +All Ascending Descending +Apple +fig +pear");
    choose(0, "fig");
    // None of the old rows is fig. Of the new ones row 6 matches and row 7 doesn't; row 8 totals
    // the list, so no choice hides it.
    EXPECT_EQ(rowsShown(), "");
    EXPECT_FALSE(sheet().isRowHidden(5));
    EXPECT_TRUE(sheet().isRowHidden(6));
    EXPECT_FALSE(sheet().isRowHidden(7));
    choose(0, "All", true);
    EXPECT_FALSE(sheet().rowRuns.hasHidden(0, kLastRow));
    // Takes back both choices. The range had grown with the first of them and has to shrink with
    // it.
    ask(EventCode::undo);
    ask(EventCode::undo);
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("A1:B5"));
}

// C1 continues the row of headings, so the column joins the list, and Rome has to move with pear
// 10 when the rows are sorted. D7 touches neither and stays outside.
TEST_F(Filter, AColumnWrittenBehindItStaysWithItsRows) {
    enter("C1", "from");
    enter("C2", "Rome");
    enter("D7", "no part of it");
    choose(1, "Ascending", true);
    EXPECT_EQ(shown("A2:C5"), "Apple 2 _|pear 2 _|apple 7 _|pear 10 Rome");
    // One undo for the sort and three for the entries, after which the range has its old width
    // again.
    for (int32_t step = 0; step < 4; ++step) ask(EventCode::undo);
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("A1:B5"));
}

// A sum over a column of the list isn't the value of one row, even below a heading. If its column
// joined the filter, sorting would carry the total away from C3.
TEST_F(Filter, ATotalWrittenBehindItStaysWhereItIs) {
    for (const char* heading : {"", "Total"}) {
        enter("C1", heading);
        enter("C3", "=SUM(B2:B5)");
        EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("A1:B5"));
        choose(1, "Ascending", true);
        EXPECT_EQ(entries("C2:C5"), "_|=SUM(B2:B5)|_|_");
        enter("C3", "");
    }
    // This formula reads its own row besides a fixed range, so it belongs to that row. Apple 2
    // goes from row 2 to row 4, and B2 becomes B4 while B$2:B$5 stays.
    enter("C2", "=B2/SUM(B$2:B$5)");
    choose(1, "Descending", true);
    EXPECT_EQ(entries("C2:C5"), "_|_|=B4/SUM(B$2:B$5)|_") << "a share of each row";
}

TEST_F(Filter, ListsAValueOnceInAnyAlphabet) {
    fill("A2:A3", {"Яблоко", "ЯБЛОКО"});
    // The two spellings differ in case alone and share one item, and choosing it shows both rows.
    EXPECT_EQ(menu(0), " +All Ascending Descending +apple +pear +Яблоко");
    choose(0, "Яблоко");
    EXPECT_EQ(rowsShown(), "Яблоко 10;ЯБЛОКО 2;");
}

TEST_F(Filter, SortsBeneathItsChoiceAndAllHidesWhatItHasShown) {
    choose(0, "pear");
    choose(1, "Ascending", true);
    EXPECT_EQ(rowsShown(), "pear 2;pear 10;");
    choose(0, "All", true);
    // The sort went through the hidden rows as well, so the entire column turns out to be in order
    // once it is shown.
    EXPECT_EQ(shown("B1:B5"), "n|2|2|7|10");
    // With everything shown, All works like a checked box: choosing it again clears the values and
    // hides their rows.
    choose(0, "All", true);
    EXPECT_EQ(rowsShown(), "");
}

TEST_F(Filter, SortsEachGroupAboveItsTotalAlsoIfThatIsOfOneLine) {
    // A total of one row still closes its group, so z stays above its sum and isn't sorted behind
    // a and b. SUMPRODUCT makes no total; its row is an item like others, and as its references to
    // row 2 don't follow it, 9 * 9 remains 81.
    for (const char* total : {"=SUM(B2)", "=SUBTOTAL(9,B2:B2)", "=AVERAGE(B2)"}) {
        fill("A2:B5", {"z", "9", "sum", total, "b", "=SUMPRODUCT(B2:C2,B2:C2)", "a", "1"});
        choose(0, "Ascending", true);
        EXPECT_EQ(shown("A2:B5"), "z 9|sum 9|a 1|b 81");
    }
}

TEST_F(Filter, AllShowsRowsThatWereHiddenBefore) {
    sheet().setRowsHidden(2, 3, true);
    choose(0, "All", true);
    EXPECT_EQ(rowsShown(), "pear 10;Apple 2;pear 2;apple 7;");
}

TEST_F(Filter, ShowsTheRowsThatItHidWhenItEnds) {
    choose(0, "pear");
    const std::string before = dump();
    toggleAutoFilter(*frame);
    EXPECT_FALSE(sheet().autoFilterInfo);
    EXPECT_EQ(rowsShown(), "pear 10;Apple 2;pear 2;apple 7;");
    ask(EventCode::undo);
    EXPECT_EQ(dump(), before);

    choose(0, "All", true);
    // No choice is active here, so row 2 is hidden by hand and not by the filter, and ending the
    // filter mustn't show it.
    sheet().setRowsHidden(1, 1, true);
    toggleAutoFilter(*frame);
    EXPECT_EQ(rowsShown(), "Apple 2;pear 2;apple 7;");
    ask(EventCode::undo);
    sheet().setRowsHidden(1, 1, false);

    choose(0, "pear");
    const std::string filtered = dump();
    // Deleting the row of headings or both columns ends the filter, and the rows it had hidden
    // mustn't stay hidden without it. Of rows 1 to 5 just the visible ones are deleted, so Apple 2
    // and apple 7 survive.
    for (const auto& [deleted, left] : {std::pair("1:5", "Apple 2|apple 7|_ _"), {"A:B", "_ _|_ _|_ _"}}) {
        const bool areRows = *deleted == '1';
        select(deleted);
        ask(areRows ? EventCode::insertRows : EventCode::insertColumns, SheetInsertEvent{.kind = 1});
        EXPECT_FALSE(sheet().autoFilterInfo);
        EXPECT_FALSE(sheet().rowRuns.hasHidden(0, kLastRow));
        EXPECT_EQ(entries("A1:B3"), left);
        ask(EventCode::undo);
        EXPECT_EQ(dump(), filtered);
    }

    // A column takes its condition along.
    choose(1, "10");
    // Deletes column A and reports which rows of the old column B, now in A, are visible.
    const auto shownWithoutFirstColumn = [&] {
        select("A:A");
        ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1});
        const std::string rows = rowsShown();
        ask(EventCode::undo);
        return rows;
    };
    EXPECT_EQ(shownWithoutFirstColumn(), "10 _;");
    choose(1, "All", true);
    // The choice of pear goes with its column, and the numbers have no condition left, so the four
    // rows are visible.
    EXPECT_EQ(shownWithoutFirstColumn(), "10 _;2 _;2 _;7 _;");
    EXPECT_EQ(dump(), filtered);
}

TEST_F(Filter, KeepsAConditionOfItsFileAndOpensItsMenuAtATap) {
    // A condition of the kind a file may bring: more than 5. It has to hold beside a choice in the
    // other column, so pear 10 stays while pear 2 is hidden.
    sheet().autoFilterInfo->columns.push_back(
        {.columnId = 1, .customFilters = {{FilterOperatorCode::greaterThan, 5}}});
    choose(0, "pear");
    EXPECT_EQ(rowsShown(), "pear 10;");
    // The button is at the right end of the heading, so a tap slightly inside the right border
    // hits it.
    const VxPoint button(boxOf("B1").right() - 3, boxOf("B1").centerY());
    drag(button, button);
    EXPECT_EQ(frame->filterMenus.focused, 1);
    EXPECT_EQ(frame->filterMenus[1].items.size(), 6u);
    EXPECT_EQ(frame->filterMenus[1].cell, boxOf("B1").corners());
    frame->view().setScrollPosition({9, 0});
    // Places are worked out anew after scrolling. A heading that is out of sight leaves its menu
    // with the default place, which no tap would match by mistake.
    publishOverlay(*frame);
    EXPECT_EQ(frame->filterMenus[1].cell, VxFilterMenu().cell);
    showSheet(1);
    EXPECT_EQ(frame->filterMenus.getCount(), 0);
}

TEST_F(Filter, AHiddenButtonIsNoConditionAndStaysHidden) {
    // An entry that merely hides the button filters nothing, so the menu shows each value as
    // checked. It has to outlive a choice and its removal, without keeping the filter marked as
    // active.
    sheet().autoFilterInfo->columns = {{.columnId = 0, .hidesButton = true}};
    EXPECT_EQ(menu(0), " +All Ascending Descending +Apple +pear");
    choose(0, "pear");
    EXPECT_EQ(menu(0), " All Ascending Descending Apple +pear");
    choose(0, "All", true);
    EXPECT_FALSE(sheet().autoFilterInfo->filterMode);
    EXPECT_TRUE(sheet().autoFilterInfo->columns.at(0).onlyHidesButton());
}

TEST_F(Filter, WhatAnUnknownConditionHasHiddenStaysSo) {
    // The entry for column 1 says nothing of its condition, and column 9 lies outside the filter.
    // Row 2 is pear 10, hidden as if by that unknown condition. Neither pear nor All in column A
    // may show it, as the other column could still exclude it.
    sheet().autoFilterInfo->columns = {{.columnId = 1}, {.columnId = 9, .values = {"outside"}}};
    sheet().setRowsHidden(1, 1, true);
    choose(0, "pear");
    EXPECT_EQ(rowsShown(), "pear 2;");
    choose(0, "All", true);
    EXPECT_EQ(rowsShown(), "Apple 2;pear 2;apple 7;");
}

TEST_F(Filter, CommandsLeaveTheRowsThatItHides) {
    enter("D1", "=B3+SUM(B2:B5)");
    choose(0, "pear");
    const std::string before = dump();
    // Runs one command on the filtered list and returns the cells that it leaves. On the way it
    // checks that undo restores the sheet and that redo leads to the same result. It ends with an
    // undo, so these calls don't depend on one another.
    const auto whatIsLeftAfter = [&](const char* cells, EventCode command, AnyRecord record = {}) {
        select(cells);
        EXPECT_EQ(ask(command, record), kDone);
        std::string left = entries("A1:B5") + " " + entries("D1");
        ask(EventCode::undo);
        EXPECT_EQ(dump(), before);
        ask(EventCode::redo);
        EXPECT_EQ(entries("A1:B5") + " " + entries("D1"), left);
        ask(EventCode::undo);
        return left;
    };
    EXPECT_EQ(whatIsLeftAfter("A2:B5", EventCode::clearContents),
              "fruit n|_ _|Apple 2|_ _|apple 7 =B3+SUM(B2:B5)");
    EXPECT_EQ(whatIsLeftAfter("2:5", EventCode::clearAll), "fruit n|_ _|Apple 2|_ _|apple 7 =B3+SUM(B2:B5)");
    // Rows 2 and 4 are deleted around the hidden row 3, and the formula in D1 follows: its B3
    // becomes B2, and B2:B5 shrinks to B2:B3.
    EXPECT_EQ(whatIsLeftAfter("A2:A4", EventCode::insertRows, SheetInsertEvent{.kind = 1}),
              "fruit n|Apple 2|apple 7|_ _|_ _ =B2+SUM(B2:B3)");
    // Kind 0 closes the gap sideways: B2 and B4 get the empty cells of column C, while the hidden
    // rows keep 2 and 7.
    EXPECT_EQ(whatIsLeftAfter("B2:B5", EventCode::shiftCells, SheetInsertEvent{.kind = 0}),
              "fruit n|pear _|Apple 2|pear _|apple 7 =B3+SUM(B2:B5)");
    EXPECT_EQ(whatIsLeftAfter("B2:B5", EventCode::sheetFormat, SheetFormatEvent{.category = 5}),
              "fruit n|pear 1000%|Apple 2|pear 200%|apple 7 =B3+SUM(B2:B5)");

    // From here on the changes build on one another. The fill writes to B4 and passes over B3 and
    // B5.
    fillCells(*frame, Cells("B2"), Cells("B3:B5"), false);
    EXPECT_EQ(entries("B2:B5"), "10|2|10|7");
    select("B2");
    ask(EventCode::copy);
    select("A2:A5");
    ask(EventCode::paste, ClipboardEvent{.text = result.clipboard.text});
    EXPECT_EQ(entries("A2:A5"), "10|Apple|10|apple");

    fill("C2:C5", {"=B2", "=B3", "=B4", "=B5"});
    select("B2:C5");
    ask(EventCode::copy);
    // Hidden rows are neither in the text nor in the pasted block, where the two visible rows come
    // to lie next to each other.
    EXPECT_EQ(result.clipboard.text, "10\t10\n10\t10\n");
    select("E7");
    ask(EventCode::paste, ClipboardEvent{.text = result.clipboard.text});
    EXPECT_EQ(entries("E7:F9"), "10 =E7|10 =E8|_ _");

    select("D2");
    // Lines from another application are spread over the visible rows 2, 4 and 6.
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{.text = "from\nanother\napp"}), kDone);
    EXPECT_EQ(entries("D2:D6"), "from|_|another|_|app");
    ask(EventCode::undo);

    // D3 is hidden and would vanish in the merged block unseen, so nothing is merged.
    select("D2:D3");
    EXPECT_EQ(ask(EventCode::mergeSheetCells), kNothingDone);
    select("E7:F8");
    ask(EventCode::cut);
    const ClipboardEvent cut{.text = result.clipboard.text};
    // Cut cells move as one block and can't be spread over visible rows. A target with hidden rows
    // is refused, in pasting with an error and in dragging by doing nothing. From row 7 on nothing
    // is hidden, and the same cut succeeds, so the refusal hasn't used it up.
    select("A2");
    EXPECT_EQ(ask(EventCode::paste, cut), -1);
    EXPECT_EQ(moveCells(*frame, Cells("C7:C8"), Cells("A2").topLeft(), false), kNothingDone);
    select("A7");
    EXPECT_EQ(ask(EventCode::paste, cut), kDone);
    EXPECT_EQ(entries("A7:B8"), "10 =A7|10 =A8");

    enter("B4", "2");
    // A single cell, a range of equal size and the whole column have to lead to the same: the two
    // visible values land in rows 2 and 4, and nothing is written to D3.
    for (const char* target : {"D2", "D2:D5", "D:D"}) {
        const bool isColumn = std::string_view(target) == "D:D";
        select(isColumn ? "B:B" : "B2:B5");
        ask(EventCode::copy);
        select(target);
        ask(EventCode::paste, ClipboardEvent{.text = result.clipboard.text});
        EXPECT_EQ(entries("D2:D6"), "10|_|2|_|_") << target;
        ask(EventCode::undo);
        EXPECT_EQ(entries("D1:D3"), "=B3+SUM(B2:B5)|_|_");
    }
}

TEST_F(Filter, CellsCutFromAnotherSheetLeaveTheRowsThatItHides) {
    choose(0, "pear");
    showSheet(1);
    enter("A2", "from the same row");
    select("A2:A3");
    ask(EventCode::cut);
    showSheet(0);
    select("A2");
    const std::string before = dump();
    // The block from the other sheet would cover A3, which is hidden here, so the paste fails and
    // leaves the sheet as it was.
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{.text = result.clipboard.text}), -1);
    EXPECT_EQ(dump(), before);
}

TEST_F(Filter, ReplacingAndJumpingKeepToTheRowsThatAreSeen) {
    enter("B5", "2");
    choose(0, "pear");
    frame->change([&](xlsSSUndoableEdit& edit) {
        return xlsFindContext("2", {.inEntries = true}).replaceAll(sheet(), "two", edit);
    });
    // B3 and B5 hold a 2 as well, but in hidden rows.
    EXPECT_EQ(entries("B1:B5"), "n|10|2|two|2");
    select("B2");
    // The jump to the end of the filled cells stops at B4, the last of them that can be seen.
    ask(EventCode::caretDown, KeyEvent{.modifier = kControl});
    EXPECT_EQ(selected(), "B4");
}

TEST_F(Filter, EnterGoesToTheNextRowThatIsSeen) {
    choose(0, "pear");
    select("B2");
    // Rows 3 and 5 are hidden, so the entries go to B2, B4 and B6, the last of which is already
    // below the list.
    for (const char* typed : {"1", "2", "3"}) {
        type(typed);
        press();
    }
    EXPECT_EQ(entries("B1:B6"), "n|1|2|2|7|3");
    // With the rest of the sheet hidden there is no row to go to, and the selection stays.
    sheet().setRowsHidden(6, kLastRow, true);
    select("B6");
    press();
    EXPECT_EQ(selected(), "B6");
}

TEST_F(Filter, OnAProtectedSheetTheDeleteKeyLeavesThemToo) {
    // Cells are unlocked first, as protection would otherwise refuse the deletion whether or not a
    // filter is on.
    sheet().changeFormats(Cells("A2:B5"), [](xlsXF& xf) { xf.locked = false; });
    choose(0, "pear");
    ask(EventCode::protectSheet);
    select("A2:B5");
    EXPECT_EQ(ask(EventCode::deleteCharacter), kDone);
    EXPECT_EQ(entries("A1:B5"), "fruit n|_ _|Apple 2|_ _|apple 7");
}

TEST_F(Filter, AFillMergesOnlyCellsThatAreSeen) {
    sheet().merged.add(Cells("D3:E3"));
    choose(0, "pear");
    const auto mergedAfterAFill = [&] {
        fillCells(*frame, Cells("D2:E2"), Cells("D3:E5"), false);
        std::string all;
        for (const xlsCellRange& block : sheet().merged.ranges()) all += NameOf(block) + " ";
        ask(EventCode::undo);
        return all;
    };
    // The source isn't merged at first, and filling over D3:E3 would part it if row 3 weren't
    // hidden. Then the merged source D2:E2 is repeated in row 4 alone, between the hidden rows 3
    // and 5.
    EXPECT_EQ(mergedAfterAFill(), "D3:E3 ");
    sheet().merged.assign({Cells("D2:E2")});
    EXPECT_EQ(mergedAfterAFill(), "D2:E2 D4:E4 ");
    EXPECT_EQ(sheet().merged.ranges().size(), 1);
}

// In files, hidden rows often have no height.
TEST_F(Filter, CopiedRowsCanBeSeenWhereTheyArePasted) {
    choose(0, "pear");
    // Row 7 is hidden by hand with a size of 0, rows 3 and 5 by the filter. A size of 0 mustn't
    // come along with the copy, or the pasted row couldn't be seen even when it isn't marked as
    // hidden.
    sheet().rowRuns.setSize(6, 6, 0);
    sheet().setRowsHidden(6, 6, true);
    select("2:9");
    ask(EventCode::copy);
    select("21:21");
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{.text = result.clipboard.text}), kDone);
    for (int32_t row = 20; row < 30; ++row) EXPECT_GT(sheet().rowRuns.seek(row).size, 0) << row;
}

TEST_F(Filter, RowsStayHiddenByItWhenAllAreSizedOrFitted) {
    // Row 7 is hidden by hand, rows 3 and 5 by the filter. A height for rows 1 to 9 shows the
    // first, but what the filter excludes must stay hidden.
    sheet().setRowsHidden(6, 6, true);
    xlsShapeBase& below = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    below.anchor = {twipsToAnchor(sheet(), {0, 6000, 2000, 900}), Placement::free};
    choose(0, "pear");
    // The free shape lies below the rows that are resized. Its anchor is made of cells, so it has
    // to be reckoned anew for the shape to stay where it is.
    const int32_t place = anchorToTwips(sheet(), below.anchor).y;
    select("1:9");
    EXPECT_EQ(ask(EventCode::rowHeight, SheetLinesEvent{.value = 30}), kDone);
    EXPECT_EQ(rowsShown(), "pear 10;pear 2;");
    EXPECT_FALSE(sheet().isRowHidden(6));
    EXPECT_NEAR(anchorToTwips(sheet(), below.anchor).y, place, 10);
    sheet().setRowsHidden(6, 6, true);
    EXPECT_EQ(ask(EventCode::rowHeight, SheetLinesEvent{.fit = true}), kDone);
    EXPECT_EQ(rowsShown(), "pear 10;pear 2;");
    EXPECT_FALSE(sheet().isRowHidden(6));
    // By the border of its heading.
    for (const std::optional<int32_t> height : {std::optional(900), std::optional<int32_t>()}) {
        EXPECT_EQ(resizeLine(*frame, Lines::rows, 1, height), kDone);
        EXPECT_EQ(rowsShown(), "pear 10;pear 2;");
    }
}

// By hand and by a filter.
TEST_F(Filter, RowsThatAreShownAgainFitTheirTexts) {
    // Sets the font size of A3 and returns the size stored for its row.
    const auto heightAt = [&](uint16_t fontSize) {
        select("A3");
        ask(EventCode::fontAttributes, FontEvent{.size = fontSize, .mask = 4});
        return sheet().rowRuns.seek(2).size;
    };
    const int32_t high = heightAt(40), low = heightAt(20);
    EXPECT_GT(high, low);
    ask(EventCode::showRows, SheetLinesEvent{0});
    // The font grows while the row is hidden. Its height has to be right once the row is shown:
    // the one that was measured with this font, not the low one from before.
    heightAt(40);
    EXPECT_TRUE(sheet().isRowHidden(2));
    ask(EventCode::showRows, SheetLinesEvent{1});
    EXPECT_EQ(sheet().getRowHeight(2), high);

    heightAt(20);
    choose(0, "pear");
    heightAt(40);
    EXPECT_TRUE(sheet().isRowHidden(2));
    choose(0, "All", true);
    EXPECT_EQ(sheet().getRowHeight(2), high);
}

TEST_F(Data, WiderColumnsStretchOnlyObjectsThatAreSizedWithTheirCells) {
    std::vector<xlsShapeBase*> shapes;
    // One shape for each way of being bound to cells, with the same box, so that differences come
    // from the placement alone.
    for (const Placement placement : {Placement::moveAndSize, Placement::move, Placement::free}) {
        shapes.push_back(xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet())));
        shapes.back()->anchor = {twipsToAnchor(sheet(), {1500, 300, 4000, 900}), placement};
    }
    const auto places = [&] {
        std::vector<SheetRect> all;
        for (const xlsShapeBase* shape : shapes) all.push_back(anchorToTwips(sheet(), shape->anchor));
        return all;
    };
    const std::vector<SheetRect> before = places();
    select("A:C");
    EXPECT_EQ(ask(EventCode::columnWidth, SheetLinesEvent{.value = 200}), kDone);
    const std::vector<SheetRect> after = places();
    // The first grows with the columns beneath it. The second moves to the right with its first
    // column but keeps its width, and the third does neither.
    EXPECT_GT(after[0].width, 2 * before[0].width);
    EXPECT_NEAR(after[1].width, before[1].width, 10);
    EXPECT_GT(after[1].x, before[1].x + 2000);
    EXPECT_NEAR(after[2].width, before[2].width, 10);
    EXPECT_NEAR(after[2].x, before[2].x, 10);
    ask(EventCode::undo);
    EXPECT_EQ(places(), before);

    // Nor do narrow ones that take the place of a wide one beneath them.
    sheet().colRuns.setSize(3, 3, 4000);
    const std::vector<SheetRect> wide = places();
    select("C:C");
    // A new column C pushes the wide column D to the right. The first shape widens with it; the
    // others have to keep their widths although different columns now lie beneath them.
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true});
    const std::vector<SheetRect> shifted = places();
    EXPECT_GT(shifted[0].width, wide[0].width + 500);
    EXPECT_NEAR(shifted[1].width, wide[1].width, 10);
    EXPECT_NEAR(shifted[2].width, wide[2].width, 10);
    ask(EventCode::undo);
    EXPECT_EQ(places(), wide);
}

TEST_F(Data, AGroupIsOneObjectForTheRowsBeneathIt) {
    constexpr int32_t kTop = 600, kBottom = 3000;
    // The kind of 2 below is the number of rows inserted, so a group that is sized with its cells
    // grows by two default heights.
    const int32_t added = 2 * sheet().rowRuns.defaultSize();
    for (const Placement placement : {Placement::moveAndSize, Placement::move, Placement::free}) {
        std::vector<xlsShapeBase*> members;
        for (const SheetRect& box : {SheetRect{1500, kTop, 900, 900}, {2400, kBottom - 900, 900, 900}}) {
            members.push_back(xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet())));
            members.back()->anchor = {twipsToAnchor(sheet(), box), placement};
            // A number of its own for each placement keeps the groups apart, as the earlier ones
            // remain on the sheet.
            members.back()->groupId = 1 + static_cast<int32_t>(placement);
        }
        const auto expectHeight = [&](int32_t height) {
            // Each member is 900 high in a group of 2400 and has to keep this share of 3/8. The
            // group is stretched as one object, so both members grow alike, wherever the new rows
            // lie.
            const int32_t each = 900 * height / (kBottom - kTop);
            const SheetRect first = anchorToTwips(sheet(), members[0]->anchor),
                            last = anchorToTwips(sheet(), members[1]->anchor);
            EXPECT_NEAR(first.y, kTop, 4);
            EXPECT_NEAR(first.height, each, 6);
            EXPECT_NEAR(last.height, each, 6);
            EXPECT_NEAR(last.bottom(), kTop + height, 4);
        };
        select("7:7");
        ask(EventCode::insertRows, SheetInsertEvent{.kind = 2, .insert = true});
        expectHeight(kBottom - kTop + (placement == Placement::moveAndSize ? added : 0));
        ask(EventCode::undo);
        expectHeight(kBottom - kTop);
    }
}

TEST_F(Data, HiddenRowsStretchOnlyObjectsThatAreSizedWithTheirCells) {
    const auto add = [&](Placement placement) {
        xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
        shape.anchor = {twipsToAnchor(sheet(), {1500, 600, 900, 1500}), placement};
        return &shape;
    };
    const xlsShapeBase &free = *add(Placement::free), &moved = *add(Placement::move);
    struct Step {
        const char* rows;
        uint16_t shown;
        bool isFirstRowHidden;
    };
    // The steps build on one another, with 0 hiding rows and 1 showing them, so a drift in one
    // step would be carried into the next.
    for (const auto& [rows, shown, isFirstRowHidden] : {Step{"4:5", 0, false},
                                                        {"3:7", 0, true},
                                                        {"2:9", 1, false},
                                                        {"1:20", 0, true},
                                                        {"3:4", 1, false},
                                                        {"1:20", 1, false}}) {
        select(rows);
        ask(EventCode::showRows, SheetLinesEvent{shown});
        const SheetRect place = anchorToTwips(sheet(), moved.anchor);
        // With its first row hidden the shape may have collapsed to nothing. If it still has a
        // height, this must be the full one.
        if (!isFirstRowHidden || place.height > 0) {
            EXPECT_NEAR(place.height, 1500, 8) << rows;
        }
        // The first row of the anchor mustn't wander while it is hidden, or showing the rows
        // wouldn't bring the shape back to its place.
        EXPECT_EQ(moved.anchor.firstRow, 2);
        EXPECT_NEAR(anchorToTwips(sheet(), free.anchor).y, 600, 4) << rows;
        EXPECT_NEAR(anchorToTwips(sheet(), free.anchor).height, 1500, 8) << rows;
    }
}

TEST_F(Data, AFormatIsAlsoThatOfWordsWithTheirOwn) {
    xlsWorkbook& workbook = frame->getWorkbook();
    // The text gets a font run of its own from the first letter on, so changing the font of the
    // cell alone would leave what is seen as it was.
    const uint16_t red = workbook.addFont({.name = "Arial", .color = ExplicitColor(0xFF0000)});
    sheet().createCellAt(0, 0).setRichText(
        "all red", std::make_shared<const std::vector<RichRun>>(std::vector<RichRun>{{0, red}}));
    const auto font = [&] { return workbook.fonts[sheet().getCell(0, 0)->richRuns().front().font]; };
    select("A1");
    // The mask names size and bold but not the colour, which has to stay red. A size of 20 points
    // is stored as 400 twentieths.
    ask(EventCode::fontAttributes, FontEvent{.size = 20, .mask = 4 | 0x20, .flags = 0x400});
    EXPECT_TRUE(font().bold);
    EXPECT_EQ(font().height, 400);
    EXPECT_EQ(font().color, ExplicitColor(0xFF0000));
    ask(EventCode::undo);
    EXPECT_FALSE(font().bold);
    ask(EventCode::clearFormats);
    EXPECT_TRUE(sheet().getCell(0, 0)->richRuns().empty());
    EXPECT_EQ(shown("A1"), "all red");
}

TEST_F(Data, WordsKeepTheirFontsWhenTheTextAroundThemIsEdited) {
    const uint16_t red = frame->getWorkbook().addFont({.name = "Arial", .color = ExplicitColor(0xFF0000)});
    const uint16_t blue = frame->getWorkbook().addFont({.name = "Arial", .color = ExplicitColor(0x0000FF)});
    // Each run gives the place where a font begins: red from 4, font 0 for the space at 7 and blue
    // from 8.
    const std::vector<RichRun> fonts{{4, red}, {7, 0}, {8, blue}};
    const struct {
        const char* typed;
        std::vector<RichRun> fonts;
    } cases[] = {
        {"The red blue", fonts},
        {"Their red blue", {{6, red}, {9, 0}, {10, blue}}},
        {"The reddish blue", {{4, red}, {11, 0}, {12, blue}}},
        {"The pink blue", {{4, red}, {8, 0}, {9, blue}}},
        {"The blue", {{4, blue}}},
        {"The red", {{4, red}}},
        {"red blue", {{0, red}, {3, 0}, {4, blue}}},
        {"The red blue\xF0\x9F\x98\x80", fonts},
        {"Tulips are", {}},
        {"12", {}},
        {"=\"The red blue\"", {}},
    };
    // Runs outside the edited part keep their fonts and move by the difference in length: Their is
    // two letters longer than The, so the runs begin at 6, 9 and 10. A word put in place of
    // another takes over its font, so pink is red from 4 to 8. Quite another text, a number and a
    // formula keep no runs.
    for (const auto& each : cases) {
        sheet().createCellAt(0, 0).setRichText("The red blue",
                                               std::make_shared<const std::vector<RichRun>>(fonts));
        const std::string before = dump();
        enter("A1", each.typed);
        EXPECT_TRUE(std::ranges::equal(sheet().getCell(0, 0)->richRuns(), each.fonts)) << each.typed;
        if (each.fonts == fonts) continue;
        ask(EventCode::undo);
        EXPECT_EQ(dump(), before) << each.typed;
    }
}

TEST_F(Data, ReplacingEntersTheCellsAgain) {
    const struct {
        const char *text, *replacement;
        FindOptions options;
        const char* after;
    } cases[] = {
        {"an", "anan", {}, "banana anan =A2+12 12"},
        {"an", "x", {.matchCase = true}, "bxa AN =A2+12 12"},
        {"a?", "x", {.wholeCell = true}, "bana x =A2+12 12"},
        {"2", "3", {}, "bana AN =A3+13 13"},
        {"n*", "", {}, "ba A =A2+12 12"},
        {"12", "1E+400", {.wholeCell = true}, "bana AN =A2+12 12"},
        {"+", "+*", {}, "bana AN =A2+12 12"},
    };
    // A replacement has to pass as an entry. =A2+*12 is no formula and 1E+400 is beyond what a
    // number can hold, so these cells keep what they had. Replaced text isn't searched again: an
    // in bana becomes anan once, which gives banana.
    for (auto each : cases) {
        open(NewBook());
        fill("A1:D1", {"bana", "AN", "=A2+12", "12"});
        // Column B is hidden by hand and still takes part, unlike rows that a filter hides.
        sheet().setColumnsHidden(1, 1, true);
        each.options.inEntries = true;
        frame->change([&](xlsSSUndoableEdit& edit) {
            return xlsFindContext(each.text, each.options).replaceAll(sheet(), each.replacement, edit);
        });
        EXPECT_EQ(entries("A1:D1"), each.after);
        EXPECT_TRUE(sheet().valueAt(0, 3).isNumber());
    }
}

TEST_F(Data, ReplacingLeavesTheApostropheThatMakesAnEntryAText) {
    fill("A1:B1", {"'007", "'0070"});
    const auto replace = [&](const char* text, const char* by) {
        frame->change([&](xlsSSUndoableEdit& edit) {
            // Digits are looked for as whole cells, so that 007 doesn't match 0070. The apostrophe
            // is looked for as a part of the text and isn't found, since it merely marks the
            // entry.
            const FindOptions options{.wholeCell = text[0] != '\'', .inEntries = true};
            return xlsFindContext(RefString(text), options).replaceAll(sheet(), RefString(by), edit);
        });
        return entries("A1:B1");
    };
    EXPECT_EQ(replace("007", "008"), "'008 '0070");
    EXPECT_EQ(replace("'", ""), "'008 '0070");
    // In a file it may be a part of the text.
    sheet().setCellText(0, 1, "'Twas 1");
    // This text itself begins with an apostrophe, so its entry shows two, the first of them being
    // the mark.
    EXPECT_EQ(replace("'Twas 1", "'Twas 2"), "'008 ''Twas 2");
    EXPECT_EQ(shown("B1"), "'Twas 2");
}

TEST_F(Data, NumbersAreFoundAsTheyWereTypedAndAsTheyAreShown) {
    fill("A1:A5", {"$1,234.50", "50%", "2026-03-05", "=A1*2", "14:30"});
    const auto found = [&](const char* text, bool inEntries = false) {
        const auto at = xlsFindContext(RefString(text), {.inEntries = inEntries}).find(sheet(), {});
        return at ? NameOf(xlsCellRange(*at)) : "none";
    };
    // 1234.5 is the plain number and $1,234.50 what its format makes of it. Either has to lead to
    // A1, with both settings of the search.
    for (const bool inEntries : {false, true})
        for (const char* text : {"1234.5", "$1,234.50"}) EXPECT_EQ(found(text, inEntries), "A1") << text;
    EXPECT_EQ(found("2469"), "A4");
    EXPECT_EQ(found("A1*2", true), "A4");
    EXPECT_EQ(found("14:30"), "A5");
    // Entries of times end in AM or PM, as the fills show, but the cell shows 14:30, and a search
    // in shown values keeps to that.
    EXPECT_EQ(found("PM"), "none");
    frame->change([&](xlsSSUndoableEdit& edit) {
        return xlsFindContext("$1,234.50", {.inEntries = true}).replaceAll(sheet(), "$10", edit);
    });
    EXPECT_EQ(shown("A1"), "$10.00");
}

// Plays the part of the system clipboard. take() copies or cuts and keeps the text that the engine
// gives out; pasteAt() hands it back, by which the engine can know its own copy. A test that sets
// the text itself pastes as if from another application.
class Clipboard : public EditedBook {
protected:
    void take(EventCode code, const char* address) {
        select(address);
        ASSERT_EQ(ask(code), kDone);
        text = result.clipboard.text;
    }
    int32_t pasteAt(const char* address, EventCode code = EventCode::paste) {
        select(address);
        return ask(code, ClipboardEvent{.text = text});
    }
    std::string text;
};

TEST_F(Clipboard, ItsOwnCopyIsKnownHoweverLongAndFillsTheTarget) {
    fill("A1:B1", {std::string(3000, 'x'), "=LEN(A1)"});
    select("B1");
    ask(EventCode::sheetFormat, SheetFormatEvent{.category = 1, .decimalPlaces = 1});
    ask(EventCode::setComment, CommentEvent{"long"});
    take(EventCode::copy, "A1:B1");
    // The target is two rows high and the copy just one, so it is repeated, with the formula
    // adapted to each row.
    pasteAt("C3:D4");
    EXPECT_EQ(entries("D3:D4"), "=LEN(C3)|=LEN(C4)");
    EXPECT_EQ(shown("D4"), "3000.0");
    EXPECT_EQ(sheet().comments.textAt({3, 3}), RefString("long"));
    pasteAt("C6", EventCode::pasteSpecial);
    EXPECT_EQ(shown("D6"), "3000");

    // A file would lose what lies behind its last column.
    pasteAt("9:9");
    // A whole row as target is filled up to the last column that the file format of the workbook
    // can store, 255 or 16383 counted from 0.
    const std::span<const xlsCell> row = sheet().cells.getRow(8)->cells();
    EXPECT_EQ(row.back().column(), frame->getWorkbook().origin() == xlsWorkbook::Origin::xlsx ? 16383 : 255);

    // Two columns don't fit at the last one. The paste has to fail without leaving a step in the
    // history.
    select(xlsCellRange(0, kLastColumn));
    const uint64_t last = frame->history.editToUndo()->id();
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{.text = text}), -1);
    EXPECT_EQ(frame->history.editToUndo()->id(), last);

    text = "a\t1\r\n\t2\r\n";
    pasteAt("A8");
    // The 2 shows a decimal because B9 got its format when row 9 was filled before; pasted text
    // doesn't reset it.
    EXPECT_EQ(shown("A8:B9"), "a 1|_ 2.0");
    EXPECT_EQ(selected(), "A8:B9");
}

TEST_F(Clipboard, AnEntryWithoutSelectedTextLeavesItsCopy) {
    enter("A1", "old");
    take(EventCode::copy, "A1");
    select("B1");
    type("new");
    // The copy of A1 must survive both commands: with no letters selected in the field there is
    // nothing to put in its place.
    for (const EventCode command : {EventCode::copy, EventCode::cut}) {
        EXPECT_EQ(ask(command), kNothingDone);
        EXPECT_EQ(field, "new");
    }
    press();
    EXPECT_EQ(pasteAt("C1"), kDone);
    EXPECT_EQ(shown("A1:C1"), "old new old");
}

TEST_F(Clipboard, DatesStayTheSameInAWorkbookThatCountsFromAnotherYear) {
    // The same day has another number in each date system, so dates are converted on the way, but
    // not the time or the plain 7. The last cell has a formula that is kept as text, so its stored
    // result has to be converted too.
    frame->getWorkbook().dateSystem = DateSystem::from1904;
    fill("A1:D1", {"2024-02-29", "10:30", "7", "2024-03-01"});
    sheet().getCell(0, 3)->setStoredFormula({"NEWER(A1)"});
    take(EventCode::copy, "A1:D1");
    // Has to come before open(), which replaces the workbook that the copied cells belong to.
    KeepClipboard(frame->clipboard, sheet());
    open(NewBook());
    ASSERT_EQ(pasteAt("A2"), kDone);
    EXPECT_EQ(shown("A2:D2"), "2024-02-29 10:30 7 2024-03-01");
    EXPECT_EQ(entries("D2"), "=NEWER(A2)");
}

TEST_F(Clipboard, FormulasBringTheirNamesIntoAnotherWorkbook) {
    const auto define = [&](const char16_t* name, const char16_t* definition) {
        EXPECT_TRUE(frame->getWorkbook().defineName(RefString(name), definition));
    };
    define(u"Tax", u"0.25");
    define(u"Rate", u"1+Tax");
    define(u"Known", u"3");
    define(u"Elsewhere", u"Sheet3!$A$1");
    define(u"Here", u"Sheet1!$A$1");
    fill("A1:F1", {"8", "=A1*Rate", "=A1*Known", "=A1+Elsewhere", "", "=Here*2"});
    sheet().createCellAt(0, 4).setStoredFormula({"NEWER(Tax)"});
    take(EventCode::copy, "A1:F1");
    KeepClipboard(frame->clipboard, sheet());
    open(NewBook());
    define(u"Known", u"5");
    const int32_t names = frame->getWorkbook().getNameCount();
    ASSERT_EQ(pasteAt("A2"), kDone);
    // Known exists here as 5 and isn't overwritten, so 8 * 5 = 40. Rate is defined by Tax, and
    // both come along: 8 * (1 + 0.25) = 10. Elsewhere reads a sheet that wasn't copied, so its
    // formula is replaced by the value 8.
    EXPECT_EQ(entries("A2:F2"), "8 =A2*Rate =A2*Known 8 =NEWER(Tax) =Here*2");
    EXPECT_EQ(shown("B2:C2"), "10 40");
    EXPECT_EQ(shown("F2"), "16");
    EXPECT_EQ(Utf16ToUtf8(frame->getWorkbook().findName(u"Tax", nullptr)->getFormulaText()), "0.25");
    ask(EventCode::undo);
    // Undo empties the names that the paste has added, but their places in the list may remain, so
    // they are looked at one by one.
    for (int32_t i = names; i < frame->getWorkbook().getNameCount(); ++i)
        EXPECT_TRUE(frame->getWorkbook().getName(i)->getFormulaText().isEmpty());

    // Kept once more, now from the second workbook, so the copy mustn't depend on the first.
    KeepClipboard(frame->clipboard, sheet());
    open(NewBook());
    ASSERT_EQ(pasteAt("C5"), kDone);
    EXPECT_EQ(shown("H5"), "16") << "in a third workbook";
}

TEST_F(Clipboard, AWholeSheetBringsItsHiddenLines) {
    fill("A1:A3", {"1", "2", "3"});
    sheet().setRowsHidden(1, 1, true);
    sheet().setColumnsHidden(3, 3, true);
    select(xlsCellRange::wholeSheet());
    ASSERT_EQ(ask(EventCode::copy), kDone);
    text = result.clipboard.text;
    showSheet(1);
    ASSERT_EQ(pasteAt("A1"), kDone);
    EXPECT_TRUE(sheet().isRowHidden(1) && sheet().isColumnHidden(3));
    ask(EventCode::undo);
    EXPECT_FALSE(sheet().isRowHidden(1) || sheet().isColumnHidden(3));
}

TEST_F(Clipboard, OfVeryManyCellsTheTextIsKeptForTheNextWorkbook) {
    // These are 80000 cells. The text is cleared before the paste, so the cells have to come from
    // what KeepClipboard() has put aside.
    for (int32_t row = 0; row < 40000; ++row)
        for (int32_t col = 0; col < 2; ++col) sheet().setCellValue(row, col, row + col);
    take(EventCode::copy, "A1:B40000");
    KeepClipboard(frame->clipboard, sheet());
    open(NewBook());
    text.clear();
    ASSERT_TRUE(canPaste(*frame));
    ASSERT_EQ(pasteAt("C1"), kDone);
    EXPECT_EQ(shown("C40000:D40000"), "39999 40000");
    // What is kept outlives its workbook and could turn up in a later test.
    ForgetKeptClipboard();
}

TEST_F(Clipboard, AWholeColumnBringsItsWidth) {
    sheet().colRuns.change(1, 1, [](RunFormat& run) { run.size *= 2; });
    take(EventCode::copy, "B:B");
    ASSERT_EQ(pasteAt("D1"), kDone);
    EXPECT_EQ(sheet().colRuns.seek(3).size, sheet().colRuns.seek(1).size);
}

TEST_F(Clipboard, ReferencesEndAtTheEdgeOfTheSheet) {
    fill("B2:C2", {"=SUM(A1:B1)+$A1", "=SUM(D3:XFD65536)"});
    take(EventCode::copy, "B2:C2");
    pasteAt("A3");
    // From B2 to A3 is one column left and one row down. A1:B1 would begin before column A and
    // becomes #REF!, while $A1 just moves down. The range that ends at XFD65536 keeps this end and
    // changes only its start.
    EXPECT_EQ(entries("A3:B3"), "=SUM(#REF!)+$A2 =SUM(C4:XFD65536)");
    pasteAt("B1");
    EXPECT_EQ(entries("B1"), "=SUM(#REF!)+#REF!");
    fill("E20:F20", {"=SUM(A11:A65540,$B$4:$B$100000)", "=SUM(A20:A65535)"});
    take(EventCode::copy, "E20:F20");
    pasteAt("E10");
    // Ten rows up, 65540 becomes 65530 and 65535 becomes 65525: ends beside row 65536 move like
    // others, and the absolute range stays.
    EXPECT_EQ(entries("E10:F10"), "=SUM(A1:A65530,$B$4:$B$100000) =SUM(A10:A65525)");
    pasteAt("E30");
    EXPECT_EQ(entries("E30:F30"), "=SUM(A21:A65550,$B$4:$B$100000) =SUM(A30:A65545)");
    select("A1");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true});
    EXPECT_EQ(entries("D2"), "=SUM(E3:XFD65536)");
}

TEST_F(Clipboard, CutCellsMoveOnceWithTheReferencesToThem) {
    fill("A1:C1", {"5", "=A1*2", "=B1+1"});
    take(EventCode::cut, "B1");
    showSheet(1);
    pasteAt("D4");
    // The moved formula still reads the same cell, which now needs the name of its sheet. A second
    // paste is an ordinary copy with relative references: B1 read the cell to its left, so D5
    // reads C5.
    EXPECT_EQ(entries("D4"), "=Sheet1!A1*2");
    pasteAt("D5");
    EXPECT_EQ(entries("D5"), "=C5*2");
    showSheet(0);
    EXPECT_EQ(entries("A1:C1"), "5 _ =Sheet2!D4+1");

    take(EventCode::cut, "A1");
    ask(EventCode::editSheets, EditSheetsEvent{.action = EditSheetsEvent::Action::remove});
    // A sheet is removed while the cut cell waits, yet its value can still be pasted.
    EXPECT_EQ(pasteAt("A1"), kDone);
    EXPECT_EQ(shown("A1"), "5");
}

TEST_F(Clipboard, CutCellsAreMovedWhateverWasDoneSince) {
    // Has references within the block that is cut, from it to C1 outside, and from C1, D2 and E1
    // or their like into it or past it, so each direction is checked by one move.
    fill("A1:D2", {"5", "=A1*2", "=B1+1", "=B5", "=SUM(A1:B1)", "=C1*2"});
    sheet().createCellAt(0, 4).setStoredFormula({"NEWER(A1,B2)"});
    take(EventCode::cut, "A1:B2");
    enter("F9", "a heading");
    select("A1");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 2, .insert = true});
    enter("A3", "other text");
    const std::string before = dump();
    ASSERT_EQ(pasteAt("A10"), kDone);
    // Two rows were inserted since the cut. References within the block follow it to row 10, C1 is
    // found at C3, and formulas that read the block now read B10 and B11. What was written into
    // its old place meanwhile, the text in A3, mustn't be cleared.
    EXPECT_EQ(entries("A10:B11"), "5 =A10*2|=SUM(A10:B10) =C3*2");
    EXPECT_EQ(entries("A3:E3"), "other text _ =B10+1 =B7 =NEWER(A10,B11)");
    const std::string after = dump();
    ask(EventCode::undo);
    EXPECT_EQ(dump(), before);
    ask(EventCode::redo);
    EXPECT_EQ(dump(), after);

    // Of cells whose own place is gone, formulas still mean the same others.
    fill("D20:E21", {"7", "", "=D20+A10", "=D21"});
    take(EventCode::cut, "20:21");
    select("20:21");
    ask(EventCode::insertRows, SheetInsertEvent{});
    ASSERT_EQ(pasteAt("A30"), kDone);
    // Rows 20 and 21 are gone, but references among the cut cells still mean each other and lead
    // to D30 and D31. A10 lies outside and stays.
    EXPECT_EQ(entries("D30:E31"), "7 _|=D30+A10 =D31");
}

TEST_F(Clipboard, CutCellsKeepTheirFormulasWhenTheirPlaceIsTornApart) {
    const auto cutAndShift = [&](const char* cell, const SheetInsertEvent& shift) {
        fill("A1:D4", {"1", "10", "=A1+B1", "=SUM($A$1:$A$4)", "2", "20", "=A2+B2", "=SUM(A:A)", "3", "30",
                       "=A3+B3", "", "4", "40", "=A4+B4", ""});
        take(EventCode::cut, "A1:B4");
        select(cell);
        ask(EventCode::insertRows, shift);
        ASSERT_EQ(pasteAt("F1"), kDone);
    };
    cutAndShift("A2", {.kind = 2, .insert = true});
    // The inserted rows split the old place, but the block is pasted in one piece: the sum reads
    // F1:F4, four cells and not six, and row 4 reads F2 and G2. A:A means the column and not the
    // block, so it stays.
    EXPECT_EQ(entries("C1:D6"), "=F1+G1 =SUM($F$1:$F$4)|_ _|_ _|=F2+G2 =SUM(A:A)|=F3+G3 _|=F4+G4 _");
    EXPECT_EQ(shown("C1:D1"), "11 10");
    ask(EventCode::undo);
    EXPECT_EQ(entries("C4"), "=A4+B4");
    ask(EventCode::redo);
    EXPECT_EQ(entries("C4"), "=F2+G2");
}

TEST_F(Clipboard, CutCellsTakeTheirFilterAlong) {
    fill("A1:B4", {"fruit", "n", "pear", "1", "fig", "2", "pear", "3"});
    select("A1");
    toggleAutoFilter(*frame);
    sendFilterCommand(*frame, {.menu = 0, .fixedItem = false, .text = "pear"});
    take(EventCode::cut, "A1:B4");
    ASSERT_EQ(pasteAt("D11"), kDone);
    // Moving the range isn't enough. fig was hidden in row 3, which has to be shown, and row 13 is
    // hidden in its place.
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("D11:E14"));
    EXPECT_FALSE(sheet().isRowHidden(2));
    EXPECT_TRUE(sheet().isRowHidden(12));
    ask(EventCode::undo);
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, Cells("A1:B4"));
    EXPECT_TRUE(sheet().isRowHidden(2));
    EXPECT_FALSE(sheet().isRowHidden(12));
}

TEST_F(Clipboard, ACopyHasTheResultThatTheEngineCannotCalculateOnlyIfItReadsTheSameValues) {
    fill("A1:B2", {"4", "", "8", ""});
    // NEWER can't be calculated, so a copy can only take over the stored result, and this holds
    // just for the same input. At B2 the relative formula would read 8 instead of 4 and has no
    // result; the absolute one still reads A1. Copied together with A1, the relative one reads a 4
    // in D1.
    for (const char* formula : {"NEWER(A1,0)", "NEWER($A$1,0)"}) {
        xlsCell& cell = sheet().createCellAt(0, 1);
        cell.setStoredFormula({formula});
        cell.setResult(4);
        take(EventCode::copy, "B1");
        pasteAt("B2");
        // Character 6 comes after the opening bracket and tells the two formulas apart.
        EXPECT_EQ(shown("B2"), formula[6] == '$' ? "4" : "_");
        take(EventCode::copy, "A1:B1");
        pasteAt("D1");
        EXPECT_EQ(shown("D1:E1"), "4 4");
    }
}

TEST_F(Clipboard, FormulasThatAreKeptAsTextFollowSheetsWhileTheyWait) {
    using enum EditSheetsEvent::Action;
    sheet().createCellAt(0, 0).setStoredFormula({"IFERROR(Sheet2!$A$1,Sheet3!$A$1)"});
    take(EventCode::cut, "A1");
    ask(EventCode::editSheets, EditSheetsEvent{.action = rename, .name = "New name", .position = 1});
    ask(EventCode::editSheets, EditSheetsEvent{.action = remove, .position = 2});
    pasteAt("A2");
    // Both sheets change while the formula waits in the clipboard. It is kept as text, so the
    // names have to be replaced within it: the new name gets quotes for its blank, and the removed
    // sheet becomes #REF!.
    EXPECT_EQ(entries("A2"), "=IFERROR('New name'!$A$1,#REF!$A$1)");
    // Paste, removal, renaming and cut, in this order.
    for (int32_t step = 0; step < 4; ++step) ask(EventCode::undo);
    EXPECT_EQ(entries("A1:A2"), "=IFERROR(Sheet2!$A$1,Sheet3!$A$1)|_");
}

TEST_F(Data, AChartShowsTheLastValuesOfASheetThatIsDeleted) {
    xlsSheet& other = *frame->getWorkbook().getSheet(1);
    auto& object = *chart::xlsChartObject::of(
        xlsDrawingList::of(other).append(std::make_unique<chart::xlsChartObject>(other)));
    enter("A1", "5");
    chart::xlsSeriesFormula values =
        chart::xlsSeriesFormula::buildRangeFormula(sheet(), xlsCellRange(CellPosition{0, 0}));
    object.chart.title.cell = values.formula;
    // This value is outdated. The chart has to take the 5 from the cell before its sheet goes, and
    // not fall back on the 4.
    values.cache.items = {xlsOperand(4.0)};
    object.appendSeries({}, {.formulas = {{{}, values}}});
    ask(EventCode::editSheets, EditSheetsEvent{.action = EditSheetsEvent::Action::remove});
    EXPECT_EQ(object.fillPoint(0, 0).value.getValue(), 5);
    EXPECT_EQ(object.chart.title.text, "5");
}

TEST_F(Clipboard, NamesThatAreKeptAsTextFollowSheetsAndUndo) {
    xlsDefinedName& name = frame->getWorkbook().appendName();
    // A definition that is kept as text, with a reference to each of two sheets. The row inserted
    // on Sheet1 moves its $A$5 to $A$6 and leaves the other alone; the renaming does the reverse.
    name.formulaText = "LAMBDA(x,x+Sheet1!$A$5+Sheet2!$A$5)";
    select("A1");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = true});
    ASSERT_EQ(Utf16ToUtf8(name.formulaText), "LAMBDA(x,x+Sheet1!$A$6+Sheet2!$A$5)");
    ask(EventCode::editSheets,
        EditSheetsEvent{.action = EditSheetsEvent::Action::rename, .name = "New name", .position = 1});
    EXPECT_EQ(Utf16ToUtf8(name.formulaText), "LAMBDA(x,x+Sheet1!$A$6+'New name'!$A$5)");
    ask(EventCode::undo);
    ask(EventCode::undo);
    EXPECT_EQ(Utf16ToUtf8(name.formulaText), "LAMBDA(x,x+Sheet1!$A$5+Sheet2!$A$5)");
}

TEST_F(Clipboard, LinksFollowRenamedSheetsAlsoWhileTheyWait) {
    const auto add = [&](const char* cell, const char* address, const char* location) {
        sheet().hyperlinks.push_back({.range = Cells(cell), .address = address, .location = location});
    };
    // The first and third link lead within the workbook, the third with a leading # and quotes
    // that have to be kept. The second has the address of a file, so its Sheet2 belongs to that
    // file and mustn't be renamed.
    add("A1", "", "Sheet2!B3");
    add("A2", "other.xlsx", "Sheet2!B3");
    add("A3", "", "#'Sheet2'!B3");
    take(EventCode::cut, "A1:A2");
    ask(EventCode::editSheets,
        EditSheetsEvent{.action = EditSheetsEvent::Action::rename, .name = "New name", .position = 1});
    pasteAt("C1");
    const auto at = [&](const char* cell) {
        const xlsHyperlink* link = sheet().findHyperlink(Cells(cell));
        return link ? Utf16ToUtf8(link->location) : "none";
    };
    EXPECT_EQ(at("C1"), "'New name'!B3");
    EXPECT_EQ(at("C2"), "Sheet2!B3");
    EXPECT_EQ(at("A3"), "#'New name'!B3");
    for (int32_t step = 0; step < 3; ++step) ask(EventCode::undo);
    for (const char* cell : {"A1", "A2"}) EXPECT_EQ(at(cell), "Sheet2!B3");
}

// Whole rows are moved by cutting them and deleting what is left.
TEST_F(Clipboard, FormulasGoOnWithCutCellsWhosePlaceWasDeleted) {
    fill("A1:D3",
         {"1", "", "=B2*2", "=SUM($B$2,A3)", "2", "20", "=#REF!", "=B2+C1", "3", "30", "=B3+B2", ""});
    take(EventCode::cut, "A2:B2");
    select("A2");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 1});
    // The place of the cut cells is deleted, so the formulas show #REF! for now. What they meant
    // has to be remembered, because the paste gives them their references back, as B6 and $B$6.
    EXPECT_EQ(entries("C1:D1"), "=#REF!*2 =SUM(#REF!,A2)");
    enter("C2", "=B2");  // in place of one that would come back
    const std::string before = dump();
    ASSERT_EQ(pasteAt("A6"), kDone);
    EXPECT_EQ(entries("C1:D1"), "=B6*2 =SUM($B$6,A2)");
    EXPECT_EQ(entries("C2"), "=B2");
    ask(EventCode::undo);
    EXPECT_EQ(dump(), before);
}

TEST_F(Clipboard, ObjectsGoWithTheCellsBeneathThem) {
    const auto add = [&](const char* cells, int32_t group) {
        xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
        shape.anchor.setCorners({Cells(cells), 100, 100, 900, 200});
        shape.groupId = group;
        return &shape;
    };
    const auto places = [&] {
        std::string all;
        for (const auto& object : xlsDrawingList::objectsOf(sheet())) all += NameOf(object->anchor) + ' ';
        return all;
    };
    // The first lies entirely in rows 2 to 5. The second reaches down to row 9, and so does the
    // group of the last two, so neither is copied with the rows.
    const xlsShapeBase* const first = add("B2:C3", 0);
    add("B4:B9", 0);
    add("B3", 1);
    add("F9", 1);
    take(EventCode::copy, "2:5");
    pasteAt("A21");
    EXPECT_EQ(places(), "B2:C3 B4:B9 B3 F9 B21:C22 ");
    EXPECT_TRUE(frame->selection().shapes().empty());
    pasteAt("A31", EventCode::pasteSpecial);
    pasteAt("A2");
    EXPECT_EQ(xlsDrawingList::objectsOf(sheet()).size(), 5u) << "no second one on the same cells";

    take(EventCode::cut, "2:5");
    // The object leaves the sheet with the cut and waits with the cells.
    EXPECT_EQ(places(), "B4:B9 B3 F9 B21:C22 ");
    select("2:5");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 1});
    pasteAt("A51");
    EXPECT_EQ(places(), "B2:B5 B2 F5 B17:C18 B51:C52 ");
    // Moved and not copied: it is the same object as before the cut.
    EXPECT_EQ(xlsDrawingList::objectsOf(sheet()).back().get(), first);
    while (frame->history.editToUndo()) ask(EventCode::undo);
    EXPECT_EQ(places(), "B2:C3 B4:B9 B3 F9 ");
    while (frame->history.editToRedo()) ask(EventCode::redo);
    EXPECT_EQ(places(), "B2:B5 B2 F5 B17:C18 B51:C52 ");

    take(EventCode::cut, "51:52");
    showSheet(1);
    pasteAt("A1");
    EXPECT_EQ(places(), "B1:C2 ");
}

TEST_F(Data, ObjectsGoWithTheRowsAndColumnsBeneathThem) {
    const auto add = [&](const char* cells, Placement placement = Placement::move) {
        xlsShapeBase& shape = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
        shape.anchor.setCorners({Cells(cells), 100, 100, 900, 200});
        shape.anchor.placement = placement;
    };
    const auto places = [&] {
        std::string all;
        for (const auto& object : xlsDrawingList::objectsOf(sheet())) all += NameOf(object->anchor) + ' ';
        return all;
    };
    add("B2:C3");
    add("B4:B9");
    add("B3", Placement::free);
    add("H20");
    select("2:5");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 1});
    // The first lay entirely on deleted rows and is gone. The second loses its place in rows 4 and
    // 5 but still covers six rows, since it is moved and not sized. The free one stays, and H20
    // goes up by four.
    EXPECT_EQ(places(), "B2:B7 B3 H16 ");
    select("G:H");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1});
    EXPECT_EQ(places(), "B2:B7 B3 ");
    while (frame->history.editToUndo()) ask(EventCode::undo);
    EXPECT_EQ(places(), "B2:C3 B4:B9 B3 H20 ");
}

TEST_F(Data, PicturesFitTheScreenAndAnotherOneItsPlace) {
    const auto objects = [&] { return xlsDrawingList::objectsOf(sheet()); };
    const auto insert = [&](const char* file, VxPoint pixels, bool replaces) {
        return ask(EventCode::insertImage, ImageEvent{.path = std::string(KX_TEST_DATA "/image/") + file,
                                                      .width = pixels.x,
                                                      .height = pixels.y,
                                                      .replace = replaces});
    };
    const auto box = [&] { return objects().front()->frameInTwips().corners(); };
    select("B2");
    ASSERT_EQ(insert("color.jpg", {4000, 1000}, false), kDone);
    const VxRect first = box();
    EXPECT_NEAR(first.width(), 9000, 15);  // three quarters of the screen
    EXPECT_NEAR(first.height(), 2250, 15);

    ASSERT_EQ(insert("rgb8.png", {}, true), kDone);
    ASSERT_EQ(objects().size(), 1u);
    EXPECT_EQ(box().topLeft(), first.topLeft());
    EXPECT_NEAR(box().height(), first.height(), 15);
    // The new picture keeps the corner and the height of the old one, and its width follows from
    // its own proportion of 27 to 19.
    EXPECT_NEAR(box().width(), first.height() * 27 / 19, 30);
    ask(EventCode::undo);
    ASSERT_EQ(objects().size(), 1u);
    EXPECT_EQ(box(), first);
}

TEST_F(Clipboard, TextFromElsewhereIsEnteredAsIfItWasTyped) {
    text = "500\t\n300\t=SUM(A1:A2)\n=no formula\t\n";
    pasteAt("A1");
    // A field that starts with = but can't be read as a formula is entered as text, which its
    // entry shows by an apostrophe.
    EXPECT_EQ(entries("A1:B3"), "500 _|300 =SUM(A1:A2)|'=no formula _");
    EXPECT_EQ(shown("B2"), "800");
}

TEST_F(Clipboard, ATableFromTheWebFillsTheCellsThatItStoodIn) {
    constexpr uint16_t kMarkup = 1;
    const std::string table =
        "<table><tr><th>Name<th colspan=2>Q1<th>Sum<tr><td "
        "rowspan=2>Ann<td>5.50<td>2<td>7.50<tr><td>1<td>3<td>4"
        "</table>";
    select("B2");
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{kMarkup, table}), kDone);
    // A cell that spans two columns or rows leaves the further ones empty, so what follows keeps
    // its column: Sum stands in E and the 1 below 5.50 in C.
    EXPECT_EQ(entries("B2:E4"), "Name Q1 _ Sum|Ann 5.5 2 7.5|_ 1 3 4");
    ask(EventCode::undo);
    EXPECT_EQ(entries("B2:E4"), "_ _ _ _|_ _ _ _|_ _ _ _");
    select("G1");
    ask(EventCode::paste, ClipboardEvent{kMarkup,
                                         "<table><tr><td><ul><li>a<li>b</ul><td><p>1</p><p>2</p>"
                                         "<td><p><br></p><p>5</p><p><br></p></table>"});
    // Items and paragraphs become lines within one cell. Empty paragraphs around a value are
    // dropped, so that the 5 is a number.
    EXPECT_EQ(shown("G1:I1"), "● a\n● b 1\n2 5");
    EXPECT_TRUE(sheet().valueAt(0, 8).isNumber());
    select("B2");
    // What is no markup is text, however it is called.
    EXPECT_EQ(ask(EventCode::paste, ClipboardEvent{kMarkup, "1\t< 2"}), kDone);
    EXPECT_EQ(entries("B2:C2"), "1 < 2");
}

TEST_F(Clipboard, APartOfAnArrayIsCopiedAsValuesAndCannotBeCut) {
    sheet().setFormula(0, 0, u"{1;2}", {.kind = FormulaKind::Array, .arrayBlock = Cells("A1:A2")});
    take(EventCode::copy, "A2");
    // A2 is one half of the array, so its value 2 is pasted and not the formula.
    pasteAt("B1");
    // Writing to one cell of the array, or cutting it, would break the block, so both fail.
    EXPECT_EQ(pasteAt("A1"), -1);
    EXPECT_EQ(ask(EventCode::cut), -1);
    take(EventCode::copy, "A1:A2");
    pasteAt("C1");
    EXPECT_EQ(entries("B1:C1"), "2 {={1;2}}");
    EXPECT_EQ(shown("C1:C2"), "1|2");
}

TEST_F(Data, CellsAreInsertedInSeveralRangesAsOneStep) {
    fill("A1:B3", {"1", "=A3", "2", "", "3", ""});
    select("A1");
    tap("A3", kControl);
    EXPECT_EQ(ask(EventCode::shiftCells, SheetInsertEvent{.kind = 1, .insert = true}), kDone);
    // Both places are counted on the sheet as it was: one cell goes in above 1 and one above 3. If
    // the second were counted after the first insertion, it would land above 2. The formula
    // follows the 3 to A5.
    EXPECT_EQ(entries("A1:B5"), "_ =A5|1 _|2 _|_ _|3 _");
    ask(EventCode::undo);
    EXPECT_EQ(entries("A1:B3"), "1 =A3|2 _|3 _");

    constexpr uint16_t kWholeRows = 2;
    EXPECT_EQ(ask(EventCode::shiftCells, SheetInsertEvent{.kind = kWholeRows, .insert = true}), kDone);
    EXPECT_EQ(entries("A1:B5"), "_ _|1 =A5|2 _|_ _|3 _");
    ask(EventCode::undo);
    // Without insert, rows 1 and 3 are deleted in the same manner, which leaves the 2.
    EXPECT_EQ(ask(EventCode::shiftCells, SheetInsertEvent{.kind = kWholeRows}), kDone);
    EXPECT_EQ(entries("A1:B2"), "2 _|_ _");
}

TEST_F(Data, MergedCellsHaveTheFirstValueThatWasInThem) {
    fill("A1:D2", {"", "", "", "5", "", "=D1*2", "7", ""});
    sheet().comments.addOrReplace({1, 1}, "doubled");
    sheet().hyperlinks.push_back({Cells("B2"), xlsHyperlink::kWebAddress, "https://example.org"});
    const std::string before = dump();
    select("A1:C3");
    EXPECT_EQ(ask(EventCode::mergeSheetCells), kDone);
    // Read row by row, B2 is the first cell with content. Its formula goes to A1 with its
    // reference unchanged, along with the comment and the link, and the 7 is dropped.
    EXPECT_EQ(entries("A1:C2"), "=D1*2 _ _|_ _ _");
    EXPECT_EQ(shown("A1"), "10");
    EXPECT_EQ(sheet().comments.textAt({0, 0}), RefString("doubled"));
    EXPECT_EQ(sheet().hyperlinks[0].range, Cells("A1"));
    ask(EventCode::undo);
    EXPECT_EQ(dump(), before);
}

TEST_F(Data, CommandsTakeTheWholeOfAMergedBlockThatTheSelectionMeets) {
    fill("A1:D1", {"1", "", "3", "4"});
    sheet().merged.add(Cells("A1:B2"));
    select("B1:C1");
    ask(EventCode::sheetFormat, SheetFormatEvent{.category = 5});
    // The selection starts inside the merged block, whose value is kept in A1, so the format has
    // to reach back to it.
    EXPECT_EQ(shown("A1:D1"), "100% _ 300% 4");
    ask(EventCode::clearContents);
    EXPECT_EQ(shown("A1:D1"), "_ _ _ 4");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = false});
    // Columns A to C are deleted although the selection began at B, so the 4 of column D arrives
    // in A1.
    EXPECT_EQ(shown("A1"), "4");
}

TEST_F(Data, InsertedRowsTakeTheFormatsAboveThem) {
    fill("A1:A3", {"10%", "2", "=SUM(A1:A2)"});
    sheet().setRowHeights(0, 0, 600);
    select("A2");
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 2, .insert = true});
    enter("A3", "5");
    // Kind gives the number of new rows. Both take the format and the height of row 1, so a typed
    // 5 becomes 5%, and the sum now reaches down to A4.
    EXPECT_EQ(entries("A1:A5"), "10%|_|5%|2|=SUM(A1:A4)");
    EXPECT_EQ(sheet().getRowHeight(2), 600);

    sheet().setCellValue(kLastRow, 0, 1);
    const std::string before = dump();
    // An insertion would push the value in the last row off the sheet, so nothing is done.
    EXPECT_EQ(ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = true}), kNothingDone);
    EXPECT_EQ(dump(), before);
}

TEST_F(Data, AHeadingStaysFrozenWhenLinesAreInsertedAndDeletedAboveIt) {
    const struct {
        EventCode code;
        const char* cell;
        bool inserts;
        int32_t rows, columns;
    } cases[] = {
        {EventCode::insertRows, "A1", true, 3, 1},     {EventCode::insertRows, "A2", true, 3, 1},
        {EventCode::insertRows, "A3", true, 2, 1},     {EventCode::insertRows, "A1", false, 1, 1},
        {EventCode::insertRows, "A1:A4", false, 0, 1}, {EventCode::insertColumns, "A1", true, 2, 2},
    };
    const auto frozen = [&] {
        return std::pair(sheet().window.frozenRowCount, sheet().window.frozenColumnCount);
    };
    // Each case starts with two frozen rows and one frozen column. A line inserted before one of
    // these or deleted among them changes the count; at A3 the new row already belongs to the part
    // that scrolls. Deleting four rows takes away no more than the two that were frozen.
    for (const auto& [code, cell, inserts, rows, columns] : cases) {
        sheet().window.setFrozen({}, 2, 1);
        select(cell);
        EXPECT_EQ(ask(code, SheetInsertEvent{.kind = 1, .insert = inserts}), kDone);
        EXPECT_EQ(frozen(), std::pair(rows, columns)) << cell;
        EXPECT_EQ(sheet().window.firstVisible, CellPosition(rows, columns)) << cell;
        ask(EventCode::undo);
        EXPECT_EQ(frozen(), std::pair(2, 1)) << cell;
        EXPECT_EQ(sheet().window.firstVisible, CellPosition(2, 1)) << cell;
    }
    // Brings the last insertion back. Then the panes are released, and undoing the insertion
    // mustn't freeze them again.
    ask(EventCode::redo);
    sheet().window.setFrozen({}, 0, 0);
    ask(EventCode::undo);
    EXPECT_EQ(frozen(), std::pair(0, 0)) << "released since";
}

TEST_F(Data, ColumnsAreInsertedOnlyWhereTheFileCanTakeTheLastOnes) {
    using Origin = xlsWorkbook::Origin;
    for (const auto& [origin, last] : {std::pair(Origin::xls, 255), std::pair(Origin::xlsx, 16383)}) {
        auto workbook = std::make_unique<xlsWorkbook>(origin);
        workbook->setupDefaults();
        open(std::move(workbook));
        // One column from the edge: the first insertion moves the value into the last column that
        // the file can store, and the second would push it out.
        sheet().setCellValue(4, last - 1, 1);
        select("B2");
        const SheetInsertEvent oneColumn{.kind = 1, .insert = true};
        EXPECT_EQ(ask(EventCode::insertColumns, oneColumn), kDone);
        const std::string before = dump();
        EXPECT_EQ(ask(EventCode::insertColumns, oneColumn), kNothingDone);
        EXPECT_EQ(dump(), before);
        sheet().clear();
        // A comment on an empty cell counts as content just as a value does.
        sheet().comments.addOrReplace({4, last}, "note");
        EXPECT_EQ(ask(EventCode::insertColumns, oneColumn), kNothingDone);
    }
}

}  // namespace
}  // namespace kx::sheet
