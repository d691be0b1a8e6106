/*
 * Turns the points of one line into the polygons that enclose it at its width. add_vertex collects
 * the points; the first rewind after a change builds the whole outline, which vertex then hands
 * out point by point. The build goes along one side of the line and back along the other: for each
 * end or corner the points are computed in m_points, aligned to the pixels as the width requires,
 * and appended to m_outline.
 */
#include "engine/paint/raster/stroke_outline.h"

#include <cmath>

namespace kx {

namespace {

// Rounding to 1/256 first keeps a coordinate just short of a whole pixel from losing that pixel:
// 2.999 becomes 3, while 2.99 becomes 2.
double Snap(double coordinate) { return std::floor(std::round(coordinate * 256) / 256); }
agg::point_d Snap(agg::point_d point) { return {Snap(point.x), Snap(point.y)}; }

}  // namespace

StrokeOutliner::StrokeOutliner() {
    m_math.miter_limit(2.0);
    setWidth(1);
}

void StrokeOutliner::setWidth(double width, PixelAlignment oddAlignment) {
    // The fraction is cut off, so 3.7 counts as odd and 2.5 as even. At y = 10 a width of 2
    // reaches from 9 to 11, already whole pixels, but a width of 3 from 8.5 to 11.5.
    const bool isOdd = width <= 1 || static_cast<int64_t>(width) % 2 != 0;
    m_alignment = isOdd ? oddAlignment : PixelAlignment::none;
    m_math.width(width);
}

void StrokeOutliner::setCap(LineCap cap) { m_math.line_cap(static_cast<agg::line_cap_e>(cap)); }
void StrokeOutliner::setJoin(LineJoin join) { m_math.line_join(static_cast<agg::line_join_e>(join)); }

void StrokeOutliner::remove_all() {
    m_source.remove_all();
    m_closed = false;
    m_built = false;
}

void StrokeOutliner::add_vertex(double x, double y, unsigned command) {
    m_built = false;
    if (agg::is_move_to(command)) {
        // Replaces the last point rather than starting a second figure: the generator holds one at
        // a time, and the library's adaptor calls remove_all before each.
        m_source.modify_last({x, y});
    } else if (agg::is_vertex(command)) {
        m_source.add({x, y});
    } else {
        m_closed = agg::get_close_flag(command) != 0;
    }
}

void StrokeOutliner::rewind(unsigned) {
    if (!m_built) build();
    m_next = 0;
}

unsigned StrokeOutliner::vertex(double* x, double* y) {
    if (m_next == m_outline.size()) return agg::path_cmd_stop;
    const Vertex& vertex = m_outline[m_next++];
    *x = vertex.x;
    *y = vertex.y;
    return vertex.command;
}

// An open line has one outline, there and back around it. A closed one has two, the second running backwards.
void StrokeOutliner::build() {
    m_built = true;
    m_outline.clear();
    // Drops coinciding neighbours and completes the distances to the next point, which the caps
    // and joins need, so the points are counted only afterwards.
    m_source.close(m_closed);
    unsigned count = m_source.size();
    // Two points enclose no area and become an open line with caps. A single one has no direction
    // and leaves the outline empty.
    if (count < 3) m_closed = false;
    if (count < 2) return;

    auto joinForwards = [this](unsigned i) {
        addJoin(m_source.prev(i), m_source[i], m_source.next(i), m_source.prev(i).dist, m_source[i].dist);
    };
    auto joinBackwards = [this](unsigned i) {
        addJoin(m_source.next(i), m_source[i], m_source.prev(i), m_source[i].dist, m_source.prev(i).dist);
    };
    auto endPolygon = [this](unsigned direction) {
        m_outline.push_back({0, 0, direction | agg::path_flags_close | agg::path_cmd_end_poly});
    };

    if (m_closed) {
        for (unsigned i = 0; i < count; ++i) joinForwards(i);
        endPolygon(agg::path_flags_ccw);
        for (unsigned i = count; i-- > 0;) joinBackwards(i);
    } else {
        addCap(m_source[0], m_source[1], m_source[0].dist);
        for (unsigned i = 1; i + 1 < count; ++i) joinForwards(i);
        addCap(m_source[count - 1], m_source[count - 2], m_source[count - 2].dist);
        // With 4 points this visits 2 and 1, since both ends already have their caps.
        for (unsigned i = count - 1; i-- > 1;) joinBackwards(i);
    }
    endPolygon(agg::path_flags_cw);
}

// Whether the edge between the points is moved to pixel boundaries.
bool StrokeOutliner::snaps(const agg::vertex_dist& from, const agg::vertex_dist& to) const {
    return m_alignment >= PixelAlignment::edges && (from.x == to.x || from.y == to.y);
}

agg::point_d StrokeOutliner::aligned(agg::point_d point, bool snaps) const {
    if (snaps) return Snap(point);
    // In the mode `both`, points of snapped edges have returned above and are not shifted as well.
    const bool moves = m_alignment == PixelAlignment::line || m_alignment == PixelAlignment::both;
    return moves ? agg::point_d(point.x - 0.5, point.y - 0.5) : point;
}

void StrokeOutliner::addPoints() {
    for (unsigned i = 0; i < m_points.size(); ++i) {
        bool starts = m_outline.empty() || agg::is_end_poly(m_outline.back().command);
        m_outline.push_back(
            {m_points[i].x, m_points[i].y, starts ? agg::path_cmd_move_to : agg::path_cmd_line_to});
    }
}

void StrokeOutliner::addCap(const agg::vertex_dist& end, const agg::vertex_dist& next, double length) {
    const bool isSnapped = snaps(end, next);
    if (isSnapped && m_math.line_cap() == agg::round_cap) {
        makeRoundCap(end, next);
    } else {
        m_math.calc_cap(m_points, end, next, length);
        for (unsigned i = 0; i < m_points.size(); ++i) m_points[i] = aligned(m_points[i], isSnapped);
    }
    addPoints();
}

// Two quarter circles with a pixel between them, which makes the cap as wide as the line.
void StrokeOutliner::makeRoundCap(const agg::vertex_dist& end, const agg::vertex_dist& next) {
    // For a width of 3 at y = 10 that continues to the right, the radius is 1 and the cap runs
    // from y = 11 to y = 8: two radii and the pixel between them.
    double halfWidth = m_math.width() / 2;
    double radius = Snap(halfWidth);
    // From the end to one side of the line; the cap runs from the other side to this one.
    double dx = end.x == next.x ? std::copysign(1.0, next.y - end.y) : 0;
    double dy = end.x == next.x ? 0 : std::copysign(1.0, next.x - end.x);
    agg::point_d first = Snap({end.x - dx * halfWidth, end.y + dy * halfWidth});
    agg::point_d centre(first.x + dx * radius, first.y - dy * radius);

    // The angle at which a chord strays from the circle by about 1/8 pixel. A radius of 0 gives
    // half a turn, so there is at least one inner point.
    double step = 2 * std::acos(radius / (radius + 0.125 / m_math.approximation_scale()));
    int inner = static_cast<int>(agg::pi / step);
    step = agg::pi / (inner + 1);
    double angle = std::atan2(dy, -dx);

    m_points.remove_all();
    m_points.add(first);
    for (int i = 0; i < inner; ++i) {
        angle += step;
        agg::point_d offset(std::cos(angle) * radius, std::sin(angle) * radius);
        agg::point_d point(centre.x + offset.x, centre.y + offset.y);
        // The middle point is added twice, before and after the centre moves on by the pixel
        // between the quarters.
        if (i == inner / 2) {
            m_points.add({dx != 0 ? Snap(point.x) : point.x, dy != 0 ? Snap(point.y) : point.y});
            centre = {centre.x + dx, centre.y - dy};
            point = {point.x + dx, point.y - dy};
        }
        m_points.add(point);
    }
    m_points.add(Snap({end.x + dx * halfWidth, end.y - dy * halfWidth}));
}

void StrokeOutliner::addJoin(const agg::vertex_dist& before, const agg::vertex_dist& at,
                             const agg::vertex_dist& after, double lengthBefore, double lengthAfter) {
    m_math.calc_join(m_points, before, at, after, lengthBefore, lengthAfter);
    placeJoin(before, at, after);
    addPoints();
}

// The first point of a join ends the edge before it, the last one starts the edge after it. A single point
// does both, and parts in two where only one of the edges snaps.
void StrokeOutliner::placeJoin(const agg::vertex_dist& before, const agg::vertex_dist& at,
                               const agg::vertex_dist& after) {
    const bool snapsBefore = snaps(before, at), snapsAfter = snaps(at, after);
    // The copy lets one point snap while the other stays on its slanting edge: (20.4, 11.5)
    // becomes (20, 11) and (20.4, 11.5) in the mode `edges`.
    if (m_points.size() == 1 && snapsBefore != snapsAfter) m_points.add(m_points[0]);

    const unsigned last = m_points.size() - 1;
    for (unsigned i = 0; i <= last; ++i) {
        m_points[i] = aligned(m_points[i], (i == 0 && snapsBefore) || (i == last && snapsAfter));
    }
}

}  // namespace kx
