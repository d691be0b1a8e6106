/*
 * Draws the marks that span several series of a category: a line from the axis crossing over all
 * values, a line between the extremes, and a bar from the first series to the last. DrawGroupLines
 * has PricesAt gather each category twice, once with areas for the drop lines and once with lines
 * alone for the rest. Positions stay fractions of an axis, from 0 to 1, until something is added
 * to the scene.
 */
#include "engine/sheet/chart/plot/group_lines.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

// The positions of one category's values: of the first and the last series, and the extremes.
struct Prices {
    double category = 0;
    // The extremes start the wrong way round, so that the first clamped position replaces both.
    double open = 0, close = 0, low = 1, high = 0;
    int32_t count = 0;
};

Prices PricesAt(const ViewContext& context, const xlsChartAxisGroupView& axes, int32_t point,
                bool withAreas) {
    Prices prices;
    for (const SeriesValues* series : context.values.plotted()) {
        const bool counts = series->type == ChartType::line || (withAreas && series->type == ChartType::area);
        if (!counts || !series->has(point) || !axes.canShow(*series, point)) continue;
        prices.category = axes.getCategoryPosition(*series, point);
        prices.close = std::clamp(axes.valuePosition(*series, point), 0.0, 1.0);
        // The first series with a value sets open, and each later one overwrites close: positions
        // 0.3, 0.7 and 0.5 give open 0.3, close 0.5, low 0.3 and high 0.7.
        if (prices.count++ == 0) prices.open = prices.close;
        prices.low = std::min(prices.low, prices.close);
        prices.high = std::max(prices.high, prices.close);
    }
    // A category beyond an end of the axis counts as empty, so callers need only look at count.
    if (prices.category < 0 || prices.category > 1) prices.count = 0;
    return prices;
}

void DrawUpDownBar(const ViewContext& context, const xlsChartAxisGroupView& axes, const Prices& prices) {
    // Equal prices make a down bar. On a scale that does not start at 0 the comparison is turned
    // round.
    const bool isUp = prices.close != prices.open &&
                      (prices.close > prices.open) == (axes.getValueAxisView().scale().start() == 0);
    xlsChartFrameFormat look = isUp ? context.data.upBars : context.data.downBars;
    if (look.fill.automatic)
        look.fill = SolidFill(isUp ? sheet::kAutomaticBackground : sheet::kAutomaticForeground);
    const double half = BarSlot::of(0, 1, context.data.upDownGapWidth, 0).width *
                        axes.getCategoryAxisView().scale().getDivisionSpacing() / 2;
    SheetRect bar = RectBetween(axes.toDevice(prices.category - half, prices.open),
                                axes.toDevice(prices.category + half, prices.close));
    bar.setSize(bar.width + 1, bar.height + 1);
    context.scene.addRect({isUp ? ItemKind::upBars : ItemKind::downBars}, look, bar);
}

}  // namespace

void DrawGroupLines(const ViewContext& context, const xlsChartAxisGroupView& axes) {
    const xlsChartData& data = context.data;
    if (!data.dropLines.isVisible() && !data.hasHighLowLines() && !data.upDownBars) return;
    const auto drawUpright = [&](ItemKind kind, const xlsChartLines& lines, double category, double from,
                                 double to) {
        context.scene.addLine({kind}, lines.line, axes.toDevice(category, from), axes.toDevice(category, to));
    };
    const double base = axes.getValueAxisView().scale().getCrossingPosition();
    for (int32_t point = 0; point < context.values.pointCount(); ++point) {
        if (const Prices all = PricesAt(context, axes, point, true); all.count > 0) {
            // The line takes in the base as well as the values: values from 0.3 to 0.8 give 0 to
            // 0.8 with a base of 0, but 0.3 to 0.8 with a base of 0.5.
            drawUpright(ItemKind::dropLines, data.dropLines, all.category, std::min(base, all.low),
                        std::max(base, all.high));
        }
        const Prices prices = PricesAt(context, axes, point, false);
        if (prices.count < 2) continue;
        drawUpright(ItemKind::highLowLines, data.highLowLines, prices.category, prices.low, prices.high);
        if (data.upDownBars) DrawUpDownBar(context, axes, prices);
    }
}

}  // namespace kx::chart
