// The contents of a chart's plot area: series, axes, and the settings of each chart type.
#pragma once

#include <deque>

#include "engine/sheet/chart/model/axis.h"
#include "engine/sheet/chart/model/series.h"

namespace kx::chart {

// [MS-XLS] 2.4.46 Chart3d, ECMA-376 21.2.2.228 view3D
struct xlsChartView3D {
    int32_t rotation = 20;  // degrees about the upright axis; of a pie, where its first slice starts
    int32_t elevation = 15;
    bool perspectiveMode = false;  // else the axes are at right angles
    int32_t perspective = 30;      // the field of view, in degrees
    // The height in percent of the width; for a pie, its thickness.
    int32_t heightPercent = 100;
    bool autoHeight = true;  // the box fills the plot area, whatever the percentage
    int32_t depthPercent = 100;
    int32_t gapDepth = 150;
    bool rotatesPie = false;
    bool shading = true;

    friend bool operator==(const xlsChartView3D&, const xlsChartView3D&) = default;
};

// [MS-XLS] 2.4.23 BopPop, ECMA-376 21.2.2.126 ofPieChart
struct xlsChartOfPie {
    OfPieKind kind = OfPieKind::none;
    SplitType splitType = SplitType::position;
    std::optional<int32_t> splitPosition;  // how many of the last points go to the second plot
    double splitValue = 1;                 // those below it do
    int32_t splitPercent = 0;
    std::vector<int32_t> customSplit;  // their indexes
    int32_t secondPlotSize = 75;       // percent of the main pie
    int32_t gapWidth = 100;

    // The split position, or a third of the points where none is set or it would leave the main pie empty.
    int32_t positionFor(int32_t pointCount) const;

    friend bool operator==(const xlsChartOfPie&, const xlsChartOfPie&) = default;
};

class xlsChartData {
public:
    xlsChartFrameFormat plotArea = xlsChartFrameFormat::invisible();
    xlsChartManualLayout plotLayout;
    std::optional<xlsChartDataTable> dataTable;

    // ---- Bars, lines and areas
    Grouping grouping = Grouping::standard;
    // 3-D columns that are not stacked are side by side, not one series behind the other.
    bool clustered = false;
    bool varyColors = false;  // by point: in pies, and where there is one series
    int32_t gapWidth = 100;   // between clusters, in percent of a bar's width
    // Between the bars of a cluster, in the same unit. It is c:overlap negated, as XLS stores it.
    int32_t seriesSpacing = 0;
    BarShape barShape = BarShape::box;
    xlsChartLines dropLines, highLowLines, seriesLines, leaderLines;
    bool upDownBars = false;
    int32_t upDownGapWidth = 150;
    xlsChartFrameFormat upBars, downBars;

    // ---- Pies and doughnuts
    int32_t firstSliceAngle = 0;  // clockwise from the top
    int32_t holeSize = 50;        // percent of the diameter
    xlsChartOfPie ofPie;

    // ---- Bubbles, radars and surfaces
    int32_t bubbleScale = 100;
    BubbleSizeMode bubbleSizeMode = BubbleSizeMode::area;
    bool showNegativeBubbles = false;
    RadarStyle radarStyle = RadarStyle::standard;
    bool radarAxisLabels = true;
    bool wireframe = false;
    bool contour = false;       // a surface that is seen from above
    bool phongShading = false;  // [MS-XLS] 2.4.272 Surf; only carried

    // ---- 3-D
    bool is3D = false;
    xlsChartView3D view3D;
    // A missing side wall has the format of the back wall.
    std::optional<xlsChartFrameFormat> backWall, sideWall, floor;

    // ---- The cells
    BlanksAs blanksAs = BlanksAs::gaps;
    bool plotVisibleOnly = false;  // used by the host

    // ---- Axes. Pies have them too, and do not show them.

    xlsChartAxis categoryAxis;  // of scatter and bubble charts, the X axis
    xlsChartAxis valueAxis;
    std::optional<xlsChartAxis> secondaryValueAxis;
    // The category axis of the series on the secondary value axis. Without it they use the first one.
    std::optional<xlsChartAxis> secondaryCategoryAxis;
    std::optional<xlsChartAxis> seriesAxis;  // into the depth of a 3-D chart

    // Null for one that it lacks.
    xlsChartAxis* getAxis(AxisId id);
    const xlsChartAxis* getAxis(AxisId id) const { return const_cast<xlsChartData*>(this)->getAxis(id); }
    // The number of value axes: 1 or 2. Series of a removed axis are moved to the first.
    int32_t getAxisCount() const { return secondaryValueAxis ? 2 : 1; }
    void setAxisCount(int32_t count);
    // Adds the secondary axis if necessary.
    void setAxisGroup(xlsChartSeries& series, int32_t group);
    // 0 or 1, and only one whose axis exists.
    int32_t axisGroupOf(const xlsChartSeries& series) const {
        return series.axisGroup > 0 && secondaryValueAxis ? 1 : 0;
    }

    // ---- Series. Each has an index, under which the host has its values, and a position in the plot order.
    // While a chart is read, either list may have holes. Adding series leaves the others at their addresses.

    // Including holes and trendlines.
    int32_t getSeriesCount() const { return static_cast<int32_t>(m_series.size()); }
    // New ones come last in the plot order. Trendlines are removed together with their series.
    void setSeriesCount(int32_t count);
    // Null for a hole, and beyond the end.
    xlsChartSeries* findItem(int32_t index);
    const xlsChartSeries* findItem(int32_t index) const {
        return const_cast<xlsChartData*>(this)->findItem(index);
    }
    // The same, but the list grows to include the index, up to kMaxSeries.
    xlsChartSeries* getItem(int32_t index);
    // Inserts at the index if that is free, otherwise at the end. Returns the index used; nothing when the
    // chart is full.
    std::optional<int32_t> insertSeries(xlsChartSeries series, int32_t wantedIndex);
    // The same for the plot order. A series that is never placed comes after those that are.
    void placeSeries(int32_t index, int32_t wantedPosition);
    // Leaves a hole.
    void removeSeries(int32_t index);
    // Removes the holes, which changes indexes: the host must do the same with its series.
    void compactSeries();
    // The indexes of all series in plot order.
    std::vector<int32_t> plotOrder() const;

    // Calls `visit(series)` by index.
    template <typename Visit>
    void forEachSeries(Visit visit) {
        for (auto& series : m_series) {
            if (series) visit(*series);
        }
    }
    template <typename Visit>
    void forEachAxis(Visit visit) {
        for (AxisId id : {AxisId::category, AxisId::value, AxisId::secondaryCategory, AxisId::secondaryValue,
                          AxisId::series}) {
            if (xlsChartAxis* axis = getAxis(id)) visit(*axis);
        }
    }

    bool isStacked() const { return grouping != Grouping::standard; }
    bool isPercentStacked() const { return grouping == Grouping::percentStacked; }
    bool hasHighLowLines() const { return highLowLines.isVisible(); }
    bool isFilledRadar() const { return radarStyle == RadarStyle::filled; }

    friend bool operator==(const xlsChartData&, const xlsChartData&) = default;

private:
    static constexpr int32_t kHole = -1;

    std::deque<std::optional<xlsChartSeries>> m_series;
    std::vector<int32_t> m_plotOrder;
};

}  // namespace kx::chart
