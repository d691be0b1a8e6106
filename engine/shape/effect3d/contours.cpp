/*
 * Brings contours into a form whose winding tells the inside from the outside. Repeats go first,
 * then the area decides what is closed, and only then is nesting counted, because that count skips
 * open contours.
 */
#include "engine/shape/effect3d/contours.h"

#include <algorithm>

#include "engine/shape/geometry/shape_path.h"

namespace kx {

namespace {

// Above 0 for clockwise.
double SignedArea(const std::vector<VxPoint>& points) {
    // Adds up cross products of neighbouring points. As y grows downwards, the square (0,0),
    // (10,0), (10,10), (0,10) gives 200 / 2 = 100 and is clockwise. The products are doubles
    // because 32-bit ones could overflow.
    double twice = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const VxPoint a = points[i], b = points[(i + 1) % points.size()];
        twice += double(a.x) * b.y - double(b.x) * a.y;
    }
    return twice / 2;
}

// The closing point goes as well, since edges wrap around to the first one.
void DropRepeats(std::vector<VxPoint>& points) {
    points.erase(std::unique(points.begin(), points.end()), points.end());
    while (points.size() > 1 && points.front() == points.back()) points.pop_back();
}

}  // namespace

bool ContourSet::prepare() {
    for (Contour& contour : contours) {
        DropRepeats(contour.points);
        contour.isClosed = SignedArea(contour.points) != 0;
    }
    std::erase_if(contours, [](const Contour& contour) { return contour.points.size() < 2; });

    for (Contour& contour : contours) {
        if (!contour.isClosed) continue;
        const auto around = std::ranges::count_if(contours, [&](const Contour& other) {
            return &other != &contour && other.isClosed && liesWithin(contour.points, other.points);
        });
        // A figure inside an odd number of others is a hole: in a ring with an island, the counts
        // are 0, 1 and 2, so only the middle one is a hole.
        const bool isHole = around % 2 != 0;
        if ((SignedArea(contour.points) > 0) == isHole) std::ranges::reverse(contour.points);
    }
    return std::ranges::all_of(contours, &Contour::isClosed);
}

}  // namespace kx
