/*
 * Computes points on ellipses, directions between points, and the corners and angles of quarter
 * arcs given by two points. Two senses of rotation meet here: ellipsePoint turns clockwise because
 * y grows downwards, while pointDirection and EllipsePointAngle measure counter-clockwise, so
 * correctArcAngles subtracts from 360 to return to the first. No state is kept between calls.
 */
#include "engine/shape/geometry/arc_math.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"

namespace kx {

ShapePoint ellipsePoint(ShapePoint centre, double radiusX, double radiusY, double angle) {
    const double radians = DegToRad(angle);
    return {centre.x + CosApprox(radians) * radiusX, centre.y + SinApprox(radians) * radiusY};
}

double pointDirection(ShapePoint a, ShapePoint b) {
    const double dx = std::fabs(b.x - a.x), dy = std::fabs(b.y - a.y);
    const double distance = SqrtNewton(dx * dx + dy * dy);
    if (distance == 0) return 0;
    // The absolute differences give an angle from 0 to 90, which the side of b then unfolds: from
    // (0, 0) to (-1, 1) it is 45, and left and below makes it 225. A point exactly to the right
    // gives 360.
    const double steepness = RadToDeg(ArcCos(dx / distance));
    if (b.y < a.y) return b.x >= a.x ? steepness : 180 - steepness;
    return b.x < a.x ? 180 + steepness : 360 - steepness;
}

ArcAngles correctArcAngles(int32_t width, int32_t height, ArcAngles angles) {
    if (width == 0 || height == 0) return {};
    if (width == height) return angles;
    const double ratio = static_cast<double>(height) / width;
    auto correct = [ratio](float angle) {
        if (std::fmod(angle, 90.0f) == 0) return angle;
        // In a box of 200 by 100, 45 becomes about 63.4, for which ellipsePoint with radii 100 and
        // 50 gives (44.7, 44.7), a point again seen at 45.
        ShapePoint onCircle = ellipsePoint({}, 1, 1, angle);
        onCircle.x *= ratio;
        return static_cast<float>(360 - pointDirection({}, onCircle));
    };
    return {correct(angles.start), correct(angles.end)};
}

VxPoint rotatedExtents(VxPoint corner, VxPoint opposite, float cosine, float sine) {
    const double x = opposite.x - corner.x, y = opposite.y - corner.y;
    auto turned = [=](double dy) {
        const VxPoint point = VxPoint::fromDoubles(cosine * x - sine * dy, sine * x + cosine * dy);
        return VxPoint(std::abs(point.x), std::abs(point.y));
    };
    // Opposite corners differ only in sign, so two diagonals suffice: 100 by 50 turned by 90
    // degrees gives 50 by 100.
    const VxPoint one = turned(y), other = turned(-y);
    return {std::max(one.x, other.x), std::max(one.y, other.y)};
}

Quadrant QuadrantOf(VxPoint from, VxPoint to) {
    if (from.x < to.x && from.y < to.y) return Quadrant::rightBelow;
    if (from.x > to.x && from.y < to.y) return Quadrant::leftBelow;
    if (from.x > to.x && from.y > to.y) return Quadrant::leftAbove;
    // Points that share an x or a y also end up here.
    return Quadrant::rightAbove;
}

ArcCornerPair ArcCorners(Quadrant quadrant, VxPoint from, VxPoint to) {
    // If the quadrant fits the points, the pair is the top left and bottom right of their box,
    // with the bottom right first for rightBelow and leftAbove.
    switch (quadrant) {
        case Quadrant::rightBelow:
            return {to, from};
        case Quadrant::leftBelow:
            return {{to.x, from.y}, {from.x, to.y}};
        case Quadrant::leftAbove:
            return {from, to};
        case Quadrant::rightAbove:
            break;
    }
    return {{from.x, to.y}, {to.x, from.y}};
}

AngleRange QuadrantAngleRange(VxPoint from, VxPoint to) {
    switch (QuadrantOf(from, to)) {
        case Quadrant::leftAbove:
            return {0, 90};
        case Quadrant::leftBelow:
            return {90, 180};
        case Quadrant::rightBelow:
            return {180, 270};
        case Quadrant::rightAbove:
            break;
    }
    return {270, 360};
}

ArcSweep QuadrantStartSweep(Quadrant quadrant) {
    switch (quadrant) {
        case Quadrant::rightBelow:
            return {0, -90};
        case Quadrant::leftBelow:
            return {180, 90};
        case Quadrant::leftAbove:
            return {180, -90};
        case Quadrant::rightAbove:
            break;
    }
    return {360, 90};
}

int32_t EllipsePointAngle(int32_t left, int32_t top, int32_t width, int32_t height, VxPoint point) {
    constexpr double kFullTurn = 6.283184051513672;  // a little less, so that whole degrees stay whole
    const double x = point.x - (left + width / 2), up = top + height / 2 - point.y;
    const double radius = SqrtNewton(x * x + up * up);
    if (radius == 0) return 0;
    double cosine, before;
    // Each quarter measures from the axis where it begins: in a box of 100 by 100 at the origin,
    // (50, 100) is straight down, takes the 180 branch with a cosine of 0 and gives 270.
    if (up > 0) {
        cosine = x > 0 ? x : up;
        before = x > 0 ? 0 : 90;
    } else {
        cosine = x > 0 ? -up : -x;
        before = x > 0 ? 270 : 180;
    }
    return ToInt(ArcCos(cosine / radius) * 360 / kFullTurn + before);
}

}  // namespace kx
