/*
 * Builds lists of whole-pixel points for curves, ellipses, arcs and pies. Bezier curves are halved
 * until each piece passes for a line, with ClassifyPointOnLine as the test; ellipses and arcs are
 * walked in steps of an angle. The append functions add to the points already there, while
 * setEllipse, setPie and setSplineBezier clear the array first, the last one only if it has enough
 * points. Angles run counter-clockwise from three o'clock, and since y grows downwards,
 * AngleOfVector and appendArc turn its sign.
 */
#include "engine/paint/point_arrays.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"

namespace kx {

namespace {

struct PointF {
    float x, y;

    VxPoint truncated() const { return VxPoint::fromDoubles(x, y); }
    VxPoint rounded() const { return {RoundFloatToInt(x), RoundFloatToInt(y)}; }
    friend PointF Middle(PointF a, PointF b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2}; }
};

constexpr int64_t kMostPieces = 1 << 16;  // of one curve

// Subtracted as doubles, because the difference of two distant int32_t values can overflow.
bool IsWithinPixel(int32_t a, int32_t b) { return std::abs(double(a) - b) <= 1; }

class BezierFlattener {
public:
    explicit BezierFlattener(size_t most) : m_most(most) {}

    // Adds the first point of every piece that can pass for a line.
    void flatten(PointF p0, PointF p1, PointF p2, PointF p3, int depth = 0) {
        // Halving stops when half of the allowed points are used or the recursion is too deep. The
        // rest of the curve is then drawn as chords, as long as there is room for their two ends.
        if (points.size() * 2 > m_most || depth > kDeepest) {
            if (points.size() + 2 < m_most) points.insert(points.end(), {p0, p3});
            return;
        }
        if (isFlat(p0.truncated(), p1.truncated(), p2.truncated(), p3.truncated())) {
            // The end is left out, as the next piece starts there; appendBezier adds the last one.
            points.push_back(p0);
            return;
        }
        // Repeated midpoints split the curve at its middle: x values 0, 0, 8, 8 become 0, 0, 2, 4
        // and 4, 6, 8, 8.
        PointF a = Middle(p0, p1), b = Middle(p1, p2), c = Middle(p2, p3);
        PointF ab = Middle(a, b), bc = Middle(b, c), half = Middle(ab, bc);
        flatten(p0, a, ab, half, depth + 1);
        flatten(half, bc, c, p3, depth + 1);
    }

    std::vector<PointF> points;

private:
    static constexpr int kDeepest = 32;

    static bool isFlat(VxPoint p0, VxPoint p1, VxPoint p2, VxPoint p3) {
        if (IsWithinPixel(p0.x, p1.x) && IsWithinPixel(p0.y, p1.y) && IsWithinPixel(p0.x, p2.x) &&
            IsWithinPixel(p0.y, p2.y) && IsWithinPixel(p1.x, p3.x) && IsWithinPixel(p0.y, p3.y)) {
            return true;
        }
        // Both control points must lie along the chord, not past its ends. If the ends coincide, a
        // loop fails this test and is split further.
        return ClassifyPointOnLine(p0, p3, p1) == PointOnLine::between &&
               ClassifyPointOnLine(p0, p3, p2) == PointOnLine::between;
    }

    size_t m_most;
};

}  // namespace

PointArray::PointArray(const VxRect& rect, bool close) {
    appendXY(rect.left, rect.top);
    appendXY(rect.right, rect.top);
    appendXY(rect.right, rect.bottom);
    appendXY(rect.left, rect.bottom);
    if (close) appendXY(rect.left, rect.top);
}

void PointArray::setPoint(int index, int32_t x, int32_t y) {
    if (index >= 0 && index < count()) at(index) = {x, y};
}

void PointArray::appendPoints(std::span<const VxPoint> points) {
    for (VxPoint point : points) append(point);
}

VxRect PointArray::getBounds() const { return isEmpty() ? VxRect(0, 0, 0, 0) : BoundingRectOfPoints(span()); }

void PointArray::appendBezier(const VxPoint (&control)[4]) {
    VxRect box = BoundingRectOfPoints(control);
    int64_t extent = std::max(int64_t{box.right} - box.left, int64_t{box.bottom} - box.top);
    // A curve needs no more points than its box has pixels along the longer side, so a box of 100
    // by 40 allows 102.
    BezierFlattener curve(static_cast<size_t>(std::min<int64_t>(extent, kMostPieces) + 2));
    auto point = [&](int i) {
        return PointF{static_cast<float>(control[i].x), static_cast<float>(control[i].y)};
    };
    curve.flatten(point(0), point(1), point(2), point(3));
    for (const PointF& start : curve.points) append(start.rounded());
    append(control[3]);
}

