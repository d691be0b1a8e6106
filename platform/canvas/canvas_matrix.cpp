/*
 * Builds, combines, applies and inverts 3 x 3 matrices stored row by row. All concatenation ends
 * in setConcat, and all mapping in the inline map, which also divides by the perspective depth.
 * The two inversions differ in what they refuse: invert has a fixed lower limit for the
 * determinant, while inverse first evens out the scale and then relies on invert.
 */
#include "platform/canvas/canvas_matrix.h"

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"

namespace kx {

namespace {

constexpr double kNothing = 1.0 / 4096;

}  // namespace

// An empty source side gets scale 1, so only its left or top edge is aligned. From 10..20 to
// 100..140 the scale is 4 and the move 100 - 10 * 4 = 60.
CanvasMatrix CanvasMatrix::fromRects(const CanvasRect& from, const CanvasRect& to) {
    double sx = from.width() == 0 ? 1 : to.width() / from.width();
    double sy = from.height() == 0 ? 1 : to.height() / from.height();
    return {sx, 0, to.left - from.left * sx, 0, sy, to.top - from.top * sy};
}

void CanvasMatrix::setRotate(double degrees) {
    // The cosine of 90 degrees comes out as a tiny non-zero number, which would fail the exact
    // comparisons in keepsRectangles. Turns below about 0.014 degrees lose their sine too.
    auto exact = [](double value) { return std::fabs(value) < kNothing ? 0 : value; };
    double c = exact(std::cos(DegToRad(degrees))), s = exact(std::sin(DegToRad(degrees)));
    *this = {c, -s, 0, s, c, 0};
}

void CanvasMatrix::postRotate(double degrees) {
    CanvasMatrix turn;
    turn.setRotate(degrees);
    postConcat(turn);
}

void CanvasMatrix::setConcat(const CanvasMatrix& a, const CanvasMatrix& b) {
    // Collected in a local array because a or b may be this matrix, as in preConcat and
    // postConcat.
    std::array<double, 9> product{};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            for (int i = 0; i < 3; ++i) {
                product[3 * row + column] += a.m_values[3 * row + i] * b.m_values[3 * i + column];
            }
        }
    }
    m_values = product;
}

bool CanvasMatrix::keepsRectangles() const {
    const auto& m = m_values;
    // Either no skew, or a quarter turn that swaps the axes.
    return !hasPerspective() && ((m[1] == 0 && m[3] == 0) || (m[0] == 0 && m[4] == 0));
}

CanvasPoint CanvasMatrix::scale() const {
    return {std::hypot(m_values[0], m_values[3]), std::hypot(m_values[1], m_values[4])};
}

void CanvasMatrix::mapPoints(std::span<CanvasPoint> points) const {
    for (CanvasPoint& point : points) point = map(point);
}

CanvasRect CanvasMatrix::mapRect(const CanvasRect& rect) const {
    CanvasPoint corners[] = {
        {rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
    mapPoints(corners);
    // Sorting the corners keeps left <= right even when the matrix mirrors.
    auto [left, right] = std::ranges::minmax(corners, {}, &CanvasPoint::x);
    auto [top, bottom] = std::ranges::minmax(corners, {}, &CanvasPoint::y);
    return {left.x, top.y, right.x, bottom.y};
}

bool CanvasMatrix::invert(CanvasMatrix& inverse) const {
    const auto m = m_values;
    // The cofactors, already transposed, so dividing by the determinant gives the inverse.
    std::array<double, 9> minors = {
        m[4] * m[8] - m[5] * m[7], m[2] * m[7] - m[1] * m[8], m[1] * m[5] - m[2] * m[4],
        m[5] * m[6] - m[3] * m[8], m[0] * m[8] - m[2] * m[6], m[2] * m[3] - m[0] * m[5],
        m[3] * m[7] - m[4] * m[6], m[1] * m[6] - m[0] * m[7], m[0] * m[4] - m[1] * m[3]};
    double determinant = m[0] * minors[0] + m[1] * minors[3] + m[2] * minors[6];
    // Negated so that a NaN determinant fails too; inverse is then left untouched.
    if (!(std::fabs(determinant) >= kNothing)) return false;
    for (double& value : minors) value /= determinant;
    inverse.m_values = minors;
    return true;
}

std::optional<CanvasMatrix> CanvasMatrix::inverse() const {
    const CanvasPoint growth = scale();
    if (!(growth.x > 0 && growth.y > 0)) return {};
    // Scales both columns to length 1. A scale of 1/100 has determinant 0.0001, which invert
    // refuses, but 1 after this step.
    const CanvasMatrix toUnits(1 / growth.x, 0, 0, 0, 1 / growth.y, 0);
    CanvasMatrix even = *this, back;
    even.preConcat(toUnits);
    if (!even.invert(back)) return {};
    // back is the inverse of this * toUnits, so applying toUnits after it cancels the added scale.
    back.postConcat(toUnits);
    return back;
}

double CanvasMatrix::meanScale() const {
    // The root of the area factor: scales of 2 and 8 give 4.
    return std::sqrt(std::fabs(m_values[0] * m_values[4] - m_values[1] * m_values[3]));
}

}  // namespace kx
