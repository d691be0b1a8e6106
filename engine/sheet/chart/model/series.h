// The look of a series and of those of its points that differ from it. The values are not here: the host has
// them (chart_host.h), under the series' index.
#pragma once

#include <algorithm>
#include <map>
#include <vector>

#include "engine/sheet/chart/model/error_bars.h"
#include "engine/sheet/chart/model/text_element.h"

namespace kx::chart {

// Whatever is missing or automatic is as the series has it.
struct xlsChartDataPoint {
    xlsChartFrameFormat frame;
    std::optional<xlsChartMarker> marker;
    std::optional<xlsChartDataLabel> label;
    std::optional<int32_t> explosion;
    std::optional<bool> invertNegative;

    bool hasSeriesFormat() const { return *this == xlsChartDataPoint(); }
    void setExplosion(int32_t percent);

    friend bool operator==(const xlsChartDataPoint&, const xlsChartDataPoint&) = default;
};

struct xlsChartTrendline {
    static constexpr int32_t kMaxOrder = 6;

    int32_t parent = -1;  // the index of the series that it follows
    TrendType type = TrendType::linear;
    int32_t order = 2;  // of a polynomial; the period of a moving average
    bool displayEquation = false;
    bool displayRSquared = false;
    // How far it goes on beyond the points, along their axis.
    double forward = 0;
    double backward = 0;
    std::optional<double> intercept;  // its value at 0, set by hand

    bool hasLabel() const { return displayEquation || displayRSquared; }
    // The same as far as a chart can show; files hold any number.
    double forecast() const { return boundedReach(forward); }
    double backcast() const { return boundedReach(backward); }

    friend bool operator==(const xlsChartTrendline&, const xlsChartTrendline&) = default;

private:
    static double boundedReach(double distance) {
        constexpr double kFarthest = 1e6;
        return distance > 0 ? std::min(distance, kFarthest) : 0;
    }
};

// [MS-XLS] 2.4.153 LegendException
struct xlsChartLegendEntry {
    static constexpr int32_t kWholeSeries = 0xFFFF;

    int32_t index = kWholeSeries;  // else of a point, or of a surface's band
    bool deleted = false;
    std::optional<xlsChartText> format;

    friend bool operator==(const xlsChartLegendEntry&, const xlsChartLegendEntry&) = default;
};

struct xlsChartSeries {
    // Chooses its automatic colour and marker: c:idx, the `iss` of DataFormat. It stays when others leave.
    int32_t formatIndex = 0;
    // For when the host has no name for it, as for trendlines.
    RefString name;

    // Counts in a chart of type `stock` only: see xlsChart::typeOf.
    ChartType chartType = ChartType::column;
    // The same, for the grouping of its chart group: see xlsChart::groupingOf.
    std::optional<Grouping> grouping;
    int32_t axisGroup = 0;  // 1 for the secondary value axis

    xlsChartFrameFormat frame;
    xlsChartMarker marker;
    xlsChartDataLabel label;  // of every point; of a trendline, its equation
    LineMode lineMode = LineMode::straight;
    std::optional<BarShape> barShape;  // else the chart's
    int32_t explosion = 0;             // percent of the radius
    bool invertNegative = false;
    // Along the X axis only scatter and bubble series have them.
    std::optional<xlsChartErrorBars> xErrorBars, yErrorBars;

    // By their indexes. The points of the first series of a surface chart are its bands.
    std::map<int32_t, xlsChartDataPoint> points;
    std::vector<xlsChartLegendEntry> legendEntries;
    // It is then no series of values but a curve along another.
    std::optional<xlsChartTrendline> trendline;

    // Made when it is missing. Null for an index that no point can have.
    xlsChartDataPoint* getPoint(int32_t index);
    // Null for one that is as the series.
    const xlsChartDataPoint* findPoint(int32_t index) const;
    // The point's own label, which starts as a copy of the series'. Null as for getPoint.
    xlsChartDataLabel* getPointLabel(int32_t index);
    const xlsChartLegendEntry* findLegendEntry(int32_t index) const;

    // ---- What holds for a point
    const xlsChartDataLabel& labelOf(int32_t point) const;
    const xlsChartMarker& markerOf(int32_t point) const;
    int32_t explosionOf(int32_t point) const;
    bool invertsNegative(int32_t point) const;

    void setExplosion(int32_t percent);

    friend bool operator==(const xlsChartSeries&, const xlsChartSeries&) = default;
};

}  // namespace kx::chart
