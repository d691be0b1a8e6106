// Charts from and into workbooks, documents and slides.
#include "engine/common/stream/text_bytes.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/office/xls/chart/format_reader.h"
#include "engine/office/xls/chart/shape_props_scan.h"
#include "engine/office/xls_writer/xls_writer.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/chart_lines.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/sheet/chart/edit/chart_options.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/object/data_range.h"
#include "engine/sheet/chart/view/label_text.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/chart/gallery.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"

namespace kx::chart {
namespace {

using namespace sheet;

// Sends charts through files and checks what comes back. The SavedCharts tests build a SalesChart,
// let AddChart put it with its numbers into a sheet, call reopened() to save and load the
// workbook, and compare pixels or model fields of both. The ChartPart and ChartOfDocument tests
// start from chart XML or a TextChartEvent: DocumentChart reads or creates the chart,
// applyChartInfo changes it in memory, and toSource writes a package that is read again. A change
// therefore has to come before toSource, and the second read shows what the file holds. ChartOf
// fetches a sheet's chart by its place in the drawing list, which callers keep in range.
xlsChartObject& ChartOf(xlsSheet& sheet, size_t index = 0) {
    return dynamic_cast<xlsChartObject&>(*xlsDrawingList::objectsOf(sheet)[index]);
}

// Draws into a canvas of fixed size, whatever the anchor of the object says, so that the vectors
// of two charts have the same length and can be compared pixel by pixel. Colours and formats come
// from the format context of the object itself, so a reopened chart is drawn with the palette that
// was read from its file.
std::vector<uint16_t> PixelsOf(const xlsChartObject& object) {
    TestCanvas page(SalesChart::kWidth, SalesChart::kHeight);
    Painter painter(page.painter, object.getFormatContext(), 96);
    object.draw(painter, {0, 0, SalesChart::kWidth, SalesChart::kHeight});
    return page.pixels();
}

// Its values go into cells, from `top` on, and its categories stay literal.
void AddChart(xlsSheet& sheet, const SalesChart& sales, int32_t top) {
    // The object is filled completely while this function owns it, and is handed to the drawing
    // list as the last step. After that move a test has to reach it through ChartOf. The chart is
    // a copy, so later changes to `sales` do not get into the sheet.
    auto object = std::make_unique<xlsChartObject>(sheet);
    object->chart.copyFrom(sales.chart);
    object->chart.useStyleColors = true;
    object->anchor.size = {7200, 4500};
    // Each call writes one list as one row and moves `top` on, even for an empty list, which keeps
    // the layout predictable. A column series takes three rows: values, errors up, errors down.
    // With `top` 10 the first series has its values in row 10 and its upper errors in row 11, and
    // the next one starts in row 13. Tests rely on these row numbers when they change a cell. NaN
    // becomes an empty operand, so that a gap is an empty cell and not a number.
    const auto inCells = [&](const std::vector<double>& numbers) {
        for (int32_t col = 0; double number : numbers)
            sheet.setCellValue(top, col++, std::isnan(number) ? xlsOperand() : number);
        // Moved on before the range is built, hence the `top - 1` below: five numbers written to
        // row 10 give the range from row 10, column 0 to row 10, column 4. An empty list has no
        // last column, so it gets an empty formula instead of a range that would end at column -1.
        ++top;
        return numbers.empty() ? xlsSeriesFormula()
                               : xlsSeriesFormula::buildRangeFormula(
                                     sheet, {top - 1, 0, top - 1, static_cast<int32_t>(numbers.size()) - 1});
    };
    for (const ArrayHost::Series& series : sales.host.series) {
        // The elements of a braced list are evaluated from left to right, so the rows come in the
        // order values, x values, sizes, although each call of inCells changes `top`. Scatter and
        // bubble charts have numbers for x in cells; the others get the category names as a cache
        // without a formula.
        object->refs.push_back(
            {{xlsSeriesFormula{.cache = {{series.name}}}, inCells(series.values),
              IsScatterOrBubble(sales.chart.typeOf(*sales.data.findItem(object->getSeriesCount())))
                  ? inCells(series.xs)
                  : xlsSeriesFormula{.cache = {sales.host.categories}},
              sales.chart.isBubble() ? inCells(series.sizes) : xlsSeriesFormula()}});
        // The two error rows follow last and in this order. They are taken even when a series has
        // no errors, so the row of a series does not depend on them.
        object->refs.back()[ValueKind::errorsUp] = inCells(series.errorsUp);
        object->refs.back()[ValueKind::errorsDown] = inCells(series.errorsDown);
    }
    xlsDrawingList::of(sheet).append(std::move(object));
}

// Runs each of its tests once per file format. The test framework makes a new fixture for each
// run, so every test starts with an empty workbook of two sheets and a folder of its own.
class SavedCharts : public testing::TestWithParam<WorkbookFormat> {
protected:
    SavedCharts() { workbook.setupDefaults(), workbook.setSheetCount(2); }
    // Writes the workbook in the format of the current run and loads the result as a second,
    // independent workbook. The name "saved" is used again at each call, so a later call replaces
    // the file of an earlier one; tests that need two files choose another name for the second.
    // EXPECT is used because ASSERT returns without a value, which a function with a result cannot
    // do.
    std::unique_ptr<xlsWorkbook> reopened() {
        EXPECT_TRUE(WorkbookSave(workbook, folder / "saved", GetParam()));
        auto copy = WorkbookOpen(folder / "saved");
        // Opening alone does not load the sheets. Their charts, and what the source notes about
        // content while reading, are there to be checked after this call.
        copy->loadAllSheets();
        // Part of every round trip: what the writer has put into the file must be something that
        // the reader takes in, even if a test looks at other fields. The cast to a reference
        // throws if the workbook has another kind of source.
        EXPECT_FALSE(dynamic_cast<PartialWorkbookSource&>(*copy->source()).hasSkippedContent);
        return copy;
    }

    xlsWorkbook workbook;
    TestFolder folder;
};

TEST_P(SavedCharts, EveryVariantLooksAsBefore) {
    std::vector<Variant> variants = Variants();
    // Neither format has it.
    std::erase_if(variants, [](const Variant& variant) { return variant.type == ChartType::steppedArea; });
    // AddChart has its own copy of `top`, so the step of 20 must leave room for a whole chart.
    // Three series with at most five rows each (values, x values, sizes and two rows of errors)
    // need 15. The first chart starts at row 20.
    for (int32_t top = 0; const Variant& variant : variants) {
        SalesChart sales(variant.type);
        variant.change(sales);
        AddChart(*workbook.getSheet(0), sales, top += 20);
    }
    const auto copy = reopened();
    // Charts are appended in the order of `variants`, so one index serves for the variant, its
    // chart and the reopened chart. That holds only if none was lost, hence ASSERT: a shorter list
    // would be read past its end below.
    ASSERT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0)).size(), variants.size());
    for (size_t index = 0; index < variants.size(); ++index) {
        const std::vector<uint16_t> before = PixelsOf(ChartOf(*workbook.getSheet(0), index)),
                                    after = PixelsOf(ChartOf(*copy->getSheet(0), index));
        // The palette and the few line widths of XLS may change colours, but not where there is something.
        const bool keepsColors = variants[index].type == ChartType::surface;
        // Counts pixels and not just whether there is a difference. For a surface each pixel must
        // have the same colour; for the others it matters whether the pixel is blank, 0xFFFF, in
        // one picture and drawn in the other.
        int32_t differing = 0;
        for (size_t at = 0; at < before.size(); ++at)
            differing +=
                keepsColors ? before[at] != after[at] : (before[at] == 0xFFFF) != (after[at] == 0xFFFF);
        // Less than one percent of the pixels may differ, which leaves room for edges that shift a
        // little: of 100000 pixels, 999 pass and 1000 do not. std::ssize gives a signed number, so
        // that it compares with `differing` without a conversion of signs.
        EXPECT_LT(differing, std::ssize(before) / 100) << variants[index].name;
    }
}

TEST_P(SavedCharts, TitlesLabelsAndErrorBarsFollowTheirCells) {
    SalesChart sales(ChartType::column);
    // One custom amount for a series of five points. AddChart writes it to row 11, just below the
    // values in row 10, and that is the cell that gets a 3 further down.
    sales.series(0).yErrorBars = {.amount = ErrorAmount::custom};
    sales.host.series[0].errorsUp = {2};
    // The axis title and the label of point 1 need to exist before they can be linked: the code
    // below dereferences both of them in the copy that AddChart makes.
    sales.data.categoryAxis.setTitleText("Fruit");
    sales.series(0).getPointLabel(1)->text = "one";
    xlsSheet& cells = *workbook.getSheet(0);
    AddChart(cells, sales, 10);
    xlsChartObject& written = ChartOf(cells);
    // Puts "before" into column 0 of the given row and makes the text refer to that cell. Only the
    // formula is taken, so the text itself still says what it said. Rows 0 to 2 are free for this
    // because the numbers of the chart start at row 10.
    const auto link = [&](xlsChartText& text, int32_t row) {
        cells.setCellValue(row, 0, RefString("before"));
        text.cell = xlsSeriesFormula::buildRangeFormula(cells, {row, 0, row, 0}).formula;
    };
    // Differs from the cell on purpose: the reopened title must read "before", which shows that
    // the cell wins over the text that the chart had when it was saved.
    written.chart.title.text = "one";
    link(written.chart.title, 0);
    link(*written.chart.data.categoryAxis.title, 1);
    link(*written.chart.data.findItem(0)->getPointLabel(1), 2);

    const auto copy = reopened();
    xlsSheet& sheet = *copy->getSheet(0);
    xlsChartObject& object = ChartOf(sheet);
    xlsChartData& data = object.chart.data;
    EXPECT_EQ(object.chart.title.text, "before");
    // The cells of the copy change, not those of the workbook that was saved. A link that was lost
    // on the way would go on showing "before".
    for (int32_t row = 0; row < 3; ++row) sheet.setCellValue(row, 0, RefString("after"));
    sheet.setCellValue(11, 0, 3);
    // Needed before ChartValues is built, or else the chart could go on with the values it has
    // from before the cells changed.
    object.markDataStale();
    const ChartValues values(object.chart);
    EXPECT_EQ(values.titleText(), "after");
    EXPECT_EQ(values.textOf(*data.categoryAxis.title, ""), "after");
    EXPECT_EQ(values.textOf(data.findItem(0)->labelOf(1), ""), "after");
    // The single amount reaches all five points, so the fourth point has the same error as the
    // first, and it is the 3 that was just written to row 11. ASSERT guards the index in the next
    // check.
    ASSERT_EQ(values.plotted()[0]->yErrors.size(), 5u);
    EXPECT_EQ(values.plotted()[0]->yErrors[3].above, 3);
}

TEST_P(SavedCharts, AChartSheetStaysOneAndFollowsTheCellsOfAnother) {
    xlsSheet &cells = *workbook.getSheet(0), &home = *workbook.getSheet(1);
    // The chart sheet reads these three numbers from another sheet, so the reference has to keep
    // its sheet as well as its cells.
    for (int32_t row = 0; row < 3; ++row) cells.setCellValue(row, 0, row + 1);
    home.sheetKind = SheetKind::chartSheet;
    xlsDrawingList::of(home).append(std::make_unique<xlsChartObject>(home))->anchor.size = {12000, 8000};
    setDataRanges(ChartOf(home), std::array{SheetArea{&cells, {0, 0, 2, 0}}});
    // The cell is written and removed again. The sheet has then held a cell but has none left, and
    // must still be saved as a chart sheet.
    home.setCellValue(0, 0, 1);
    home.cells.removeCells(xlsCellRange(0, 0));
    home.window.zoom = 75;
    home.pageSetup.paperSize = 8;
    home.pageSetup.noPrinterSettings = false;

    const auto copy = reopened();
    EXPECT_EQ(copy->getSheet(1)->window.zoom, 75);
    EXPECT_EQ(copy->getSheet(1)->pageSetup.paperSize, 8);
    EXPECT_FALSE(copy->getSheet(1)->pageSetup.landscape);
    ASSERT_TRUE(xlsChartObject::ofChartSheet(*copy->getSheet(1)));
    // Changes the second of the values 1, 2, 3 in the copy. The result 1, 7.5, 3 shows that the
    // chart on the other sheet refers to these cells and does not just keep the numbers saved with
    // it.
    copy->getSheet(0)->setCellValue(1, 0, 7.5);
    EXPECT_EQ(ChartOf(*copy->getSheet(1)).itemsOf(0, ValueKind::values).items,
              (std::vector<xlsOperand>{1.0, 7.5, 3.0}));

    // Nor does it lose what people add to it.
    copy->getSheet(1)->setCellText(40, 0, "more");
    ASSERT_TRUE(WorkbookSave(*copy, folder / "more", GetParam()));
    const auto more = WorkbookOpen(folder / "more");
    more->loadAllSheets();
    EXPECT_EQ(more->getSheet(1)->valueAt(40, 0), xlsOperand(RefString("more")));
    EXPECT_EQ(xlsDrawingList::objectsOf(*more->getSheet(1)).size(), 1u);
}

