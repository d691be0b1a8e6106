// The triangles of a surface, cut into the slabs of its bands of values.
#pragma once

#include "engine/sheet/chart/solid/projection.h"

namespace kx::chart {

struct FacetCorner {
    Point3 place;
    // The corner is on the diagonal that divides a cell of the mesh into two triangles, which is never drawn.
    bool isOnDiagonal = false;
};
using Facet = std::vector<FacetCorner>;

// The part of a convex facet between two heights; fewer than three corners where there is none.
Facet SlabOf(const Facet& facet, double low, double high);

}  // namespace kx::chart
