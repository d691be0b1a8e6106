/*
 * Draws the error bars of a single point, called by the series views for each point they show. The
 * ends are computed as positions on the vertical or horizontal scale, and DrawBar turns them into
 * device points through a callback, so it serves both directions.
 */
#include "engine/sheet/chart/plot/error_bars.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

// Positions along its axis.
struct BarEnds {
    double low, high;
};

// `at` gives the place of a position along the bar's axis.
void DrawBar(const ViewContext& context, const SeriesValues& series, const xlsChartErrorBars& bars,
             BarEnds ends, const std::function<Point(double)>& at) {
    constexpr int32_t kHalfACap = 50;  // twips

    const xlsLineAttr line = bars.line.automatic ? SolidLine(sheet::kAutomaticForeground) : bars.line;
    const Point from = at(ends.low), to = at(ends.high);
    context.scene.addLine(SeriesItem(series), line, from, to);
    if (!bars.hasCaps) return;
    const double half = context.toPixels(kHalfACap);
    // Caps are square to the bar, whose direction is judged on the screen, as the axes may be
    // swapped. A bar of no length gets horizontal ones.
    const Point cap = std::abs(to.x - from.x) > std::abs(to.y - from.y) ? Point{0, half} : Point{half, 0};
    if (bars.below) context.scene.addLine(SeriesItem(series), line, from - cap, from + cap);
    if (bars.above) context.scene.addLine(SeriesItem(series), line, to - cap, to + cap);
}

}  // namespace

void DrawErrorBars(const ViewContext& context, const xlsChartAxisGroupView& axes, const SeriesValues& series,
                   int32_t point, double category) {
    constexpr int64_t kMostBars = 4000;  // of a chart: if there are more, evenly spaced ones are drawn

    if ((series.xErrors.empty() && series.yErrors.empty()) || !axes.canShow(series, point)) return;
    // Two series of 3000 points give 6000 / 4000 + 1 = 2, so only points with even numbers keep
    // their bars.
    if (point % (series.count() * std::ssize(context.values.plotted()) / kMostBars + 1) != 0) return;
    // An error can reach beyond the scale, so the bars are cut off at the plot.
    const Scene::Clip clip(context.scene, ClipOfPlot(context, axes.inner()));
    if (!series.yErrors.empty()) {
        const ValueScale& scale = axes.valueScale(series.axisGroup);
        // Errors in the series imply that its model has error bars; the optional settings are read
        // without a check.
        DrawBar(context, series, *series.model.yErrorBars,
                {scale.position(series.lowest(point)), scale.position(series.highest(point))},
                [&](double value) { return axes.toDevice(series, category, value); });
    }
    if (!series.xErrors.empty()) {
        const AxisScale& scale = axes.categoryScale(series);
        const double x = series.x[point], value = axes.valuePosition(series, point);
        DrawBar(context, series, *series.model.xErrorBars,
                {scale.position(x - series.xErrors[point].below),
                 scale.position(x + series.xErrors[point].above)},
                [&](double across) { return axes.toDevice(series, across, value); });
    }
}

}  // namespace kx::chart