TEST_P(SavedCharts, WhatNoPixelTellsComesBackToo) {
    SalesChart sales(ChartType::line);
    // This and the settings below would get past a comparison of pixels, so they are checked field
    // by field. Most of them differ from their defaults, so that a field which is not written
    // cannot pass by coming back with its default.
    setStyle(sales.chart, 5);
    sales.data.highLowLines.setVisible(true);
    sales.data.categoryAxis.labelOffset = 40;
    sales.data.categoryAxis.categoryScale.joinsLevels = true;
    // Assigns the whole scale at once: members that are not named here go back to their defaults.
    // The display unit of 1000 also decides what the label of point 1 shows in an XLS file.
    sales.data.valueAxis.valueScale = {
        .logarithmic = true, .logBase = 2, .displayUnit = 1000, .displayUnitsLabel = xlsChartTitle()};
    sales.chart.title.overlay = sales.chart.legend.overlay = true;
    sales.chart.legend.frame = {SolidFill(kWhite), SolidLine(kBlack), xlsChartShadow(), 100};
    // The reference points into `sales`, which AddChart copies and leaves alone, so `label` can
    // still serve as the expected value after the file was read again.
    xlsChartDataLabel& label = sales.data.findItem(0)->getPoint(1)->label.emplace();
    label.show = kShowValue;
    // [CATEGORYNAME] and [VALUE] are fields, while "[of]" is plain text that merely looks like one
    // and must come through unchanged.
    label.pattern = "[of] [CATEGORYNAME]:\n[VALUE]!";
    AddChart(*workbook.getSheet(0), sales, 0);

    const auto copy = reopened();
    const xlsChart& chart = ChartOf(*copy->getSheet(0)).chart;
    // XLS has no fields, and gets the text that they stand for.
    const xlsChartDataLabel& shown = chart.data.findItem(0)->labelOf(1);
    // With XLSX the pattern itself comes back. With XLS the fields are replaced when saving: the
    // category of point 1 is Pears, and its value appears as 0.025, which is 25 in units of 1000.
    EXPECT_EQ(GetParam() == WorkbookFormat::xlsx ? shown.pattern : shown.text,
              GetParam() == WorkbookFormat::xlsx ? label.pattern : RefString("[of] Pears:\n0.025!"));
    EXPECT_EQ(chart.type, ChartType::line);
    EXPECT_TRUE(chart.data.hasHighLowLines());
    EXPECT_EQ(chart.style, 5);
    EXPECT_EQ(chart.data.categoryAxis.labelOffset, 40);
    EXPECT_TRUE(chart.data.categoryAxis.categoryScale.joinsLevels);
    EXPECT_EQ(chart.data.valueAxis.valueScale.logBase, 2);
    EXPECT_TRUE(chart.title.overlay);
    EXPECT_TRUE(chart.legend.overlay);
    EXPECT_EQ(chart.data.valueAxis.valueScale.displayUnit, 1000);
    EXPECT_TRUE(chart.data.valueAxis.valueScale.displayUnitsLabel);
    EXPECT_EQ(chart.legend.frame.opacity, 100);
    // ASSERT, because the next line reads through the pointer-like member. The offset is compared
    // with that of a new shadow, since the frame was given one with its default values.
    ASSERT_TRUE(chart.legend.frame.shadow);
    EXPECT_EQ(chart.legend.frame.shadow->offset, xlsChartShadow().offset);
}

// Only an automatic one gives way to the name of the series.
TEST_P(SavedCharts, ATitleWithTheUsualTextKeepsIt) {
    // Two charts with the same default text in one sheet. They differ in autoTitleDeleted, which
    // tells a text that was chosen from one that stands for the name of the series. hasOwnText *
    // 20 gives the rows 0 and 20, so that their numbers do not overlap.
    for (const bool hasOwnText : {false, true}) {
        SalesChart sales;
        // With a single series its name can take the place of an automatic title, so this is the
        // case in which the two meanings of the same text must be told apart.
        sales.host.series.resize(1);
        sales.chart.validate();
        sales.chart.title.text = xlsChartTitle::getDefaultText();
        sales.chart.autoTitleDeleted = hasOwnText;
        AddChart(*workbook.getSheet(0), sales, hasOwnText * 20);
    }
    const auto copy = reopened();
    for (const size_t index : {0, 1}) {
        const xlsChart& chart = ChartOf(*copy->getSheet(0), index).chart;
        EXPECT_TRUE(chart.title.isDefaultText());
        // The second chart, index 1, was made with hasOwnText set. The text alone would not show a
        // mistake, because it is the default in both.
        EXPECT_EQ(chart.autoTitleDeleted, index == 1);
    }
}

TEST_P(SavedCharts, CurvesOutliveAKindThatHasNone) {
    SalesChart sales(ChartType::pie);
    // The new series goes to the end (-1) and becomes number 3 after the three of SalesChart. Its
    // trendline belongs to series 1 and is a polynomial of order 3. A pie draws neither this curve
    // nor the error bars below, so that a look at the picture could not tell whether they were
    // saved.
    sales.data.insertSeries({.trendline = xlsChartTrendline{1, TrendType::polynomial, 3}}, -1);
    sales.series(0).yErrorBars = {.amount = ErrorAmount::fixed, .value = 4};
    AddChart(*workbook.getSheet(0), sales, 0);

    const auto copy = reopened();
    const xlsChartData& data = ChartOf(*copy->getSheet(0)).chart.data;
    // Counts the trendline as a series of its own: three and one. The index 3 below depends on it.
    ASSERT_EQ(data.getSeriesCount(), 4);
    ASSERT_TRUE(data.findItem(3)->trendline);
    EXPECT_EQ(data.findItem(3)->trendline->parent, 1);
    ASSERT_TRUE(data.findItem(0)->yErrorBars);
    EXPECT_EQ(data.findItem(0)->yErrorBars->value, 4);
}

TEST_P(SavedCharts, LabelsOfTrendlinesAndUnitsKeepTheirTextsAndLooks) {
    SalesChart sales;
    xlsChartText look;
    // One look for three texts: the label of the display unit and the labels of two trendlines.
    // Each of them takes another way through the file, and all have to come back with the same
    // rotation, opacity and line colour.
    look.frame = {SolidFill(13), SolidLine(10), {}, 128};
    look.setRotation(45, false);
    xlsChartTitle& units = sales.data.valueAxis.valueScale.displayUnitsLabel.emplace(xlsChartTitle{look});
    sales.data.valueAxis.valueScale.displayUnit = 1e6;
    units.text = "mio";
    // The empty text stands for a label that nobody has worded, and must stay empty instead of
    // coming back with the words that are shown for it.
    for (const char* text : {"", "as planned"}) {
        xlsChartSeries line{.trendline = xlsChartTrendline{0, TrendType::linear, 2, true}};
        // Copies the part that all chart texts share, including its empty text. The wording
        // therefore has to be set afterwards, or this assignment would erase it.
        static_cast<xlsChartText&>(line.label) = look;
        line.label.text = text;
        line.label.numFmt = {2, false};
        sales.data.insertSeries(line, -1);
    }
    AddChart(*workbook.getSheet(0), sales, 0);

    const auto copy = reopened();
    const xlsChartData& data = ChartOf(*copy->getSheet(0)).chart.data;
    const xlsChartTitle& label = data.valueAxis.valueScale.displayUnitsLabel.value();
    EXPECT_EQ(label.text, "mio");
    EXPECT_EQ(data.findItem(3)->label.text, "");
    EXPECT_EQ(data.findItem(4)->label.text, "as planned");
    // Compares the format by its text, because the index may be another one in the reopened
    // workbook. Index 2 of the original stands for 0.00.
    EXPECT_EQ(copy->getNumFormat(data.findItem(4)->label.numFmt.index).sourceText(), u"0.00");
    const std::array<const xlsChartText*, 3> looks{&label, &data.findItem(3)->label,
                                                   &data.findItem(4)->label};
    for (const xlsChartText* each : looks) {
        EXPECT_EQ(each->rotation, 45);
        EXPECT_EQ(each->frame.opacity, 128);
        // Colours are numbers of palette entries, and the entry may have moved in the copy. So
        // each number is looked up in the palette of its own workbook, and the results are
        // compared.
        EXPECT_EQ(copy->palette.rgbOf(each->frame.line.color), workbook.palette.rgbOf(10));
    }
}

TEST_P(SavedCharts, TheShadowOfAChartIsBesideIt) {
    SalesChart sales;
    sales.chart.chartArea.frame.shadow.emplace();
    AddChart(*workbook.getSheet(0), sales, 0);
    const auto copy = reopened();
    TestCanvas page(120, 120);
    Painter painter(page.painter, *copy, 96);
    // The chart covers x and y from 10 up to 90 on a page of 120 by 120. Everything from 90 on is
    // outside of it, which is where the shadow has to appear.
    ChartOf(*copy->getSheet(0)).draw(painter, {10, 10, 80, 80});
    // One pixel right of the chart and one below it must be black. The third lies right of the top
    // corner, where nothing is drawn because the shadow is moved down as well as to the right.
    EXPECT_EQ(page.at(91, 50), 0);
    EXPECT_EQ(page.at(50, 91), 0);
    EXPECT_EQ(page.at(91, 10), 0xFFFF);

    // So that it is drawn when only the shadow is in view.
    xlsChartObject& chart = ChartOf(*copy->getSheet(0));
    // Measured with the shadow first and without it afterwards. The offset is copied in between,
    // because reset() destroys the shadow that holds it. The right edge has to move by exactly
    // offset.x.
    const SheetRect bounds = chart.getOuterBounds();
    const VxPoint offset = chart.chart.chartArea.frame.shadow->offset;
    chart.chart.chartArea.frame.shadow.reset();
    EXPECT_EQ(bounds.right(), chart.getOuterBounds().right() + offset.x);
}

TEST_P(SavedCharts, ARadarWithoutLabelsStaysWithoutThem) {
    // Labels can be missing for two reasons: the switch of the radar is off, or it is on and the
    // axis itself has no labels. Both must lead to hasTickLabels() being false after reading.
    // Three series with three rows each fill the rows 0 to 8, so the second chart can start at row
    // 10.
    for (const bool isOfAxis : {false, true}) {
        SalesChart sales(ChartType::radar);
        sales.data.radarAxisLabels = isOfAxis;
        if (isOfAxis) sales.data.categoryAxis.labelPosition = TickLabelPosition::none;
        AddChart(*workbook.getSheet(0), sales, isOfAxis ? 10 : 0);
    }
    const auto copy = reopened();
    for (const size_t index : {0, 1})
        EXPECT_FALSE(ChartOf(*copy->getSheet(0), index).chart.data.categoryAxis.hasTickLabels());
}

TEST_P(SavedCharts, NegativeBarsKeepTheirColour) {
    SalesChart sales;
    sales.series(0).invertNegative = true;
    sales.series(0).frame.fill = SolidFill(12);
    // The second colour belongs to invertNegative and is lost easily, since a solid fill needs no
    // back colour otherwise. It is looked up through both palettes below, because its index may
    // change.
    sales.series(0).frame.fill.backColor = 10;
    AddChart(*workbook.getSheet(0), sales, 0);
    const auto copy = reopened();
    const xlsChartSeries& series = *ChartOf(*copy->getSheet(0)).chart.data.findItem(0);
    EXPECT_TRUE(series.invertNegative);
    EXPECT_EQ(copy->palette.rgbOf(series.frame.fill.backColor), workbook.palette.rgbOf(10));
}

TEST_P(SavedCharts, BarsKeepTheirPattern) {
    // Cells have only the first one.
    constexpr int32_t kDarkDownwardDiagonal = 40, kLargeConfetti = 47;
    for (const int32_t pattern : {kDarkDownwardDiagonal, kLargeConfetti}) {
        SalesChart sales;
        sales.series(0).frame.fill.set(pattern, 10, 12);
        // Both patterns use the same workbook. The chart of the first one has to go, or ChartOf,
        // which takes index 0, would find it again in the second round. The numbers in the cells
        // are simply overwritten.
        workbook.getSheet(0)->drawings.reset();
        AddChart(*workbook.getSheet(0), sales, 0);
        const auto copy = reopened();
        const xlsFillAttr& fill = ChartOf(*copy->getSheet(0)).chart.data.findItem(0)->frame.fill;
        EXPECT_EQ(fill.kind, pattern);
        // Foreground and background are checked separately: a reader that swaps them would still
        // draw a pattern of the right kind.
        EXPECT_EQ(copy->palette.rgbOf(fill.foreColor), workbook.palette.rgbOf(10));
        EXPECT_EQ(copy->palette.rgbOf(fill.backColor), workbook.palette.rgbOf(12));
    }
}

// Larger than a record of XLS.
TEST_P(SavedCharts, ThePictureBehindThemIsKept) {
    constexpr int32_t kSide = 120;
    EngineBitmap bitmap;
    bitmap.create(kSide, kSide);
    // Fills the bitmap with a squared counter, cut to 16 bits. Neighbouring pixels have little in
    // common, so PNG cannot make the picture small.
    for (int32_t at = 0; at < kSide * kSide; ++at)
        bitmap.pixels()->row16(at / kSide)[at % kSide] = static_cast<uint16_t>(int64_t{at} * at / 7);
    const int32_t picture = workbook.addBlip({.data = SharedBytes(bitmap.encodeToBuffer(kFormatPng))});
    const SharedBytes bytes = workbook.getBlip(picture)->loadData();
    // Makes sure that the picture is as large as the test needs. A BIFF8 record holds at most 8224
    // bytes, so that more than 20000 bytes take at least three. If the encoder ever did better,
    // the test would stop here instead of passing without checking this.
    ASSERT_GT(bytes.span().size(), 20000u);
    SalesChart sales;
    sales.chart.chartArea.frame.fill = {
        .kind = xlsFillAttr::kTiledPicture, .automatic = false, .pictureIndex = picture};
    AddChart(*workbook.getSheet(0), sales, 0);
    const auto copy = reopened();
    const xlsFillAttr& saved = ChartOf(*copy->getSheet(0)).chart.chartArea.frame.fill;
    EXPECT_EQ(saved.kind, xlsFillAttr::kTiledPicture);
    // The index is the one that was read, as the copy numbers its pictures itself. The bytes must
    // be exactly those that went in; a picture that was encoded anew would look the same and still
    // fail.
    sheet::xlsBlip* blip = copy->getBlip(saved.pictureIndex);
    ASSERT_TRUE(blip);
    EXPECT_TRUE(std::ranges::equal(blip->loadData().span(), bytes.span()));
}

