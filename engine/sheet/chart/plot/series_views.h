// The views that draw each type of series in a 2-D chart. A view exists for one layout: it adds the figures
// of its series to the scene, and its labels to the DataLabels.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"
#include "engine/sheet/chart/view/plot.h"

namespace kx::chart {

class xlsChartSeriesView {
public:
    xlsChartSeriesView(const ViewContext& context, DataLabels& labels, const SeriesValues& series)
        : m_context(context), m_labels(labels), m_series(series), m_hasLabels(DataLabels::hasAny(series)) {}

protected:
    xlsChartFrameFormat frameOf(int32_t point) const {
        return m_context.formats.frameOf(m_series.model, point, m_series.count());
    }

    const ViewContext& m_context;
    DataLabels& m_labels;
    const SeriesValues& m_series;
    const bool m_hasLabels;
};

// The place of one series' bar in its category, in widths of the category from its middle.
struct BarSlot {
    double offset = 0;
    double width = 1;

    // The place of bar `index` of `count` bars side by side. Both spaces are in percent of a bar's width.
    static BarSlot of(int32_t index, int32_t count, int32_t gapWidth, int32_t spacing);
};
// The format of a bar, which may be inverted for a negative value.
xlsChartFrameFormat BarFrame(const ViewContext& context, const SeriesValues& series, int32_t point);

// Columns and bars.
class xlsChartColumnSeriesView : xlsChartSeriesView {
public:
    using xlsChartSeriesView::xlsChartSeriesView;
    void draw(const xlsChartAxisGroupView& axes);

private:
    struct Bar {
        int32_t point;
        double category;  // the position of its middle
        SheetRect rect;
        Side growth;
        bool isSeen;  // not wholly beyond an end of the axis
    };
    BarSlot clusterSlot() const;
    std::vector<Bar> layout(const xlsChartAxisGroupView& axes) const;
    void drawSeriesLines(const std::vector<Bar>& bars, bool areUpright) const;
};

// Lines with markers: of line, scatter and radar charts.
class xlsChartLineSeriesView : xlsChartSeriesView {
public:
    using xlsChartSeriesView::xlsChartSeriesView;
    void draw(const xlsChartAxisGroupView& axes);
    using Places = std::vector<std::optional<Point>>;
    // Around the middle of a radar, where the last point is joined to the first. `places` has the position of
    // each point that can be shown. Markers and labels outside `bounds` are left out.
    void drawRing(const Places& places, const SheetRect& bounds);

private:
    // Points that are joined, and their indexes.
    struct Run {
        Polygon places;
        std::vector<int32_t> points;
    };
    bool isGap(const Places& places, int32_t point) const;
    std::vector<Run> runsOf(const Places& places, const std::vector<int32_t>& order) const;
    void drawLine(const Places& places, const std::vector<int32_t>& order, const SheetRect& bounds,
                  bool closed) const;
    void drawRun(Run run, bool closed) const;
    void drawSegments(const Run& run) const;
    void drawMarkers(const Places& places, const SheetRect& bounds);
};

// Areas, also those in steps.
class xlsChartAreaSeriesView : xlsChartSeriesView {
public:
    using xlsChartSeriesView::xlsChartSeriesView;
    void draw(const xlsChartAxisGroupView& axes);
};

class xlsChartBubbleSeriesView : xlsChartSeriesView {
public:
    using xlsChartSeriesView::xlsChartSeriesView;
    // `largest` is the size that the largest bubble of the chart has.
    void draw(const xlsChartAxisGroupView& axes, double largest);
    static double getLargestBubbleSize(const ViewContext& context);
};

// Keeps only the highest and the lowest of consecutive points in the same column of pixels.
Polygon Thinned(Polygon line);
// Slightly larger than the plot, so that lines along its edge are not cut.
SheetRect ClipOfPlot(const ViewContext& context, SheetRect plot);
// Whether a point lies within it, or on its edge.
bool IsWithin(const SheetRect& rect, Point point);
// The place of an area's top or base: a missing value is 0.
double AreaTop(const xlsChartAxisGroupView& axes, const SeriesValues& series, int32_t point);

}  // namespace kx::chart
