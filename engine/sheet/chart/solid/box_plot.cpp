/*
 * Draws the box of a 3-D chart and gives subclasses the tools to fill it. In draw, laying out the
 * axes fits the projection to the inner rectangle and puts the axes along edges of the box; then
 * follow the walls, the gridlines, the series and the foreground of the axes. Positions are
 * fractions of the box until m_Projection turns them into device points, so placeBox has to run
 * before anything is projected. The walls, the gridlines and the edges for level axes depend on
 * farSides, which keeps them behind or clear of the series.
 */
#include "engine/sheet/chart/solid/box_plot.h"

namespace kx::chart {

namespace {

// A contour is a surface that is seen from straight above.
xlsChartView3D ViewOf(const xlsChart& chart) {
    if (chart.type != ChartType::surface || !chart.data.contour) return chart.data.view3D;
    // perspectiveMode is set although the perspective is 0: without that mode the projection would
    // shear the box instead of turning it, and a field of view of 0 still keeps the lines
    // parallel.
    return {.rotation = 0, .elevation = 90, .perspectiveMode = true, .perspective = 0, .shading = false};
}

// The side of an edge of the box that faces away from its middle.
Side chooseLabelSide3D(const Track& edge, Point middle) {
    constexpr double kSteep = 0.6;
    const Point along = edge(1) - edge(0), outwards = edge(0.5) - middle;
    // An edge that rises by at least 0.6 of its run counts as steep and gets its labels beside it:
    // (100, 60) does, (100, 40) does not.
    if (std::abs(along.y) >= kSteep * std::abs(along.x)) return outwards.x < 0 ? Side::left : Side::right;
    // Device y runs downwards, and the slope of the edge counts too. For an edge along (100, 40)
    // whose centre is (50, 10) from the middle, 10 * 100 < 50 * 40, so it passes above the middle
    // although its centre is lower.
    const bool isAbove = outwards.y * std::abs(along.x) < outwards.x * along.y * std::copysign(1.0, along.x);
    return isAbove ? Side::top : Side::bottom;
}

}  // namespace

BoxPlot::BoxPlot(const ViewContext& context)
    : xlsChartPlot(context), m_axes(context, valueRange(context)), m_Projection(ViewOf(context.chart)) {}

int32_t BoxPlot::rowCount() const {
    return HasSeriesRows(m_context.chart) ? static_cast<int32_t>(m_context.values.plotted().size()) : 1;
}

// With 3 rows and no series axis, a surface has them at 0, 0.5 and 1, and other types at 1/6, 1/2
// and 5/6. The early return for one row also keeps the surface formula from dividing by zero.
double BoxPlot::depthOf(int32_t index) {
    if (rowCount() == 1) return 0.5;
    if (m_axes.series()) return m_axes.series()->scale().position(index + 1);
    return m_context.chart.type == ChartType::surface ? index / (rowCount() - 1.0)
                                                      : (index + 0.5) / rowCount();
}

void BoxPlot::drawFacet3D(const xlsChartItem& item, const xlsChartFrameFormat& look,
                          std::span<const Point3> corners, std::optional<Point3> inside) const {
    // Tests whether there is a shade, not its value: 0 is a valid shade.
    if (const std::optional<int32_t> shade = m_Projection.shadeFace(corners, inside)) {
        m_context.scene.addFace(item, look, m_Projection.toDevice(corners), *shade);
    }
}

// Arrays compare element by element, so the distance in depth decides first, then the distance
// along the category axis within a row, and last the one along the value axis within a stack.
std::array<double, 3> BoxPlot::remoteness(Point3 middle) const {
    const Point3 away = middle - m_Projection.eye();
    const bool areUpright = m_axes.isCategoryAxisHorizontal();
    return {std::abs(away.z), std::abs(areUpright ? away.x : away.y), std::abs(areUpright ? away.y : away.x)};
}

// ---- Layout

Point3 BoxPlot::farSides() const {
    const Point3 eye = m_Projection.eye();
    // The eye is compared with the middle of the box. From the front, above and to the right, this
    // gives {0, 0, 1}: left, bottom and back.
    return {eye.x >= 0.5 ? 0.0 : 1.0, eye.y >= 0.5 ? 0.0 : 1.0, eye.z <= 0.5 ? 1.0 : 0.0};
}

void BoxPlot::placeBox(const SheetRect& inner) {
    constexpr double kShallowest = 0.01, kDeepest = 2;

    const xlsChartView3D& view = m_context.data.view3D;
    // The lower bound keeps the depth above zero, because the projection divides by each dimension
    // of the box.
    const double depth =
        std::clamp(depthShare() * std::clamp(view.depthPercent, 20, 2000) / 100, kShallowest, kDeepest);
    const bool areUpright = m_axes.isCategoryAxisHorizontal();
    if (m_context.chart.type == ChartType::surface && m_context.data.contour) {
        // From straight above, the depth of the box runs up the screen, so it takes the
        // proportions of the rectangle: 400 by 300 gives 0.75.
        m_Projection.setupBox({1, kShallowest, 1.0 * inner.height / inner.width}, inner);
    } else if (view.autoHeight) {
        // The width is 1 here. Columns have their categories along it, so the depth is fixed; bars
        // have them along the height, so the depth grows with the height that is tried.
        m_Projection.setupBoxToFill([&](double height) { return areUpright ? depth : depth * height; },
                                    inner);
    } else {
        m_Projection.setupBox(placeOf(1, std::clamp(view.heightPercent, 5, 500) / 100.0, depth), inner);
    }
}

// Seen as usual, two axes lie along the near edges of the floor, and one along the upright edge that is
// farthest to the left. Where the axis that one crosses is reversed, it is at the opposite edge.
void BoxPlot::placeAxes() {
    const Point3 far = farSides();
    const auto edge = [this](Point3 start, Point3 step) -> Track {
        return
            [this, start, step](double position) { return m_Projection.toDevice(start + step * position); };
    };
    // `trackAt` takes a position on the crossed axis and returns the edge there. A label position
    // of low or high moves just the labels to such an edge, while the line stays where the axes
    // cross.
    const auto place = [&](xlsChartAxisView& axis, const AxisScale& crossed,
                           const std::function<Track(double)>& trackAt) {
        const auto sideOf = [&](const Track& track) {
            return chooseLabelSide3D(track, m_Projection.toDevice(Point3{0.5, 0.5, 0.5}));
        };
        const double low = crossed.start(), high = 1 - low;
        const Track line = trackAt(crossed.crossesAtEnd() ? high : low);
        const TickLabelPosition position = axis.model().labelPosition;
        const Track labels = position == TickLabelPosition::low    ? trackAt(low)
                             : position == TickLabelPosition::high ? trackAt(high)
                                                                   : line;
        const Side side = sideOf(line);
        const Point along = line(1) - line(0);
        axis.fitScale(std::abs(IsLeftOrRight(side) ? along.y : along.x), !IsLeftOrRight(side));
        axis.layout({line, side, labels, sideOf(labels)});
    };
    // At these heights, the edges that have nothing of the box beyond them.
    const auto levelEdge = [&](double y) { return edge({0, y, far.y == y ? 1 - far.z : far.z}, {1, 0, 0}); };
    const auto depthEdge = [&](double y) { return edge({far.y == y ? 1 - far.x : far.x, y, 0}, {0, 0, 1}); };
    const auto uprightEdge = [&](double x) {
        const std::array<Point3, 4> feet{{{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0, 1}}};
        // Rounding makes edges at the same whole unit equal; minmax_element then takes the first
        // smallest and the last largest. For an unrotated box with right-angled axes, these are
        // the front left and the back right edge.
        const auto [left, right] = std::ranges::minmax_element(
            feet, {}, [&](Point3 foot) { return std::round(m_Projection.toDevice(foot).x); });
        return edge(x == 0 ? *left : *right, {0, 1, 0});
    };

    xlsChartAxisView &categories = m_axes.getCategoryAxisView(), &values = m_axes.getValueAxisView();
    const bool areUpright = m_axes.isCategoryAxisHorizontal();
    xlsChartAxisView &level = areUpright ? categories : values, &upright = areUpright ? values : categories;
    place(level, upright.scale(), levelEdge);
    place(upright, level.scale(), uprightEdge);
    if (m_axes.series()) place(*m_axes.series(), upright.scale(), depthEdge);
}

// ---- Drawing

void BoxPlot::drawWalls3D() const {
    constexpr int32_t kSideShade = 112, kFloorShade = 120;

    const xlsChartData& data = m_context.data;
    const bool hasStyle = m_context.formats.usesStyleColors();
    const auto lookOf = [&](const std::optional<xlsChartFrameFormat>& face) {
        xlsChartFrameFormat look = face.value_or(xlsChartFrameFormat::invisible());
        if (look.fill.automatic) look.fill = hasStyle ? NoFill() : SolidFill(kSilver);
        look.line = m_context.formats.lineOf(look.line);
        return look;
    };
    const auto draw = [&](const xlsChartFrameFormat& look, std::array<Point3, 4> corners, int32_t shade) {
        m_context.scene.addPolygon(kItem, look, m_Projection.toDevice(corners), shade);
    };
    const xlsChartFrameFormat wall = lookOf(data.sideWall ? data.sideWall : data.backWall);
    const xlsChartFrameFormat floor = lookOf(data.floor.value_or(xlsChartFrameFormat{NoFill()}));
    const auto [x, y, z] = farSides();
    // The floor is the face at the base of columns and bars, so for bars it is at the side.
    const bool areUpright = m_axes.isCategoryAxisHorizontal();
    draw(lookOf(data.backWall), {{{0, 0, z}, {1, 0, z}, {1, 1, z}, {0, 1, z}}}, 0);
    draw(areUpright ? wall : floor, {{{x, 0, 0}, {x, 1, 0}, {x, 1, 1}, {x, 0, 1}}},
         areUpright ? kSideShade : kFloorShade);
    // With the eye below the middle, farSides gives y = 1 and no level face is drawn.
    if (y == 0)
        draw(areUpright ? floor : wall, {{{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {0, 0, 1}}},
             areUpright ? kFloorShade : kSideShade);
}

// Each gridline runs over the two far faces that are parallel to its axis.
void BoxPlot::drawWallGridlines3D() {
    // Each line bends where the two faces meet. With far sides {0, 0, 1}, the one at x = 0.3 goes
    // down the back wall from (0.3, 1, 1) to (0.3, 0, 1), then forward to (0.3, 0, 0).
    const Point3 far = farSides();
    const auto atX = [&](double x) {
        return m_Projection.toDevice(
            std::array<Point3, 3>{{{x, 1 - far.y, far.z}, {x, far.y, far.z}, {x, far.y, 1 - far.z}}});
    };
    const auto atY = [&](double y) {
        return m_Projection.toDevice(
            std::array<Point3, 3>{{{1 - far.x, y, far.z}, {far.x, y, far.z}, {far.x, y, 1 - far.z}}});
    };
    const auto atZ = [&](double z) {
        return m_Projection.toDevice(
            std::array<Point3, 3>{{{far.x, 1 - far.y, z}, {far.x, far.y, z}, {1 - far.x, far.y, z}}});
    };
    const bool areUpright = m_axes.isCategoryAxisHorizontal();
    (areUpright ? m_axes.getCategoryAxisView() : m_axes.getValueAxisView()).drawGridlines(atX);
    (areUpright ? m_axes.getValueAxisView() : m_axes.getCategoryAxisView()).drawGridlines(atY);
    if (m_axes.series()) m_axes.series()->drawGridlines(atZ);
}

SheetRect BoxPlot::draw(const PlotPlace& place) {
    m_axes.layout(place, [this](const SheetRect& inner) {
        placeBox(inner);
        placeAxes();
    });
    m_context.scene.addRect(kItem, m_context.data.plotArea, place.rect);
    drawWalls3D();
    drawWallGridlines3D();
    drawSeries();
    m_axes.drawForeground();
    return m_axes.inner();
}

}  // namespace kx::chart
