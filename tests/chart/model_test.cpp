/*
 * Runs a chart model on an ArrayHost, which supplies names, values, accents and fonts in place of
 * a sheet. chart.validate() turns the host's data into series, so the host is filled before that
 * call and validated again after a change. AutoFormat then works out what the model leaves
 * automatic, while setStyle and applyFormatRecord write into the model. The tests of series lists
 * need no host.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/chart/model/format_record.h"
#include "tests/chart/array_host.h"

namespace kx::chart {
namespace {

using sheet::ExplicitColor;
using testing::ElementsAre;

class ChartModel : public testing::Test {
protected:
    ChartModel() {
        host.series = {{"a", {1, 2}}, {"b", {3, 4}}, {"c", {5, 6}}};
        chart.validate();
    }
    xlsChartSeries& series(int32_t index) { return *chart.data.findItem(index); }

    // The chart is given the host's address, so the host is declared first and outlives it.
    ArrayHost host;
    xlsChart chart{&host};
};

TEST(ChartSeriesLists, ATakenPlaceSendsASeriesToTheEndAndCompactingKeepsTheOrder) {
    xlsChartData data;
    // The index is a wish: 2 is granted on an empty list, the second 2 is taken and becomes 3, and
    // -7 becomes 4.
    EXPECT_EQ(data.insertSeries({.name = "A"}, 2), 2);
    EXPECT_EQ(data.insertSeries({.name = "B"}, 2), 3);
    EXPECT_EQ(data.insertSeries({.name = "trend", .trendline = xlsChartTrendline{.parent = 3}}, -7), 4);
    data.placeSeries(3, 5);
    data.placeSeries(2, 5);
    EXPECT_THAT(data.plotOrder(), ElementsAre(3, 2, 4));

    // Indexes 2, 3, 4 close up to 0, 1, 2. The order 3, 2, 4 thus reads 1, 0, 2, and the
    // trendline's parent must follow from 3 to 1.
    data.compactSeries();
    EXPECT_THAT(data.plotOrder(), ElementsAre(1, 0, 2));
    EXPECT_EQ(data.findItem(data.findItem(2)->trendline->parent)->name, "B");
    data.removeSeries(1);
    EXPECT_THAT(data.plotOrder(), ElementsAre(0));
}

TEST(ChartSeriesLists, WhateverIsDoneEachSeriesIsPlottedOnceAndThereAreNeverTooMany) {
    std::mt19937 random(7);
    // About one index in nine is any 32-bit value, negative ones included; the others stay below
    // 300 so that they often meet a series.
    const auto anyIndex = [&] { return random() % 9 == 0 ? static_cast<int32_t>(random()) : random() % 300; };
    xlsChartData data;
    for (int step = 0; step < 3000; ++step) {
        const int32_t index = anyIndex(), action = random() % 40;
        if (action == 0) data.compactSeries();
        if (action == 1) data.setSeriesCount(index);
        if (action == 2) data.getItem(index);
        if (action >= 3 && action < 10) data.removeSeries(index);
        if (action >= 10 && action < 25) data.insertSeries({}, index);
        if (action >= 25) data.placeSeries(index, anyIndex());

        std::vector<int32_t> present, plotted = data.plotOrder();
        for (int32_t each = 0; each < data.getSeriesCount(); ++each) {
            if (data.findItem(each)) present.push_back(each);
        }
        // Order is free here, but a series plotted twice, left out or already removed would make
        // the lists differ.
        std::ranges::sort(plotted);
        ASSERT_EQ(plotted, present) << step;
        ASSERT_LE(data.getSeriesCount(), kMaxSeries);
    }
}

TEST_F(ChartModel, ValidatingFollowsTheHostAndKeepsTheTrendlinesOfSeriesThatStay) {
    chart.data.insertSeries({.trendline = xlsChartTrendline{.parent = 0}}, 3);
    chart.data.insertSeries({.trendline = xlsChartTrendline{.parent = 2}}, 4);
    const int64_t revision = chart.revision();
    EXPECT_TRUE(chart.validate());
    EXPECT_EQ(chart.revision(), revision);

    // Series 2 goes and takes the trendline at 4 along; the trendline at 3 keeps its index, so a
    // gap stays at 2.
    host.series.pop_back();
    EXPECT_TRUE(chart.validate());
    EXPECT_THAT(chart.data.plotOrder(), ElementsAre(0, 1, 3));
    EXPECT_GT(chart.revision(), revision);

    host.series[0].values.resize(kMaxPoints + 1);
    EXPECT_FALSE(chart.validate());
    host.series.clear();
    EXPECT_FALSE(chart.validate());
}

TEST_F(ChartModel, DefaultColoursComeFromThePaletteOrFromTheStyle) {
    // Entries run from 24 to 63, then from 8 to 21. That makes 40 + 14 = 54 colours, so index 54
    // starts again at 24.
    for (const auto& [index, entry] : {std::pair(0, 24u), {39, 63}, {40, 8}, {53, 21}, {54, 24}}) {
        EXPECT_EQ(AutoFormat(chart).getDefaultSeriesColor(index, 60), entry);
    }
    host.accents = {0x808080, 2, 3, 4, 5, 6};
    EXPECT_EQ(AutoFormat(chart).frameOf(series(1)).fill, SolidFill(ExplicitColor(2)));
    // 76 percent of the light of mid grey, and 23 percent of the way to white.
    EXPECT_EQ(AutoFormat(chart).getDefaultSeriesColor(0, 8), ExplicitColor(0x717171));
    // Six accents serve eight series, so index 6 is the first accent again, varied. The sums are
    // done in linear light: 0x80 is 0.216; 0.216 * 0.76 = 0.164 gives 0x71, and 0.216 + 0.23 *
    // 0.784 = 0.396 gives 0xA9.
    EXPECT_EQ(AutoFormat(chart).getDefaultSeriesColor(6, 8), ExplicitColor(0xA9A9A9));
    EXPECT_EQ(AutoFormat(chart).getDefaultSeriesColor(0, 6), ExplicitColor(0x808080));
    chart.style = 3;
    EXPECT_EQ(AutoFormat(chart).getDefaultSeriesColor(1, 3), ExplicitColor(0x808080));
}

TEST_F(ChartModel, APointHasItsOwnFormatOnlyWhereThatIsNotAutomatic) {
    series(0).frame.line = SolidLine(10, 30);
    series(0).getPoint(1)->frame.fill = SolidFill(12);
    const AutoFormat formats(chart);
    // Fill and line are merged one by one: the point's own fill joins the line of its series.
    EXPECT_EQ(formats.frameOf(series(0), 1, 2), (xlsChartFrameFormat{SolidFill(12), SolidLine(10, 30)}));
    EXPECT_EQ(formats.frameOf(series(0), 0, 2).fill, SolidFill(24));
    EXPECT_EQ(series(0).getPoint(kMaxPoints + 1), nullptr);
}

TEST_F(ChartModel, ColoursSurviveAChangeToLinesAndGiveWayToAStyle) {
    series(1).frame.fill = SolidFill(12);
    changeChartType(chart, ChartType::line);
    EXPECT_EQ(AutoFormat(chart).frameOf(series(1)).line.color, 12u);
    EXPECT_EQ(series(1).marker.type, MarkerType::square);

    setStyle(chart, 41);
    EXPECT_TRUE(series(1).frame.isAutomatic());
    EXPECT_EQ(chart.getColor(chart.data.valueAxis.tickLabels), kWhite);
    EXPECT_EQ(chart.data.plotArea.fill, SolidFill(ExplicitColor(0x3F3F3F)));
    setStyle(chart, 2);
    EXPECT_EQ(chart.getColor(series(0).label), kBlack);
    EXPECT_FALSE(chart.data.plotArea.fill.isVisible());
}

TEST_F(ChartModel, AFormatRecordAppliesOnlyWhatWasSetInIt) {
    series(0).getPointLabel(1)->show = kShowValue;
    const xlsChartModel before = chart;
    xlsChartFormatRecord record = createFormatRecord(chart, series(0));
    // Point 1 has a label of its own, so the series has no single answer, and applying the record
    // must leave both labels alone.
    EXPECT_TRUE(record.labelContent.mixed);
    applyFormatRecord(chart, series(0), record);
    applyFormatRecord(chart, series(1), 0, record);
    applyFormatRecord(chart, chart.legend, record);
    EXPECT_EQ(chart, before);

    record.labelContent.set(kShowCategory);
    record.fill.foreColor.set(12);
    applyFormatRecord(chart, series(0), record);
    EXPECT_EQ(series(0).labelOf(1).show, kShowCategory);
    EXPECT_EQ(series(0).frame, (xlsChartFrameFormat{SolidFill(12)}));

    chart.legend.fontIndex = 1;
    record = {};
    record.font.height.set(777);
    // A font set on the chart area reaches the texts inside it, even a legend with its own font
    // index.
    applyFormatRecord(chart, chart.chartArea, record);
    EXPECT_EQ(host.workbook.fonts[chart.getFontIndex(chart.legend)].height, 777);
}

}  // namespace
}  // namespace kx::chart
