// A slice of a pie or of a ring, on the screen. Angles are degrees clockwise from the top.
#pragma once

#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/view/geometry.h"

namespace kx::chart {

struct Slice {
    int32_t point = 0;
    double start = 0;
    double sweep = 0;
    double explosion = 0;  // of the radius

    Point hub;  // the centre of the whole pie
    double radius = 0;
    double hole = 0;    // the share of the radius that a ring leaves free
    double squash = 1;  // the vertical scale when the pie is tilted

    double middle() const { return start + sweep / 2; }
    double end() const { return start + sweep; }
    bool isWhole() const { return sweep > 360 - 1e-6; }
    // Its own centre, which explosion moves.
    Point apex() const { return hub + toScreen(middle(), isWhole() ? 0 : explosion); }
    Point at(double degrees, double shareOfRadius = 1) const {
        return apex() + toScreen(degrees, shareOfRadius);
    }
    // The middle of its rim, where `direction` is the bearing of its middle.
    Point rimAt(Point direction) const {
        const double distance = radius * (isWhole() ? 1 : 1 + explosion);
        return hub + Point{direction.x, direction.y * squash} * distance;
    }
    Polygon arc(double from, double to, double shareOfRadius = 1) const;
    Polygon outline() const;
    bool pointInSlice(Point point) const;

private:
    Point toScreen(double degrees, double shareOfRadius) const {
        const Point direction = Bearing(degrees) * (radius * shareOfRadius);
        return {direction.x, direction.y * squash};
    }
};

// One slice for each of the points, in proportion to its magnitude, from the angle `start` on; `sweep` is
// their total. PlaceSlices sets their position.
std::vector<Slice> CutSlices(const SeriesValues& series, const std::vector<int32_t>& points, double start,
                             double sweep = 360);
std::vector<int32_t> PointsWithValues(const SeriesValues& series);
// The radius with which the exploded slices stay within a circle of radius 1.
double RadiusForExplosion(const std::vector<Slice>& slices);
void PlaceSlices(std::vector<Slice>& slices, Point hub, double radius);

}  // namespace kx::chart
