// The formats of a series, and of those of its points that differ from it. The values are provided by the
// host (chart_host.h), under the index of the series.
#pragma once

#include <algorithm>
#include <map>
#include <vector>

#include "engine/sheet/chart/model/error_bars.h"
#include "engine/sheet/chart/model/text_element.h"

namespace kx::chart {

// Missing and automatic formats are those of the series.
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
    // How far it extends beyond the points, along the category axis.
    double forward = 0;
    double backward = 0;
    std::optional<double> intercept;  // its value at 0, set by hand

    bool hasLabel() const { return displayEquation || displayRSquared; }
    // The same, limited to what a chart can show; files may contain any number.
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

// The spaces between bars, in percent of a bar's width.
struct BarSpaces {
    int32_t gapWidth = 100;     // between clusters
    int32_t seriesSpacing = 0;  // within a cluster
    friend bool operator==(const BarSpaces&, const BarSpaces&) = default;
};

struct xlsChartSeries {
    // Determines its automatic colour and marker: c:idx, the `iss` of DataFormat. It does not change when
    // other series are removed.
    int32_t formatIndex = 0;
    // Used when the host has no name for it, as for trendlines.
    RefString name;

    // Counts in a chart of type `stock` only: see xlsChart::typeOf.
    ChartType chartType = ChartType::column;
    // The same, for the grouping of its chart group: see xlsChart::groupingOf.
    std::optional<Grouping> grouping;
    // Set when the chart group of these bars has others than the chart: see xlsChartModel::spacesOf.
    std::optional<BarSpaces> spaces;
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
    // If set, this is not a series of values but the trendline of another one.
    std::optional<xlsChartTrendline> trendline;

    // Creates the point if it is missing. Null for an invalid index.
    xlsChartDataPoint* getPoint(int32_t index);
    // Null for a point without formats of its own.
    const xlsChartDataPoint* findPoint(int32_t index) const;
    // The point's own label, which starts as a copy of the series'. Null as for getPoint.
    xlsChartDataLabel* getPointLabel(int32_t index);
    const xlsChartLegendEntry* findLegendEntry(int32_t index) const;

    // ---- Resolved formats of a point
    const xlsChartDataLabel& labelOf(int32_t point) const;
    const xlsChartMarker& markerOf(int32_t point) const;
    int32_t explosionOf(int32_t point) const;
    bool invertsNegative(int32_t point) const;

    void setExplosion(int32_t percent);

    friend bool operator==(const xlsChartSeries&, const xlsChartSeries&) = default;
};

}  // namespace kx::chart
