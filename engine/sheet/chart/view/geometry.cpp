/*
 * Geometry without shared state, of two kinds: boxes in whole pixels, which are put beside points,
 * kept within bounds and moved to free places, and outlines of fractional points, which are
 * tested, grown and smoothed. FreePlaceNear relies on MovedInto and OverlapsAny for each place it
 * tries.
 */
#include "engine/sheet/chart/view/geometry.h"

namespace kx::chart {

SheetRect BoundsOf(std::span<const Point> points) {
    const auto [left, right] = std::ranges::minmax(points, {}, &Point::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &Point::y);
    return RectBetween({left.x, top.y}, {right.x, bottom.y});
}

Point EdgeOf(const SheetRect& rect, Side side) {
    return CentreOf(rect) + Towards(side) * ((IsLeftOrRight(side) ? rect.width : rect.height) / 2.0);
}

SheetRect RectBeside(Point point, Side side, double gap, Size size) {
    return RectAround(point + Towards(side) * (gap + (IsLeftOrRight(side) ? size.width : size.height) / 2.0),
                      size);
}

void CutSide(SheetRect& rect, Side side, int32_t amount) {
    int32_t& extent = IsLeftOrRight(side) ? rect.width : rect.height;
    // An extent of 10 gives up at most 9. For left and top the origin moves by the same amount,
    // which keeps the opposite side in place.
    amount = std::clamp(amount, 0, std::max(extent - 1, 0));
    extent -= amount;
    if (side == Side::left) rect.x += amount;
    if (side == Side::top) rect.y += amount;
}

SheetRect MovedInto(SheetRect rect, const SheetRect& bounds) {
    rect.x = std::max(std::min(rect.x, bounds.right() - rect.width), bounds.x);
    rect.y = std::max(std::min(rect.y, bounds.bottom() - rect.height), bounds.y);
    return rect;
}

bool OverlapsAny(const SheetRect& rect, std::span<const SheetRect> others) {
    return std::ranges::any_of(others, [&](const SheetRect& other) { return other.intersects(rect); });
}

std::optional<SheetRect> FreePlaceNear(const SheetRect& box, const SheetRect& bounds,
                                       std::span<const SheetRect> taken, int32_t parts, int32_t count) {
    // All places lie in one column.
    SheetRect column = MovedInto(box, bounds);
    // Each place tried below has this x and width, so only the taken boxes that meet the column
    // need testing.
    column.y = bounds.y;
    column.height = std::max(bounds.height, box.height);
    std::vector<SheetRect> inColumn;
    std::ranges::copy_if(taken, std::back_inserter(inColumn),
                         [&](const SheetRect& other) { return other.intersects(column); });
    for (int32_t turn = 0; turn <= 2 * count; ++turn) {
        // Odd turns go up, even ones down. With a height of 12 and 3 parts the distances are 0, 14
        // / 3 = 4, 28 / 3 = 9 and so on; adding parts - 1 gives even a height of 1 a step.
        const int32_t distance = (turn + 1) / 2 * (box.height + parts - 1) / parts;
        SheetRect tried = box;
        tried.offset(0, turn % 2 ? -distance : distance);
        tried = MovedInto(tried, bounds);
        if (!OverlapsAny(tried, inColumn)) return tried;
    }
    return {};
}

bool PolygonContains(std::span<const Point> corners, Point point) {
    bool isInside = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        // Counts the edges crossed to the right of the point. A corner at exactly its height
        // belongs to one side only, so it is not counted twice, and level edges never reach the
        // division.
        if ((a.y > point.y) != (b.y > point.y) &&
            point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) {
            isInside = !isInside;
        }
    }
    return isInside;
}

Polygon Grown(std::span<const Point> given, double distance) {
    Polygon corners(given.begin(), given.end());
    const auto coincide = [](Point a, Point b) { return (a - b).length() < 1e-6; };
    // Coinciding corners would make edges without a direction.
    corners.erase(std::unique(corners.begin(), corners.end(), coincide), corners.end());
    if (corners.size() > 1 && coincide(corners.front(), corners.back())) corners.pop_back();
    if (corners.size() < 3) return corners;

    Polygon normals;
    double area = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point from = corners[i], edge = corners[(i + 1) % corners.size()] - from;
        // Adds up to twice the signed area, whose sign tells which way round the corners run, and
        // so whether the normals point outwards.
        area += from.x * edge.y - from.y * edge.x;
        normals.push_back(Point{edge.y, -edge.x} * (1 / std::max(edge.length(), 1e-6)));
    }
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point before = normals[(i ? i : corners.size()) - 1], after = normals[i];
        // At a right angle this is 1, and the corner moves by the distance along both normals. The
        // floor of 0.5 is what limits sharp corners.
        const double mitre = std::max(1 + before.x * after.x + before.y * after.y, 0.5);
        corners[i] = corners[i] + (before + after) * (std::copysign(distance, area) / mitre);
    }
    return corners;
}

double DistanceToSegment(Point point, Point from, Point to) {
    const Point along = to - from, offset = point - from;
    const double square = along.x * along.x + along.y * along.y;
    // From (0, 0) to (10, 0), the point (13, 4) gives 1.3, held at 1, and so a distance of 5. A
    // segment without length counts as its first point.
    const double share =
        square > 0 ? std::clamp((offset.x * along.x + offset.y * along.y) / square, 0.0, 1.0) : 0;
    return (offset - along * share).length();
}

// Cubic Hermite segments. Tangents are scaled to the length of each segment, so that unevenly spaced points
// make no loops.
Polygon SmoothCurve(std::span<const Point> points, bool closed) {
    constexpr double kPixelsPerStep = 3;
    constexpr int32_t kMostSteps = 24;

    const auto count = static_cast<ptrdiff_t>(points.size());
    if (count < 3) return {points.begin(), points.end()};
    const auto at = [&](ptrdiff_t i) {
        // Beyond its ends an open curve repeats the end point, which makes the tangent there the
        // chord itself.
        return points[closed ? (i + count) % count : std::clamp<ptrdiff_t>(i, 0, count - 1)];
    };
    const auto tangentAt = [&](ptrdiff_t i, double length) {
        const double around = (at(i) - at(i - 1)).length() + (at(i + 1) - at(i)).length();
        return around > 0 ? (at(i + 1) - at(i - 1)) * (length / around) : Point();
    };
    Polygon curve;
    const ptrdiff_t pieces = closed ? count : count - 1;
    for (ptrdiff_t i = 0; i < pieces; ++i) {
        const Point chord = at(i + 1) - at(i);
        const Point first = tangentAt(i, chord.length()), second = tangentAt(i + 1, chord.length());
        // Factors of u squared and u cubed; at u = 1 all terms add up to the chord.
        const Point square = chord * 3 - first * 2 - second, cube = first + second - chord * 2;
        const int32_t steps = std::clamp(ToInt(chord.length() / kPixelsPerStep), 1, kMostSteps);
        for (int32_t step = 0; step < steps; ++step) {
            const double u = static_cast<double>(step) / steps;
            curve.push_back(at(i) + (first + (square + cube * u) * u) * u);
        }
    }
    // Each piece stops short of its end, so the last end is added here; for a closed curve it is
    // the first point again.
    curve.push_back(at(pieces));
    return curve;
}

}  // namespace kx::chart
