/*
 * Lays out and draws the columns or bars of one series. clusterSlot finds the share of a category
 * band that belongs to the series, layout turns each point into a rectangle with a direction of
 * growth, and draw adds faces, error bars and labels from that list. Stacked series also get lines
 * that join their bars.
 */
#include "engine/sheet/chart/plot/error_bars.h"
#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

// Offset and width are shares of the band, with the offset measured from its middle. Two series
// with a gap of 100 and no spacing get a width of 1 / (1 + 1 + 1) = 1/3 and offsets of -1/6 and
// 1/6. A spacing of -100 puts all bars on the same place. `count` must be at least 1.
BarSlot BarSlot::of(int32_t index, int32_t count, int32_t gapWidth, int32_t spacing) {
    const double gap = std::clamp(gapWidth, 0, 500) / 100.0,
                 pitch = 1 + std::clamp(spacing, -100, 100) / 100.0;
    const double width = 1 / (1 + (count - 1) * pitch + gap);
    return {(index - (count - 1) / 2.0) * pitch * width, width};
}

xlsChartFrameFormat BarFrame(const ViewContext& context, const SeriesValues& series, int32_t point) {
    xlsChartFrameFormat look = context.formats.frameOf(series.model, point, series.count());
    if (series.y[point] >= 0 || !series.model.invertsNegative(point)) return look;
    // The second colour of a solid fill is black unless it was set; an inverted bar is then white.
    if (look.fill.kind == xlsFillAttr::kSolid && look.fill.backColor == sheet::kAutomaticForeground) {
        // A white bar without a line could not be told from a white background, so it gets one in
        // its original colour.
        look.fill.backColor = sheet::kAutomaticBackground;
        if (!look.line.isVisible()) look.line = SolidLine(look.fill.foreColor);
    }
    std::swap(look.fill.foreColor, look.fill.backColor);
    return look;
}

BarSlot xlsChartColumnSeriesView::clusterSlot() const {
    int32_t index = 0, count = 0;
    for (const SeriesValues* other : m_context.values.plotted()) {
        // The number of clustered series counted so far is the index of this one. Stacked series
        // and those of the other axis group take no slot.
        if (other == &m_series) index = count;
        count += IsColumnOrBar(other->type) && other->axisGroup == m_series.axisGroup && !other->isStacked();
    }
    const auto [gapWidth, seriesSpacing] = m_context.chart.spacesOf(m_series.model);
    return m_series.isStacked() ? BarSlot::of(0, 1, gapWidth, 0)
                                : BarSlot::of(index, count, gapWidth, seriesSpacing);
}

std::vector<xlsChartColumnSeriesView::Bar> xlsChartColumnSeriesView::layout(
    const xlsChartAxisGroupView& axes) const {
    const BarSlot slot = clusterSlot();
    const double band = axes.categoryScale(m_series).getDivisionSpacing();
    const bool areUpright = axes.isCategoryAxisHorizontal();
    // Member pointers let the same code handle upright and lying bars.
    const auto across = areUpright ? &SheetRect::x : &SheetRect::y;
    const auto thickness = areUpright ? &SheetRect::width : &SheetRect::height;

    std::vector<Bar> bars;
    for (int32_t point = 0; point < m_series.count(); ++point) {
        if (!axes.canShow(m_series, point)) continue;
        const double middle = axes.getCategoryPosition(m_series, point) + slot.offset * band;
        if (middle < 0 || middle > 1) continue;
        const double base = axes.basePosition(m_series, point), top = axes.valuePosition(m_series, point);
        const double shownBase = std::clamp(base, 0.0, 1.0), shownTop = std::clamp(top, 0.0, 1.0);
        // A bar of no length has no direction of its own; it rises if the scale starts at 0.
        const bool rises = top != base ? top > base : axes.valueScale(m_series.axisGroup).start() == 0;
        // The last field, isSeen, is false if the bar lies wholly outside the scale: a base of 1.2
        // and a top of 1.5 are both clamped to 1, and neither test holds.
        Bar bar{point, middle,
                RectBetween(axes.toDevice(middle - slot.width * band / 2, shownBase),
                            axes.toDevice(middle + slot.width * band / 2, shownTop)),
                areUpright ? (rises ? Side::top : Side::bottom) : (rises ? Side::right : Side::left),
                shownTop == top || shownTop != shownBase};
        bar.rect.*thickness = std::max(bar.rect.*thickness, 1);
        // Where there are more bars than pixels, those on the same pixel are merged.
        if (!bars.empty() && bars.back().rect.*across == bar.rect.*across && bar.rect.*thickness == 1) {
            // The merged bar keeps the point, growth and isSeen of the first one, so draw uses
            // that point's look, label and error bars for all of them.
            bars.back().rect.unionWith(bar.rect);
        } else {
            bars.push_back(bar);
        }
    }
    return bars;
}

// Draws lines from the end of each bar to that of the next.
void xlsChartColumnSeriesView::drawSeriesLines(const std::vector<Bar>& bars, bool areUpright) const {
    const xlsLineAttr line = m_context.formats.lineOf(m_context.data.seriesLines.line);
    for (size_t i = 1; i < bars.size(); ++i) {
        const Point from = EdgeOf(bars[i - 1].rect, bars[i - 1].growth),
                    to = EdgeOf(bars[i].rect, bars[i].growth);
        // Signed towards the next bar, so the line spans just the gap, whichever way the
        // categories run. Ends at 50 and 90 with bars 20 wide give a line from 60 to 80.
        const Point half = areUpright ? Point{std::copysign(bars[i].rect.width / 2.0, to.x - from.x), 0}
                                      : Point{0, std::copysign(bars[i].rect.height / 2.0, to.y - from.y)};
        m_context.scene.addLine(SeriesItem(m_series), line, from + half, to - half);
    }
}

void xlsChartColumnSeriesView::draw(const xlsChartAxisGroupView& axes) {
    const std::vector<Bar> bars = layout(axes);
    for (const Bar& bar : bars) {
        // A bar without area has no face, but still gets its error bars and label.
        if (bar.rect.hasArea()) {
            m_context.scene.addRect(PointItem(m_series, bar.point), BarFrame(m_context, m_series, bar.point),
                                    bar.rect);
        }
        DrawErrorBars(m_context, axes, m_series, bar.point, bar.category);
        if (m_hasLabels && bar.isSeen) m_labels.placeAtBar(m_series, bar.point, bar.rect, bar.growth);
    }
    if (m_series.isStacked()) drawSeriesLines(bars, axes.isCategoryAxisHorizontal());
}

}  // namespace kx::chart
