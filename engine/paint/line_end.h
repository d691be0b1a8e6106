// The size of arrowheads, and the shortening of lines to the base of their arrowheads.
#pragma once

#include <span>
#include <vector>

#include "engine/paint/paint_path.h"
#include "engine/paint/pen_attributes.h"

namespace kx {

// In pixels, along and across the line. All values are 0 if there is no arrowhead.
struct LineEnd {
    double length = 0;
    double halfWidth = 0;
    double notch = 0;  // the distance between the tip and the back of the arrowhead
    double cut = 0;    // the length by which the line is shortened

    static LineEnd metrics(const PenAttributes& pen, Arrowhead arrowhead);
    // The unit of these values: the width of the pen, with a minimum that is visible at the zoom of the pen.
    static double baseSize(const PenAttributes& pen, ArrowheadType type);
};

struct CutLine {
    std::vector<PointD> points;  // empty if nothing is left of the line
    // The cut positions from both ends, even if they overlap.
    PointD start{0, 0};
    PointD end{0, 0};
    // Points on the line that determine the directions of the arrowheads.
    PointD behindStart{0, 0};
    PointD behindEnd{0, 0};
};

// Shortens a line of at least one point at both ends.
CutLine CutLineEnds(std::span<const PointD> line, const LineEnd& start, const LineEnd& end);

}  // namespace kx
