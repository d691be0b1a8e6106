/*
 * Runs the chart commands on a small sheet and checks the chart's model, its data and the undo
 * steps. The fixture inserts a chart over a table of two series, and that chart stays selected, so
 * a later insertChart changes it instead of adding another. Tests that need a different start undo
 * that insertion first. Names, categories and values are read after refreshData, which brings the
 * chart up to date with the cells, while looks and layouts are read straight from the model.
 */
#include "engine/office/workbook_file.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/sheet/edit/edited_book.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

using namespace chart;

class ChartCommands : public EditedBook {
protected:
    ChartCommands() {
        // The cells are filled row by row: C2 and D2 hold the names North and South, B3 and B4 the
        // categories a and b, C3:C4 the values 1 and 2, D3:D4 the values 3 and 4.
        fill("B2:D4", {"", "North", "South", "a", "1", "3", "b", "2", "4"});
        select("C3");
        // A range of -1 leaves the choice of cells to the command, which starts from the selected
        // C3. With seriesIn 1 each column is a series; 0 would take the rows.
        EXPECT_EQ(
            ask(EventCode::insertChart,
                InsertChartEvent{.range = {-1, -1, -1, -1}, .seriesIn = 1, .title = "Sales", .legend = 3}),
            kDone);
    }
    // Finds the chart anew at each call, so it still works after a workbook was reopened. The
    // sheet must hold a drawing object, and the first one must be the chart.
    xlsChartObject& object() { return *xlsChartObject::of(xlsDrawingList::objectsOf(sheet()).front().get()); }
};

// Insertion also selects the new chart, and one undo removes it again.
TEST_F(ChartCommands, ANewChartTakesTheTableAroundTheCell) {
    object().refreshData();
    EXPECT_EQ(object().getSeriesNameText(1), RefString("South"));
    EXPECT_EQ(frame->selection().shapes().size(), 1u);
    undo(*frame);
    EXPECT_TRUE(xlsDrawingList::objectsOf(sheet()).empty());
}

// The selection is B2:B4 plus D2:D4, with column C left out. So B gives the categories and D the
// one series. The undo comes first because object() returns the first chart of the sheet.
TEST_F(ChartCommands, ANewChartTakesAllThatIsSelected) {
    undo(*frame);
    fill("B2", {"Name"});
    select("B2:B4");
    tap("D2", kControl);
    tap("D4", kShift);
    ASSERT_EQ(insertChart(*frame, {.range = {-1, -1, -1, -1}, .seriesIn = 1}), kDone);
    object().refreshData();
    EXPECT_EQ(object().getSeriesCount(), 1);
    EXPECT_EQ(object().getSeriesNameText(0), RefString("South"));
    EXPECT_EQ(object().getCategoryValue(1), xlsOperand(RefString("b")));
}

// Files of some programs have other colours where the standard palette has black and white.
TEST_F(ChartCommands, ANewChartIsWhiteWhateverThePalette) {
    xlsPalette& palette = sheet().workbook().palette;
    for (ColorValue index = kFirstStandardColor; index <= kLastStandardColor; ++index)
        palette.setColor(index, 0x008000);
    EXPECT_EQ(palette.rgbOf(object().chart.chartArea.frame.fill.foreColor), 0xFFFFFFu);
}

// The range is first row, first column, last row, last column, counted from zero: {1, 1, 4, 3} is
// B2:D5. The undo takes back the new range but not the cells typed before, so category 2 is empty
// although B5 still holds c.
TEST_F(ChartCommands, AnotherRangeBringsItsCells) {
    fill("B5:D5", {"c", "9", "8"});
    frame->selection().selectShape(object());
    ASSERT_EQ(insertChart(*frame, {.range = {1, 1, 4, 3}, .seriesIn = 1}), kDone);
    object().refreshData();
    EXPECT_EQ(object().getSeriesCount(), 2);
    EXPECT_EQ(object().getCategoryValue(2), xlsOperand(RefString("c")));
    undo(*frame);
    object().refreshData();
    EXPECT_EQ(object().getCategoryValue(2), xlsOperand());
}

// The first round deletes North and moves South from D to C; the second deletes the cells of
// South, whose series remains. The two undos then run backwards: South has its name again, then
// both series are there.
TEST_F(ChartCommands, ADeletedColumnTakesItsSeriesAlong) {
    for (const char* column : {"C:C", "C:C"}) {
        select(column);
        // With insert left out the event deletes; the row event in the next test sets it to
        // insert.
        ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1});
        object().refreshData();
        EXPECT_EQ(object().getSeriesCount(), 1);  // the last one stays
    }
    undo(*frame);
    object().refreshData();
    EXPECT_EQ(object().getSeriesNameText(0), RefString("South"));
    undo(*frame);
    object().refreshData();
    EXPECT_EQ(object().getSeriesCount(), 2);
}

