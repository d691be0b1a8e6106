// A chart of every type and variant over the same few values, and a page to draw it on.
#pragma once

#include <functional>

#include "engine/sheet/chart/chart_layout.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/paint/painter.h"
#include "tests/chart/array_host.h"
#include "tests/paint/canvas.h"

namespace kx::chart {

// The constructor fills the host and sets the type first, so that validate and resetForNewChart
// see three series of five values. A test then changes host, chart or data and calls layOut.
// Members refer to one another: the chart holds the address of host, and data is bound to the
// chart, so a member-wise copy would still point into its original.
struct SalesChart {
    static constexpr int32_t kWidth = 480, kHeight = 300;

    explicit SalesChart(ChartType type = ChartType::column) {
        host.series = {{"North", {43, 25, 35, 45, 12}, {1, 2, 4, 5, 8}, {3, 8, 5, 1, 4}},
                       {"South", {24, 44, 18, 28, 36}, {1, 3, 4, 6, 7}, {6, 2, 4, 9, 3}},
                       {"West", {20, 20, 30, 50, 8}, {2, 3, 5, 6, 8}, {2, 2, 7, 3, 5}}};
        host.setCategories({"Apples", "Pears", "Plums", "Cherries", "Figs"});
        host.accents = {0x4F81BD, 0xC0504D, 0x9BBB59, 0x8064A2, 0x4BACC6, 0xF79646};
        chart.type = type;
        chart.data.varyColors = IsPieOrDoughnut(type);
        chart.data.gapWidth = 150;
        chart.title.text = "Sales";
        chart.validate();
        resetForNewChart(chart);
    }

    // Dereferenced unchecked, so the item has to exist. Trendlines count as items too: one
    // inserted at -1 after the three series has index 3.
    xlsChartSeries& series(int32_t index) { return *chart.data.getItem(index); }
    // Reaches only the series that are there when it is called, trendlines included, and replaces
    // just what is shown. A label position set earlier stays.
    void showLabels(uint16_t show) {
        chart.data.forEachSeries([&](xlsChartSeries& each) { each.label.show = show; });
    }
    // Computes a new layout from the present state at each call, so a change made to the chart is
    // seen by the next call only. Sizes other than the default may exceed the page, which matters
    // only if the layout is drawn.
    xlsChartLayout layOut(int32_t width = kWidth, int32_t height = kHeight) {
        return {painter, chart, width, height};
    }