bool PointArray::appendPolyBezier(std::span<const VxPoint> points) {
    if (points.size() < 4) return false;
    // Neighbouring curves share a point: 7 points give the curves 0 to 3 and 3 to 6.
    for (size_t i = 0; i + 3 < points.size(); i += 3) {
        appendBezier({points[i], points[i + 1], points[i + 2], points[i + 3]});
    }
    return true;
}

void PointArray::setEllipse(int32_t x, int32_t y, int32_t width, int32_t height, int32_t startSixteenths,
                            int32_t sweepSixteenths, const VxMatrix2D& transform) {
    clear();
    if (width < 1 || height < 1 || sweepSixteenths == 0) return;
    bool isReversed = sweepSixteenths < 0;
    // A negative sweep becomes the same span counted upwards, before wrapping: start 1440 and
    // sweep -480 give 960 and 480. The last loop then walks it backwards.
    int32_t start = WrapAngle16ths(startSixteenths + (isReversed ? sweepSixteenths : 0));
    int32_t sweep = WrapAngle16ths(std::abs(sweepSixteenths));
    if (start < 0) start += 5760;
    bool isPartial = isReversed || start != 0 || sweep != 5760;

    // Three points of the transformed ellipse determine all others.
    struct Place {
        double x, y;
    };
    auto map = [&](double px, double py) {
        Place mapped;
        transform.transformPoint(px, py, mapped.x, mapped.y);
        return mapped;
    };
    // One less than the size, so that the outline ends on the last pixel: x = 0 and width 11 reach
    // from 0 to 10.
    double rx = (width - 1) / 2.0, ry = (height - 1) / 2.0;
    const Place centre = map(x + rx, y + ry), right = map(x + 2 * rx, y + ry), top = map(x + rx, y);

    // Steps of 2^-level radians that fit in a quarter turn, plus its start: level 3 gives 13
    // points, from 0 to 1.5.
    auto pointsOfQuarter = [](int level) { return static_cast<int>(0x19220 >> (16 - level)) + 1; };
    int extent = std::max(std::abs(ToInt(right.x) - ToInt(top.x)), std::abs(ToInt(right.y) - ToInt(top.y)));
    // Parts of an ellipse get finer steps, as their ends are rounded to a step. An extent of 100
    // leads to level 4 and 104 points for a whole ellipse, but to level 9 for a part.
    int64_t needed = int64_t{extent} * (isPartial ? 32 : 1);
    int level = 3;
    while (level < 16 && needed > 4 * pointsOfQuarter(level)) ++level;

    int quarter = pointsOfQuarter(level);
    double step = std::ldexp(1.0, -level);
    auto pointAt = [&](int index) {
        // Each quarter starts again at an exact multiple of 90 degrees, so the four extreme points
        // are always among the points.
        double angle = index / quarter * kPi / 2 + index % quarter * step;
        double along = CosApprox(angle), across = SinApprox(angle);
        return VxPoint(
            ToInt(std::floor(centre.x + (right.x - centre.x) * along + (top.x - centre.x) * across + 0.5)),
            ToInt(std::floor(centre.y + (right.y - centre.y) * along + (top.y - centre.y) * across + 0.5)));
    };

    int first = 0, count = 4 * quarter;
    if (isPartial) {
        int quarters = start / 1440;
        // Sixteenths of a degree become steps. At level 9 a quarter has 805 points, so a start of
        // 1920 (120 degrees) is 805 + 268 = 1073.
        first = quarters * quarter + ToInt(std::round((start - quarters * 1440) * kPi / 2880 / step));
        count = ToInt(std::round(sweep * kPi / 2880 / step));
    }
    for (int i = 0; i < count; ++i) {
        // The remainder lets a part run on past three o'clock.
        append(pointAt((first + (isReversed ? count - 1 - i : i)) % (4 * quarter)));
    }
}