// Those of an XLS file are black.
TEST_P(SavedCharts, AutomaticBordersKeepTheirColour) {
    AddChart(*workbook.getSheet(0), SalesChart(), 0);
    // Changed in the sheet and not in the SalesChart, because AddChart switches useStyleColors on
    // for the chart that it makes.
    xlsChart& chart = ChartOf(*workbook.getSheet(0)).chart;
    chart.useStyleColors = false;
    chart.legend.setShown(true);
    // Empty frames are the automatic ones. After reading they have to be visible, with a line
    // whose colour is 0, black.
    chart.chartArea.frame = chart.legend.frame = {};
    const auto copy = reopened();
    const xlsChart& saved = ChartOf(*copy->getSheet(0)).chart;
    for (const xlsChartFrameFormat* frame : {&saved.chartArea.frame, &saved.legend.frame}) {
        EXPECT_TRUE(frame->line.isVisible());
        EXPECT_EQ(copy->palette.rgbOf(frame->line.color), 0u);
        EXPECT_TRUE(frame->fill.isVisible());
    }
}

// XLS has few colours, so that new ones take the place of others.
TEST_P(SavedCharts, StayAsTheyAreWhenCellsGetNewColours) {
    constexpr ColorValue kGray = 22;
    SalesChart sales;
    sales.series(0).frame.fill = SolidFill(kGray);
    AddChart(*workbook.getSheet(0), sales, 0);
    const auto copy = reopened();
    // Differs from the gray of the series by one step in a single colour channel. A palette that
    // looks for the nearest entry could take the two for the same, or replace one with the other.
    const uint32_t similar = workbook.palette.rgbOf(kGray) + 1;
    // Row 9 is the first below the numbers of the chart, which take the rows 0 to 8. The new
    // colour is added to the reopened workbook, whose chart was read from a file and must not
    // change when the palette does.
    copy->getSheet(0)->changeFormats({9, 0, 9, 0}, [&](xlsXF& xf) {
        xf.fill = copy->addFill({xlsFill::kSolid, copy->palette.findOrAppend(similar)});
    });
    // Saved under another name, since `copy` was opened from "saved". Both colours are checked in
    // the last file: the gray of the series and the similar one of the cell.
    ASSERT_TRUE(WorkbookSave(*copy, folder / "again", GetParam()));
    const auto again = WorkbookOpen(folder / "again");
    again->loadAllSheets();
    const xlsChart& chart = ChartOf(*again->getSheet(0)).chart;
    EXPECT_EQ(again->palette.rgbOf(chart.data.findItem(0)->frame.fill.foreColor),
              workbook.palette.rgbOf(kGray));
    const xlsSheet& sheet = *again->getSheet(0);
    EXPECT_EQ(again->palette.rgbOf(again->getFillOfXF(again->getXF(sheet.getXFIndexAt(9, 0))).firstColor),
              similar);
}

TEST_P(SavedCharts, AutomaticColoursStayBesideSimilarOnesInCells) {
    xlsSheet& sheet = *workbook.getSheet(0);
    AddChart(sheet, SalesChart(), 0);
    ChartOf(sheet).chart.useStyleColors = ChartOf(sheet).chart.styleApplied = false;
    // Asks AutoFormat for the colour, because the frame of the series is automatic and what it
    // stores is not what is drawn. The number is looked up in the palette of the workbook at hand.
    const auto colorIn = [](xlsWorkbook& book) {
        const xlsChart& chart = ChartOf(*book.getSheet(0)).chart;
        return book.palette.rgbOf(AutoFormat(chart).frameOf(*chart.data.findItem(0)).fill.foreColor);
    };
    const uint32_t color = colorIn(workbook);
    // Happens before saving, and `color` was taken before that. The cell gets a colour one step
    // away from it, which must not become the colour of the series in the file.
    sheet.changeFormats({9, 0, 9, 0}, [&](xlsXF& xf) {
        xf.fill = workbook.addFill({xlsFill::kSolid, workbook.palette.findOrAppend(color + 1)});
    });
    EXPECT_EQ(colorIn(*reopened()), color);
}

TEST_P(SavedCharts, APieThatBecomesColumnsHasTheColoursOfOthers) {
    AddChart(*workbook.getSheet(0), SalesChart(ChartType::pie), 0);
    // Turns the chart of the given workbook into columns and returns the colour of its first
    // series. It changes the workbook that it gets.
    const auto colorAsColumns = [](xlsWorkbook& book) {
        xlsChart& chart = ChartOf(*book.getSheet(0)).chart;
        SetChartKind(chart, {ChartType::column}, false);
        return book.palette.rgbOf(AutoFormat(chart).frameOf(*chart.data.findItem(0)).fill.foreColor);
    };
    // The copy has to be made first: the function above also changes `workbook`, and a file saved
    // after that would hold columns instead of a pie.
    const auto copy = reopened();
    EXPECT_EQ(colorAsColumns(*copy), colorAsColumns(workbook));
}

TEST_P(SavedCharts, CategoriesKeepTheirLevels) {
    xlsSheet& sheet = *workbook.getSheet(0);
    // Column 1 gets the categories 1 to 3 and column 2 the values 0 to 2. Column 0 is the outer
    // level, filled at its first and last row only.
    for (int32_t row = 0; row < 3; ++row)
        sheet.setCellValue(row, 1, row + 1), sheet.setCellValue(row, 2, row);
    sheet.setCellValue(0, 0, RefString("North"));
    sheet.setCellValue(2, 0, 2025);
    auto object = std::make_unique<xlsChartObject>(sheet);
    object->anchor.size = {7200, 4500};
    // The categories refer to two columns. The last one, column 1, gives the names next to the
    // axis, and column 0 becomes a level further out.
    object->appendSeries({}, {{{{},
                                xlsSeriesFormula::buildRangeFormula(sheet, {0, 2, 2, 2}),
                                xlsSeriesFormula::buildRangeFormula(sheet, {0, 0, 2, 1})}}});
    xlsDrawingList::of(sheet).append(std::move(object));
    const auto copy = reopened();
    xlsChartObject& chart = ChartOf(*copy->getSheet(0));
    EXPECT_EQ(chart.itemsOf(0, ValueKind::categories).items, (std::vector<xlsOperand>{1.0, 2.0, 3.0}));
    // The outer level has as many entries as there are categories. The empty cell stays an empty
    // text in the middle, and the number 2025 comes back as a text.
    EXPECT_EQ(chart.getOuterCategories(), (std::vector<std::vector<RefString>>{{"North", "", "2025"}}));
}

// As after the sheet of their cells was deleted. XLS has no place for them.
TEST_P(SavedCharts, CategoriesKeepTheirLevelsWithoutCells) {
    if (GetParam() == WorkbookFormat::xls) return;
    xlsSheet& sheet = *workbook.getSheet(0);
    auto object = std::make_unique<xlsChartObject>(sheet);
    object->anchor.size = {7200, 4500};
    // All three lists have cached items and no formula. The outer level is kept with the
    // categories of the series, so it can only come from the file itself.
    xlsChartRef cells;
    cells[ValueKind::values].cache.items = {5.0, 7.0};
    cells[ValueKind::categories].cache.items = {RefString("Jan"), RefString("Feb")};
    cells[ValueKind::categories].cache.outerLevels = {{"2025", ""}};
    object->appendSeries({}, std::move(cells));
    xlsDrawingList::of(sheet).append(std::move(object));
    const auto copy = reopened();
    EXPECT_EQ(ChartOf(*copy->getSheet(0)).itemsOf(0, ValueKind::categories).outerLevels,
              (std::vector<std::vector<RefString>>{{"2025", ""}}));
}

TEST_P(SavedCharts, ASecondCategoryAxisKeepsItsDates) {
    SalesChart sales(ChartType::stock);
    // Moves one series to the second pair of axes, so that the second category axis has something
    // to show. Its dates are given as a cache for this series alone, with the built-in date format
    // 14; the other series keep their names.
    sales.data.setAxisGroup(sales.series(2), 1);
    sales.data.secondaryCategoryAxis.emplace().categoryScale.autoDateAxis = true;
    xlsSheet& sheet = *workbook.getSheet(0);
    AddChart(sheet, sales, 0);
    ChartOf(sheet).refs[2][ValueKind::categories].cache = {
        {45000, 45001, 45002}, std::make_shared<xlsNumberFormat>(xlsNumberFormat::builtIn(14))};
    const auto copy = reopened();
    const xlsChartData& data = ChartOf(*copy->getSheet(0)).chart.data;
    ASSERT_TRUE(data.secondaryCategoryAxis);
    EXPECT_TRUE(data.secondaryCategoryAxis->categoryScale.autoDateAxis);
    // The first axis must not become a date axis just because the second one has dates.
    EXPECT_FALSE(data.categoryAxis.categoryScale.isDateAxis);
}

// The records of a chart in a new XLS file.
xls::ChartBlock RecordsOf(const SalesChart& sales) {
    // A workbook of its own with one chart, so the first chart found in the stream is the one
    // asked for.
    xlsWorkbook workbook;
    workbook.setupDefaults();
    AddChart(*workbook.getSheet(0), sales, 0);
    const TestFolder folder;
    EXPECT_TRUE(WorkbookSave(workbook, folder / "saved", WorkbookFormat::xls));

    const CompoundFile file{Utf8ToRefString(folder / "saved")};
    xls::BiffRecordStream records(file.openStream(u"Workbook"), xls::BiffVersion::biff8);
    constexpr uint16_t kChart = 0x20;
    // Skips the records of workbook and sheets until a Bof opens a chart. The first four bytes of
    // a Bof hold the version in the lower half and the kind of the substream in the upper one:
    // 0x00200600 >> 16 is 0x20, a chart. readUInt32 runs for Bof records only, since && and ||
    // stop early.
    while (records.nextRecord() &&
           (records.id() != xls::Record::Bof || records.readUInt32() >> 16 != kChart)) {
    }
    return xls::ChartBlock::readSubstream(records)[xls::ChartRecordId::Chart];
}

// Other programs take the places of plot and legend from the file when the plot was placed by hand.
TEST(ChartInXls, HasThePlacesThatItShows) {
    using xls::ChartBlock, xls::ChartRecordId;
    SalesChart sales;
    // With innerPlotArea the rectangle is that of the plot without the labels of its axes, so the
    // file has to state two rectangles: this one, and a larger one that includes them.
    sales.data.plotLayout = {.x = {LayoutMode::edge, 0.2},
                             .y = {LayoutMode::edge, 0.25},
                             .width = {LayoutMode::factor, 0.4},
                             .height = {LayoutMode::factor, 0.5},
                             .innerPlotArea = true};
    const ChartBlock axes = RecordsOf(sales)[ChartRecordId::AxisParent];
    // The rectangles start behind the fields in front of them: 2 bytes into AxisParent, 4 into Pos
    // and at the very start of Legend.
    const SheetRect plot = xls::RectAt(axes, 2), withAxes = xls::RectAt(axes[ChartRecordId::Pos], 4),
                    legend = xls::RectAt(axes[ChartRecordId::ChartFormat][ChartRecordId::Legend], 0);
    // These places count in 1/4000 of the chart: 0.2 * 4000 is 800, 0.25 gives 1000, 0.4 gives
    // 1600 and 0.5 gives 2000. The checks that follow compare only, because the space for the
    // labels and the place of the legend depend on the size of the text.
    EXPECT_EQ(plot, SheetRect(800, 1000, 1600, 2000));
    EXPECT_LT(withAxes.x, plot.x);
    EXPECT_GT(withAxes.bottom(), plot.bottom());
    EXPECT_GT(legend.x, plot.right());
    EXPECT_GT(legend.y, 1000);
}

// Without it, other programs ignore where the title and the legend were put.
TEST(ChartInXls, ExactPlacesHaveAChecksum) {
    using xls::ChartBlock, xls::ChartRecordId;
    // The position of the checksum in bytes, behind the header of 12 bytes that a CrtLayout12
    // record starts with.
    constexpr size_t kChecksum = 12;
    SalesChart sales;
    sales.chart.title.layout.x = sales.chart.title.layout.y = {LayoutMode::edge, 0.1};
    sales.chart.legend.setShown(true);
    sales.chart.legend.layout = {.x = {LayoutMode::edge, 0.5},
                                 .y = {LayoutMode::edge, 0.25},
                                 .width = {LayoutMode::factor, 0.2},
                                 .height = {LayoutMode::factor, 0.1}};
    const ChartBlock chart = RecordsOf(sales);
    std::vector<int32_t> checksums;  // of two default texts and the title
    SheetRect place, offset;
    // Overwrites `place` and `offset` in each round, so that they belong to the last text after
    // the loop. That is the title, and the checksum expected below is made from them.
    for (const ChartBlock& text : chart.all(ChartRecordId::Text)) {
        checksums.push_back(text[ChartRecordId::CrtLayout12].i32(kChecksum));
        place = xls::RectAt(text, 8);
        offset = xls::RectAt(text[ChartRecordId::Pos], 4);
    }
    // The two default texts have no layout, and their sum is 0. That of the title combines its two
    // offsets and a 1 with XOR, so it has to be computed from the same numbers that stand in the
    // record.
    EXPECT_EQ(checksums, (std::vector{0, 0, offset.x ^ offset.y ^ 1}));
    // Some only read where it is, or how far it was moved: to the left, and down.
    EXPECT_NEAR(place.x, 400, 10);
    // 0.1 of the chart is 400 in 1/4000. The tolerance allows for the rounding to whole pixels on
    // the way. The offset is counted from the usual place at the top and in the middle, so it is
    // negative in x and positive in y.
    EXPECT_NEAR(place.y, 400, 15);
    EXPECT_GT(place.width, place.height);
    EXPECT_LT(offset.x, -400);
    EXPECT_GT(offset.y, 100);

    // The chart is 360 x 225 points large: 470 x 290 pixels without its border.
    const ChartBlock& legend =
        chart[ChartRecordId::AxisParent][ChartRecordId::ChartFormat][ChartRecordId::Legend];
    // The position counts in 1/4000, 0.5 and 0.25 giving 2000 and 1000, but the size in pixels:
    // 0.2 * 470 is 94 and 0.1 * 290 is 29. XOR of the four is 1147.
    EXPECT_EQ(legend[ChartRecordId::CrtLayout12].i32(kChecksum), 2000 ^ 1000 ^ 94 ^ 29);
}

