/*
 * Collects the paths that a shape's build function draws in a square of 1000 units, and scales
 * them to the frame at the end. Paths are added through OutlineBox and extended through the
 * chained calls of ShapePath. Mirroring, transposing and stretching change what has been collected
 * up to then, so they follow the drawing they are meant for. finish comes last, as it moves the
 * paths out of the box.
 */
#include "engine/sheet/shapes/outlines/outline_box.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/shape/preset/preset_adjust.h"

namespace kx::sheet {

namespace {

constexpr double kSide = 1000;

// The counter-clockwise way from start to end, brought into one turn: from 180 to 0 it is 180, not
// -180. Equal angles give 0 and no full turn, so ellipse passes its 360 to sweep directly.
double SweepOf(double start, double end) {
    const double sweep = std::fmod(end - start, 360);
    return sweep < 0 ? sweep + 360 : sweep;
}

}  // namespace

ShapePoint BoxEllipse::at(double degrees) const {
    return ellipsePoint({left + width / 2, top + height / 2}, width / 2, height / 2, -degrees);
}

ShapeRect BoxEllipse::inscribed() const { return {at(135).x, at(135).y, at(315).x, at(315).y}; }

// ---- Paths

ShapePath& ShapePath::to(Points points) {
    for (const ShapePoint point : points) path.lineTo(point);
    return *this;
}

ShapePath& ShapePath::curve(ShapePoint control1, ShapePoint control2, ShapePoint end) {
    path.curveTo(control1, control2, end);
    return *this;
}

// Both control points lie halfway to the corner, so the curve leaves and arrives along the
// corner's sides.
ShapePath& ShapePath::bend(ShapePoint corner, ShapePoint end) {
    const auto halfway = [&](ShapePoint point) {
        return ShapePoint{(point.x + corner.x) / 2, (point.y + corner.y) / 2};
    };
    return curve(halfway(path.current()), halfway(end), end);
}

ShapePath& ShapePath::sweep(const BoxEllipse& ellipse, double start, double degrees) {
    const auto [left, top, width, height] = ellipse;
    path.arcTo({left + width / 2, top + height / 2}, width / 2, height / 2, -start, -degrees);
    return *this;
}

ShapePath& ShapePath::arc(const BoxEllipse& ellipse, double start, double end) {
    return sweep(ellipse, start, SweepOf(start, end));
}

ShapePath& ShapePath::clockwise(const BoxEllipse& ellipse, double start, double end) {
    // The counter-clockwise way from end to start, walked backwards: from 180 to 0 this is -180.
    return sweep(ellipse, start, -SweepOf(end, start));
}

ShapePath& ShapePath::from(ShapePoint point) {
    // A filled figure is closed before the next one begins, and finish closes the last. Open lines
    // stay open.
    if (path.fill != PathFill::none) path.close();
    path.moveTo(point);
    return *this;
}

ShapePath& ShapePath::ellipse(const BoxEllipse& ellipse) {
    return from(ellipse.at(0)).sweep(ellipse, 0, 360);
}

// ---- The box

double OutlineBox::adjust(size_t number, double otherwise) const {
    return has(number) ? *m_adjusts.values[number - 1] * kSide / kBinarySquare : otherwise;
}

double OutlineBox::angle(size_t number, double otherwise) const {
    return has(number) ? -FixedToDouble(*m_adjusts.values[number - 1]) : otherwise;
}

ShapePoint OutlineBox::evenInsets(double length) const {
    // In a frame of 2000 x 1000 the ratio is 0.5, and a length of 250 gives 125 across and 250
    // down, which are both 250 in the frame. The lower limit of 1 prevents a division by zero.
    const double ratio = std::max(m_height, 1.0) / std::max(m_width, 1.0);
    return ratio <= 1 ? ShapePoint{length * ratio, length} : ShapePoint{length, length / ratio};
}

ShapePath& OutlineBox::addPath(PathFill fill) {
    // A deque keeps its elements in place when it grows, so the returned reference outlives later
    // calls.
    m_paths.emplace_back().path.fill = fill;
    return m_paths.back();
}

ShapePath& OutlineBox::addFill() {
    addPath().path.stroked = false;
    return m_paths.back();
}

template <typename Map>
void OutlineBox::map(Map mapped) {
    for (ShapePath& each : m_paths)
        std::ranges::transform(each.path.points, each.path.points.begin(), mapped);
    const ShapePoint a = mapped(ShapePoint{text.left, text.top}),
                     b = mapped(ShapePoint{text.right, text.bottom});
    // Mirroring swaps the corners, so they are sorted again.
    text = {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

// With left at 1000 and right at 0, show maps x to 1000 - x.
void OutlineBox::mirrorX() { show({kSide, 0, 0, kSide}); }
void OutlineBox::mirrorY() { show({0, kSide, kSide, 0}); }

void OutlineBox::transpose() {
    map([](ShapePoint point) { return ShapePoint{point.y, point.x}; });
}

void OutlineBox::show(const ShapeRect& part) {
    const auto along = [](double value, double first, double last) {
        // A part without extent is laid on 0 instead of dividing by zero.
        return first == last ? 0 : (value - first) * kSide / (last - first);
    };
    map([&](ShapePoint point) {
        return ShapePoint{along(point.x, part.left, part.right), along(point.y, part.top, part.bottom)};
    });
}

ShapeOutline OutlineBox::finish() {
    ShapeOutline outline{.text = text};
    for (ShapePath& each : m_paths) {
        if (each.path.fill != PathFill::none) each.path.close();
        outline.paths.push_back(std::move(each.path));
    }
    outline.scale(m_width / kSide, m_height / kSide);
    return outline;
}

}  // namespace kx::sheet
