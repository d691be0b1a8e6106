/*
 * Divides the value axis into coloured bands at construction, and later draws a mesh over the
 * series whose triangles are cut at the limits of those bands. The legend and the drawing read the
 * same list of bands, so their looks agree. Drawing thins the mesh, sorts its triangles from the
 * most remote to the nearest, and then cuts each one into the slabs that become faces and lines.
 */
#include "engine/sheet/chart/solid/surface_plot.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

constexpr int32_t kMostLines = 80;  // of the mesh, either way
constexpr int32_t kMostBands = 64;

// Evenly spaced indexes below `count`, including the first and the last.
std::vector<int32_t> MeshLines(int32_t count) {
    const int32_t lines = std::min(count, kMostLines);
    std::vector<int32_t> indexes;
    // With a count of 200 the last index is 79 * 199 / 79 = 199. A single line makes the divisor
    // 0, hence DivOrZero.
    for (int32_t i = 0; i < lines; ++i) indexes.push_back(DivOrZero(i * (count - 1), lines - 1));
    return indexes;
}

}  // namespace

// The legend is laid out before the plot, so the bands cannot wait for the length of the axis.
xlsChartSurfacePlot::xlsChartSurfacePlot(const ViewContext& context) : BoxPlot(context) {
    constexpr double kAxisShare = 0.4;  // of the chart's height, as a rule

    ValueScale& scale = m_axes.valueScale(0);
    // The bands are built from the scale's ticks, so it is fitted to an estimated length and
    // frozen before they are read.
    m_axes.getValueAxisView().fitScale(context.area.height * kAxisShare, false);
    scale.freeze();
    // Both divisions round up, so no tick is lost: 64 ticks give 64 bands, but 65 give a stride of
    // 2 and 33 bands, the last only one tick wide.
    const int32_t ticks = std::max(scale.getMajorCount(), 1), stride = (ticks - 1) / kMostBands + 1;
    const int32_t count = (ticks - 1) / stride + 1;
    for (int32_t band = 0; band < count; ++band) {
        const int32_t first = band * stride, last = std::min(first + stride, ticks);
        // The last band has no next tick to end at and runs to the far end of the axis. The cuts
        // need low <= high, which minmax ensures whichever way the positions run.
        const auto [low, high] = std::minmax(
            {scale.labelPosition(first), last < ticks ? scale.labelPosition(last) : 1 - scale.start()});
        m_Bands.push_back({low, high, lookOfBand(band, count),
                           scale.getTickLabel(first) + u"-" + scale.getTickLabel(last)});
    }
}

xlsChartFrameFormat xlsChartSurfacePlot::lookOfBand(int32_t band, int32_t count) const {
    // A band takes its formats from the point with the same index in the first plotted series, so
    // there must be at least one series.
    const xlsChartSeries& first = m_context.values.plotted().front()->model;
    const xlsChartDataPoint* point = first.findPoint(band);
    const xlsChartFrameFormat own = point ? point->frame : xlsChartFrameFormat();
    const ColorValue color = m_context.formats.getDefaultSeriesColor(band, count);
    const bool hasOwnLine = !own.line.automatic && own.line.isVisible();
    if (m_context.data.wireframe) return {NoFill(), hasOwnLine ? own.line : SolidLine(color)};
    return {!own.fill.automatic && own.fill.isVisible() ? own.fill : SolidFill(color),
            hasOwnLine ? own.line : NoLine()};
}

std::vector<LegendEntry> xlsChartSurfacePlot::legendEntries() const {
    const xlsChartSeries& first = m_context.values.plotted().front()->model;
    std::vector<LegendEntry> entries;
    // Runs from the last band down to the first. The band's index, not its place in the list,
    // finds its entry in the model.
    for (auto band = static_cast<int32_t>(m_Bands.size()); band-- > 0;) {
        AddLegendEntry(entries, {.text = m_Bands[band].label, .look = m_Bands[band].look},
                       first.findLegendEntry(band));
    }
    const LegendPosition position = m_context.chart.legend.position;
    if (position == LegendPosition::top || position == LegendPosition::bottom) std::ranges::reverse(entries);
    return entries;
}