// In the chart they count up to 100.
TEST(ChartInXls, LimitsOfPercentagesAreShares) {
    using xls::ChartBlock, xls::ChartRecordId;
    // The maximum follows the minimum, which is a double of 8 bytes at the start of the record.
    constexpr size_t kMaximum = 8;
    SalesChart sales;
    sales.data.grouping = Grouping::percentStacked;
    sales.data.valueAxis.valueScale.max = 80;
    const ChartBlock axes = RecordsOf(sales)[ChartRecordId::AxisParent];
    std::vector<double> limits;
    // The category axis has no ValueRange and is passed over, so the list must end up with exactly
    // one limit. The 80 of the model becomes 80 / 100 = 0.8 in the file.
    for (const ChartBlock& axis : axes.all(ChartRecordId::Axis))
        if (axis[ChartRecordId::ValueRange]) limits.push_back(axis[ChartRecordId::ValueRange].f64(kMaximum));
    EXPECT_EQ(limits, std::vector{0.8});
}

// Some programs leave out its type and its axes.
TEST(ChartInXls, OneWithoutSeriesIsThere) {
    xlsWorkbook workbook;
    workbook.setupDefaults();
    xlsSheet& sheet = *workbook.getSheet(0);
    xlsDrawingList::of(sheet).append(std::make_unique<xlsChartObject>(sheet))->anchor.size = {7200, 4500};
    const TestFolder folder;
    ASSERT_TRUE(WorkbookSave(workbook, folder / "saved", WorkbookFormat::xls));
    std::string bytes = ReadTestFile(folder / "saved");
    // Looks for the header of the record with the axes: number 0x1041 and length 0x12, low bytes
    // first, and the first two bytes of its content. The length 6 is given because the text
    // contains zeros, at which a plain string would end.
    const size_t axes = bytes.find(std::string_view("\x41\x10\x12\0\0\0", 6));
    ASSERT_NE(axes, bytes.npos);
    // Changes the number of the record to 0x107F and leaves its length. The reader can step over
    // it, and finds a chart without axes in a file that is otherwise whole.
    bytes[axes] = '\x7F';
    WriteTestFile(folder / "saved", bytes);

    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    ASSERT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0)).size(), 1u);
    // Axes that are not mentioned do not count as deleted: a chart that gets series later has to
    // have them.
    EXPECT_FALSE(ChartOf(*copy->getSheet(0)).chart.data.valueAxis.deleted);
}

// Without this the tests of SavedCharts would have no format to run with. The prefix is left
// empty, as there is only one set of values.
INSTANTIATE_TEST_SUITE_P(, SavedCharts, testing::Values(WorkbookFormat::xls, WorkbookFormat::xlsx));

TEST(ShapePropsStream, OnlyTheLineOfWholeXmlCounts) {
    const auto scan = [](std::string_view xml) {
        const auto found = xls::ScanShapeProperties(AsBytes(xml));
        return std::pair(found.lineWidth, found.hasSolidLine);
    };
    // The `w` of the tailEnd inside the line must not replace that of the line itself: 28575
    // stays, not 7.
    EXPECT_EQ(scan("<a:spPr><a:ln w='28575'><a:solidFill/><a:tailEnd w='7'/></a:ln></a:spPr>"),
              std::pair(28575, true));
    // The solidFill after the line belongs to the shape. Taking it for the line would make a line
    // visible that noFill has switched off.
    EXPECT_EQ(scan("<a:spPr><a:ln><a:noFill/></a:ln><a:solidFill/></a:spPr>"), std::pair(0, false));
    // The XML breaks off within the line. Even the width, which was already complete, does not
    // count then, so that a truncated stream gives the same answer as none.
    EXPECT_EQ(scan("<a:spPr><a:ln w='28575'><a:solid"), std::pair(0, false));
}

TEST(ChartPart, TheSeedOfTheFuzzersHoldsItsCharts) {
    const auto workbook =
        WorkbookOpen(PackageOfText(ReadTestFile(KX_TEST_DATA "/workbook/charts.xlsx_parts")));
    workbook->loadAllSheets();
    std::vector<ChartType> types;
    for (const auto& object : xlsDrawingList::objectsOf(*workbook->getSheet(0)))
        types.push_back(xlsChartObject::of(object.get())->chart.type);
    // Compares the kinds in the order of the drawing list, so a chart that is no longer read, or
    // read as something else, shows at once.
    EXPECT_EQ(types, (std::vector{ChartType::stock, ChartType::pie, ChartType::surface}));
}

