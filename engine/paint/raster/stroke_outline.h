// Computes the outline of a wide line, using the stroke functions of Anti-Grain Geometry. Horizontal and
// vertical edges of lines with a width of 1, 3, 5... pixels are moved to pixel boundaries, so that a thin
// line is not blurred over two rows.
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

class StrokeOutliner {
public:
    StrokeOutliner();

    // In pixels. Must be called before vertices are added.
    void setWidth(double width);
    // Disables the alignment to pixels, for curves, whose short edges would be visible otherwise. Must be
    // called after setWidth.
    void keepOffPixels() { m_snaps = false; }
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
    void snapJoin(const agg::vertex_dist& before, const agg::vertex_dist& at, const agg::vertex_dist& after);
    void addPoints();

    agg::math_stroke<Points> m_math;
    bool m_snaps = true;
    agg::vertex_sequence<agg::vertex_dist, 6> m_source;
    bool m_closed = false;
    bool m_built = false;
    Points m_points;  // the points of one cap or join
    std::vector<Vertex> m_outline;
    size_t m_next = 0;
};

}  // namespace kx
