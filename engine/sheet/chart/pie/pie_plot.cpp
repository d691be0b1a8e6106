/*
 * Lays out and draws pies, flat or 3D, and the rings of a doughnut. The plot chooses the area and
 * gives each series it shows to a series view, which cuts the values into slices, measures the
 * labels, places both and draws the labels last. The slices, labels and boxes of a pie go together
 * by index. Boxes depend on hub, radius and label sizes, so a pie is placed again whenever one of
 * these changes.
 */
#include "engine/sheet/chart/pie/pie_plot.h"

namespace kx::chart {

SheetRect xlsChartPiePlot::draw(const PlotPlace& given) {
    const auto& all = m_context.values.plotted();
    const bool isOfPie =
        m_context.chart.type == ChartType::pie && m_context.data.ofPie.kind != OfPieKind::none;
    PlotPlace place = given;
    if (place.isAutomatic) {
        for (Side side : {Side::left, Side::top, Side::right, Side::bottom})
            CutSide(place.rect, side, m_context.inset / 2);
    }
    SheetRect area = place.rect;
    // A flat pie or doughnut gets a centred square as its plot area: 300 by 200 becomes 200 by
    // 200. layoutPie still receives the whole place, so labels can use the room beside the square.
    if (!isOfPie && !m_context.chart.is3D()) {
        const int32_t side = std::min(area.width, area.height);
        area = RectAround(CentreOf(area), {side, side});
    }
    m_context.scene.addRect(kItem, m_context.data.plotArea, area);

    if (m_context.chart.type == ChartType::doughnut) {
        // All rings share one radius. Only the last series counts for the explosion, as layoutRing
        // keeps the slices of the inner rings in place.
        const double radius =
            area.width / 2.0 * RadiusForExplosion(CutSlices(*all.back(), PointsWithValues(*all.back()), 0));
        for (int32_t ring = 0; ring < std::ssize(all); ++ring) {
            xlsChartPieSeriesView(m_context, m_labels, *all[ring])
                .layoutRing(ring, std::ssize(all), CentreOf(area), radius);
        }
    } else if (isOfPie) {
        xlsChartPieSeriesView(m_context, m_labels, *all.front()).layoutOfPie(place);
    } else {
        // A pie shows the first series only.
        xlsChartPieSeriesView(m_context, m_labels, *all.front()).layoutPie(place);
    }
    return area;
}

// The percentages stay empty for a series without labels, which is how the label methods know that
// there is nothing to measure.
xlsChartPieSeriesView::xlsChartPieSeriesView(const ViewContext& context, DataLabels& labels,
                                             const SeriesValues& series)
    : m_context(context),
      m_labels(labels),
      m_series(series),
      m_total(series.sumValues()),
      m_percentages(DataLabels::hasAny(series) ? WholePercentages(series) : std::vector<int32_t>()) {}

xlsChartFrameFormat xlsChartPieSeriesView::frameOf(int32_t point) const {
    // Rings can have different numbers of points. With the count of the whole chart, a point is
    // formatted alike in each of them.
    const int32_t count =
        m_series.type == ChartType::doughnut ? m_context.values.pointCount() : m_series.count();
    return m_context.formats.frameOf(m_series.model, point, count);
}

// Drops empty slices and, above 720, joins thin neighbours until they reach half a degree: slices
// of 0.2 degrees are joined in threes, to 0.6. A joined slice keeps the point and look of its
// first. The result no longer matches the labels by index, so it serves only for outlines.
std::vector<Slice> xlsChartPieSeriesView::merged(const std::vector<Slice>& slices) {
    constexpr double kThinnest = 0.5;  // degrees
    constexpr size_t kFew = 720;

    std::vector<Slice> shown;
    for (const Slice& slice : slices) {
        if (slices.size() > kFew && !shown.empty() && shown.back().sweep < kThinnest &&
            slice.sweep < kThinnest) {
            shown.back().sweep += slice.sweep;
        } else if (slice.sweep > 0) {
            shown.push_back(slice);
        }
    }
    return shown;
}

void xlsChartPieSeriesView::drawTops(const std::vector<Slice>& slices) const {
    for (const Slice& slice : slices) {
        const xlsChartItem item = PointItem(m_series, slice.point);
        const xlsChartFrameFormat look = frameOf(slice.point);
        if (!slice.isWhole() || slice.hole == 0) {
            m_context.scene.addFace(item, look, slice.outline());
            continue;
        }
        // A whole ring has no line across it.
        m_context.scene.addFace(item, {look.fill, NoLine()}, slice.outline());
        // The lines along the hole and the rim are drawn on their own instead.
        for (double share : {slice.hole, 1.0})
            m_context.scene.addPolyline(item, look.line, slice.arc(0, 360, share));
    }
}

SheetRect xlsChartPieSeriesView::boundsOf(const Pie& pie, double thickness) const {
    // Needs at least one slice; fitPie returns before this for an empty pie.
    SheetRect bounds = RectAround(pie.slices.front().hub, {1, 1});
    for (const Slice& slice : merged(pie.slices)) bounds.unionWith(BoundsOf(slice.outline()));
    // The side of a 3D pie extends downwards only.
    bounds.height += ToInt(thickness);
    for (size_t i = 0; i < pie.slices.size(); ++i) {
        if (pie.labels[i] && pie.labels[i]->model->layout.isAutoPosition()) bounds.unionWith(pie.boxes[i]);
    }
    return bounds;
}

// Shrinks the pie in steps of 3 percent until it and its labels fit, and returns the radius of the
// last placement. After at most 22 steps, at about 51 percent of the largest radius, it is
// accepted as it is. `thickness` is a share of the radius here, but in pixels for placePie.
double xlsChartPieSeriesView::fitPie(Pie& pie, const PlotPlace& place, double largest,
                                     double thickness) const {
    constexpr double kLeastShare = 0.5, kShrinking = 0.97;
    constexpr int32_t kRounding = 2;  // pixels by which the bounds may be too large

    const SheetRect& room = place.rect;
    for (double radius = largest;; radius *= kShrinking) {
        // Raised by half the thickness, so that top and side together are centred.
        const Point hub = CentreOf(room) - Point{0, radius * thickness / 2};
        placePie(pie, hub, radius, radius * thickness);
        if (!place.isAutomatic || pie.slices.empty()) return radius;
        const SheetRect bounds = boundsOf(pie, radius * thickness), moved = MovedInto(bounds, room);
        // Bounds that are too large still reach past the right or bottom edge after the move.
        const bool hasRoom =
            moved.right() <= room.right() + kRounding && moved.bottom() <= room.bottom() + kRounding;
        // The pie gives way along the shorter side of the room only, and stays centred along the
        // other.
        const Point shift = room.height <= room.width ? Point{0, 1.0 * moved.y - bounds.y}
                                                      : Point{1.0 * moved.x - bounds.x, 0};
        if (hasRoom && shift != Point()) placePie(pie, hub + shift, radius, radius * thickness);
        if (radius * kShrinking <= largest * kLeastShare || (hasRoom && labelsFit(pie, room))) return radius;
    }
}

void xlsChartPieSeriesView::layoutPie(const PlotPlace& place) {
    constexpr double kLeastTilt = 10, kThickness = 0.25;

    const xlsChartView3D& view = m_context.data.view3D;
    const bool is3D = m_context.chart.is3D();
    // A flat pie is treated as seen from straight above: the sine is 1, so nothing is squashed,
    // and the cosine leaves no thickness. At 30 degrees and 100 percent height, the squash is 0.5
    // and the thickness 0.25 * 0.87 = 0.22 of the radius.
    const double tilt = Radians(is3D ? std::clamp<double>(view.elevation, kLeastTilt, 90) : 90);
    const double thickness = kThickness * std::clamp(view.heightPercent, 5, 500) / 100 * std::cos(tilt);
    const double start =
        m_context.data.firstSliceAngle % 360 + (is3D && view.rotatesPie ? view.rotation % 360 : 0);

    Pie pie = labelled(CutSlices(m_series, PointsWithValues(m_series), start));
    for (Slice& slice : pie.slices) slice.squash = std::sin(tilt);
    const double share = RadiusForExplosion(pie.slices);
    // The height has to hold the squashed pie and its side. For 400 by 200 at 30 degrees, with a
    // share of 1, the width allows 200 but the height only 200 / (1 + 0.22), about 164.
    const double largest =
        std::min(place.rect.width * share / 2, place.rect.height / (2 * std::sin(tilt) / share + thickness));
    // This first placement is for widenLabels, which needs slices with a size. fitPie then places
    // the pie again with the new labels.
    placePie(pie, CentreOf(place.rect), largest);
    widenLabels(pie);
    const double radius = fitPie(pie, place, largest, thickness);

    const std::vector<Slice> shown = merged(pie.slices);
    // The sides go into the scene before the tops.
    if (is3D) drawSides(shown, radius * thickness);
    drawTops(shown);
    placeLabels(pie, radius * thickness);
}

void xlsChartPieSeriesView::layoutRing(int32_t index, int32_t count, Point hub, double radius) {
    const double hole = radius * std::clamp(m_context.data.holeSize, 1, 90) / 100;
    // Ring 0 is the innermost. With radius 100, a hole of 50 percent and two rings, they reach
    // from 50 to 75 and from 75 to 100.
    const double inner = std::lerp(hole, radius, 1.0 * index / count),
                 outer = std::lerp(hole, radius, (index + 1.0) / count);
    Pie ring =
        labelled(CutSlices(m_series, PointsWithValues(m_series), m_context.data.firstSliceAngle % 360));
    for (Slice& slice : ring.slices) {
        // The hole is a share of the ring's own outer radius: 50 / 75 and 75 / 100 in that
        // example.
        slice.hole = inner / outer;
        // Only the outermost ring has free space around it for slices that are pulled out.
        if (index + 1 < count) slice.explosion = 0;
    }
    placePie(ring, hub, outer);
    drawTops(merged(ring.slices));
    placeLabels(ring);
}

}  // namespace kx::chart