TEST(ChartPart, AxesAreFoundByTheirIdsAndCrossingGoesToTheCrossedOne) {
    // PackageOfText makes a package from text in which each "---" line names the next part. In
    // this one the line group comes first but states order 1, the columns state order 0, and the
    // ids of the axes are negative. Each group has to find its axes by these ids and not by their
    // place.
    OpcPackage package(PackageOfText(R"(--- chart
<chartSpace><chart><plotArea>
<lineChart><ser><idx val='3'/><order val='1'/><val><numLit><ptCount val='3'/><pt idx='2'><v>4.5</v></pt></numLit></val></ser>
<axId val='-3'/><axId val='-4'/></lineChart>
<barChart><barDir val='col'/><grouping val='percentStacked'/><ser><idx val='0'/><order val='0'/><tx><v>Own</v></tx></ser>
<axId val='-1'/><axId val='-2'/></barChart>
<catAx><axId val='-1'/><crossesAt val='0.25'/></catAx>
<valAx><axId val='-2'/><scaling><max val='0.5'/></scaling><crosses val='max'/></valAx>
<valAx><axId val='-4'/><delete/></valAx>
</plotArea></chart></chartSpace>)"));
    const auto read = DocumentChart::read({package, "chart", {}});
    ASSERT_TRUE(read);
    const xlsChart& chart = read->object().chart;
    EXPECT_EQ(chart.type, ChartType::stock);
    // In the order that they state, and not in that of their groups.
    EXPECT_EQ(chart.data.plotOrder(), (std::vector{0, 1}));
    EXPECT_EQ(chart.data.findItem(1)->axisGroup, 1);
    // Percentages are shares in the file and count up to 100 in the model, so 0.5 becomes 50. In
    // the same way the crossesAt of 0.25 becomes 25. It is written at the category axis but is a
    // point on the value axis, which is where the model keeps it.
    EXPECT_EQ(chart.data.valueAxis.valueScale.max, 50);
    EXPECT_EQ(chart.data.valueAxis.valueScale.crossValue, 25);
    // The reverse case: `crosses` is written at the value axis and says where on the category axis
    // it stands.
    EXPECT_TRUE(chart.data.categoryAxis.scale.crossAtMax);
    // A delete element without a value means true.
    EXPECT_TRUE(chart.data.secondaryValueAxis->deleted);
    // Values are listed series by series, in the stated order. The columns have none and are
    // filled up to the three of the other series; the line has only its third point, so two empty
    // ones precede the 4.5.
    EXPECT_EQ(read->describe().values, (std::vector<std::string>{"", "", "", "", "", "4.5"}));
}

// Programs for the Mac count days from 1904, and translated ones also translate "General".
TEST(ChartPart, NumbersAndDatesShowAsInTheProgramThatWroteThem) {
    OpcPackage package(PackageOfText(R"(--- chart
<chartSpace><date1904 val='1'/><chart><plotArea><barChart><ser>
<cat><numLit><formatCode>yyyy-mm-dd</formatCode><pt idx='0'><v>43904</v></pt></numLit></cat>
<val><numLit><formatCode>G/표준</formatCode><pt idx='0'><v>4.5</v></pt></numLit></val></ser>
<axId val='1'/><axId val='2'/></barChart><catAx><axId val='1'/></catAx>
<valAx><axId val='2'/><numFmt formatCode='G/표준' sourceLinked='0'/></valAx></plotArea></chart></chartSpace>)"));
    const auto read = DocumentChart::read({package, "chart", {}});
    ASSERT_TRUE(read);
    // Days from 1904 lie 1462 behind those from 1900: 43904 + 1462 is 45366, which is March 15,
    // 2024. Without the shift the date would be four years earlier.
    EXPECT_EQ(read->describe().itemNames, std::vector<std::string>{"2024-03-15"});
    // The translated word for "General" stands for no format at all. So the values have none, and
    // the axis gets format 0.
    EXPECT_FALSE(read->object().itemsOf(0, ValueKind::values).format);
    EXPECT_EQ(read->object().chart.data.valueAxis.numFmt.index, 0);
}

TEST(ChartPart, YearsBelowAChartStayNumbersWhenItsValuesChange) {
    OpcPackage package(PackageOfText(R"(--- chart
<chartSpace><chart><plotArea><barChart><ser><cat><numLit><ptCount val='2'/><pt idx='0'><v>2020</v></pt></numLit></cat>
<val><numLit><ptCount val='2'/><pt idx='0'><v>4.5</v></pt><pt idx='1'><v>3</v></pt></numLit></val></ser></barChart></plotArea></chart></chartSpace>)"));
    const auto read = DocumentChart::read({package, "chart", {}});
    ASSERT_TRUE(read);
    TextChartEvent change = read->describe();
    // The event carries all names and values as texts, but only the parts named in `changes` are
    // applied. kData covers names and values together, so the names are sent back although just a
    // value was changed.
    change.changes = DocumentChart::kData;
    change.values[0] = "5";
    read->applyChartInfo(change);
    // The name "2020" came back as it was shown, so the number in the chart stays. Point 1 had no
    // category and stays empty, and does not become an empty text.
    EXPECT_EQ(read->object().getCategoryValue(0), xlsOperand(2020));
    EXPECT_EQ(read->object().getCategoryValue(1), xlsOperand()) << "or else they are no numbers for others";
    change.itemNames[0] = "all";
    read->applyChartInfo(change);
    // A name that really differs from the one shown is taken as a text.
    EXPECT_EQ(read->object().getCategoryValue(0), xlsOperand(RefString("all")));
}

TEST(ChartPart, TextsAreTurnedByTheirAngleOrTheirDirection) {
    // Angles in the file count in 1/60000 of a degree, clockwise. The model has 0 to 90 for text
    // that rises and 91 to 180 for text that falls: -5400000 is -90 degrees and gives 90, 2700000
    // is 45 degrees down and gives 90 + 45 = 135. 16200000, or 270 degrees, is the same as -90,
    // and 21600000 is a full turn and gives 0. What the model cannot show, such as 180 degrees or
    // the -1000 of -60000000, becomes automatic.
    const std::tuple<std::string, int16_t, bool> cases[] = {
        {"rot='-5400000' vert='horz'", 90, false},
        {"rot='16200000'", 90, false},
        {"rot='2700000'", 135, false},
        {"rot='21600000'", 0, false},
        {"rot='0' vert='vert270'", 90, false},
        {"vert='vert'", 180, false},
        {"rot='0' vert='wordArtVert'", kStackedText, false},
        {"rot='-60000000' vert='horz'", 0, true},
        {"rot='10800000'", 0, true},
        {"", 0, true},
    };
    // The title is that of the value axis, and each case is read from a new package. The
    // properties are printed on failure, as all cases share the same checks.
    for (const auto& [properties, rotation, isAutomatic] : cases) {
        OpcPackage package(PackageOfText(
            "--- chart\n<chartSpace><chart><plotArea><barChart><ser><val><numLit><pt "
            "idx='0'><v>1</v></pt></numLit>"
            "</val></ser><axId val='1'/><axId val='2'/></barChart><catAx><axId val='1'/></catAx><valAx>"
            "<axId val='2'/><title><tx><rich><bodyPr " +
            properties +
            "/><p><r><t>Tons</t></r></p></rich></tx></title></valAx></plotArea></chart></chartSpace>"));
        const auto read = DocumentChart::read({package, "chart", {}});
        ASSERT_TRUE(read);
        const xlsChartText& title = read->object().chart.data.valueAxis.title.value();
        EXPECT_EQ(title.rotation, rotation) << properties;
        EXPECT_EQ(title.autoRotate, isAutomatic) << properties;
    }
}

// They take the typeface of Korean letters from an element of its own, and may have no cells to read.
TEST(ChartPart, OtherProgramsDrawTheSameTextsAndNumbers) {
    xlsWorkbook workbook;
    workbook.setupDefaults(), workbook.setSheetCount(1);
    xlsSheet& sheet = *workbook.getSheet(0);
    sheet.setCellValue(0, 0, 2);
    // A text among the numbers. In the file it has to be written as the value 0, beside the 2 of
    // the first cell, for programs that read the stored values and not the cells.
    sheet.setCellText(1, 0, "none");
    xlsDrawingList::of(sheet).append(std::make_unique<xlsChartObject>(sheet))->anchor.size = {7200, 4500};
    setDataRanges(ChartOf(sheet), std::array{SheetArea{&sheet, {0, 0, 1, 0}}});
    ChartOf(sheet).chart.chartArea.fontIndex = workbook.addFont(
        {.name = RefString(u"굴림"), .height = 200, .underline = true, .underlineIsDouble = true});
    const TestFolder folder;
    ASSERT_TRUE(WorkbookSave(workbook, folder / "saved", WorkbookFormat::xlsx));
    // Looks at the XML itself and not at a chart read again, because our own reader would also
    // accept a font or an underline that was written in another way.
    const std::string chart = ReadXmlPart(OpcPackage{Utf8Text(folder / "saved")}, "xl/charts/chart1.xml");
    for (const char* expected : {"<a:ea typeface=\"굴림\"", "u=\"dbl\"", "<c:v>2</c:v>", "<c:v>0</c:v>"})
        EXPECT_NE(chart.find(expected), std::string::npos) << expected << " in " << chart;
}

// Such a chart reads the last sheet before anyone else does.
TEST(ChartPart, AChartWithoutNumbersInItsFileLeavesNoFormulaUncalculated) {
    // No cell has a stored result, and neither series of the chart has any numbers of its own.
    // S!A1 needs T!A1, which is on the sheet that is not asked for.
    const auto workbook = WorkbookOpen(PackageOfText(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="T" r:id="two"/></sheets></workbook>
--- one
<worksheet><sheetData><row><c><f>T!A1+1</f></c></row></sheetData><drawing r:id="d"/></worksheet>
--- two
<worksheet><sheetData><row><c><f>3*2</f></c></row></sheetData></worksheet>
--- _rels/one.rels
<Relationships><Relationship Id="d" Target="drawing" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/drawing"/></Relationships>
--- drawing
<wsDr><absoluteAnchor><pos x="0" y="0"/><ext cx="9" cy="9"/><graphicFrame><graphic><graphicData><chart r:id="c"/></graphicData></graphic></graphicFrame></absoluteAnchor></wsDr>
--- _rels/drawing.rels
<Relationships><Relationship Id="c" Target="chart" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/chart"/></Relationships>
--- chart
<chartSpace><chart><plotArea><barChart><ser><val><numRef><f>S!A1</f></numRef></val></ser><ser><val><numRef><f>T!A1</f></numRef></val></ser></barChart></plotArea></chart></chartSpace>
)"));
    // Loads the first sheet only. The last one is loaded when its cells are needed.
    workbook->ensureSheetLoaded(0);
    xlsSheet& sheet = *workbook->getSheet(0);
    // The order is part of the test. The second series asks for T!A1 first, 3 * 2 = 6, and so
    // brings in the last sheet. S!A1 must then still be calculated, to 6 + 1 = 7, in the chart as
    // well as in the cell.
    EXPECT_EQ(ChartOf(sheet).itemsOf(1, ValueKind::values).items, std::vector<xlsOperand>{6.0});
    EXPECT_EQ(ChartOf(sheet).itemsOf(0, ValueKind::values).items, std::vector<xlsOperand>{7.0});
    EXPECT_EQ(sheet.valueAt(0, 0), xlsOperand(7.0));
}

TEST(ChartPart, ErrorBarsAndLabelsShowCellsOfWhichItHasNoValues) {
    // The cells are 10 and 20 in the first row, 1 and 2 in the second. The upper errors have a
    // cache with no points, the lower ones have none, and the text of the label comes from a range
    // without a cache. All of them have to be filled from the cells.
    const auto workbook = WorkbookOpen(PackageOfText(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData><row><c><v>10</v></c><c><v>20</v></c></row><row><c><v>1</v></c><c><v>2</v></c></row></sheetData><drawing r:id="d"/></worksheet>
--- _rels/one.rels
<Relationships><Relationship Id="d" Target="drawing" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/drawing"/></Relationships>
--- drawing
<wsDr><absoluteAnchor><pos x="0" y="0"/><ext cx="9" cy="9"/><graphicFrame><graphic><graphicData><chart r:id="c"/></graphicData></graphic></graphicFrame></absoluteAnchor></wsDr>
--- _rels/drawing.rels
<Relationships><Relationship Id="c" Target="chart" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/chart"/></Relationships>
--- chart
<chartSpace><chart><plotArea><barChart><ser><errBars><errValType val="cust"/><plus><numRef><f>S!$A$2:$B$2</f><numCache><ptCount val="0"/></numCache></numRef></plus><minus><numRef><f>S!$B$2</f></numRef></minus></errBars><dLbls><dLbl><idx val="1"/><tx><rich><p><fld type="CELLRANGE"><t>[CELLRANGE]</t></fld><r><t>: </t></r><fld type="VALUE"><t>[VALUE]</t></fld></p></rich></tx><showVal val="1"/></dLbl></dLbls><val><numRef><f>S!$A$1:$B$1</f></numRef></val><extLst><ext><datalabelsRange><f>S!$A$2:$B$2</f></datalabelsRange></ext></extLst></ser></barChart></plotArea></chart></chartSpace>
)"));
    workbook->ensureSheetLoaded(0);
    xlsChartObject& object = ChartOf(*workbook->getSheet(0));
    object.refreshData();
    // A copy of the list, since the ChartValues that it is taken from is gone at the end of the
    // line.
    const std::vector<ErrorReach> reaches = ChartValues(object.chart).plotted()[0]->yErrors;
    ASSERT_EQ(reaches.size(), 2u);
    EXPECT_EQ(reaches[0].above, 1);
    EXPECT_EQ(reaches[1].above, 2);
    EXPECT_EQ(reaches[0].below, 2) << "a single amount is that of all points";
    EXPECT_EQ(reaches[1].below, 2);

    // B2 serves two purposes: it is an error amount and the text of the label of point 1. Both
    // calls after it are needed: the first marks what was read as outdated, the second reads the
    // cells again.
    workbook->getSheet(0)->setCellValue(1, 1, RefString("typed"));
    object.markDataStale();
    object.refreshData();
    const ChartValues values(object.chart);
    const SeriesValues& series = *values.plotted()[0];
    // The label has the text of its cell, a typed ": " and the value 20 of the point. It is built
    // from the model, so `values` has to live as long as `series`, which refers to it.
    EXPECT_EQ(buildLabelText(values, series, series.model.labelOf(1), FactsOf(values, series, 1)).text,
              u"typed: 20");
}

TEST(ChartPart, ASecondCategoryAxisCountsOnlyWhereItIsSeen) {
    // Builds a chart of columns and a line with two pairs of axes. `axis` goes into the second
    // category axis and `first` into the first one, and the result tells whether the model has
    // kept the second. A chart that cannot be read counts as not kept.
    const auto isKept = [](const std::string& axis, const std::string& first = "") {
        OpcPackage package(PackageOfText(
            R"(--- chart
<chartSpace><chart><plotArea>
<barChart><ser><idx val='0'/></ser><axId val='1'/><axId val='2'/></barChart>
<lineChart><ser><idx val='1'/></ser><axId val='3'/><axId val='4'/></lineChart>
<catAx><axId val='1'/>)" +
            first +
            R"(</catAx><valAx><axId val='2'/></valAx><valAx><axId val='4'/><crosses val='max'/></valAx>
<catAx><axId val='3'/>)" +
            axis + "</catAx></plotArea></chart></chartSpace>"));
        const auto read = DocumentChart::read({package, "chart", {}});
        return read && read->object().chart.data.secondaryCategoryAxis.has_value();
    };
    // Crossing at the maximum puts the second axis on the other side of the plot, where it is
    // seen. Deleted, it is not drawn at all.
    EXPECT_TRUE(isKept("<crosses val='max'/>"));
    EXPECT_FALSE(isKept("<delete val='1'/><crosses val='max'/>"));
    // It lies on the first.
    EXPECT_FALSE(isKept(""));
    // With nothing said about its place it would lie on the first, but that one is deleted here
    // and hides nothing.
    EXPECT_TRUE(isKept("", "<delete val='1'/>"));
}

TEST(ChartPart, LabelsHaveTheTextsOfTheirFieldsAndCells) {
    // The label of one point: its index, whether it shows the value, and the runs of its text. The
    // order of the arguments matters, since all three are strings.
    const auto label = [](const std::string& index, const std::string& shown, const std::string& text) {
        return "<dLbl><idx val='" + index + "'/><tx><rich><p>" + text + "</p></rich></tx><showVal val='" +
               shown + "'/></dLbl>";
    };
    const std::string cell = "<fld type='CELLRANGE'><t>[CELLRANGE]</t></fld>",
                      value = "<r><t>Sum: </t></r><fld type='VALUE'><t>[VALUE]</t></fld>";
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><plotArea><barChart><ser><dLbls>" + label("0", "0", cell) +
        label("1", "1", value) + label("2", "1", cell + "<r><t>, </t></r>" + value) + label("3", "0", value) +
        label("4", "0", "<r><t>typed</t></r>") +
        "</dLbls><val><numLit><ptCount val='4'/></numLit></val><extLst><ext><datalabelsRange><dlblRangeCache>"
        "<pt idx='0'><v>one</v></pt><pt idx='2'><v>three</v></pt></dlblRangeCache></datalabelsRange></ext>"
        "</extLst></ser></barChart></plotArea></chart></chartSpace>"));
    const auto read = DocumentChart::read({package, "chart", {}});
    // So they are written into other files.
    const SavedChart saved = read->object().savedForm(true);
    const xlsChartSeries& series = saved.seriesAt(0);
    // A field for a cell counts although the value is not shown. Its text is that of point 0 in
    // the stored range.
    EXPECT_EQ(series.labelOf(0).text, "one");
    EXPECT_EQ(series.labelOf(1).pattern, "Sum: [VALUE]");
    // Only the field of the cell is resolved, to "three"; [VALUE] remains a field, so that the
    // label follows its point.
    EXPECT_EQ(series.labelOf(2).pattern, "three, Sum: [VALUE]");
    // Has a field for the value, but says that the value is not shown. Label 4 says the same, yet
    // its text was typed and stays.
    EXPECT_FALSE(series.labelOf(3).hasContent());
    EXPECT_EQ(series.labelOf(4).text, "typed");
}

TEST(ChartPart, WhatItLeavesOutFollowsTheKindOfItsChart) {
    std::string parts;
    // Reads a chart with one series from the given group. `parts` is captured by reference, so
    // what is assigned to it further down is put in front of the packages made after that. The
    // chart is returned by value, because the DocumentChart that owns it ends with the call.
    const auto read = [&](const std::string& group, const std::string& more = "") -> xlsChartModel {
        OpcPackage package(PackageOfText(
            parts + "--- chart\n<chartSpace><chart>" + more + "<plotArea><" + group +
            "><ser><tx><v>North</v></tx><spPr><solidFill/></spPr><val><numLit><ptCount val='3'/></numLit>"
            "</val></ser><hiLowLines/></" +
            group + "></plotArea></chart></chartSpace>"));
        return DocumentChart::read({package, "chart", {}})->object().chart;
    };
    // Three ways to say something about a title: nothing at all gives the automatic one,
    // autoTitleDeleted without a value means true and gives none, and an empty paragraph is a
    // title without a text.
    EXPECT_TRUE(read("lineChart").title.isDefaultText());
    EXPECT_FALSE(read("lineChart", "<autoTitleDeleted/>").title.hasText());
    EXPECT_FALSE(read("lineChart", "<title><tx><rich><p/></rich></tx></title>").title.hasText());
    // The series has a fill but no line in its properties. What that means depends on the group:
    // automatic for a line chart, no line for a stock chart. The fill has no colour and counts as
    // automatic.
    EXPECT_EQ(read("lineChart").data.findItem(0)->frame.line, AutomaticLine());
    EXPECT_EQ(read("stockChart").data.findItem(0)->frame.line, NoLine());
    EXPECT_TRUE(read("barChart").data.findItem(0)->frame.fill.automatic);
    EXPECT_FALSE(read("barChart").data.plotVisibleOnly);
    const auto modeOf = [](const xlsChartModel& chart) { return chart.data.findItem(0)->lineMode; };
    EXPECT_EQ(modeOf(read("lineChart")), LineMode::smooth);
    EXPECT_EQ(modeOf(read("barChart")), LineMode::straight);
    // The same chart again, now with the version 12 stated. The missing element for smooth lines
    // means smooth without it and straight with it.
    parts = "--- app\n<Properties><AppVersion>12.0000</AppVersion></Properties>\n";
    EXPECT_EQ(modeOf(read("lineChart")), LineMode::straight);
}

// The version of its package tells what a chart means that does not say it.
TEST(ChartPart, ItsLinesStayStraightOrSmoothInAnotherPackage) {
    // Both directions: from a version in which silence means straight to one in which it means
    // smooth, and back.
    for (const auto& [version, mode, otherVersion] :
         {std::tuple("12.0000", LineMode::straight, "16.0000"), {"16.0000", LineMode::smooth, "12.0000"}}) {
        const auto appOf = [](const std::string& number) {
            return "<Properties><AppVersion>" + number + "</AppVersion></Properties>";
        };
        OpcPackage source(PackageOfText(
            "--- app\n" + appOf(version) +
            "\n--- chart\n<c:chartSpace xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'>"
            "<c:chart><c:plotArea><c:lineChart><c:ser><c:val><c:numLit><c:ptCount "
            "val='3'/></c:numLit></c:val>"
            "<c:extLst/></c:ser></c:lineChart></c:plotArea></c:chart></c:chartSpace>"));
        // The copied text has to state what the version of its package implied, as the target has
        // another one.
        const std::string text = ReadChartForCopy(source, "chart");
        // The order of elements is fixed, and extLst comes last. If no smooth element was written,
        // find returns the largest number, and the check fails as well.
        EXPECT_LT(text.find("<c:smooth"), text.find("<c:extLst"));
        OpcPackage target(PackageOfText("--- app\n" + appOf(otherVersion) + "\n--- chart\n" + text));
        EXPECT_EQ(DocumentChart::read({target, "chart", {}})->object().chart.data.findItem(0)->lineMode,
                  mode);
    }
}

// The app sends it back with every change of its dialog.
TEST(ChartOfDocument, TheNameOfTheOnlySeriesIsItsTitleUntilThereAreMore) {
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><title/><plotArea><barChart><ser><tx><v>North</v></tx><val><numLit>"
        "<ptCount val='2'/></numLit></val></ser></barChart></plotArea></chart></chartSpace>"));
    // Reads the chart anew for each case, so that none builds on another. `changes` tells which
    // fields of the request count; the rest is filled in but must be ignored.
    const auto changed = [&](uint32_t changes, std::vector<std::string> series) {
        const auto chart = DocumentChart::read({package, "chart", {}});
        TextChartEvent request = chart->describe();
        EXPECT_EQ(request.title, "North");
        request.changes = changes;
        request.seriesNames = std::move(series);
        request.values = {"1", "2", "3", "4"};
        request.itemNames = {"a", "b"};
        chart->applyChartInfo(request);
        return chart->describe().title;
    };
    constexpr uint32_t kData = DocumentChart::kData, kTitle = DocumentChart::kTitle;
    // With kTitle the title that was sent becomes its own text and no longer follows the series.
    // With kTitle alone the new series name is not applied either. With kData alone the title
    // remains automatic: it follows the only series to "South", and is empty as soon as there are
    // two.
    EXPECT_EQ(changed(kData | kTitle, {"South"}), "North");
    EXPECT_EQ(changed(kTitle, {"South"}), "North");
    EXPECT_EQ(changed(kData, {"South"}), "South");
    EXPECT_EQ(changed(kData, {"North", "South"}), "");
    EXPECT_EQ(changed(kData | kTitle, {"North", "South"}), "North");
}