// The book is saved and reopened after each edit, so the next edit has to adjust references that
// were read from the file. Once C is deleted, South holds 3 and 4; the new row 4 puts a 9 between
// them, which gives 3, 9, 4.
TEST_F(ChartCommands, ASavedOneFollowsTheLinesThatComeAndGo) {
    TestFolder folder;
    const auto reopen = [&](const std::string& name) {
        auto saved = WorkbookOpen(folder / name);
        saved->loadAllSheets();
        open(std::move(saved));
    };
    // Both formats start from this one file, so the edits of the first round do not reach the
    // second.
    ASSERT_EQ(frame->save(folder / "first.xlsx"), kDone);
    for (const std::string name : {"a.xlsx", "a.xls"}) {
        reopen("first.xlsx");
        // ASSERT_EQ returns from the function around it without a value, so this lambda must
        // return void.
        const auto save = [&] {
            ASSERT_EQ(frame->save(folder / name), kDone);
            reopen(name);
        };
        save();
        select("C:C");
        ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1});
        save();
        select("4:4");
        ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = true});
        fill("B4:C4", {"between", "9"});
        save();
        object().refreshData();
        EXPECT_EQ(object().getSeriesCount(), 1) << name;
        EXPECT_EQ(object().getSeriesNameText(0), RefString("South")) << name;
        EXPECT_EQ(object().itemsOf(0, chart::ValueKind::values).items,
                  (std::vector<xlsOperand>{3.0, 9.0, 4.0}));
    }
}

// The chart passes through scatter and bubble before it is columns again, and the check comes
// after the last step: a category lost on the way would be missing here.
TEST_F(ChartCommands, CategoriesComeBackAfterATypeThatHasNone) {
    constexpr uint16_t kScatter = 4, kBubble = 9, kColumns = 0;
    for (uint16_t type : {kScatter, kBubble, kColumns})
        ASSERT_EQ(insertChart(*frame, {.type = type, .seriesIn = 1}), kDone);
    object().refreshData();
    EXPECT_EQ(object().getSeriesCount(), 2);
    EXPECT_EQ(object().getCategoryValue(1), xlsOperand(RefString("b")));
}

// Both columns hold numbers, so the years could be mistaken for a second series. One series named
// Sales and 2021 as the second category show that column B keeps its role in every type, whether
// as x values or as categories.
TEST_F(ChartCommands, XValuesAreTheCategoriesOfOtherTypes) {
    constexpr uint16_t kPie = 2, kScatter = 4, kBubble = 9;
    undo(*frame);
    fill("B2:C4", {"Year", "Sales", "2020", "3", "2021", "4"});
    ASSERT_EQ(insertChart(*frame, {.type = kScatter, .range = {1, 1, 3, 2}, .seriesIn = 1}), kDone);
    for (uint16_t type : {kPie, kScatter, kBubble, kPie}) {
        ASSERT_EQ(insertChart(*frame, {.type = type, .seriesIn = 1}), kDone);
        object().refreshData();
        EXPECT_EQ(object().getSeriesCount(), 1) << type;
        EXPECT_EQ(object().getSeriesNameText(0), RefString("Sales")) << type;
        EXPECT_EQ(object().getCategoryValue(1), xlsOperand(2021)) << type;
    }
}

// The radar style is set on the model by hand, then the series are taken from rows. The name a
// proves that they were rebuilt, and the style has to survive that.
TEST_F(ChartCommands, SeriesInRowsLookAsTheyDidInColumns) {
    constexpr uint16_t kRadar = 7;
    ASSERT_EQ(insertChart(*frame, {.type = kRadar, .seriesIn = 1}), kDone);
    object().chart.data.radarStyle = RadarStyle::filled;
    ASSERT_EQ(insertChart(*frame, {.type = kRadar, .seriesIn = 0}), kDone);
    object().refreshData();
    EXPECT_EQ(object().getSeriesNameText(0), RefString("a"));
    EXPECT_EQ(object().chart.data.radarStyle, RadarStyle::filled);
}

// Each pass paints the series black after its check, so the next type must drop that fill to pass.
// The series is looked up again in each pass because the command may have replaced it.
TEST_F(ChartCommands, TheBandsOfASurfaceHaveNoColourOfASlice) {
    constexpr uint16_t kPie = 2, kDoughnut = 6, kSurface = 8;
    for (uint16_t type : {kPie, kSurface, kDoughnut}) {
        ASSERT_EQ(insertChart(*frame, {.type = type, .seriesIn = 1}), kDone);
        xlsChartSeries& first = *object().chart.data.findItem(0);
        EXPECT_TRUE(first.frame.fill.automatic) << type;
        first.frame.fill = SolidFill(kBlack);
    }
}

