#include "engine/sheet/chart/plot/trendline.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

TrendlineView::TrendlineView(const ViewContext& context, const xlsChartAxisGroupView& axes,
                             const SeriesValues& line)
    : m_context(context), m_line(line) {
    constexpr int32_t kSteps = 100;

    const xlsChartTrendline& settings = *line.model.trendline;
    const SeriesValues& parent = *context.values.find(settings.parent);
    Polygon samples;
    for (int32_t point = 0; point < parent.count(); ++point) {
        const double x = axes.abscissaOf(parent, point);
        if (parent.has(point) && !std::isnan(x)) samples.push_back({x, parent.y[point]});
    }
    if (settings.type == TrendType::movingAverage) m_curve = MovingAverage(samples, settings.order);
    m_trend = Trend::computeTrendCoefficients(settings, samples);
    for (int32_t step = 0; m_trend && step <= kSteps; ++step) {
        const double x = std::lerp(m_trend->minX(), m_trend->maxX(), static_cast<double>(step) / kSteps);
        m_curve.push_back({x, m_trend->trendValue(x)});
    }
}

void TrendlineView::widen(ValueRanges& ranges) const {
    const TrendType type = m_line.model.trendline->type;
    if (type != TrendType::exponential && type != TrendType::logarithmic && type != TrendType::power) return;
    for (Point point : m_curve) ranges[m_line.axisGroup].add(point.y);
}

void TrendlineView::drawTrendline(const xlsChartAxisGroupView& axes) const {
    const AxisScale& across = axes.getCategoryAxisView().scale();
    const ValueScale& up = axes.valueScale(m_line.axisGroup);
    Polygon curve;
    for (Point point : m_curve) {
        const Point place = axes.toDevice(across.position(point.x), up.position(point.y));
        // On an axis of months, all days of one have the same place.
        const bool isInStep =
            m_trend && !curve.empty() && place.x == curve.back().x && axes.isCategoryAxisHorizontal();
        if (up.canShow(point.y) && !isInStep) curve.push_back(place);
    }
    if (curve.empty()) return;
    {
        const Scene::Clip clip(m_context.scene, ClipOfPlot(m_context, axes.inner()));
        m_context.scene.addPolyline(SeriesItem(m_line), m_context.formats.frameOf(m_line.model).line,
                                    Thinned(curve));
    }
    if (m_trend && m_line.model.trendline->displayEquation) drawEquation(curve.back(), axes.inner());
}

void TrendlineView::drawEquation(Point end, const SheetRect& plot) const {
    const xlsChartDataLabel& label = m_line.model.label;
    const bool hasOwnText = !label.text.isEmpty() && !(label.show & kLabelAutomaticText);
    TextBlock text(
        m_context.painter, m_context.styleOf(label),
        hasOwnText ? std::u16string(label.text.view()) : m_trend->buildTrendEquation([&](double value) {
            return m_context.values.format(value, nullptr);
        }),
        m_context.area.width);
    const Size size = m_context.framedExtent(label, text);
    const SheetRect automatic =
        MovedInto({ToInt(end.x) - size.width, ToInt(end.y) - size.height, size.width, size.height}, plot);
    m_context.drawText(
        {ItemKind::dataLabel, m_line.index}, label, std::move(text),
        m_context.applyManualOffset(label.layout, automatic, plot, xlsChartManualLayout::kPlotUnits));
}

}  // namespace kx::chart
