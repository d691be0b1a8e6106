/*
 * Draws bubbles whose diameter is relative to the largest one of the chart. The caller gets that
 * size from getLargestBubbleSize and passes it to draw for each series. Both go through ShownSize,
 * so a bubble that is not shown does not affect the scale either.
 */
#include "engine/sheet/chart/plot/error_bars.h"
#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

// 0 for one that is not shown.
double ShownSize(const ViewContext& context, double size) {
    return size > 0 || (size < 0 && context.data.showNegativeBubbles) ? std::abs(size) : 0;
}

}  // namespace

double xlsChartBubbleSeriesView::getLargestBubbleSize(const ViewContext& context) {
    double largest = 0;
    for (const SeriesValues* series : context.values.plotted()) {
        for (double size : series->sizes) largest = std::max(largest, ShownSize(context, size));
    }
    // Sizes below 1 are measured against 1, so a lone bubble of size 0.25 does not grow to full
    // width. If 0 is returned, draw skips every point before it would divide by it.
    return largest > 0 ? std::max(largest, 1.0) : 0;
}

void xlsChartBubbleSeriesView::draw(const xlsChartAxisGroupView& axes, double largest) {
    constexpr double kShareOfPlot = 0.25;
    constexpr int32_t kLargestScale = 300;
    constexpr int64_t kMostBubbles = 10000;  // of a chart: more only cover each other

    const xlsChartData& data = m_context.data;
    const double widest = std::min(axes.inner().width, axes.inner().height) * kShareOfPlot *
                          std::clamp(data.bubbleScale, 0, kLargestScale) / 100;
    // Three series of 5000 points give 15000 / 10000 + 1 = 2, so every second point is drawn.
    const auto stride =
        static_cast<int32_t>(m_series.count() * std::ssize(m_context.values.plotted()) / kMostBubbles + 1);
    for (int32_t point = 0; point < m_series.count(); point += stride) {
        const double size = ShownSize(m_context, m_series.sizes[point]);
        if (size == 0 || !axes.canShow(m_series, point)) continue;
        const Point centre = axes.toDevice(m_series, axes.getCategoryPosition(m_series, point),
                                           axes.valuePosition(m_series, point));
        if (!IsWithin(axes.inner(), centre)) continue;
        // With 100 as the largest, a size of 25 gets a quarter of the widest diameter in width
        // mode, but half of it otherwise, as then the area is in proportion.
        const double share =
            data.bubbleSizeMode == BubbleSizeMode::width ? size / largest : std::sqrt(size / largest);
        const int32_t diameter = std::max(RoundToInt(widest * share), 2);
        xlsChartFrameFormat look = frameOf(point);
        // A negative bubble is hollow, outlined in the colour that would have filled it.
        if (m_series.sizes[point] < 0)
            look = {SolidFill(sheet::kAutomaticBackground), SolidLine(look.fill.foreColor)};
        m_context.scene.addEllipse(PointItem(m_series, point), look, RectAround(centre, {diameter, diameter}),
                                   m_series.model.lineMode == LineMode::bubble3D);
        DrawErrorBars(m_context, axes, m_series, point, axes.getCategoryPosition(m_series, point));
        if (m_hasLabels) m_labels.placeAtPoint(m_series, point, centre, diameter / 2.0);
    }
}

}  // namespace kx::chart