// Pie and doughnut both colour by slice, so the white of point 1 survives the change in either
// direction. Columns colour by series, and there the points must be gone. The reference to the
// series is held across the commands, so they have to keep that series in place.
TEST_F(ChartCommands, TheSlicesOfAPieKeepTheirColoursInADoughnut) {
    constexpr uint16_t kPie = 2, kDoughnut = 6, kColumns = 0;
    ASSERT_EQ(insertChart(*frame, {.type = kPie, .seriesIn = 1}), kDone);
    xlsChartSeries& first = *object().chart.data.findItem(0);
    first.frame.fill = first.getPoint(0)->frame.fill = SolidFill(kBlack);
    first.getPoint(1)->frame.fill = SolidFill(kWhite);
    for (uint16_t type : {kDoughnut, kPie}) {
        ASSERT_EQ(insertChart(*frame, {.type = type, .seriesIn = 1}), kDone);
        EXPECT_EQ(first.findPoint(1)->frame.fill, SolidFill(kWhite));
    }
    ASSERT_EQ(insertChart(*frame, {.type = kColumns, .seriesIn = 1}), kDone);
    EXPECT_TRUE(first.points.empty());
}

// The text belongs to one point, and labelOf(1) has to find it there after the change of type.
TEST_F(ChartCommands, AnotherTypeKeepsTypedLabels) {
    constexpr uint16_t kPie = 2;
    xlsChart& chart = object().chart;
    chart.data.findItem(0)->getPoint(1)->label.emplace().text = RefString("typed");
    ASSERT_EQ(insertChart(*frame, {.type = kPie, .seriesIn = 1}), kDone);
    EXPECT_EQ(chart.data.findItem(0)->labelOf(1).text, RefString("typed"));
}

// A layout set by hand stays when the content shrinks or goes, as with a font of 8 or a removed
// title. It is dropped when content grows or appears: a font of 20, a longer title, a legend, or a
// pie in place of columns. The bool beside each change says whether the plot and the legend stay.
TEST_F(ChartCommands, WhatAppearsOrGrowsIsNotHeldInPlacesForLess) {
    constexpr uint16_t kColumns = 0, kPie = 2, kAtLeft = 1;
    constexpr xlsChartManualLayout kPlace{
        .rect = {100, 100, 2000, 2000}, .autoPosition = false, .autoSize = false};
    xlsChart& chart = object().chart;
    const InsertChartEvent small{.type = kColumns, .seriesIn = 1, .title = "Sales"};
    InsertChartEvent pie = small, longer = small, withLegend = small;
    pie.type = kPie;
    longer.title = "Sales of all years";
    withLegend.legend = kAtLeft;
    const std::pair<std::function<void()>, bool> changes[] = {
        {[&] {
             setChartFont(*frame, {"", 8});
         },
         true},
        {[&] {
             setChartFont(*frame, {"", 20});
         },
         false},
        {[&] { insertChart(*frame, pie); }, false},
        {[&] { insertChart(*frame, longer); }, false},
        {[&] { insertChart(*frame, withLegend); }, false},
        {[&] { setChartTitleInfo(*frame, {.showTitle = false}); }, true},
    };
    for (int number = 0; const auto& [change, staysInPlace] : changes) {
        // Each case starts again from the small chart and gets its places afterwards, since the
        // case before may have dropped them.
        ASSERT_EQ(insertChart(*frame, small), kDone);
        chart.data.plotLayout = chart.legend.layout = kPlace;
        change();
        EXPECT_EQ(chart.data.plotLayout == kPlace, staysInPlace) << number;
        EXPECT_EQ(chart.legend.layout == kPlace, staysInPlace) << number++;
    }
}

// The area is that of the first series' values, column C. The bool counts as a number in the
// check: one series fewer while the column is hidden, none fewer once it is shown.
TEST_F(ChartCommands, ASeriesWithoutVisibleCellsIsNotInTheChart) {
    object().chart.data.plotVisibleOnly = true;
    const size_t before = ChartValues(object().chart).plotted().size();
    const SheetArea cells = object().refs.front()[chart::ValueKind::values].areas(sheet()).front();
    for (const bool hides : {true, false}) {
        sheet().setColumnsHidden(cells.range.firstCol, cells.range.lastCol, hides);
        // The columns are hidden on the sheet itself, not by a command, so the chart is told here
        // that its data is out of date.
        object().markDataStale();
        EXPECT_EQ(ChartValues(object().chart).plotted().size(), before - hides);
    }
}

// The charts of many files have no font for a title that they lack.
TEST_F(ChartCommands, ATitleThatIsAddedStandsOut) {
    xlsChart& chart = object().chart;
    xlsWorkbook& workbook = sheet().workbook();
    // Two heights rule out a fixed size for the title: 280, say, would be above 200 but not above
    // 360.
    for (const int32_t height : {200, 360}) {
        chart.title = {};
        chart.chartArea.fontIndex = workbook.addFont({.height = height});
        ASSERT_EQ(setChartTitleInfo(*frame, {.showTitle = true}), kDone);
        const xlsFont& font = workbook.fonts[chart.getFontIndex(chart.title)];
        EXPECT_TRUE(font.bold);
        EXPECT_GT(font.height, height);
    }
}