TEST(ChartOfDocument, AChangeLeavesWhatTheModelHasNoPlaceFor) {
    OpcPackage package(
        PackageOfText("--- chart\n<c:chartSpace "
                      "xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'><c:chart><c:plotArea>"
                      "<c:barChart><c:barDir val='col'/><c:ser><c:idx val='0'/><c:order val='0'/>"
                      "<c:val><c:numLit><c:pt idx='0'><c:v>3</c:v></c:pt></c:numLit></c:val></c:ser><c:axId "
                      "val='1'/><c:axId val='2'/></c:barChart><c:catAx><c:axId val='1'/><c:crossAx "
                      "val='2'/></c:catAx>"
                      "<c:valAx><c:axId val='2'/><c:crossAx "
                      "val='1'/></c:valAx></c:plotArea></c:chart><c:userShapes/></c:chartSpace>"));
    const auto chart = DocumentChart::read({package, "chart", {}});
    // Changes the title alone. The userShapes element after the chart has no counterpart in the
    // model, so it has to survive in the XML of the part, which is why the text is checked and not
    // just the chart.
    chart->applyChartInfo({.changes = DocumentChart::kTitle, .title = "New"});
    const auto changed = chart->toSource({6000, 4500});
    const std::string part = ReadXmlPart(*changed->getPackage(), changed->chartPart());
    EXPECT_NE(part.find("<c:userShapes/>"), part.npos);
    EXPECT_EQ(DocumentChart::read(changed->chart())->describe().title, "New");
}

TEST(ChartOfDocument, TitlesKeepTheirSmallerWords) {
    // Two runs in one paragraph, 20 and 9 points large, as sizes count in 1/100 of a point. The
    // title is used twice, for the chart and for its value axis.
    const std::string title = R"(<c:title><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:rPr sz="2000"/><a:t>Old</a:t>
</a:r><a:r><a:rPr sz="900"/><a:t> in tons</a:t></a:r></a:p></c:rich></c:tx></c:title>)";
    OpcPackage package(PackageOfText(
        "--- chart\n<c:chartSpace xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'><c:chart>" +
        title +
        "<c:plotArea><c:barChart><c:ser><c:idx val='0'/><c:val><c:numLit><c:pt idx='0'><c:v>3</c:v></c:pt>"
        "</c:numLit></c:val></c:ser><c:axId val='1'/><c:axId val='2'/></c:barChart><c:catAx><c:axId val='1'/>"
        "<c:crossAx val='2'/></c:catAx><c:valAx><c:axId val='2'/>" +
        title + "<c:crossAx val='1'/></c:valAx></c:plotArea></c:chart></c:chartSpace>"));
    const auto chart = DocumentChart::read({package, "chart", {}});
    // The new texts end with the same words as the old ones. So these keep their run and size, and
    // the difference goes to the larger run in front of them.
    chart->applyChartInfo({.changes = DocumentChart::kTitle | DocumentChart::kValueTitle,
                           .title = "New in tons",
                           .yAxisTitle = "More in tons"});
    const auto changed = chart->toSource({6000, 4500});
    const TextChartEvent shown = DocumentChart::read(changed->chart())->describe();
    EXPECT_EQ(shown.title + shown.yAxisTitle, "New in tonsMore in tons");
    const std::string part = ReadXmlPart(*changed->getPackage(), changed->chartPart());
    constexpr std::string_view kSmall = "<a:rPr sz=\"900\"/><a:t> in tons</a:t>";
    // The first and the last place must differ, which means that the small run is there at least
    // twice, once per title. If it were missing, both searches would return npos and the check
    // would fail too.
    EXPECT_NE(part.find(kSmall), part.rfind(kSmall)) << part;
}

TEST(ChartOfDocument, OfAnyKindItIsReadAsItWasDrawn) {
    // The names are numbers of days, so that the date format set on the axis below has something
    // to work on. The values come series by series: 3, 1, 2 and then 2, 4, 3.
    const TextChartEvent columns{.seriesNames = {"North", "South"},
                                 .itemNames = {"45296", "45327", "45358"},
                                 .values = {"3", "1", "2", "2", "4", "3"},
                                 .legend = 1};
    for (const auto& [code, is3D] : std::array<std::pair<uint16_t, uint16_t>, 9>{
             {{0, 1}, {1, 0}, {2, 0}, {2, 1}, {3, 0}, {3, 1}, {5, 0}, {6, 0}, {7, 0}}}) {
        const auto chart = DocumentChart::createFromChartRecord(columns, {7200, 4800});
        xlsChart& model = chart->object().chart;
        xlsChartSeries& north = *model.data.findItem(0);
        // Adds what a change of kind could lose: a label, a hidden entry of the legend, a
        // trendline in the series at index 2, which the request does not name, and a format of the
        // axis. All of this is set before the new kind is applied.
        north.label = {.show = kShowValue, .position = LabelPosition::above};
        north.legendEntries.push_back({.deleted = true});
        model.data.getItem(2)->trendline.emplace();
        model.data.categoryAxis.numFmt = {14, false};
        chart->applyChartInfo({.changes = DocumentChart::kKind, .type = code, .dimension = is3D});
        const auto saved = chart->toSource({7200, 4800});
        // Compares the chart in memory with the one read from its part. Every pixel counts here,
        // as nothing but writing and reading lies between them.
        EXPECT_EQ(PixelsOf(DocumentChart::read(saved->chart())->object()), PixelsOf(chart->object()))
            << code << (is3D ? " in 3-D" : "");
    }
}

TEST(ChartOfDocument, ANewKindHasNothingOfTheOneBefore) {
    // Makes a chart of one kind, sends it through its part, and changes its kind in the chart that
    // was read. The return value is a copy of the data, since `read` ends with the call.
    const auto changed = [](uint16_t from, uint16_t to) {
        const auto chart = DocumentChart::createFromChartRecord({.type = from,
                                                                 .seriesNames = {"North", "South"},
                                                                 .itemNames = {"a", "b"},
                                                                 .values = {"3", "1", "2", "2"},
                                                                 .barType = 2},
                                                                {7200, 4800});
        const auto saved = chart->toSource({7200, 4800});
        const auto read = DocumentChart::read(saved->chart());
        read->applyChartInfo({.changes = DocumentChart::kKind, .type = to});
        return read->object().chart.data;
    };
    // The chart began with barType 2. Whatever number format the value axis had through it must be
    // back at the default.
    EXPECT_EQ(changed(0, 1).valueAxis.numFmt, LabelNumberFormat());
    // The last series of a combination is a line, and bars have another look.
    const xlsChartFrameFormat bars = changed(10, 1).findItem(1)->frame;
    EXPECT_TRUE(bars.isAutomatic());
}

// Its part has explicit colours, and is read again at each change.
TEST(ChartOfDocument, WhatNobodyHasChosenStaysAutomatic) {
    constexpr VxPoint kSize{7200, 4800};
    const auto numbers = [](size_t items, size_t series) {
        // The names and values for a chart of the given size. The values come series by series and
        // go in steps from 3 to 6: three items and two series give 3, 4, 5 and 4, 5, 6.
        TextChartEvent request{.changes = DocumentChart::kData};
        for (size_t item = 0; item < items; ++item)
            request.itemNames.push_back("item" + std::to_string(item));
        for (size_t index = 0; index < series; ++index) {
            request.seriesNames.push_back("series" + std::to_string(index));
            for (size_t item = 0; item < items; ++item)
                request.values.push_back(std::to_string(3 + (item + index) % 4));
        }
        return request;
    };
    // Asks for another kind and nothing else; kKind keeps the empty names and values of this event
    // from being applied.
    const auto kind = [](uint16_t type, uint16_t is3D = 0) {
        return TextChartEvent{.changes = DocumentChart::kKind, .type = type, .dimension = is3D};
    };
    constexpr uint16_t kColumns = 0, kPie = 2, kLine = 3, kDoughnut = 6;
    struct Case {
        const char* name;
        TextChartEvent start;
        std::vector<TextChartEvent> changes;
        TextChartEvent likeNew;
    };
    // Completes a request into one that makes a chart. It takes the request by value, so that the
    // caller's own is not changed.
    const auto of = [](TextChartEvent request, uint16_t type, uint16_t style = 2) {
        request.type = type;
        request.style = style;
        request.xAxisTitle = "Fruit";
        request.yAxisTitle = "Tons";
        return request;
    };
    // Each case starts with one chart and makes its changes. The result must look exactly like a
    // chart made in one step from `likeNew`. Three cases return to the kind they began with, two
    // get more items or series.
    const Case cases[] = {
        {"pie, doughnut, pie",
         of(numbers(4, 1), kPie),
         {kind(kDoughnut), kind(kPie)},
         of(numbers(4, 1), kPie)},
        {"more slices", of(numbers(3, 1), kPie), {numbers(5, 1)}, of(numbers(5, 1), kPie)},
        {"lines in 3-D", of(numbers(3, 2), kLine), {kind(kLine, 1), kind(kLine)}, of(numbers(3, 2), kLine)},
        {"shades of one colour",
         of(numbers(3, 2), kColumns, 4),
         {numbers(3, 4)},
         of(numbers(3, 4), kColumns, 4)},
        {"columns in 3-D",
         of(numbers(3, 2), kColumns, 34),
         {kind(kColumns, 1), kind(kColumns)},
         of(numbers(3, 2), kColumns, 34)},
        {"columns, pie, columns",
         of(numbers(3, 2), kColumns),
         {kind(kPie), kind(kColumns)},
         of(numbers(3, 2), kColumns)},
    };
    for (const Case& each : cases) {
        std::vector<std::shared_ptr<OpcChartSource>> saved{
            DocumentChart::createFromChartRecord(each.start, kSize)->toSource(kSize)};
        // Each change is applied to the chart read from the last part, and is written again. So a
        // colour that was fixed by mistake in one step is carried on to the last one and shows.
        for (const TextChartEvent& change : each.changes) {
            const auto chart = DocumentChart::read(saved.back()->chart());
            chart->applyChartInfo(change);
            saved.push_back(chart->toSource(kSize));
        }
        // The new chart is written and read too, so that both pictures come from a part, and
        // differences between a part and memory do not disturb the comparison.
        const auto fresh = DocumentChart::createFromChartRecord(each.likeNew, kSize)->toSource(kSize);
        EXPECT_EQ(PixelsOf(DocumentChart::read(saved.back()->chart())->object()),
                  PixelsOf(DocumentChart::read(fresh->chart())->object()))
            << each.name;
    }
}

// The archive of a package with a chart, "chart.xml", and the workbook of its numbers.
std::shared_ptr<CStream> ChartWithNumbers(const std::string& chart, const std::string& name,
                                          CStream& workbook) {
    OpcWriter writer;
    // The part gets the content type of an XLSX workbook whatever the stream holds. Some callers
    // pass an XLS file, which the reader then has to recognise by its content.
    writer.openPart(name, OfficeContentType("spreadsheetml.sheet")).copyFrom(workbook, workbook.getSize());
    writer.openPart("chart.xml", "application/xml").write(chart.data(), chart.size());
    // The chart finds its workbook through this relationship, whose type is "package"; the tests
    // follow the same one to look at the cells. The second relationship leads from the root of the
    // package to the chart.
    writer.relate("chart.xml", OfficeRelationshipType("package"), name);
    writer.relate("", OfficeRelationshipType("drawing"), "chart.xml");
    auto archive = std::make_shared<CMemStream>();
    writer.write(*archive);
    // Writing ends at the end of the stream, and the reader starts where the stream stands.
    archive->seek(0);
    return archive;
}

class ChartWithWorkbook : public testing::TestWithParam<xlsWorkbook::Origin> {};