void PointArray::appendArc(int32_t left, int32_t top, int32_t right, int32_t bottom, float startDegrees,
                           float endDegrees, bool skipEnds, bool clockwise) {
    float sweep = endDegrees - startDegrees;
    // From 350 to 10 degrees the sweep is -340, which becomes 20; clockwise from 10 to 350 becomes
    // -20.
    if (!clockwise && sweep < 0) sweep += 360;
    if (clockwise && sweep > 0) sweep -= 360;
    if (!std::isfinite(sweep)) return;
    // Bounds the loop below to two turns.
    sweep = std::clamp(sweep, -720.0f, 720.0f);

    int32_t rx = (right - left) / 2, ry = (bottom - top) / 2;
    auto pointAt = [&](float angle) {
        return VxPoint::fromDoubles(left + rx + rx * CosApprox(angle) + 0.5,
                                    top + ry - ry * SinApprox(angle) + 0.5);
    };
    constexpr float kStep = 0.03f;
    float angle = std::fmod(startDegrees, 360.0f) / 360 * 6.283185f;
    float end = angle + sweep / 360 * 6.283185f;
    VxPoint last = pointAt(angle);
    if (!skipEnds) append(last);
    while (clockwise ? (angle -= kStep) >= end : (angle += kStep) <= end) {
        VxPoint point = pointAt(angle);
        // On small ellipses several steps fall on the same pixel, which is added once.
        if (point != last) append(point);
        last = point;
    }
    if (!skipEnds) append(last);
}

void PointArray::setPie(const VxRect& rect, VxPoint from, VxPoint to) {
    VxPoint centre(rect.left + (rect.right - rect.left) / 2, rect.top + (rect.bottom - rect.top) / 2);
    clear();
    append(centre);
    // `from` and `to` only give directions and need not lie on the ellipse. The ends of the arc
    // are skipped; equal directions leave just the two centres.
    appendArc(rect.left, rect.top, rect.right, rect.bottom, static_cast<float>(AngleOfVector(centre, from)),
              static_cast<float>(AngleOfVector(centre, to)), true, false);
    append(centre);
}

bool PointArray::setSplineBezier(std::span<const VxPoint> points) {
    if (points.size() < 3) return false;
    // `points` must not refer to this array, which is emptied before they are read.
    clear();
    append(points[0]);
    for (size_t i = 1; i < points.size(); ++i) {
        VxPoint a = points[i - 1], b = points[i];
        // Points with odd indices only shape the curve. Five points p0 to p4 give p0, two
        // midpoints, p2, two midpoints and p4: the 3n + 1 points that appendPolyBezier takes.
        appendXY(a.x + (b.x - a.x) / 2, a.y + (b.y - a.y) / 2);
        if (i % 2 == 0) append(b);
    }
    return true;
}

double AngleOfVector(VxPoint from, VxPoint to) {
    double dx = double(to.x) - from.x;
    double up = double(from.y) - to.y;
    if (dx == 0) return up > 0 ? 90 : up < 0 ? 270 : 0;
    if (up == 0) return dx > 0 ? 0 : 180;
    double angle = RadToDeg(ArcTanApprox(up / dx));
    // The arc tangent only covers the right half. For a vector 10 left and 10 down it gives 45,
    // which becomes 225.
    return dx < 0 ? 180 + angle : up < 0 ? 360 + angle : angle;
}

PointOnLine ClassifyPointOnLine(VxPoint a, VxPoint b, VxPoint c) {
    // Without this, a line of no length would reject even its own point, as 0 >= 0 holds below.
    if (a == b) return a == c ? PointOnLine::between : PointOnLine::off;
    double dx = double(b.x) - a.x, dy = double(b.y) - a.y;
    double distance = std::abs(dy * (double(c.x) - a.x) - dx * (double(c.y) - a.y));
    // Divided by the longer side, this is the offset from the line in pixels, which must be below
    // 1. For a line from (0, 0) to (10, 5), the point (5, 3) is on it with 5 < 10, and (4, 3) is
    // off with 10.
    if (distance >= std::max(std::abs(dx), std::abs(dy))) return PointOnLine::off;

    auto isInOrder = [](int32_t p, int32_t q, int32_t r) { return (p < q && q < r) || (p > q && q > r); };
    // One axis is enough, because on a horizontal or vertical line the other does not change.
    if (isInOrder(b.x, a.x, c.x) || isInOrder(b.y, a.y, c.y)) return PointOnLine::before;
    if (isInOrder(a.x, b.x, c.x) || isInOrder(a.y, b.y, c.y)) return PointOnLine::beyond;
    return PointOnLine::between;
}

}  // namespace kx
