/*
 * Draws the points of column and bar charts as solids in the box. drawSeries has layout turn the
 * visible points into solids, places their labels, sorts the solids from back to front and draws
 * them in that order. A solid stays in positions along the axes until placeOf turns them into
 * points of the box, so the same code serves columns and bars. Half the width and half the depth
 * are worked out once and shared by the solids.
 */
#include "engine/sheet/chart/plot/series_views.h"
#include "engine/sheet/chart/solid/solid_plots.h"

namespace kx::chart {

namespace {

constexpr int64_t kMostSolids = 3000;  // if there are more, evenly spaced ones are drawn

bool IsRound(BarShape shape) {
    return shape == BarShape::cylinder || shape == BarShape::cone || shape == BarShape::coneToMax;
}
bool Tapers(BarShape shape) { return shape != BarShape::box && shape != BarShape::cylinder; }

// Its corners, from -1 to 1 across and into the depth.
Polygon CrossSection(BarShape shape, double pixelsAcross) {
    if (!IsRound(shape)) return {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    // About one side per pixel, within 6 to 40. The first corner is not repeated at the end, since
    // drawSolid wraps round to it.
    const int32_t sides = std::clamp(ToInt(pixelsAcross), 6, 40);
    Polygon corners;
    for (int32_t i = 0; i < sides; ++i) corners.push_back(Bearing(360.0 * i / sides));
    return corners;
}

}  // namespace

int32_t SolidColumnPlot::sideBySide() const {
    const bool isClustered = m_context.data.clustered && !m_context.data.isStacked();
    // Clustered series share the width of a category. Stacks and separate rows have it to
    // themselves, so they count as 1.
    return isClustered ? static_cast<int32_t>(m_context.values.plotted().size()) : 1;
}

// A column is as deep as it is wide.
double SolidColumnPlot::depthShare() const {
    const xlsChartData& data = m_context.data;
    const double width = BarSlot::of(0, sideBySide(), data.gapWidth, 0).width *
                         std::abs(m_axes.getCategoryAxisView().scale().getDivisionSpacing());
    // Dividing by the part of a row that a solid fills makes room for the gap. A width of 0.1 with
    // half the row filled needs rows of 0.2, so 3 rows take 0.6.
    return rowCount() * width / BarSlot::of(0, 1, data.view3D.gapDepth, 0).width;
}

std::vector<SolidColumnPlot::Solid> SolidColumnPlot::layout() {
    const auto& all = m_context.values.plotted();
    const int32_t count = m_context.values.pointCount();
    const auto stride = static_cast<int32_t>(count * std::ssize(all) / kMostSolids + 1);
    const double band = m_axes.getCategoryAxisView().scale().getDivisionSpacing();
    const auto withinBox = [](double position) { return std::clamp(position, 0.0, 1.0); };

    std::vector<Solid> solids;
    for (int32_t point = 0; point < count; point += stride) {
        const size_t first = solids.size();
        for (int32_t index = 0; index < std::ssize(all); ++index) {
            const SeriesValues& series = *all[index];
            if (!m_axes.canShow(series, point)) continue;
            const BarSlot slot =
                BarSlot::of(sideBySide() > 1 ? index : 0, sideBySide(), m_context.data.gapWidth, 0);
            // The spacing keeps its sign here, unlike in the widths, so a negative one reverses
            // the order of clustered series within their category.
            const double category = m_axes.getCategoryPosition(series, point) + slot.offset * band;
            const double base = withinBox(m_axes.basePosition(series, point)),
                         top = withinBox(m_axes.valuePosition(series, point));
            // A solid whose middle is outside the box is dropped, not moved to its edge. Its foot
            // and tip start as its own base and top, and stay so unless the chart is stacked.
            if (category == withinBox(category))
                solids.push_back({&series, point, category, depthOf(index), base, top, base, top});
        }
        if (!m_context.data.isStacked()) continue;
        // Must be taken after the last push_back for this point, as growth of the vector would
        // invalidate it.
        const std::span stack = std::span(solids).subspan(first);
        const double foot = withinBox(m_axes.valueScale(0).position(0));
        double lowest = foot, highest = foot;
        for (const Solid& solid : stack) {
            lowest = std::min(lowest, solid.top);
            highest = std::max(highest, solid.top);
        }
        for (Solid& solid : stack) {
            solid.foot = foot;
            // Solids below the foot narrow towards the lowest top, the others towards the highest.
            // With a foot at 0 and tops at 0.3 and 0.8, both have the tip 0.8: the lower one ends
            // at (0.8 - 0.3) / 0.8 = 0.625 of the full width, and the upper one starts there.
            solid.tip = solid.top < foot ? lowest : highest;
        }
    }
    return solids;
}

void SolidColumnPlot::drawSolid(const Solid& solid, double halfWidth, double halfDepth) const {
    const BarShape shape = solid.series->model.barShape.value_or(m_context.data.barShape);
    // Without this, a cone or pyramid whose stack has no height would be drawn as a flat face of
    // full width.
    if (Tapers(shape) && solid.tip == solid.foot) return;
    const Point across =
        m_Projection.toDevice(placeOf(halfWidth * 2, 0, 0)) - m_Projection.toDevice(placeOf(0, 0, 0));
    const Polygon section = CrossSection(shape, across.length());
    const auto ringAt = [&](double value) {
        const double scale =
            Tapers(shape) && solid.tip != solid.foot ? (solid.tip - value) / (solid.tip - solid.foot) : 1;
        std::vector<Point3> ring;
        for (Point corner : section) {
            ring.push_back(placeOf(solid.category + corner.x * halfWidth * scale, value,
                                   solid.depth + corner.y * halfDepth * scale));
        }
        return ring;
    };
    const std::vector<Point3> base = ringAt(solid.base), top = ringAt(solid.top);
    const Point3 inside = placeOf(solid.category, (solid.base + solid.top) / 2, solid.depth);
    const xlsChartItem item = PointItem(*solid.series, solid.point);
    const xlsChartFrameFormat look = BarFrame(m_context, *solid.series, solid.point);

    // The strips of a round side have no lines between them.
    const xlsChartFrameFormat side = IsRound(shape) ? xlsChartFrameFormat{look.fill, NoLine()} : look;
    // The faces need no sorting: the solid is convex, so those turned to the viewer do not cover
    // each other, and drawFacet3D leaves out the rest.
    for (size_t i = 0; i < section.size() && solid.base != solid.top; ++i) {
        const size_t next = (i + 1) % section.size();
        drawFacet3D(item, side, std::array{base[i], base[next], top[next], top[i]}, inside);
    }
    if (solid.base != solid.top) drawFacet3D(item, look, base, inside);
    // A solid without height is this single face, visible from both sides. At the tip of a cone
    // the ring shrinks to a point, for which shadeFace returns nothing.
    drawFacet3D(item, look, top, solid.base != solid.top ? std::optional(inside) : std::nullopt);
}

void SolidColumnPlot::placeLabel(const Solid& solid, double halfWidth, double halfDepth) {
    // Labels of a stack are on its front, the others beyond the middle of the end.
    const double depth = solid.series->isStacked()
                             ? solid.depth + std::copysign(halfDepth, m_Projection.eye().z)
                             : solid.depth;
    const SheetRect bar =
        RectBetween(m_Projection.toDevice(placeOf(solid.category - halfWidth, solid.base, depth)),
                    m_Projection.toDevice(placeOf(solid.category + halfWidth, solid.top, depth)));
    // A bar without height counts as rising, so its label goes to the top or the right.
    const bool rises = solid.top >= solid.base;
    const Side growth = m_axes.isCategoryAxisHorizontal() ? (rises ? Side::top : Side::bottom)
                                                          : (rises ? Side::right : Side::left);
    m_labels.placeAtBar(*solid.series, solid.point, bar, growth);
}

void SolidColumnPlot::drawSeries() {
    const xlsChartData& data = m_context.data;
    const double halfWidth = BarSlot::of(0, sideBySide(), data.gapWidth, 0).width *
                             std::abs(m_axes.getCategoryAxisView().scale().getDivisionSpacing()) / 2;
    const double halfDepth = BarSlot::of(0, 1, data.view3D.gapDepth, 0).width / rowCount() / 2;
    std::vector<Solid> solids = layout();
    // Done before the sort, so labels are placed by point and then by series, whatever the view.
    for (const Solid& solid : solids) placeLabel(solid, halfWidth, halfDepth);
    std::ranges::stable_sort(solids, std::greater(), [this](const Solid& solid) {
        // In a stack of columns seen from above, the lowest piece is the farthest from the eye, so
        // it is drawn first and the upper ones cover it.
        return remoteness(placeOf(solid.category, (solid.base + solid.top) / 2, solid.depth));
    });
    for (const Solid& solid : solids) drawSolid(solid, halfWidth, halfDepth);
}

}  // namespace kx::chart
