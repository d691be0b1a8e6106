// The contours of a shape's outline, oriented for extrusion.
#pragma once

#include <vector>

#include "engine/common/geometry.h"

namespace kx {

struct Contour {
    std::vector<VxPoint> points;
    // False for a line, which has no area.
    bool isClosed = true;
};

class ContourSet {
public:
    std::vector<Contour> contours;

    // Removes repeated points, and orients the figures: outer ones clockwise on the page, holes
    // counter-clockwise, figures inside holes clockwise again. Figures without an area stay open; returns
    // false if there are any.
    bool prepare();
};

}  // namespace kx
