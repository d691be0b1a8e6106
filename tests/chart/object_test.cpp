/*
 * Ties a chart object to cells and checks which series, names and categories it makes of them. A
 * test sets a block with setDataRangeText, and Describe refreshes the object and writes its series
 * as one line of text to compare. Later tests edit, insert, copy or hide cells and describe the
 * chart again, which shows whether its references followed.
 */
#include <gtest/gtest.h>

#include "engine/sheet/chart/object/data_range.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/model/cells/shift_cells.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/formula/book.h"

namespace kx::chart {
namespace {

using namespace sheet;

// "North: a=1 b=2; South: ..."
std::string Describe(xlsChartObject& object) {
    // Refreshing first lets a test change cells and describe the chart again with no other call on
    // the object.
    object.refreshData();
    std::string text;
    for (int32_t series = 0; series < object.getSeriesCount(); ++series) {
        text += (series ? "; " : "") + Utf16ToUtf8(object.getSeriesNameText(series).view()) + ":";
        for (int32_t point = 0; point < object.getPointCount(series); ++point) {
            text += " " + Utf16ToUtf8(toText(object.getCategoryValue(point)).view()) + "=" +
                    Utf16ToUtf8(toText(object.itemsOf(series, ValueKind::values).items[point]).view());
        }
    }
    return text;
}

// Row 1 holds the names, A2:A4 the categories, and A1 stays empty. The TestBook base is built
// first because the member below needs its sheet; the cells are filled last, when the chart
// already exists.
struct ChartOnSheet : testing::Test, TestBook {
    ChartOnSheet() : TestBook({"One", "Two"}) {
        set("B1", RefString("North")), set("C1", RefString("South"));
        set("A2", RefString("a")), set("B2", 1.0), set("C2", 4.0);
        set("A3", RefString("b")), set("B3", 2.0), set("C3", 5.0);
        set("A4", RefString("c")), set("B4", 3.0), set("C4", 6.0);
    }
    // Takes the first drawing of the sheet, so it suits sheets whose first object is the chart,
    // such as copies of the fixture's sheet.
    static xlsChartObject& chartOf(xlsSheet& home) {
        return *xlsChartObject::of(xlsDrawingList::objectsOf(home)[0].get());
    }

