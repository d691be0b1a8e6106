// A pie whose small points are shown to its right, in a second pie or a bar. One slice of the main pie, on
// that side, represents them all; it has the index after the last point.
#include "engine/sheet/chart/pie/pie_plot.h"

namespace kx::chart {

namespace {

constexpr double kRightwards = 90;

// The point at which the tangent from an outside point touches the circle, above or below.
Point TangentPoint(Point centre, double radius, Point from, bool above) {
    const Point offset = from - centre;
    const double towards = std::atan2(offset.y, offset.x);
    const double turn = std::acos(std::min(radius / std::max(offset.length(), 1.0), 1.0));
    const double angle = towards + (above == (offset.x < 0) ? turn : -turn);
    return centre + Point{std::cos(angle), std::sin(angle)} * radius;
}

// The two plots: the main pie, and a box for the second pie or the bar.
struct Arrangement {
    double radius;        // of the main pie
    double relativeSize;  // of the second plot
    Point hub;
    Point secondHub;
    SheetRect secondBox;
};

Arrangement Arrange(const xlsChartOfPie& ofPie, const SheetRect& rect) {
    // Widths are multiples of the radius.
    const double size = std::clamp(ofPie.secondPlotSize, 5, 200) / 100.0;
    const double width = ofPie.kind == OfPieKind::bar ? size : 2 * size;
    const double gap = std::clamp(ofPie.gapWidth, 0, 500) / 100.0 * (1 + size) / 4;
    const double radius = std::min(rect.width / (2 + gap + width), rect.height / 2.0 / std::max(size, 1.0));
    const Point hub = CentreOf(rect) - Point{(gap + width) / 2 * radius, 0};
    const Point secondHub = hub + Point{(1 + gap + width / 2) * radius, 0};
    return {radius, size, hub, secondHub,
            RectAround(secondHub, {RoundToInt(width * radius), RoundToInt(2 * size * radius)})};
}

}  // namespace

bool xlsChartPieSeriesView::isInMainPlot(int32_t point, int32_t fromEnd, int32_t count) const {
    const xlsChartOfPie& ofPie = m_context.data.ofPie;
    const double value = std::abs(m_series.y[point]);
    switch (ofPie.splitType) {
        case SplitType::value:
            return value >= ofPie.splitValue;
        case SplitType::percent:
            return value / m_total * 100 >= ofPie.splitPercent;
        case SplitType::custom:
            return std::ranges::find(ofPie.customSplit, point) == ofPie.customSplit.end();
        default:
            return fromEnd >= ofPie.positionFor(count);
    }
}

// The parts' sweeps are their shares of it, from the top.
void xlsChartPieSeriesView::drawBar(const std::vector<Slice>& parts, const SheetRect& bar) {
    for (const Slice& part : parts) {
        const SheetRect rect = RectBetween({1.0 * bar.x, bar.y + part.start * bar.height},
                                           {1.0 * bar.right(), bar.y + part.end() * bar.height});
        if (rect.hasArea())
            m_context.scene.addRect(PointItem(m_series, part.point), frameOf(part.point), rect);
        Label label = measureLabel(part.point);
        if (!label) continue;
        const SheetRect box = RectAround(CentreOf(rect), label->size);
        m_labels.place(std::move(*label), box, CentreOf(rect));
    }
}

void xlsChartPieSeriesView::layoutOfPie(const SheetRect& rect) {
    if (m_total == 0) return;
    const std::vector<int32_t> points = PointsWithValues(m_series);
    const auto count = static_cast<int32_t>(points.size());
    std::vector<int32_t> main, second;
    double otherSweep = 0;
    for (int32_t i = 0; i < count; ++i) {
        const bool isMain = isInMainPlot(points[i], count - 1 - i, count);
        (isMain ? main : second).push_back(points[i]);
        if (!isMain) otherSweep += std::abs(m_series.y[points[i]]) / m_total * 360;
    }

    const xlsChartOfPie& ofPie = m_context.data.ofPie;
    const Arrangement plots = Arrange(ofPie, rect);
    std::vector<Slice> slices = CutSlices(m_series, main, kRightwards + otherSweep / 2, 360 - otherSweep);
    slices.push_back({m_series.count(), kRightwards - otherSweep / 2, otherSweep,
                      m_series.model.explosionOf(m_series.count()) / 100.0});
    PlaceSlices(slices, plots.hub, plots.radius * RadiusForExplosion(slices));
    drawTops(merged(slices));
    const Slice other = slices.back();
    slices.pop_back();
    for (const Slice& slice : slices) placeLabel(slice, measureLabel(slice.point));
    if (otherSweep == 0) return;
    placeLabel(other, measureOtherLabel(second));

    const bool hasBar = ofPie.kind == OfPieKind::bar;
    std::vector<Slice> parts =
        hasBar ? CutSlices(m_series, second, 0, 1) : CutSlices(m_series, second, other.end());
    const double secondRadius = plots.relativeSize * plots.radius * RadiusForExplosion(parts);
    if (hasBar) {
        drawBar(parts, plots.secondBox);
    } else {
        PlaceSlices(parts, plots.secondHub, secondRadius);
        drawTops(merged(parts));
        for (const Slice& part : parts) placeLabel(part, measureLabel(part.point));
    }

    // Lines join the slice with the second plot.
    for (const bool above : {true, false}) {
        const Point from = other.at(kRightwards + std::min(otherSweep / 2, 90.0) * (above ? -1 : 1));
        const SheetRect& box = plots.secondBox;
        const Point to = hasBar ? Point{1.0 * box.x, 1.0 * (above ? box.y : box.bottom())}
                                : TangentPoint(plots.secondHub, secondRadius, from, above);
        m_context.scene.addLine(SeriesItem(m_series),
                                m_context.formats.lineOf(m_context.data.seriesLines.line), from, to);
    }
}

}  // namespace kx::chart
