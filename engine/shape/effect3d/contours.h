// The contours of a shape's outline, oriented for extrusion.
#pragma once

#include <vector>

#include "engine/common/geometry.h"

namespace kx {

struct Contour {
    std::vector<VxPoint> points;
    // One without an area only has an edge.
    bool isClosed = true;
};

class ContourSet {
public:
    std::vector<Contour> contours;

    // Drops points that repeat the one before. Outer figures run clockwise on the page afterwards, the holes
    // in them the other way, what lies in a hole clockwise again. Leaves figures without an area open, and
    // answers false when there are any.
    bool prepare();
};

}  // namespace kx
