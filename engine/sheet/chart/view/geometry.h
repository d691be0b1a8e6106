// Points between pixels, and the sides of things. As on the screen, y grows downwards.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/chart/model/chart_types.h"

namespace kx::chart {

struct Point {
    double x = 0;
    double y = 0;

    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, double factor) { return {a.x * factor, a.y * factor}; }
    friend bool operator==(const Point&, const Point&) = default;
    double length() const { return std::hypot(x, y); }
    Point rounded() const { return {std::floor(x + 0.5), std::floor(y + 0.5)}; }
};
using Polygon = std::vector<Point>;

struct Size {
    int32_t width = 0;
    int32_t height = 0;
};

enum class Side : uint8_t { left, top, right, bottom };
constexpr Side Opposite(Side side) { return static_cast<Side>((static_cast<int>(side) + 2) % 4); }
constexpr bool IsLeftOrRight(Side side) { return side == Side::left || side == Side::right; }
constexpr Point Towards(Side side) {
    return side == Side::left    ? Point{-1, 0}
           : side == Side::right ? Point{1, 0}
                                 : Point{0, side == Side::top ? -1.0 : 1.0};
}

inline int32_t RoundToInt(double value) { return ToInt(std::floor(value + 0.5)); }
constexpr double Radians(double degrees) { return degrees * std::numbers::pi / 180; }
// The unit vector at this angle, clockwise from the top.
inline Point Bearing(double degrees) { return {std::sin(Radians(degrees)), -std::cos(Radians(degrees))}; }

inline Point CentreOf(const SheetRect& rect) {
    return {rect.x + rect.width / 2.0, rect.y + rect.height / 2.0};
}
inline SheetRect RectAround(Point centre, Size size) {
    return {RoundToInt(centre.x - size.width / 2.0), RoundToInt(centre.y - size.height / 2.0), size.width,
            size.height};
}
inline SheetRect RectBetween(Point a, Point b) {
    return SheetRect::fromCorners({RoundToInt(std::min(a.x, b.x)), RoundToInt(std::min(a.y, b.y)),
                                   RoundToInt(std::max(a.x, b.x)), RoundToInt(std::max(a.y, b.y))});
}
// The smallest rectangle around the points. There must be at least one.
SheetRect BoundsOf(std::span<const Point> points);
// The middle of one of its sides.
Point EdgeOf(const SheetRect& rect, Side side);
// A box on that side of the point, `gap` away from it.
SheetRect RectBeside(Point point, Side side, double gap, Size size);
// Cuts `amount` off one side, but leaves at least one pixel.
void CutSide(SheetRect& rect, Side side, int32_t amount);
// Moved by the least distance; a rectangle that is too large starts where the bounds start.
SheetRect MovedInto(SheetRect rect, const SheetRect& bounds);

bool OverlapsAny(const SheetRect& rect, std::span<const SheetRect> others);
// The nearest free place at, above or below that of the box, no more than `count` steps of its height /
// `parts` away.
std::optional<SheetRect> FreePlaceNear(const SheetRect& box, const SheetRect& bounds,
                                       std::span<const SheetRect> taken, int32_t parts, int32_t count);

bool PolygonContains(std::span<const Point> corners, Point point);
// With each edge moved outwards; sharp corners go no more than twice as far.
Polygon Grown(std::span<const Point> corners, double distance);
double DistanceToSegment(Point point, Point from, Point to);
// A curve through the points. A closed one also goes from the last to the first.
Polygon SmoothCurve(std::span<const Point> points, bool closed);

}  // namespace kx::chart
