// Computes the outline of a wide line, using the stroke functions of Anti-Grain Geometry. Lines with a width
// of 1, 3, 5... pixels are aligned to the pixels, so that a thin line is not blurred over two rows.
//
// Use it like the generators of the library:
//     agg::conv_adaptor_vcgen<PaintPath, StrokeOutliner> stroke(path);
#pragma once

#include <agg_array.h>
#include <agg_math_stroke.h>
#include <agg_vertex_sequence.h>

#include <vector>

#include "engine/paint/pen_attributes.h"

namespace kx {

enum class PixelAlignment : uint8_t {
    none,
    line,   // the whole line is moved up and to the left by half a pixel
    edges,  // horizontal and vertical edges are moved to pixel boundaries
    both,
};

class StrokeOutliner {
public:
    StrokeOutliner();

    // In pixels. Must be called before vertices are added. The alignment is that of odd widths.
    void setWidth(double width, PixelAlignment oddAlignment = PixelAlignment::edges);
    void setCap(LineCap cap);
    void setJoin(LineJoin join);

    void remove_all();
    void add_vertex(double x, double y, unsigned command);
    void rewind(unsigned);
    unsigned vertex(double* x, double* y);

private:
    using Points = agg::pod_bvector<agg::point_d, 6>;
    struct Vertex {
        double x, y;
        unsigned command;
    };

    void build();
    void addCap(const agg::vertex_dist& end, const agg::vertex_dist& next, double length);
    void makeRoundCap(const agg::vertex_dist& end, const agg::vertex_dist& next);
    void addJoin(const agg::vertex_dist& before, const agg::vertex_dist& at, const agg::vertex_dist& after,
                 double lengthBefore, double lengthAfter);
    void placeJoin(const agg::vertex_dist& before, const agg::vertex_dist& at, const agg::vertex_dist& after);
    void addPoints();
    bool snaps(const agg::vertex_dist& from, const agg::vertex_dist& to) const;
    agg::point_d aligned(agg::point_d point, bool snaps) const;

    agg::math_stroke<Points> m_math;
    PixelAlignment m_alignment = PixelAlignment::edges;
    agg::vertex_sequence<agg::vertex_dist, 6> m_source;
    bool m_closed = false;
    bool m_built = false;
    Points m_points;  // the points of one cap or join
    std::vector<Vertex> m_outline;
    size_t m_next = 0;
};

}  // namespace kx