    // The order of these members is the order of their construction: the chart needs the host,
    // data needs the chart, and the painter needs both the page and the workbook of the host.
    ArrayHost host;
    xlsChart chart{&host};
    xlsChartData& data = chart.data;
    TestCanvas page{kWidth, kHeight};
    Painter painter{page.painter, host.workbook, 96};
};

// The type goes to the constructor of a fresh SalesChart, then change is applied to it. The empty
// default lets a caller run change without asking whether there is one, as for the plain radar.
struct Variant {
    const char* name;
    ChartType type;
    std::function<void(SalesChart&)> change = [](SalesChart&) {};
};

inline std::vector<Variant> Variants() {
    using enum ChartType;
    // Besides turning on depth and perspective, this adds a series axis. The clustered, bar and
    // pie variants in 3-D set is3D alone and do without that axis.
    const auto in3D = [](SalesChart& c) {
        c.data.is3D = c.data.view3D.perspectiveMode = true;
        c.data.seriesAxis.emplace();
    };
    // Appending at -1 keeps the indices 0 to 2 of the series, which parent refers to. The variants
    // that use these local helpers capture them by value, since their functions outlive this call.
    const auto addTrend = [](SalesChart& c, TrendType type, int32_t parent) {
        c.data.insertSeries({.trendline = xlsChartTrendline{parent, type, 3, true}}, -1);
    };
    return {
        {"column", column,
         [](SalesChart& c) {
             c.showLabels(kShowValue);
             c.data.categoryAxis.setTitleText("Fruit");
             c.data.valueAxis.setTitleText("Tons");
         }},
        {"column with errors", column,
         [](SalesChart& c) {
             c.series(0).yErrorBars = {.amount = ErrorAmount::standardDeviation, .value = 1};
             c.series(1).yErrorBars = {.below = false, .amount = ErrorAmount::percentage, .value = 30};
             c.series(2).yErrorBars = {
                 .amount = ErrorAmount::custom, .hasCaps = false, .line = SolidLine(kSilver)};
             // Both lists are shorter than the five values, four entries up and two down, so some
             // points have a custom error on one side only and the last has none.
             c.host.series[2].errorsUp = {5, 10, 0, 20};
             c.host.series[2].errorsDown = {10, 2};
         }},
        {"stacked column", column,
         [](SalesChart& c) {
             c.data.grouping = Grouping::stacked;
             c.data.seriesLines.setVisible(true);
             // Makes the stack of Plums go both ways from zero: 35 and 30 above it, 18 below.
             c.host.series[1].values[2] = -18;
             c.showLabels(kShowValue);
         }},
        {"narrow before wide", column,
         [](SalesChart& c) {
             c.data.gapWidth = 30;
             c.data.setAxisGroup(c.series(2), 1);
             // With a gap of 400 percent, a lone bar takes 1 / (1 + 4), a fifth of its category,
             // and so stands narrow before the wide ones of the first group.
             c.series(2).spaces = {400, 0};
         }},
        {"line over a table", line,
         [](SalesChart& c) {
             c.data.dataTable.emplace().hasRowLines = false;
             c.host.series[1].values[2] = kGap;
         }},
        {"bar", bar, [](SalesChart& c) { c.chart.legend.setPosition(LegendPosition::bottom); }},
        {"percent bar", bar,
         [](SalesChart& c) {
             c.data.grouping = Grouping::percentStacked;
             c.data.categoryAxis.scale.reverse = true;
         }},
        {"line", line,
         [](SalesChart& c) {
             c.host.series[1].values[2] = kGap;
             c.series(2).lineMode = LineMode::smooth;
         }},
        {"dates", line,
         [](SalesChart& c) {
             // Serial days at uneven distances of 31, 60, 153 and 122, so a date axis has to space
             // them differently from plain categories. The values are all above zero, as the
             // logarithmic scale below needs.
             c.host.categories = {45292, 45323, 45383, 45536, 45658};
             c.data.categoryAxis.categoryScale.isDateAxis = true;
             c.data.valueAxis.valueScale.logarithmic = true;
             c.data.valueAxis.minorGrid.line = SolidLine(kSilver);
         }},
        {"area", area,
         [](SalesChart& c) {
             c.data.grouping = Grouping::stacked;
             c.data.categoryAxis.categoryScale.between = false;
         }},
        {"steps", steppedArea, [](SalesChart& c) { setStyle(c.chart, 42); }},
        {"combined", stock,
         [=](SalesChart& c) {
             // Under the stock type each series can have a chart type of its own; those left alone
             // are columns.
             c.series(2).chartType = line;
             c.data.setAxisGroup(c.series(2), 1);
             // The secondary axis is dereferenced here, so the series has to be moved to the
             // second group first.
             c.data.secondaryValueAxis->setTitleText("Price");
             c.host.series[2].values = {2000, 2600, 1900, 3400, 3100};
             addTrend(c, TrendType::linear, 0);
             c.chart.legend.setPosition(LegendPosition::top);
         }},
        {"points over bars", stock,
         [=](SalesChart& c) {
             c.series(0).chartType = c.series(1).chartType = bar;
             c.series(2).chartType = scatter;
             c.series(2).xErrorBars = {.amount = ErrorAmount::fixed, .value = 1};
             c.data.setAxisGroup(c.series(2), 1);
             c.data.secondaryValueAxis->valueScale = {.min = 0, .max = 60};
         }},
        {"own categories", stock,
         [=](SalesChart& c) {
             c.series(2).chartType = line;
             // Without x values of their own these two fall back on the categories of the chart,
             // while the third keeps its own.
             c.host.series[0].xs = c.host.series[1].xs = {};
             c.host.series[2].values = {200, 260, 190};
             c.data.setAxisGroup(c.series(2), 1);
             c.data.secondaryValueAxis->scale.crossAtMax = true;
             c.data.secondaryCategoryAxis.emplace().scale.crossAtMax = true;
             c.data.secondaryCategoryAxis->setTitleText("Years");
         }},
        {"stock", line,
         [](SalesChart& c) {
             // The look of a stock chart comes from a line chart here: the lines of the series are
             // hidden, which leaves the high-low lines and the bars between the series.
             c.data.highLowLines.setVisible(true);
             c.data.upDownBars = true;
             c.data.forEachSeries([](xlsChartSeries& price) { price.frame.line = NoLine(); });
         }},
        {"scatter", scatter,
         [=](SalesChart& c) {
             c.series(0).lineMode = c.series(1).lineMode = LineMode::none;
             addTrend(c, TrendType::polynomial, 0);
             // The trendline just appended follows the three series, hence index 3.
             c.data.getItem(3)->trendline->forward = 2;
             c.series(1).xErrorBars = {.above = false, .amount = ErrorAmount::fixed, .value = 1.5};
             c.series(1).yErrorBars = {.amount = ErrorAmount::standardError};
         }},
        {"bubble", bubble, [](SalesChart& c) { c.series(2).lineMode = LineMode::bubble3D; }},
        {"pie", pie,
         [](SalesChart& c) {
             c.showLabels(kShowCategory | kShowPercent);
             c.data.plotArea.fill = SolidFill(kSilver);
             // Moves out the slice of Pears alone, whereas the explosion set on a series in the
             // next variant goes for all its slices.
             c.series(0).getPoint(1)->setExplosion(20);
         }},
        {"3-D pie", pie,
         [](SalesChart& c) {
             c.data.is3D = true;
             c.data.view3D.elevation = 30;
             c.series(0).setExplosion(15);
             c.showLabels(kShowValue);
         }},
        {"pie of pie", pie,
         [](SalesChart& c) {
             c.data.ofPie.kind = OfPieKind::pie;
             c.data.seriesLines.setVisible(true);
             c.showLabels(kShowPercent);
         }},
        {"bar of pie", pie,
         [](SalesChart& c) {
             c.data.ofPie.kind = OfPieKind::bar;
             c.data.seriesLines.setVisible(true);
         }},
        {"doughnut", doughnut, [](SalesChart& c) { c.series(2).label.show = kShowPercent; }},
        {"radar", radar},
        {"filled radar", radar, [](SalesChart& c) { c.data.radarStyle = RadarStyle::filled; }},
        {"3-D clusters", column,
         [](SalesChart& c) {
             c.data.is3D = c.data.clustered = true;
             c.series(1).barShape = BarShape::cylinder;
         }},
        {"3-D rows", column,
         [=](SalesChart& c) {
             in3D(c);
             c.series(0).barShape = BarShape::cone;
             c.series(1).barShape = BarShape::pyramid;
         }},
        {"3-D bars", bar,
         [](SalesChart& c) {
             c.data.is3D = true;
             c.data.grouping = Grouping::stacked;
             c.showLabels(kShowValue);
         }},
        {"3-D line", line, in3D},
        {"3-D area", area,
         [=](SalesChart& c) {
             in3D(c);
             c.host.accents.reset();
             // The constructor applied the style while the host still had accents, so it has to be
             // applied again once they are gone.
             applyStyleDefaults(c.chart);
         }},
        {"surface", surface, in3D},
        {"wireframe", surface,
         [=](SalesChart& c) {
             in3D(c);
             c.data.wireframe = true;
             c.data.view3D.rotation = 220;
         }},
        {"contour", surface,
         [=](SalesChart& c) {
             in3D(c);
             c.data.contour = true;
         }},
    };
}

}  // namespace kx::chart