// The workbook of the chart has a sum of its own, and a sheet that the chart does not name.
TEST_P(ChartWithWorkbook, TakesNewNumbersIntoTheCellsThatAreThere) {
    // Sheet S has two series: North with a third and 5, and Twice, whose cells double those of
    // North by formula. The sheet Other sums up North and is not mentioned in the chart.
    std::shared_ptr<CStream> numbers = PackageOfText(R"(--- book
<workbook xmlns:r='r'><sheets><sheet name="S" r:id="one"/><sheet name="Other" r:id="two"/></sheets></workbook>
--- one
<worksheet><sheetData>
<row r='1'><c r='C1' t='str'><v>North</v></c><c r='D1' t='str'><v>Twice</v></c></row>
<row r='2'><c r='A2' t='str'><v>2023</v></c><c r='B2' t='str'><v>a</v></c><c r='C2'><v>0.3333333333333333</v></c><c r='D2'><f>C2*2</f><v>0.6666666666666666</v></c></row>
<row r='3'><c r='B3' t='str'><v>b</v></c><c r='C3'><v>5</v></c><c r='D3'><f>C3*2</f><v>10</v></c></row>
</sheetData></worksheet>
--- two
<worksheet><sheetData><row r='1'><c r='A1'><f>SUM(S!C2:C3)</f></c></row></sheetData></worksheet>)");
    // The same workbook as an XLS file. Its part is still called numbers.xlsx below, so the name
    // must not decide how it is read or written.
    if (GetParam() == xlsWorkbook::Origin::xls) {
        const auto older = std::make_shared<CMemStream>();
        xls::XlsFileWrite(*WorkbookOpen(numbers), *older);
        numbers = older;
    }
    // The stream has been written or read up to here, and is copied into the package from its
    // beginning.
    numbers->seek(0);
    // The XML of one series for a column of sheet S: its name from row 1, two levels of categories
    // from A2:B3, and its numbers from rows 2 and 3, each with the stored values.
    const auto series = [](const std::string& col, const std::string& name, const std::string& first,
                           const std::string& second) {
        return "<c:ser><c:tx><c:strRef><c:f>S!$" + col + "$1</c:f><c:strCache><c:pt idx='0'><c:v>" + name +
               "</c:v></c:pt></c:strCache></c:strRef></c:tx><c:cat><c:multiLvlStrRef><c:f>S!$A$2:$B$3</c:f>"
               "<c:multiLvlStrCache><c:ptCount val='2'/><c:lvl><c:pt idx='0'><c:v>a</c:v></c:pt><c:pt "
               "idx='1'>"
               "<c:v>b</c:v></c:pt></c:lvl><c:lvl><c:pt idx='0'><c:v>2023</c:v></c:pt></c:lvl>"
               "</c:multiLvlStrCache></c:multiLvlStrRef></c:cat><c:val><c:numRef><c:f>S!$" +
               col + "$2:$" + col + "$3</c:f><c:numCache><c:ptCount val='2'/><c:pt idx='0'><c:v>" + first +
               "</c:v></c:pt><c:pt idx='1'><c:v>" + second +
               "</c:v></c:pt></c:numCache></c:numRef></c:val></c:ser>";
    };
    const std::string part =
        "<c:chartSpace xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'>"
        "<c:chart><c:plotArea><c:barChart>" +
        series("C", "North", "0.3333333333333333", "5") + series("D", "Twice", "0.6666666666666666", "10") +
        "</c:barChart></c:plotArea></c:chart></c:chartSpace>";
    OpcPackage package(ChartWithNumbers(part, "numbers.xlsx", *numbers));

    // Sends back what describe() gave with one change made to it, as an app with a dialog does.
    // The chart is read anew from `package` each time, so the two changes below do not add up.
    const auto changed = [&](const std::function<void(TextChartEvent&)>& change) {
        const auto chart = DocumentChart::read({package, "chart.xml", {}});
        TextChartEvent request = chart->describe();
        request.changes = DocumentChart::kData;
        change(request);
        chart->applyChartInfo(request);
        return chart->toSource({6000, 4500});
    };
    const auto cellsOf = [](OpcChartSource& source) {
        OpcPackage& made = *source.getPackage();
        auto workbook = WorkbookOpen(
            std::shared_ptr<CStream>(made.openItem(made.findPart(source.chartPart(), {{"package"}}))));
        workbook->loadAllSheets();
        return workbook;
    };
    // Values are listed series by series, so index 1 is the second number of North, and index 3
    // the second of Twice. The request still says 10 for the latter.
    const auto source = changed([](TextChartEvent& request) { request.values[1] = "7"; });
    const auto chart = DocumentChart::read(source->chart());
    // The cell of Twice has a formula, which wins over the 10 that was sent: 7 * 2 is 14. The
    // formula is still there afterwards, and so is the one on the other sheet.
    EXPECT_EQ(chart->describe().values[3], "14");
    EXPECT_EQ(chart->object().getOuterCategories(), (std::vector<std::vector<RefString>>{{"2023", ""}}));
    const auto cells = cellsOf(*source);
    ASSERT_EQ(cells->sheetCount(), 2);
    EXPECT_EQ(cells->origin(), GetParam());
    // The numbers went through texts and back. The third must be exactly the same double, and not
    // a rounded one.
    EXPECT_EQ(cells->getSheet(0)->valueAt(1, 2), xlsOperand(1.0 / 3));
    EXPECT_EQ(cells->getSheet(0)->valueAt(2, 2), xlsOperand(7.0));
    EXPECT_TRUE(cells->getSheet(0)->getCell(2, 3)->hasFormula());
    EXPECT_TRUE(cells->getSheet(1)->getCell(0, 0)->hasFormula());

    // One more category and one more series. The list of values has to be rebuilt, because each
    // series now has three: the first of each old series is reused, and 12 fits the formula of the
    // new row, 2 * 6.
    const auto longer = changed([](TextChartEvent& request) {
        request.itemNames.push_back("c");
        request.seriesNames.push_back("South");
        request.values = {request.values[0], "5", "6", request.values[2], "10", "12", "1", "2", "3"};
    });
    EXPECT_EQ(DocumentChart::read(longer->chart())->describe().values.size(), 9u);
    const auto longerCells = cellsOf(*longer);
    ASSERT_EQ(longerCells->sheetCount(), 2);
    // The new category goes below the inner level, in B4, and the new series into E, the first
    // free column; 3 is its last value. Nine values are three series of three.
    EXPECT_EQ(longerCells->getSheet(0)->valueAt(3, 1), xlsOperand(RefString("c")));
    EXPECT_EQ(longerCells->getSheet(0)->valueAt(3, 4), xlsOperand(3.0));
}

// Two of the five rows are hidden, and the chart has no values of them.
TEST(ChartOfDocument, NewNumbersLeaveHiddenRowsOfItsWorkbook) {
    const auto cells = PackageOfText(R"(--- book
<workbook xmlns:r='r'><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData>
<row r='2' hidden='1'><c r='A2' t='str'><v>a</v></c><c r='B2'><v>1</v></c></row>
<row r='3'><c r='A3' t='str'><v>b</v></c><c r='B3'><v>2</v></c></row>
<row r='4' hidden='1'><c r='A4' t='str'><v>c</v></c><c r='B4'><v>3</v></c></row>
<row r='5'><c r='A5' t='str'><v>d</v></c><c r='B5'><v>4</v></c></row>
<row r='6'><c r='A6' t='str'><v>e</v></c><c r='B6'><v>5</v></c></row>
</sheetData></worksheet>)");
    // The formulas cover all five rows, but the stored lists have three points, because
    // plotVisOnly leaves out the hidden ones. So point 1 of the chart is row 5 of the sheet, not
    // row 3.
    const std::string part =
        "<chartSpace><chart><plotArea><barChart><ser><cat><strRef><f>S!$A$2:$A$6</f><strCache><ptCount "
        "val='3'/>"
        "<pt idx='0'><v>b</v></pt><pt idx='1'><v>d</v></pt><pt "
        "idx='2'><v>e</v></pt></strCache></strRef></cat>"
        "<val><numRef><f>S!$B$2:$B$6</f><numCache><ptCount val='3'/><pt idx='0'><v>2</v></pt><pt "
        "idx='1'><v>4</v>"
        "</pt><pt idx='2'><v>5</v></pt></numCache></numRef></val></ser></barChart></plotArea>"
        "<plotVisOnly val='1'/></chart></chartSpace>";
    OpcPackage package(ChartWithNumbers(part, "numbers.xlsx", *cells));
    // A changed number, a removed item and a new one. The expected text lists all cells with a
    // value, so that it also shows that a1 and c3 in the hidden rows are untouched.
    const struct {
        std::vector<std::string> names, values;
        const char* cells;  // afterwards
    } cases[] = {
        {{"b", "d", "e"}, {"2", "7", "5"}, "a1 b2 c3 d7 e5"},
        {{"b", "d"}, {"2", "4"}, "a1 b2 c3 d4"},
        {{"b", "d", "e", "f"}, {"2", "4", "5", "6"}, "a1 b2 c3 d4 e5 f6"},
    };
    for (const auto& each : cases) {
        const auto chart = DocumentChart::read({package, "chart.xml", {}});
        chart->applyChartInfo({.changes = DocumentChart::kData,
                               .seriesNames = {""},
                               .itemNames = each.names,
                               .values = each.values});
        const auto source = chart->toSource({6000, 4500});
        const TextChartEvent shown = DocumentChart::read(source->chart())->describe();
        EXPECT_EQ(shown.itemNames, each.names);
        EXPECT_EQ(shown.values, each.values);
        OpcPackage& made = *source->getPackage();
        const auto workbook = WorkbookOpen(
            std::shared_ptr<CStream>(made.openItem(made.findPart(source->chartPart(), {{"package"}}))));
        workbook->loadAllSheets();
        std::string found;
        // Joins name and value of each row, with a space before each name but the first. Cells
        // that were emptied may still exist without a value, and are left out.
        workbook->getSheet(0)->cells.forEachCell({1, 0, 9, 1}, [&](int32_t, int32_t col,
                                                                   const xlsCell& cell) {
            if (cell.hasValue())
                found += (col || found.empty() ? "" : " ") + Utf16ToUtf8(sheet::toText(cell.value()).view());
        });
        EXPECT_EQ(found, each.cells);
    }
}

TEST(ChartOfDocument, OnlyALimitThatNewNumbersExceedBecomesAutomatic) {
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><plotArea><barChart><ser><val><numLit><ptCount val='2'/><pt "
        "idx='0'><v>5</v>"
        "</pt><pt idx='1'><v>30</v></pt></numLit></val></ser><axId val='1'/><axId val='2'/></barChart><catAx>"
        "<axId val='1'/><crossAx val='2'/></catAx><valAx><axId val='2'/><scaling><max val='40'/><min "
        "val='10'/>"
        "</scaling><crossAx val='1'/><majorUnit val='10'/></valAx></plotArea></chart></chartSpace>"));
    // The limits are 10 to 40 in steps of 10, and the first value, 5, lies below them from the
    // start. 20 instead of 30 stays within and changes nothing. 400 goes beyond the maximum, which
    // becomes automatic together with the step: 10 would be too small for such an axis.
    for (const bool exceeds : {false, true}) {
        const auto chart = DocumentChart::read({package, "chart", {}});
        TextChartEvent request = chart->describe();
        request.changes = DocumentChart::kData;
        request.values[1] = exceeds ? "400" : "20";
        chart->applyChartInfo(request);
        const xlsChartValueScale& scale = chart->object().chart.data.valueAxis.valueScale;
        EXPECT_EQ(scale.min, 10);  // it has always cut off the first value
        EXPECT_EQ(scale.max, exceeds ? std::nullopt : std::optional(40.0));
        EXPECT_EQ(scale.majorUnit, exceeds ? std::nullopt : std::optional(10.0));
    }
}

TEST(ChartOfDocument, ItsWorkbookLosesNothingWithNewNumbers) {
    // Puts new numbers into a chart whose workbook is made from the given XML and has a part with
    // macros. The chart refers to no cells, so its numbers have to find a place in the workbook
    // without removing what is there.
    const auto withNewNumbers = [](const std::string& book, const std::string& cell) {
        const auto cells = PackageOfText(
            "--- _rels/book.rels\n<Relationships><Relationship Id='one' Target='one' Type='" +
            OfficeRelationshipType("worksheet") + "'/><Relationship Id='m' Target='macros' Type='" +
            OfficeRelationshipType("vbaProject") + "'/></Relationships>\n--- macros\ncode\n--- book\n" +
            book + "\n--- one\n<worksheet><sheetData><row r='1'><c r='A1'>" + cell +
            "</c></row></sheetData></worksheet>");
        const std::string part =
            "<chartSpace><chart><plotArea><barChart><ser><val><numLit><ptCount val='1'/>"
            "</numLit></val></ser></barChart></plotArea></chart></chartSpace>";
        OpcPackage package(ChartWithNumbers(part, "numbers.xlsm", *cells));
        const auto chart = DocumentChart::read({package, "chart.xml", {}});
        chart->applyChartInfo(
            {.changes = DocumentChart::kData, .seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}});
        return chart->toSource({6000, 4500});
    };
    const std::string book = "<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>";
    const auto made = withNewNumbers(book, "<v>1</v>");
    const std::string part = made->getPackage()->findPart(made->chartPart(), {{"package"}});
    // The part keeps the extension of a workbook with macros, and the macros are still found
    // through their relationship with the same content.
    EXPECT_TRUE(part.ends_with(".xlsm")) << part;
    OpcPackage numbers(made->getPackage()->openItem(part));
    EXPECT_EQ(ReadXmlPart(numbers, numbers.findPart({{"vbaProject"}})), "code");
    // A data table is more than the workbook could be saved with, so the change fails with an
    // EngineError instead of dropping it. A workbook that cannot even be read has nothing to keep,
    // and does not stop the change.
    EXPECT_THROW(withNewNumbers(book, "<f t='dataTable' ref='A1:A2' r1='B1'/><v>1</v>"), EngineError);
    EXPECT_NO_THROW(withNewNumbers("<damaged", ""));
}

