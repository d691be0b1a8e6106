/*
 * Draws an area series as one closed polygon. One pass over the points collects the upper edge and
 * the base edge in parallel and places the labels; the base is then appended backwards to close
 * the shape. Error bars come last, over the face.
 */
#include "engine/sheet/chart/plot/error_bars.h"
#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

// A missing point of an unstacked series drops to the position of zero.
double AreaTop(const xlsChartAxisGroupView& axes, const SeriesValues& series, int32_t point) {
    return series.isStacked() || series.has(point) ? axes.valuePosition(series, point)
                                                   : axes.valueScale(series.axisGroup).position(0);
}

void xlsChartAreaSeriesView::draw(const xlsChartAxisGroupView& axes) {
    const double halfStep =
        m_series.type == ChartType::steppedArea ? axes.categoryScale(m_series).getDivisionSpacing() / 2 : 0;
    // A stacked series covers all points of the chart, even past its own last one. Tests for
    // stacking therefore come first below, before has() or isBridged is asked about a point.
    const int32_t count = m_series.isStacked() ? m_context.values.pointCount() : m_series.count();
    Polygon tops, bases;
    for (const int32_t point : axes.orderOf(m_series, count)) {
        const bool isBridged = !m_series.isStacked() && !m_series.has(point) && m_series.isBridged[point];
        if (isBridged || std::isnan(axes.abscissaOf(m_series, point))) continue;
        const double middle = axes.getCategoryPosition(m_series, point);
        const double top = AreaTop(axes, m_series, point), base = axes.basePosition(m_series, point);
        // A stepped area gets two corners per point, half a division to either side, which makes a
        // flat top; a plain one gets a single corner.
        for (double category : {middle - halfStep, middle + halfStep}) {
            tops.push_back(axes.toDevice(category, top));
            bases.push_back(axes.toDevice(category, base));
            if (halfStep == 0) break;
        }
        const Point label = axes.toDevice(middle, halfStep != 0 ? top : (top + base) / 2);
        if (m_hasLabels && IsWithin(axes.inner(), label)) m_labels.placeAtPoint(m_series, point, label);
    }
    Polygon outline = Thinned(std::move(tops));
    bases = Thinned(std::move(bases));
    outline.insert(outline.end(), bases.rbegin(), bases.rend());
    {
        const Scene::Clip clip(m_context.scene, ClipOfPlot(m_context, axes.inner()));
        m_context.scene.addFace(SeriesItem(m_series), m_context.formats.frameOf(m_series.model), outline);
    }
    for (int32_t point = 0; point < m_series.count(); ++point)
        DrawErrorBars(m_context, axes, m_series, point, axes.getCategoryPosition(m_series, point));
}

}  // namespace kx::chart