// The one label sits on a point of the second series, and the series have none of their own.
// Position 1 is then no change, and the model must stay equal to its copy. Position 3 gives the
// series labels and 0 takes them away.
TEST_F(ChartCommands, TheSameChoiceOfLabelsLeavesThemToThePointsThatHaveThem) {
    object().chart.data.findItem(1)->points[1].label.emplace().show = kShowCategory;
    const xlsChartModel before = object().chart;
    EXPECT_EQ(setChartDataLabels(*frame, {.position = 1}), kNothingDone);
    EXPECT_EQ(object().chart, before);
    EXPECT_EQ(setChartDataLabels(*frame, {.position = 3}), kDone);
    EXPECT_TRUE(object().chart.data.findItem(0)->label.hasContent());
    EXPECT_EQ(setChartDataLabels(*frame, {.position = 0}), kDone);
    EXPECT_FALSE(object().chart.data.findItem(0)->label.hasContent());
}

// A show of 0 on point 1 marks its label as deleted, while point 0 has no label of its own and
// follows the series. Moving the labels keeps that mark. Turning them off with 0 and on with 3
// clears it, so point 1 has a label again.
TEST_F(ChartCommands, AnotherPlaceForLabelsBringsBackNoneThatWasDeleted) {
    xlsChartSeries& series = *object().chart.data.findItem(0);
    series.label.show = kShowValue;
    series.points[1].label.emplace().show = 0;
    ASSERT_EQ(setChartDataLabels(*frame, {.position = 3}), kDone);
    EXPECT_TRUE(series.labelOf(0).hasContent());
    EXPECT_FALSE(series.labelOf(1).hasContent());
    ASSERT_EQ(setChartDataLabels(*frame, {.position = 0}), kDone);
    ASSERT_EQ(setChartDataLabels(*frame, {.position = 3}), kDone);
    EXPECT_TRUE(series.labelOf(1).hasContent());
}

// Stacked values can still reach 5000, so the limit stays. As shares of a whole they cannot, and
// the limit is removed.
TEST_F(ChartCommands, LimitsForValuesDoNotHoldForPercentages) {
    xlsChartData& data = object().chart.data;
    data.valueAxis.valueScale.max = 5000;
    ASSERT_EQ(insertChart(*frame, {.seriesIn = 1, .stacked = true}), kDone);
    EXPECT_EQ(data.valueAxis.valueScale.max, 5000);
    ASSERT_EQ(insertChart(*frame, {.seriesIn = 1, .stacked = true, .percent = true}), kDone);
    EXPECT_FALSE(data.valueAxis.valueScale.max);
}

// The changes build on one another, and the checks after the loop look at their sum. Model copies
// from before and after each command are compared with the chart after one undo and one redo, so a
// command that recorded two steps would fail at the undo.
TEST_F(ChartCommands, EachChangeIsOneStep) {
    const std::function<int32_t()> changes[] = {
        [&] { return insertChart(*frame, {.type = 3, .seriesIn = 0, .xAxisTitle = "Where", .legend = 4}); },
        [&] { return setChartTitleInfo(*frame, {.style = 42, .showTitle = true, .showBorder = true}); },
        [&] {
            return setChartAxesInfo(*frame, {.exists = {1, 1}, .info = {1, 7}});
        },
        [&] { return setChartDataLabels(*frame, {.position = 5}); },
        [&] {
            return setChartFont(*frame, {"Serif", 12});
        },
    };
    for (const auto& change : changes) {
        const xlsChartModel before = object().chart;
        ASSERT_EQ(change(), kDone);
        const xlsChartModel after = object().chart;
        EXPECT_FALSE(before == after);
        undo(*frame);
        EXPECT_TRUE(before == object().chart);
        redo(*frame);
        EXPECT_TRUE(after == object().chart);
        // Selects the chart again after undo and redo, so that the next command has it as its
        // target.
        frame->selection().selectShape(object());
    }
    object().refreshData();
    EXPECT_EQ(object().getSeriesNameText(1), RefString("b"));
    EXPECT_EQ(object().chart.type, ChartType::line);
    EXPECT_TRUE(object().chart.data.valueAxis.hasTitleText());
    // The axes already have these settings, and the later label and font changes left them alone,
    // so repeating the command does nothing.
    EXPECT_EQ(changes[2](), kNothingDone);
    EXPECT_EQ(frame->selection().shapes().size(), 1u);
}

}  // namespace
}  // namespace kx::sheet
