/*
 * Clips a convex facet to a range of heights, one level after the other, and passes on which
 * corners still lie on the undrawn diagonal.
 */
#include "engine/sheet/chart/solid/surface_facets.h"

namespace kx::chart {

namespace {

// The part above the level for a sign of 1, below it for -1.
Facet CutAt(const Facet& facet, double level, double sign) {
    Facet kept;
    for (size_t i = 0; i < facet.size(); ++i) {
        const FacetCorner &from = facet[i], &to = facet[(i + 1) % facet.size()];
        const double start = (from.place.y - level) * sign, end = (to.place.y - level) * sign;
        if (start >= 0) kept.push_back(from);
        // A corner exactly at the level is kept once, by the test above. From 0.2 to 0.6 with
        // level 0.5, the share is -0.3 / (-0.3 - 0.1) = 0.75.
        if ((start < 0 && end > 0) || (start > 0 && end < 0)) {
            kept.push_back({from.place + (to.place - from.place) * (start / (start - end)),
                            from.isOnDiagonal && to.isOnDiagonal});
        }
    }
    return kept;
}

}  // namespace

Facet SlabOf(const Facet& facet, double low, double high) { return CutAt(CutAt(facet, low, 1), high, -1); }

}  // namespace kx::chart
