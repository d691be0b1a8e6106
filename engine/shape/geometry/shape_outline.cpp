/*
 * Builds the outline of a shape as two parallel lists, one of commands and one of points, and
 * scales or compares finished outlines. Each drawing call first makes sure that a figure is open
 * and adds a moveTo where one is needed, so that no line or curve is without a start. Quadratic
 * curves and arcs are stored as cubic curves, so that whoever reads a path has only four commands
 * to handle.
 */
#include "engine/shape/geometry/shape_outline.h"

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"

namespace kx {

ShapePoint OutlinePath::current() const { return isOpen() ? points.back() : m_figureStart; }

void OutlinePath::moveTo(ShapePoint point) {
    commands.push_back(PathCommand::moveTo);
    points.push_back(m_figureStart = point);
}

void OutlinePath::lineTo(ShapePoint point) {
    if (commands.empty()) return moveTo(point);
    // After a close, the next figure begins where the closed one began.
    if (!isOpen()) moveTo(m_figureStart);
    commands.push_back(PathCommand::lineTo);
    points.push_back(point);
}

void OutlinePath::curveTo(ShapePoint control1, ShapePoint control2, ShapePoint end) {
    if (!isOpen()) moveTo(commands.empty() ? control1 : m_figureStart);
    commands.push_back(PathCommand::curveTo);
    points.insert(points.end(), {control1, control2, end});
}

void OutlinePath::quadraticTo(ShapePoint control, ShapePoint end) {
    const ShapePoint start = commands.empty() ? control : current();
    auto towards = [&](ShapePoint from) {
        // The same curve written as a cubic one: from 0 with the control at 30 to 60, the cubic
        // controls are 20 and 40.
        return ShapePoint{from.x + (control.x - from.x) * 2 / 3, from.y + (control.y - from.y) * 2 / 3};
    };
    curveTo(towards(start), towards(end), end);
}

void OutlinePath::arcTo(ShapePoint centre, double radiusX, double radiusY, double start, double sweep) {
    constexpr double kTurn = 360;
    if (!std::isfinite(start) || !std::isfinite(sweep)) return;
    // Further turns would only go over the first one.
    if (std::fabs(sweep) > kTurn) sweep = std::fmod(sweep, kTurn) + std::copysign(kTurn, sweep);
    const ShapePoint first = ellipsePoint(centre, radiusX, radiusY, start);
    constexpr double kSamePoint = 0.5;
    if (!isOpen())
        moveTo(first);
    else if (std::hypot(current().x - first.x, current().y - first.y) > kSamePoint)
        lineTo(first);

    // A piece is at most a quarter turn: a sweep of 800 has become 440 by now, and gives 5 pieces
    // of 88 degrees. The small subtraction keeps a rounding error above 90 from adding a piece.
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::fabs(sweep) / 90 - 1e-6)));
    const double step = sweep / pieces;
    // The distance of the control points of a cubic curve that keeps to the circle.
    const double reach = 4.0 / 3 * std::tan(DegToRad(step / 4));
    for (int i = 0; i < pieces; ++i) {
        const double a = DegToRad(start + i * step), b = DegToRad(start + (i + 1) * step);
        const double cosA = std::cos(a), sinA = std::sin(a), cosB = std::cos(b), sinB = std::sin(b);
        auto at = [&](double x, double y) {
            return ShapePoint{centre.x + x * radiusX, centre.y + y * radiusY};
        };
        curveTo(at(cosA - reach * sinA, sinA + reach * cosA), at(cosB + reach * sinB, sinB - reach * cosB),
                at(cosB, sinB));
    }
}

void OutlinePath::close() {
    // A figure that has only its moveTo stays open.
    if (isOpen() && commands.back() != PathCommand::moveTo) commands.push_back(PathCommand::close);
}

void ShapeOutline::scale(double x, double y) {
    auto scalePoint = [=](ShapePoint& point) { point.x *= x, point.y *= y; };
    for (OutlinePath& path : paths) std::ranges::for_each(path.points, scalePoint);
    for (AdjustHandle& handle : handles) scalePoint(handle.position);
    text = {text.left * x, text.top * y, text.right * x, text.bottom * y};
}

bool ShapeOutline::looksLike(const ShapeOutline& other, double tolerance) const {
    const auto isNear = [&](ShapePoint a, ShapePoint b) {
        return std::abs(a.x - b.x) <= tolerance && std::abs(a.y - b.y) <= tolerance;
    };
    return std::ranges::equal(paths, other.paths, [&](const OutlinePath& a, const OutlinePath& b) {
        // Fill, stroke, text rectangle and handles are not compared.
        return a.commands == b.commands && std::ranges::equal(a.points, b.points, isNear);
    });
}

}  // namespace kx