// Each origin runs the same test, and the workbook has to be written back in the format that it
// came in.
INSTANTIATE_TEST_SUITE_P(, ChartWithWorkbook,
                         testing::Values(xlsWorkbook::Origin::xls, xlsWorkbook::Origin::xlsx));

TEST(ChartOfDocument, ItsFormatsStayWhenItsNumbersChange) {
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><plotArea><lineChart><ser><cat><numLit><formatCode>m\\/d\\/yyyy"
        "</formatCode><ptCount val='2'/><pt idx='0'><v>45296</v></pt><pt idx='1'><v>45300</v></pt></numLit>"
        "</cat><val><numLit><formatCode>0.0%</formatCode><ptCount val='2'/></numLit></val></ser></lineChart>"
        "</plotArea></chart>"
        "</chartSpace>"));
    const auto read = DocumentChart::read({package, "chart", {}});
    TextChartEvent request = read->describe();
    request.changes = DocumentChart::kData;
    // Replaces one of two dates by a text. The other is sent back as it was shown and has to
    // remain a date in its own format: 45300 is January 9, 2024.
    request.itemNames[0] = "other";
    request.values = {"1", "2"};
    read->applyChartInfo(request);
    const auto saved = read->toSource({6000, 4500});
    const auto changed = DocumentChart::read(saved->chart());
    EXPECT_EQ(changed->describe().itemNames, (std::vector<std::string>{"other", "1/9/2024"}));
    EXPECT_EQ(changed->object().getSourceFormat(0, ValueKind::values)->sourceText(), u"0.0%");
    // Now both names are those that the chart shows for 45296 and 45300. They have to be
    // recognised as unchanged, so that the second category is still the number and not its text.
    request.itemNames[0] = "1/5/2024";
    const auto again = DocumentChart::read({package, "chart", {}});
    again->applyChartInfo(request);
    EXPECT_EQ(again->describe().itemNames, request.itemNames);
    EXPECT_EQ(again->object().getCategoryValue(1), sheet::xlsOperand(45300.0));
}

// Format 17 of a cell looks different in each locale.
TEST(ChartOfDocument, ItsDatesLookAsBeforeWhenItsWorkbookGetsANumber) {
    const auto cells =
        PackageOfText("--- _rels/book.rels\n<Relationships><Relationship Id='one' Target='one' Type='" +
                      OfficeRelationshipType("worksheet") + "'/><Relationship Id='s' Target='styles' Type='" +
                      OfficeRelationshipType("styles") + R"('/></Relationships>
--- styles
<styleSheet><cellXfs><xf/><xf numFmtId='17' applyNumberFormat='1'/></cellXfs></styleSheet>
--- book
<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>
--- one
<worksheet><sheetData><row r='1'><c r='A1' s='1'><v>41791</v></c><c r='B1'><v>5</v></c></row></sheetData></worksheet>)");
    // The cell has the built-in format 17, the chart states mmm\-yy for the same number. 41791 is
    // June 1, 2014, and "Jun-14" is what the chart shows before and after the change.
    const std::string part = R"(<chartSpace><chart><plotArea><barChart><ser>
<cat><numRef><f>S!$A$1</f><numCache><formatCode>mmm\-yy</formatCode><pt idx='0'><v>41791</v></pt></numCache></numRef></cat>
<val><numRef><f>S!$B$1</f><numCache><pt idx='0'><v>5</v></pt></numCache></numRef></val>
</ser></barChart></plotArea></chart></chartSpace>)";
    OpcPackage package(ChartWithNumbers(part, "numbers.xlsx", *cells));
    const auto chart = DocumentChart::read({package, "chart.xml", {}});
    TextChartEvent request = chart->describe();
    ASSERT_EQ(request.itemNames, std::vector<std::string>{"Jun-14"});
    request.changes = DocumentChart::kData;
    // Changes a value only. The workbook is updated with it, and the chart must not take over the
    // format of the cell when it reads the dates again.
    request.values = {"7"};
    chart->applyChartInfo(request);
    EXPECT_EQ(DocumentChart::read(chart->toSource({6000, 4500})->chart())->describe().itemNames,
              request.itemNames);
}

// Both series have x values of their own, but the request has a single list of names.
TEST(ChartOfDocument, NewNumbersLeaveXValuesAndSizesThatTheAppDoesNotShow) {
    const auto numbers = [](const std::string& name, const std::string& first, const std::string& second) {
        return "<" + name + "><numLit><ptCount val='2'/><pt idx='0'><v>" + first +
               "</v></pt><pt idx='1'><v>" + second + "</v></pt></numLit></" + name + ">";
    };
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><plotArea><bubbleChart><ser>" + numbers("xVal", "1", "2") +
        numbers("yVal", "3", "4") + numbers("bubbleSize", "3", "4") + "</ser><ser><idx val='1'/>" +
        numbers("xVal", "5", "6") + numbers("yVal", "7", "8") + numbers("bubbleSize", "9", "10") +
        "</ser></bubbleChart></plotArea></chart></chartSpace>"));
    const auto read = DocumentChart::read({package, "chart", {}});
    TextChartEvent request = read->describe();
    request.changes = DocumentChart::kData;
    // The first name becomes the first x value of the first series, and the first value its size,
    // as the sizes are what the values of a bubble chart stand for here. The second series keeps 5
    // and 6 as its x values, although the names apply to the whole chart.
    request.itemNames[0] = "1.5";
    request.values[0] = "30";
    read->applyChartInfo(request);
    const auto saved = read->toSource({6000, 4500});
    const auto changed = DocumentChart::read(saved->chart());
    const auto itemsOf = [&](int32_t series, ValueKind kind) {
        return changed->object().itemsOf(series, kind).items;
    };
    using Items = std::vector<xlsOperand>;
    EXPECT_EQ(itemsOf(0, ValueKind::categories), (Items{1.5, 2.0}));
    EXPECT_EQ(itemsOf(0, ValueKind::bubbleSizes), (Items{30.0, 4.0}));
    EXPECT_EQ(itemsOf(1, ValueKind::categories), (Items{5.0, 6.0}));
    EXPECT_EQ(itemsOf(1, ValueKind::bubbleSizes), (Items{9.0, 10.0}));
}

TEST(ChartOfDocument, WhatItsPartLeavesOutKeepsItsMeaningWhenSeriesComeAndGo) {
    // `idx` and `order` are given separately, because they disagree below: North comes first with
    // order 0 but has idx 1, and South has idx 0.
    const auto series = [](const std::string& name, int32_t idx, int32_t order) {
        return "<c:ser><c:idx val='" + std::to_string(idx) + "'/><c:order val='" + std::to_string(order) +
               "'/><c:tx><c:v>" + name + "</c:v></c:tx><c:val><c:numLit><c:pt idx='0'><c:v>3</c:v></c:pt>" +
               "</c:numLit></c:val></c:ser>";
    };
    OpcPackage package(PackageOfText(
        "--- app\n<Properties><AppVersion>12.0000</AppVersion></Properties>\n--- chart\n<c:chartSpace "
        "xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/"
        "chart'><c:chart><c:plotArea><c:lineChart>" +
        series("North", 1, 0) + "<c:axId val='1'/><c:axId val='2'/></c:lineChart><c:barChart>" +
        series("South", 0, 1) +
        "<c:axId val='1'/><c:axId val='2'/></c:barChart><c:catAx><c:axId val='1'/><c:crossAx val='2'/>"
        "</c:catAx><c:valAx><c:axId val='2'/><c:crossAx val='1'/><c:crossesAt "
        "val='1'/></c:valAx></c:plotArea>"
        "</c:chart></c:chartSpace>"));
    std::vector<std::shared_ptr<OpcChartSource>> saved;
    std::unique_ptr<DocumentChart> chart = DocumentChart::read({package, "chart", {}});
    // First a series is added, then one is removed at a time. Each step goes through the part, so
    // that what was implied by version 12 has to be kept or stated in each new file. The four
    // checks hold for all steps: the names, no title even with one series left, and a straight
    // line.
    for (const std::vector<std::string>& names :
         {std::vector<std::string>{"North", "South", "East"}, {"North", "South"}, {"North"}}) {
        chart->applyChartInfo({.changes = DocumentChart::kData,
                               .seriesNames = names,
                               .itemNames = {"a"},
                               .values = {"1", "2", "3"}});
        chart = DocumentChart::read(saved.emplace_back(chart->toSource({6000, 4500}))->chart());
        EXPECT_EQ(chart->describe().seriesNames, names);
        EXPECT_EQ(chart->describe().title, "");
        EXPECT_EQ(chart->object().chart.data.findItem(0)->lineMode, LineMode::straight);
    }
    // The first category, where the value axis crosses the other one, is no value.
    chart->applyChartInfo({.changes = DocumentChart::kKind, .type = 4});
    chart = DocumentChart::read(saved.emplace_back(chart->toSource({6000, 4500}))->chart());
    EXPECT_EQ(chart->object().chart.data.valueAxis.valueScale.crossValue, std::nullopt);
}

TEST(ChartOfDocument, CategoriesKeepTheirLevels) {
    // The outer level lacks its first entry and has one at index 9, beyond the two points of the
    // list. The first becomes an empty text, and the other is dropped.
    OpcPackage package(PackageOfText(
        "--- chart\n<chartSpace><chart><plotArea><barChart><ser><cat><multiLvlStrRef><f>Sheet1!$A$2:$B$3</f>"
        "<multiLvlStrCache><ptCount val='2'/><lvl><pt idx='0'><v>a</v></pt><pt idx='1'><v>b</v></pt></lvl>"
        "<lvl><pt idx='1'><v>North</v></pt><pt idx='9'><v>South</v></pt></lvl></multiLvlStrCache>"
        "</multiLvlStrRef></cat><val><numLit><ptCount val='2'/></numLit></val></ser></barChart></plotArea>"
        "</chart></chartSpace>"));
    const auto read = DocumentChart::read({package, "chart", {}});
    const auto changed = DocumentChart::read(read->toSource({6000, 4500})->chart());
    // The same checks for the chart as read and for the one that was written and read again. The
    // package has no workbook, so the levels can come from the stored texts only.
    for (DocumentChart* chart : {read.get(), changed.get()}) {
        EXPECT_EQ(chart->describe().itemNames, (std::vector<std::string>{"a", "b"}));
        EXPECT_EQ(chart->object().getOuterCategories(), (std::vector<std::vector<RefString>>{{"", "North"}}));
    }
}

TEST(ChartOfDocument, NewNumbersLeaveTheTrendlinesOfTheSeriesThatStay) {
    TextChartEvent request{.seriesNames = {"a", "b", "c"}, .itemNames = {"x"}, .values = {"1", "2", "3"}};
    const auto chart = DocumentChart::createFromChartRecord(request, {6000, 4500});
    // Adds two trendlines behind the three series, the first one for c and the second for b. The
    // order matters: the one that has to go comes before the one that stays.
    for (int32_t parent : {2, 1}) chart->object().appendSeries({.trendline = xlsChartTrendline{parent}}, {});
    request.changes = DocumentChart::kData;
    request.seriesNames.pop_back();
    chart->applyChartInfo(request);

    const xlsChartData& data = chart->object().chart.data;
    // a, b and the trendline of b are left. The one of c went with its series, so the other moved
    // from index 4 to 2, and still names series 1 as its parent. Trendlines are not among the
    // names that describe() returns.
    ASSERT_EQ(data.getSeriesCount(), 3);
    EXPECT_EQ(data.findItem(2)->trendline, xlsChartTrendline{1});
    EXPECT_EQ(chart->describe().seriesNames, request.seriesNames);
}

TEST(ChartOfDocument, IsMadeDrawnAndChangedThroughItsPart) {
    // The third value is empty: a gap in the second series, which must come back as an empty text
    // and not as 0.
    TextChartEvent request{.type = 1,
                           .seriesNames = {"North", "South"},
                           .itemNames = {"a", "b"},
                           .values = {"1", "2.5", "", "4"},
                           .title = "Sales",
                           .yAxisTitle = "Tons",
                           .legend = 4,
                           .barType = 1,
                           .style = 2};
    const auto source = DocumentChart::createFromChartRecord(request, {6000, 4500})->toSource({6000, 4500});
    EngineBitmap bitmap;
    ASSERT_TRUE(source->loadBitmap({}, bitmap, false));
    // The size counts in 1/20 of a point, and 15 of them make a pixel at 96 dpi: 6000 / 15 is 400
    // and 4500 / 15 is 300.
    EXPECT_EQ(bitmap.getSize(), (PixelSize{400, 300}));

    const auto chart = DocumentChart::read(source->chart());
    // Only kind and legend change. `request` is then also the expected result, so all other fields
    // have to be the ones that the chart was made with, including barType.
    request.changes = DocumentChart::kKind | DocumentChart::kLegend;
    request.type = 3, request.legend = 0;
    chart->applyChartInfo(request);
    const auto changed = chart->toSource({6000, 4500});
    const TextChartEvent shown = DocumentChart::read(changed->chart())->describe();
    EXPECT_EQ(std::tie(shown.type, shown.seriesNames, shown.itemNames, shown.values, shown.title,
                       shown.yAxisTitle, shown.legend, shown.barType),
              std::tie(request.type, request.seriesNames, request.itemNames, request.values, request.title,
                       request.yAxisTitle, request.legend, request.barType));

    OpcPackage& package = *changed->getPackage();
    const auto numbers = WorkbookOpen(
        std::shared_ptr<CStream>(package.openItem(package.findPart(changed->chartPart(), {{"package"}}))));
    numbers->loadAllSheets();
    // The workbook in the package has the names in its first row and column, so row 2, column 1 is
    // the second item of the first series.
    EXPECT_EQ(numbers->getSheet(0)->valueAt(2, 1), xlsOperand(2.5));
}

}  // namespace
}  // namespace kx::chart
