/*
 * Draws all series of a plot that has axes, in layers. Value ranges lead to axes, axes to
 * trendlines, and these may widen the ranges, so the axes are built again before they are laid
 * out. The series are then sorted by layer: areas, columns and a pie go between the background and
 * the foreground of the axes, the rest above both.
 */
#include "engine/sheet/chart/plot/axis_plot.h"

#include "engine/sheet/chart/pie/pie_plot.h"
#include "engine/sheet/chart/plot/group_lines.h"
#include "engine/sheet/chart/plot/series_views.h"
#include "engine/sheet/chart/plot/trendline.h"

namespace kx::chart {

namespace {

// Each covers the one before; lines and points also cover the axes.
enum class Layer { areas, columns, pies, points };

// Types not named here, such as bubbles and those that drawOne treats as lines, count as points.
Layer LayerOf(const SeriesValues* series) {
    if (series->type == ChartType::area || series->type == ChartType::steppedArea) return Layer::areas;
    if (IsColumnOrBar(series->type)) return Layer::columns;
    return series->type == ChartType::pie ? Layer::pies : Layer::points;
}

}  // namespace

void xlsChartAxisPlot::drawOne(const SeriesValues& series, const xlsChartAxisGroupView& axes,
                               double largestBubble) {
    switch (series.type) {
        case ChartType::column:
        case ChartType::bar:
            return xlsChartColumnSeriesView(m_context, m_labels, series).draw(axes);
        case ChartType::area:
        case ChartType::steppedArea:
            return xlsChartAreaSeriesView(m_context, m_labels, series).draw(axes);
        case ChartType::bubble:
            return xlsChartBubbleSeriesView(m_context, m_labels, series).draw(axes, largestBubble);
        case ChartType::pie:
            xlsChartPieSeriesView(m_context, m_labels, series).layoutPie({axes.inner()});
            return;
        default:
            return xlsChartLineSeriesView(m_context, m_labels, series).draw(axes);
    }
}

SheetRect xlsChartAxisPlot::draw(const PlotPlace& place) {
    ValueRanges ranges = valueRange(m_context);
    std::optional<xlsChartAxisGroupView> axes(std::in_place, m_context, ranges);
    std::vector<TrendlineView> trendlines;
    for (const SeriesValues& series : m_context.values.series()) {
        if (series.isTrendline()) trendlines.emplace_back(m_context, *axes, series).widen(ranges, *axes);
    }
    // The first axes were built from the ranges as they were before the trendlines widened them.
    // Layout has to wait for the final ones.
    if (!trendlines.empty()) axes.emplace(m_context, ranges);
    axes->layout(place);

    std::vector<const SeriesValues*> order = m_context.values.plotted();
    // Within a layer the lower axis group comes first, and series of the same group keep their
    // order. The searches by layer below rely on this sorting.
    std::ranges::stable_sort(
        order, {}, [](const SeriesValues* series) { return std::pair(LayerOf(series), series->axisGroup); });
    // As in a pie chart, only the first pie is shown.
    const auto pies = std::ranges::equal_range(order, Layer::pies, {}, LayerOf);
    if (pies.size() > 1) order.erase(pies.begin() + 1, pies.end());
    // Found only after the erasure, which would invalidate the iterator.
    const auto aboveAxes = std::ranges::find(order, Layer::points, LayerOf);
    // Taken over the whole chart, so that bubbles of different series are to the same scale.
    const double largestBubble = xlsChartBubbleSeriesView::getLargestBubbleSize(m_context);
    const auto add = [&](const SeriesValues* series) { drawOne(*series, *axes, largestBubble); };

    axes->drawBackground();
    std::for_each(order.begin(), aboveAxes, add);
    axes->drawForeground();
    DrawGroupLines(m_context, *axes);
    std::for_each(aboveAxes, order.end(), add);
    for (const TrendlineView& trendline : trendlines) trendline.drawTrendline(*axes);
    return axes->inner();
}

}  // namespace kx::chart
