/*
 * Computes the curve of a trendline from its parent series, and draws it with its label. The
 * constructor stores the curve in units of the data, so that widen can extend the value ranges
 * with it before scales turn it into device points in drawTrendline. m_trend is set for fitted
 * curves only, and the label depends on it.
 */
#include "engine/sheet/chart/plot/trendline.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

TrendlineView::TrendlineView(const ViewContext& context, const xlsChartAxisGroupView& axes,
                             const SeriesValues& line)
    : m_context(context), m_line(line) {
    constexpr int32_t kSteps = 100;

    // The series must have a trendline, and its parent must be among the values, as neither is
    // checked.
    const xlsChartTrendline& settings = *line.model.trendline;
    const SeriesValues& parent = *context.values.find(settings.parent);
    Polygon samples;
    for (const int32_t point : axes.orderOf(parent, parent.count())) {
        const double x = axes.abscissaOf(parent, point);
        if (parent.has(point) && !std::isnan(x)) samples.push_back({x, parent.y[point]});
    }
    // Just one of the two ways fills the curve: no trend is computed for a moving average, so the
    // loop below does not run for it. A fitted curve gets 101 points, both ends included.
    if (settings.type == TrendType::movingAverage) m_curve = MovingAverage(samples, settings.order);
    m_trend = Trend::computeTrendCoefficients(settings, samples);
    for (int32_t step = 0; m_trend && step <= kSteps; ++step) {
        const double x = std::lerp(m_trend->minX(), m_trend->maxX(), static_cast<double>(step) / kSteps);
        m_curve.push_back({x, m_trend->trendValue(x)});
    }
}

void TrendlineView::widen(ValueRanges& ranges, const xlsChartAxisGroupView& axes) const {
    const xlsChartTrendline& line = *m_line.model.trendline;
    const bool isCurve = line.type == TrendType::exponential || line.type == TrendType::logarithmic ||
                         line.type == TrendType::power;
    // Straight lines, polynomials and moving averages leave the ranges alone unless they reach
    // beyond the samples.
    if (!isCurve && line.forecast() == 0 && line.backcast() == 0) return;
    // An axis of categories ends with the last one, however far the line foretells.
    const AxisScale& across = axes.categoryScale(m_line);
    for (Point point : m_curve) {
        if (const double position = across.position(point.x); position >= 0 && position <= 1)
            ranges[m_line.axisGroup].add(point.y);
    }
}

void TrendlineView::drawTrendline(const xlsChartAxisGroupView& axes) const {
    const AxisScale& across = axes.categoryScale(m_line);
    const ValueScale& up = axes.valueScale(m_line.axisGroup);
    Polygon curve;
    for (Point point : m_curve) {
        // Of fitted points with the same x only the first is kept, which avoids upright steps.
        // Moving averages keep all of theirs.
        const Point place = axes.toDevice(m_line, across.position(point.x), up.position(point.y));
        // On an axis of months, all days of one have the same place.
        const bool isInStep = m_trend && !curve.empty() && place.x == curve.back().x &&
                              (axes.isCategoryAxisHorizontal() || m_line.isCrosswise);
        if (up.canShow(point.y) && !isInStep) curve.push_back(place);
    }
    if (curve.empty()) return;
    {
        const Scene::Clip clip(m_context.scene, ClipOfPlot(m_context, axes.inner()));
        m_context.scene.addPolyline(SeriesItem(m_line), m_context.formats.frameOf(m_line.model).line,
                                    Thinned(curve));
    }
    // labelText reads m_trend without a check, so a moving average must not get this far.
    if (m_trend && m_line.model.trendline->hasLabel()) drawLabel(curve.back(), axes.inner());
}

std::u16string TrendlineView::labelText() const {
    const xlsChartDataLabel& label = m_line.model.label;
    // A text of its own replaces the equation unless it is marked as automatic.
    if (label.hasText() && !(label.show & kLabelAutomaticText))
        return std::u16string(m_context.values.textOf(label, label.text).view());
    const xlsChartTrendline& line = *m_line.model.trendline;
    const auto numberText = [&](double value) { return m_context.values.format(value, nullptr); };
    std::u16string text = line.displayEquation ? m_trend->buildTrendEquation(numberText) : std::u16string();
    if (!line.displayRSquared) return text;
    // The equation and R squared have a line each, and the break is only needed if both are shown.
    if (!text.empty()) text += u'\n';
    return text + u"R\u00B2=" + numberText(Trend::cutForLabel(m_trend->determination()));
}

void TrendlineView::drawLabel(Point end, const SheetRect& plot) const {
    const xlsChartDataLabel& label = m_line.model.label;
    TextBlock text(m_context.painter, m_context.styleOf(label), labelText(), m_context.area.width);
    const Size size = m_context.framedExtent(label, text);
    // The lower right corner of the box is at the end of the curve, before it is moved into the
    // plot.
    SheetRect automatic =
        MovedInto({ToInt(end.x) - size.width, ToInt(end.y) - size.height, size.width, size.height}, plot);
    // The labels of two trendlines often end at the same place.
    if (label.layout.isAutoPosition())
        automatic = FreePlaceNear(automatic, plot, m_context.scene.textBoxes(), 3, 12).value_or(automatic);
    m_context.drawText(
        {ItemKind::dataLabel, m_line.index}, label, std::move(text),
        m_context.applyManualOffset(label.layout, automatic, plot, xlsChartManualLayout::kPlotUnits));
}

}  // namespace kx::chart