double xlsChartSurfacePlot::depthShare() const {
    // 3 rows over 12 points give 0.25, raised to 0.5. The factor 1.0 keeps the division from being
    // one of integers.
    return std::clamp(1.0 * rowCount() / m_context.values.pointCount(), 0.5, 1.0);
}

void xlsChartSurfacePlot::drawBandFacet3D(const xlsChartItem& item, const Facet& facet,
                                          const xlsChartFrameFormat& look, int32_t shade) const {
    Polygon corners;
    for (const FacetCorner& corner : facet) corners.push_back(m_Projection.toDevice(corner.place));
    if (look.fill.isVisible()) m_context.scene.addFace(item, {look.fill, NoLine()}, corners, shade);
    for (size_t i = 0; i < facet.size() && look.line.isVisible(); ++i) {
        const size_t next = (i + 1) % facet.size();
        // The face above has no outline, so that the diagonal can be left out here. One corner off
        // it is enough, so the limits between bands, which a cut adds inside a triangle, are
        // drawn.
        if (!facet[i].isOnDiagonal || !facet[next].isOnDiagonal)
            m_context.scene.addLine(item, look.line, corners[i], corners[next]);
    }
}

void xlsChartSurfacePlot::drawSurfaceTriangle3D(const xlsChartItem& item, const Facet& triangle) const {
    const std::optional<int32_t> shade = m_Projection.shadeFace(
        std::array{triangle[0].place, triangle[1].place, triangle[2].place}, std::nullopt);
    const auto [lowest, highest] =
        std::minmax({triangle[0].place.y, triangle[1].place.y, triangle[2].place.y});
    for (const xlsChartBandItem& band : m_Bands) {
        if (!shade || highest < band.low || lowest > band.high) continue;
        const Facet slab = SlabOf(triangle, band.low, band.high);
        // A triangle that only touches a band leaves one or two corners.
        if (slab.size() >= 3) drawBandFacet3D(item, slab, band.look, *shade);
    }
}

void xlsChartSurfacePlot::drawSeries() {
    struct Triangle {
        int32_t row;
        Facet corners;
        std::array<double, 3> order;
    };
    const auto& all = m_context.values.plotted();
    const auto vertex = [&](int32_t row, int32_t point) {
        return Point3{m_axes.getCategoryPosition(*all[row], point),
                      std::clamp(AreaTop(m_axes, *all[row], point), 0.0, 1.0), depthOf(row)};
    };
    const std::vector<int32_t> rows = MeshLines(rowCount()),
                               points = MeshLines(m_context.values.pointCount());

    std::vector<Triangle> triangles;
    for (size_t row = 1; row < rows.size(); ++row) {
        for (size_t point = 1; point < points.size(); ++point) {
            std::array cell{vertex(rows[row - 1], points[point - 1]), vertex(rows[row - 1], points[point]),
                            vertex(rows[row], points[point]), vertex(rows[row], points[point - 1])};
            // It is divided along its higher diagonal, which then runs from the first corner to the third.
            if (cell[0].y + cell[2].y <= cell[1].y + cell[3].y) std::ranges::rotate(cell, cell.begin() + 1);
            // The two triangles of a cell share this middle and so tie in the first two keys; only
            // the third, 0 on the viewer's side and 1 on the other, separates them.
            const Point3 middle = (cell[0] + cell[2]) * 0.5;
            const auto [behind, beside, above] = remoteness(middle);
            for (const Point3& corner : {cell[1], cell[3]}) {
                // Of the two, the one on the viewer's side of the diagonal comes last.
                const auto sideOf = [&](Point3 place) {
                    return (cell[2].x - cell[0].x) * (place.z - middle.z) -
                               (cell[2].z - cell[0].z) * (place.x - middle.x) >
                           0;
                };
                triangles.push_back(
                    {rows[row - 1],
                     {{cell[0], true}, {corner}, {cell[2], true}},
                     {behind, beside, sideOf(corner) == sideOf(m_Projection.eye()) ? 0.0 : 1.0}});
            }
        }
    }
    // Keys are compared from left to right, largest first; triangles with equal keys keep the
    // order of the mesh.
    std::ranges::stable_sort(triangles, std::greater(), &Triangle::order);
    for (const Triangle& triangle : triangles)
        drawSurfaceTriangle3D(SeriesItem(*all[triangle.row]), triangle.corners);
}

}  // namespace kx::chart