    // The drawing list owns the object; this reference is good as long as the object stays in it.
    xlsChartObject& object =
        *xlsChartObject::of(xlsDrawingList::of(sheet()).append(std::make_unique<xlsChartObject>(sheet())));
};

TEST_F(ChartOnSheet, ABlockGivesSeriesAndTheyGiveItBack) {
    const struct {
        const char* block;
        bool inRows;
        const char* series;
    } cases[] = {
        {"One!$A$1:$C$4", false, "North: a=1 b=2 c=3; South: a=4 b=5 c=6"},
        {"One!$A$1:$C$3", true, "a: North=1 South=4; b: North=2 South=5"},
        {"One!$B$1:$C$3", false, "North: =1 =2; South: =4 =5"},
        {"One!$A$2:$B$4", false, ": a=1 b=2 c=3"},
        {"One!$B$2:$C$3", true, ": =1 =4; : =2 =5"},
    };
    // The shape of the block is judged by its contents: without the texts of column A the
    // categories are empty, and without row 1 the names are. The way back must rebuild the same
    // address from the references of the series.
    for (const auto& each : cases) {
        ASSERT_TRUE(setDataRangeText(object, Wide(each.block), each.inRows));
        EXPECT_EQ(Describe(object), each.series);
        EXPECT_EQ(Utf16ToUtf8(getDataRangeText(object).view()), each.block);
    }
    EXPECT_FALSE(setDataRangeText(object, u"1+", false));
}

TEST_F(ChartOnSheet, TextsAndDatesBehindTheNumbersAreNoSeries) {
    set("A1", RefString("Town"));
    set("D1", RefString("Remark")), set("D2", RefString("x")), set("D3", RefString("y")), set("D4", 45000.0);
    // Row and column count from 0, so {3, 3} is D4. Column D then holds two texts and a date, no
    // plain number, and drops out of the range that is read back.
    sheet().applyNumberFormat({3, 3}, workbook.addNumFormat(xlsNumberFormat::fromFile(u"yyyy-mm-dd")));
    ASSERT_TRUE(setDataRangeText(object, u"One!A1:D4", false));
    EXPECT_EQ(Describe(object), "North: a=1 b=2 c=3; South: a=4 b=5 c=6");
    EXPECT_EQ(getDataRangeText(object), RefString("One!$A$1:$C$4"));
    set("D2", {}), set("D4", {});
    // With D2 and D4 empty, the single text left in D3 is still enough to keep the column out.
    ASSERT_TRUE(setDataRangeText(object, u"One!A1:D4", false));
    EXPECT_EQ(Describe(object), "North: a=1 b=2 c=3; South: a=4 b=5 c=6");
    set("D2", RefString("x"));
    // They name the numbers if nothing else does.
    ASSERT_TRUE(setDataRangeText(object, u"One!C1:D3", false));
    EXPECT_EQ(Describe(object), "South: x=4 y=5");
    set("D1", RefString()), set("C4", RefString("none"));
    // One text among numbers does not disqualify a column: C4 stays a point of South.
    ASSERT_TRUE(setDataRangeText(object, u"One!A1:C4", false));
    EXPECT_EQ(Describe(object), "North: a=1 b=2 c=3; South: a=4 b=5 c=none");
}

TEST_F(ChartOnSheet, TimesAndDatesAreTheDataWhereNothingElseIs) {
    // Rows 1 to 3 counted from 0 are the cells below the heading.
    const auto formatted = [&](int32_t col, const char16_t* code) {
        sheet().applyNumberFormat({1, col, 3, col}, workbook.addNumFormat(xlsNumberFormat::fromFile(code)));
    };
    formatted(1, u"h:mm");
    for (const char* heading : {"", "Name"}) {
        if (*heading) set("A1", RefString(heading));
        for (const char* block : {"One!A1:B4", "One!A1:A4,One!B1:B4"}) {
            // Column A has texts to serve as categories, so the times in B are data, whether or
            // not A1 has a heading and whether the block is one area or two.
            ASSERT_TRUE(setDataRangeText(object, Wide(block), false));
            EXPECT_EQ(Describe(object), "North: a=1 b=2 c=3") << heading << block;
        }
    }
    ASSERT_TRUE(setDataRangeText(object, u"One!B1:B4", false));
    EXPECT_EQ(Describe(object), "North: =1 =2 =3");
    // Next to them, dates are labels; next to numbers, both are.
    formatted(2, u"yyyy-mm-dd");
    set("C1", {});
    ASSERT_TRUE(setDataRangeText(object, u"One!C1:C4,One!B1:B4", false));
    EXPECT_EQ(Describe(object), "North: 4=1 5=2 6=3");
    // The same dates that were categories beside column B are values when they stand alone.
    ASSERT_TRUE(setDataRangeText(object, u"One!C1:C4", false));
    EXPECT_EQ(Describe(object), ": =4 =5 =6");
}

TEST_F(ChartOnSheet, CategoriesKeepTheirLevelsBesideHiddenColumns) {
    // Rows 1 and 2 make categories of two levels, years above letters; row 3 has the values 1 to
    // 4.
    for (int32_t col = 0; col < 4; ++col) {
        sheet(1).setCellValue(0, col, RefString(col < 2 ? "2023" : "2024"));
        sheet(1).setCellValue(1, col, RefString(static_cast<char16_t>('a' + col)));
        sheet(1).setCellValue(2, col, col + 1.0);
    }
    sheet(1).setColumnsHidden(1, 1, true);
    const auto cells = [&](const xlsCellRange& range) {
        return xlsSeriesFormula::buildRangeFormula(sheet(1), range);
    };
    object.chart.data.plotVisibleOnly = true;
    object.setSeriesRefs(
        {{{xlsSeriesFormula(), cells({2, 0, 2, 3}), cells({0, 0, 1, 3}), xlsSeriesFormula()}}});
    // Column B is hidden, so b goes together with its value 2. The text shows the inner level, and
    // c and d must not slip to the wrong column.
    EXPECT_EQ(Describe(object), ": a=1 c=3 d=4");
}

TEST_F(ChartOnSheet, ANewSeriesLooksLikeTheOneBeforeItInAnotherColour) {
    setDataRangeText(object, u"One!A1:B4", false);
    object.chart.type = ChartType::line;
    xlsChartSeries& first = *object.chart.data.findItem(0);
    first.label.show = kShowValue;
    first.label.fontIndex = 3;
    first.frame.line = SolidLine(sheet::ExplicitColor(0x123456), 60);
    // Widening the block by column C adds a second series beside the first. It takes over label
    // and line width, but not the colour, which would make the two look alike.
    setDataRangeText(object, u"One!A1:C4", false);
    const xlsChartSeries& added = *object.chart.data.findItem(1);
    EXPECT_EQ(added.label, first.label);
    EXPECT_EQ(added.frame.line.width, 60);
    EXPECT_NE(added.frame.line.color, first.frame.line.color);

    // Its labels may stand at the points.
    xlsChartSeries& second = *object.chart.data.findItem(1);
    // The label now stands at the three points while that of the series is reset, and the third
    // series must still find it. Column D is empty, yet it counts as a series here.
    for (int32_t point = 0; point < 3; ++point) second.points[point].label = second.label;
    second.label = {};
    setDataRangeText(object, u"One!A1:D4", false);
    EXPECT_EQ(object.chart.data.findItem(2)->label, first.label);
}

TEST_F(ChartOnSheet, FollowsItsCells) {
    setDataRangeText(object, u"One!A1:B4", false);
    EXPECT_EQ(Describe(object), "North: a=1 b=2 c=3");
    enter("B3", "B2*7");
    // The chart reads results, so the formula has to be calculated before the next refresh: B2 * 7
    // = 7.
    workbook.recalculate();
    EXPECT_EQ(Describe(object), "North: a=1 b=7 c=3");
    // Two rows go in above the data, so the references move from A1:B4 to A3:B6 and the text stays
    // the same.
    insertCells(sheet(), parseRangeReference(u"A1:C2").value(), ShiftAxis::Vertical);
    EXPECT_EQ(Describe(object), "North: a=1 b=7 c=3");
    EXPECT_EQ(getDataRangeText(object), RefString("One!$A$3:$B$6"));
}

TEST(CopiedChart, KeepsTheThemeOfItsClosedWorkbook) {
    xlsWorkbook book(xlsWorkbook::Origin::xlsx);
    book.setupDefaults();
    for (uint32_t color = 0x102030; color < 0x10203C; ++color) book.palette.append(color);
    xlsSheet& sheet = *book.getSheet(0);
    xlsChartObject& object =
        *xlsChartObject::of(xlsDrawingList::of(sheet).append(std::make_unique<xlsChartObject>(sheet)));
    const std::optional<ThemeAccents> accents = object.getThemeAccents();
    ASSERT_TRUE(accents);
    // The copy below takes what is selected, so the chart is selected as a shape first.
    sheet.window.selection().selectShape(object);
    SheetClipboard clipboard;
    ASSERT_TRUE(clipboard.copy(sheet));
    KeepClipboard(clipboard, sheet);
    KeptClipboard()->forEachObject(
        [&](const xlsShapeBase& copy) { EXPECT_EQ(xlsChartObject::of(&copy)->getThemeAccents(), accents); });
    // The kept clipboard is not owned by this test and would otherwise still be there for the next
    // one.
    ForgetKeptClipboard();
}

TEST_F(ChartOnSheet, ThatOfACopiedSheetShowsTheCopy) {
    setDataRangeText(object, u"One!A1:B3", false);
    TestBook other({"Far"});
    // One twin is in the same workbook and one in another. Each gets 9 in its own B2, so a chart
    // still tied to the source sheet would show 1.
    for (xlsSheet* twin : {&sheet(1), &other.sheet()}) {
        twin->copyFrom(sheet());
        twin->setCellValue(1, 1, 9.0);
        EXPECT_EQ(Describe(chartOf(*twin)), "North: a=9 b=2");
    }
    EXPECT_EQ(Describe(object), "North: a=1 b=2");
}

}  // namespace
}  // namespace kx::chart
