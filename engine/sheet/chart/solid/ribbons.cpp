/*
 * Draws lines and areas as strips that run through the box, one row of depth per series unless
 * they share a row. drawSeries takes the series from the farthest to the nearest, so that nearer
 * ones cover those behind. For each, verticesOf reduces the points to positions in the box,
 * drawRibbon3D draws the top between consecutive joined vertices, and drawAreaFaces closes the
 * ends and front of an area. Drop lines and labels come after the faces of their series.
 */
#include <numeric>

#include "engine/sheet/chart/plot/series_views.h"
#include "engine/sheet/chart/solid/solid_plots.h"

namespace kx::chart {

namespace {

constexpr int64_t kMostVertices = 6000;  // if there are more, evenly spaced ones are drawn

}  // namespace

double RibbonPlot::depthShare() const {
    constexpr double kThinnestRow = 0.08, kThickestRow = 0.25;
    // With 3 rows, a category spacing of 0.1 gives 0.3 in all, while a spacing of 0.5 is cut to
    // 0.25 per row and gives 0.75.
    return std::min(
        rowCount() * std::clamp(std::abs(m_axes.getCategoryAxisView().scale().getDivisionSpacing()),
                                kThinnestRow, kThickestRow),
        1.0);
}

std::vector<RibbonPlot::Vertex> RibbonPlot::verticesOf(const SeriesValues& series) const {
    const bool isArea = series.type == ChartType::area;
    // The limit is shared by the plotted series: 10 series of 1000 points give 10000 / 6000 + 1 =
    // 2, so 500 vertices each. Adding 1 keeps the step of the loop above zero.
    const auto stride =
        static_cast<int32_t>(series.count() * std::ssize(m_context.values.plotted()) / kMostVertices + 1);
    const std::vector<int32_t> order = m_axes.orderOf(series, series.count());
    std::vector<Vertex> vertices;
    bool isJoined = false;
    for (int32_t i = 0; i < series.count(); i += stride) {
        const int32_t point = order[i];
        if (isArea ? std::isnan(m_axes.abscissaOf(series, point)) : !m_axes.canShow(series, point)) {
            // A gap splits a line unless its point is bridged, while an area carries on across it.
            isJoined = isJoined && (isArea || series.isBridged[point]);
            continue;
        }
        const double category = m_axes.getCategoryPosition(series, point);
        // Points beyond the ends of the category axis are left out, whereas heights are cut off at
        // the box. isJoined is left as it was, so leaving a point out here does not split the
        // line.
        if (category < 0 || category > 1) continue;
        // A vertex takes the flag left by the points before it and sets it for the next. For a
        // line with A, an unbridged gap, B and C, the flags are false, false and true.
        vertices.push_back({point, category, std::clamp(m_axes.basePosition(series, point), 0.0, 1.0),
                            std::clamp(AreaTop(m_axes, series, point), 0.0, 1.0),
                            std::exchange(isJoined, true)});
    }
    return vertices;
}

void RibbonPlot::drawRibbon3D(const SeriesValues& series, const std::vector<Vertex>& vertices, double near,
                              double far) const {
    std::vector<size_t> pieces;
    for (size_t i = 1; i < vertices.size(); ++i) {
        // A piece is named by its end vertex. The one at i - 1 is its start.
        if (vertices[i].isJoined) pieces.push_back(i);
    }
    std::ranges::sort(pieces, std::greater(), [&](size_t i) {
        return remoteness({vertices[i].category, 0, 0});
    });
    const xlsChartFrameFormat look = m_context.formats.frameOf(series.model);
    for (size_t i : pieces) {
        const Vertex &from = vertices[i - 1], &to = vertices[i];
        drawFacet3D(SeriesItem(series), look,
                    std::array<Point3, 4>{{{from.category, from.top, near},
                                           {to.category, to.top, near},
                                           {to.category, to.top, far},
                                           {from.category, from.top, far}}},
                    std::nullopt);
    }
}

// The ends first, and then the front, which covers the hidden parts of the top.
void RibbonPlot::drawAreaFaces(const SeriesValues& series, const std::vector<Vertex>& vertices, double near,
                               double far) const {
    const xlsChartFrameFormat look = m_context.formats.frameOf(series.model);
    // The end faces stand across the category axis, so just the category of this point affects
    // which of them are drawn.
    const Point3 inside{(vertices.front().category + vertices.back().category) / 2, 0.5, (near + far) / 2};
    for (const Vertex& end : {vertices.front(), vertices.back()}) {
        drawFacet3D(SeriesItem(series), look,
                    std::array<Point3, 4>{{{end.category, end.base, near},
                                           {end.category, end.top, near},
                                           {end.category, end.top, far},
                                           {end.category, end.base, far}}},
                    inside);
    }
    std::vector<Point3> front;
    for (const Vertex& vertex : vertices) front.push_back({vertex.category, vertex.top, near});
    // Goes back along the bases, so that tops and bases form one closed outline.
    for (size_t i = vertices.size(); i-- > 0;)
        front.push_back({vertices[i].category, vertices[i].base, near});
    drawFacet3D(SeriesItem(series), look, front, std::nullopt);
}

void RibbonPlot::drawSeries() {
    const auto& all = m_context.values.plotted();
    std::vector<int32_t> order(all.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](int32_t index) {
        return remoteness({0, 0, depthOf(index)});
    });
    const double halfDepth = BarSlot::of(0, 1, m_context.data.view3D.gapDepth, 0).width / rowCount() / 2;

    for (int32_t index : order) {
        const SeriesValues& series = *all[index];
        const std::vector<Vertex> vertices = verticesOf(series);
        // `near` is on the eye's side of the row, and the far side mirrors it: with depth 0.5,
        // halfDepth 0.1 and the eye in front, they are 0.4 and 2 * 0.5 - 0.4 = 0.6.
        const double depth = depthOf(index),
                     near = depth + std::copysign(halfDepth, m_Projection.eye().z - depth);
        const bool isArea = series.type == ChartType::area;
        drawRibbon3D(series, vertices, near, 2 * depth - near);
        // drawAreaFaces reads the first and last vertex, so the list must not be empty.
        if (isArea && vertices.size() > 1) drawAreaFaces(series, vertices, near, 2 * depth - near);
        for (const Vertex& vertex : vertices) {
            const Point top = m_Projection.toDevice(Point3{vertex.category, vertex.top, near});
            const Point base = m_Projection.toDevice(Point3{vertex.category, vertex.base, near});
            m_context.scene.addLine({ItemKind::dropLines}, m_context.data.dropLines.line, top, base);
            m_labels.placeAtPoint(series, vertex.point, isArea ? (top + base) * 0.5 : top);
        }
    }
}

}  // namespace kx::chart
