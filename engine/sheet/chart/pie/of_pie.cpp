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

}  // namespace

// The two plots: the main pie, and a box for the second pie or the bar.
struct xlsChartPieSeriesView::Arrangement {
    double radius;        // of the main pie
    double secondRadius;  // or half the height of the bar
    Point hub;
    Point secondHub;
    SheetRect secondBox;

    static Arrangement in(const SheetRect& rect, const xlsChartOfPie& ofPie);
};

xlsChartPieSeriesView::Arrangement xlsChartPieSeriesView::Arrangement::in(const SheetRect& rect,
                                                                          const xlsChartOfPie& ofPie) {
    // Widths are multiples of the radius. The gap is in percent of a quarter of those of both plots.
    const double size = std::clamp(ofPie.secondPlotSize, 5, 200) / 100.0;
    const double width = ofPie.kind == OfPieKind::bar ? size : 2 * size;
    const double gap = std::clamp(ofPie.gapWidth, 0, 500) / 100.0 * (2 + width) / 4;
    const double radius = std::min(rect.width / (2 + gap + width), rect.height / 2.0 / std::max(size, 1.0));
    const Point hub = CentreOf(rect) - Point{(gap + width) / 2 * radius, 0};
    const Point secondHub = hub + Point{(1 + gap + width / 2) * radius, 0};
    return {radius, size * radius, hub, secondHub,
            RectAround(secondHub, {RoundToInt(width * radius), RoundToInt(2 * size * radius)})};
}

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

std::pair<std::vector<int32_t>, std::vector<int32_t>> xlsChartPieSeriesView::splitPoints() const {
    const std::vector<int32_t> points = PointsWithValues(m_series);
    const auto count = static_cast<int32_t>(points.size());
    std::vector<int32_t> main, second;
    for (int32_t i = 0; i < count; ++i)
        (isInMainPlot(points[i], count - 1 - i, count) ? main : second).push_back(points[i]);
    return {main, second};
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

// The connectors lead from the slice that stands for the second plot to the ends of that plot.
void xlsChartPieSeriesView::drawConnectors(const Slice& other, const Arrangement& plots) const {
    const bool hasBar = m_context.data.ofPie.kind == OfPieKind::bar;
    const xlsLineAttr line = m_context.formats.lineOf(m_context.data.seriesLines.line);
    const SheetRect& box = plots.secondBox;
    for (const bool above : {true, false}) {
        const Point from = other.at(kRightwards + std::min(other.sweep / 2, 90.0) * (above ? -1 : 1));
        const Point to = hasBar ? Point{1.0 * box.x, 1.0 * (above ? box.y : box.bottom())}
                                : TangentPoint(plots.secondHub, plots.secondRadius, from, above);
        m_context.scene.addLine(SeriesItem(m_series), line, from, to);
    }
}

void xlsChartPieSeriesView::layoutOfPie(const PlotPlace& place) {
    constexpr double kLeastShare = 0.7, kShrinking = 0.97;  // of the size, for the labels' sake

    if (m_total == 0) return;
    const auto [main, second] = splitPoints();
    double otherSweep = 0;
    for (int32_t point : second) otherSweep += std::abs(m_series.y[point]) / m_total * 360;

    const xlsChartOfPie& ofPie = m_context.data.ofPie;
    const bool hasBar = ofPie.kind == OfPieKind::bar;
    Pie pie = labelled(CutSlices(m_series, main, kRightwards + otherSweep / 2, 360 - otherSweep));
    pie.slices.push_back({m_series.count(), kRightwards - otherSweep / 2, otherSweep,
                          m_series.model.explosionOf(m_series.count()) / 100.0});
    pie.labels.push_back(otherSweep > 0 ? measureOtherLabel(second) : nullptr);
    Pie parts = hasBar ? Pie() : labelled(CutSlices(m_series, second, kRightwards + otherSweep / 2));

    const SheetRect& room = place.rect;
    Arrangement plots = Arrangement::in(room, ofPie);
    for (double share = 1;; share *= kShrinking) {
        plots = Arrangement::in(
            RectAround(CentreOf(room), {ToInt(room.width * share), ToInt(room.height * share)}), ofPie);
        plots.secondRadius *= RadiusForExplosion(parts.slices);
        placePie(pie, plots.hub, plots.radius * RadiusForExplosion(pie.slices));
        placePie(parts, plots.secondHub, plots.secondRadius);
        const bool isSmallest = share * kShrinking <= kLeastShare;
        if (!place.isAutomatic || isSmallest || (labelsFit(pie, room) && labelsFit(parts, room))) break;
    }

    drawTops(merged(pie.slices));
    placeLabels(pie);
    if (otherSweep == 0) return;
    drawConnectors(pie.slices.back(), plots);
    if (hasBar) return drawBar(CutSlices(m_series, second, 0, 1), plots.secondBox);
    drawTops(merged(parts.slices));
    placeLabels(parts);
}

}  // namespace kx::chart
