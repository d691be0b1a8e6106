// How big the arrowheads of a pen are, and how a line is cut back so that it stops where they begin.
#pragma once

#include <span>
#include <vector>

#include "engine/paint/paint_path.h"
#include "engine/paint/pen_attributes.h"

namespace kx {

// In pixels, along and across the line. All are 0 for a pen without that arrowhead.
struct LineEnd {
    double length = 0;
    double halfWidth = 0;
    double notch = 0;  // how far the back of the arrowhead lies behind its tip
    double cut = 0;    // what the line loses

    static LineEnd metrics(const PenAttributes& pen, Arrowhead arrowhead);
    // The unit of the above: as wide as the pen, but no thinner than can be seen at the pen's zoom.
    static double baseSize(const PenAttributes& pen, ArrowheadType type);
};

struct CutLine {
    std::vector<PointD> points;  // none when the cuts use up the line
    // How far the cuts reach from the two ends, past each other too.
    PointD start{0, 0};
    PointD end{0, 0};
    // Where the arrowheads at the two ends point away from.
    PointD behindStart{0, 0};
    PointD behindEnd{0, 0};
};

// Cuts a line of at least one point back along its way.
CutLine CutLineEnds(std::span<const PointD> line, const LineEnd& start, const LineEnd& end);

}  // namespace kx
