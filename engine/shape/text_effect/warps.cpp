/*
 * Bends the outline of a text by moving its points one at a time, with no regard to their
 * neighbours. warpPoints() picks a function from kWarps by the shape's type, calls it with each
 * point and the size of the whole text, and writes the result back over the point. The functions
 * keep no state and may return points at any offset or size, so the outline is normalised once all
 * points are moved.
 */
#include "engine/shape/text_effect/warps.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/shape/preset/preset_types.h"
#include "engine/shape/text_effect/text_outline.h"

namespace kx {

namespace {

// A point of a text that is w wide and h high. Only the form counts: the result is fitted to the shape.
struct Place {
    // y grows downwards: 0 is the top of the text and h its bottom line.
    double x, y, w, h;

    double dx() const { return x - w / 2; }
    double side() const { return dx() / (w / 2); }  // -1 at the left edge, 1 at the right
    double along() const { return x / w; }
    OutlinePoint raised(double by) const { return {x, y - by}; }
    // The text's height is scaled about the line at `anchor`.
    OutlinePoint scaled(double factor, double anchor) const { return {x, anchor + (y - anchor) * factor}; }
    // x is measured from the middle here, so the result is centred on 0 and not on w / 2.
    OutlinePoint narrowed(double factor) const { return {dx() * factor, y}; }
};

double Sin(double degrees) { return std::sin(degrees * std::numbers::pi / 180); }
double Cos(double degrees) { return std::cos(degrees * std::numbers::pi / 180); }

// 0 in the middle, and the sine of the angle at both edges.
double Bow(const Place& p, double degrees) { return Sin(p.side() * degrees) * p.side(); }

OutlinePoint Flat(const Place& p) { return {p.x, p.y}; }
// Full height over the middle half, then down to half the height at both edges: 1.5 - 1 = 0.5.
OutlinePoint Stop(const Place& p) { return p.scaled(std::min(1.5 - std::abs(p.side()), 1.0), p.h / 2); }
OutlinePoint Triangle(const Place& p) { return p.scaled(1 - std::abs(p.side()) / 2, p.h); }
OutlinePoint TriangleInverted(const Place& p) { return p.scaled(1 - std::abs(p.side()) / 2, 0); }
OutlinePoint Chevron(const Place& p) { return p.raised(-p.h / 4 * std::abs(p.side())); }
OutlinePoint ChevronInverted(const Place& p) { return p.raised(p.h / 4 * std::abs(p.side())); }

// The mean of the flat text and one turned by up to 30 degrees about the bottom line. On that line
// d is 0, so the edges end up w / 8 below the middle: w / 2 * Sin(30) / 2.
OutlinePoint ArchUp(const Place& p) {
    const double a = 30 * p.side(), d = p.y - p.h;
    return {p.x + (p.dx() * Cos(a) - d * Sin(a)) / 2, (d * Cos(a) + p.dx() * Sin(a)) / 2};
}

OutlinePoint ArchDown(const Place& p) {
    const double a = 180 - 80 * p.side();
    return {p.x + p.y * Sin(a) - p.dx() * Cos(a), -(p.y * Cos(a) + p.dx() * Sin(a))};
}

// The height becomes a radius, from 1.5 w at the bottom line to 2.5 w at the top. The angle runs
// from 140 to 220 degrees, with the middle at 180, where the point is straight above the centre at
// y = -r.
OutlinePoint Circle(const Place& p) {
    const double a = 40 * p.side() + 180, r = (p.h - p.y) * p.w / p.h + 1.5 * p.w;
    return {-r * Sin(a) - p.dx() * Cos(a), r * Cos(a) - p.dx() * Sin(a)};
}

// Distances from the middle grow to twice their length at the top and 1.5 times at the bottom,
// while the edges sink by half the height.
OutlinePoint ArchUpPour(const Place& p) {
    return {p.x + p.dx() * (2 - p.y / p.h) / 2, p.y + p.h * Bow(p, 30)};
}

// The growth also multiplies the shift, as it is applied last. At the right edge CurveUp raises by
// Sin(40) = 0.64 of the height and then enlarges by 1.5.
OutlinePoint Curve(const Place& p, double degrees, double growth) {
    return {p.x, (p.y - Sin(10 * p.side() + degrees) * p.side() * p.h) * growth};
}
OutlinePoint CurveUp(const Place& p) { return Curve(p, 30, 0.5 + p.along()); }
OutlinePoint CurveDown(const Place& p) { return Curve(p, -30, 1.5 - p.along()); }
OutlinePoint CanUp(const Place& p) { return p.raised(-p.h * Bow(p, 30)); }
OutlinePoint CanDown(const Place& p) { return p.raised(p.h * Bow(p, 30)); }

OutlinePoint Wave1(const Place& p) { return p.raised(-p.h * p.side() * Cos(90 * p.side())); }
OutlinePoint Wave2(const Place& p) { return p.raised(p.h * p.side() * Cos(90 * p.side())); }
OutlinePoint Wave3(const Place& p) { return p.raised(-p.h / 12 * Sin(720 * p.along() + 60)); }
OutlinePoint Wave4(const Place& p) { return p.raised(-p.h / 12 * Cos(720 * p.along() + 60)); }

OutlinePoint Inflate(const Place& p) { return p.scaled(Sin(90 * p.along() + 45), p.h / 2); }
// The height is 0.59 at the edges and 0.29 in the middle, so half as much.
OutlinePoint Deflate(const Place& p) { return p.scaled(2 - Sin(90 * p.along() + 45) - Sin(45), p.h / 2); }
OutlinePoint InflateBottom(const Place& p) { return p.scaled(1 - Bow(p, 20), 0); }
OutlinePoint DeflateBottom(const Place& p) { return p.scaled(1 + Bow(p, 30), 0); }
OutlinePoint InflateTop(const Place& p) { return p.scaled(1 - Bow(p, 20), p.h); }
OutlinePoint DeflateTop(const Place& p) { return p.scaled(0.5 + Bow(p, 30), p.h); }

OutlinePoint FadeRight(const Place& p) { return p.scaled(1 - p.along() / 2, p.h / 2); }
OutlinePoint FadeLeft(const Place& p) { return p.scaled((1 + p.along()) / 2, p.h / 2); }
OutlinePoint FadeUp(const Place& p) { return p.narrowed((1 + p.y / p.h) / 2); }
OutlinePoint FadeDown(const Place& p) { return p.narrowed(1 - p.y / p.h / 2); }
OutlinePoint SlantUp(const Place& p) { return p.raised(p.h / 4 * p.side()); }
OutlinePoint SlantDown(const Place& p) { return p.raised(-p.h / 4 * p.side()); }
OutlinePoint CascadeUp(const Place& p) { return p.scaled(1 - p.along() / 2, 0); }
OutlinePoint CascadeDown(const Place& p) { return p.scaled((1 + p.along()) / 2, 0); }

// clang-format off
constexpr std::array kWarps = {
    Flat,      Stop,       Triangle,      TriangleInverted, Chevron,    ChevronInverted, Flat,          Flat,
    ArchUp,    ArchDown,   Circle,        Circle,           ArchUpPour, ArchDown,        Circle,        Circle,
    CurveUp,   CurveDown,  CascadeUp,     CascadeDown,      Wave1,      Wave2,           Wave3,         Wave4,
    Inflate,   Deflate,    InflateBottom, DeflateBottom,    InflateTop, DeflateTop,      DeflateBottom, DeflateBottom,
    FadeRight, FadeLeft,   FadeUp,        FadeDown,         SlantUp,    SlantDown,       CanUp,         CanDown,
};
// clang-format on

}  // namespace

bool warpPoints(TextOutline& outline, int32_t shapeType) {
    // A type below the first one wraps round to a huge number, so the one comparison with the size
    // catches both ends. Type 144 gives 8, which is ArchUp.
    const auto form = static_cast<size_t>(shapeType) - msosptTextPlainText;
    const auto warp = form < kWarps.size() ? kWarps[form] : Flat;
    for (auto& contour : outline.contours) {
        for (OutlinePoint& point : contour) point = warp({point.x, point.y, outline.size.x, outline.size.y});
    }
    return outline.normalise();
}

}  // namespace kx
