/*
 * Cuts a series into slices by angle and works out their shape on the screen. CutSlices sets only
 * the angles and the explosion. PlaceSlices must then set hub and radius before arc, outline or
 * pointInSlice are of use; it leaves hole and squash as they are.
 */
#include "engine/sheet/chart/pie/slice.h"

namespace kx::chart {

Polygon Slice::arc(double from, double to, double shareOfRadius) const {
    // So that chords are within a tenth of a pixel of the circle.
    const double step = std::clamp(50 / std::sqrt(std::max(radius, 1.0)), 0.5, 10.0);
    // At radius 100 a step is 5 degrees, so a quarter turn takes 90 / 5 + 1 = 19 chords. The extra
    // one avoids a division by zero when the range is empty.
    const int32_t steps = ToInt(std::abs(to - from) / step) + 1;
    Polygon points;
    for (int32_t i = 0; i <= steps; ++i)
        points.push_back(at(std::lerp(from, to, 1.0 * i / steps), shareOfRadius));
    return points;
}

Polygon Slice::outline() const {
    Polygon points = arc(start, end());
    if (hole > 0) {
        // Runs backwards, so that the outline of a ring does not cross itself.
        const Polygon inner = arc(end(), start, hole);
        points.insert(points.end(), inner.begin(), inner.end());
    } else if (!isWhole()) {
        points.push_back(apex());
    }
    return points;
}

bool Slice::pointInSlice(Point point) const {
    const Point offset{point.x - apex().x, (point.y - apex().y) / squash};
    const double degrees = std::atan2(offset.x, -offset.y) * 180 / std::numbers::pi;
    // Wrapped into 0 to 360: for a slice that starts at 350, a bearing of 5 is 15 degrees along.
    const double along = degrees - start - 360 * std::floor((degrees - start) / 360);
    return offset.length() <= radius && offset.length() >= radius * hole && along <= sweep;
}

std::vector<int32_t> PointsWithValues(const SeriesValues& series) {
    std::vector<int32_t> points;
    for (int32_t point = 0; point < series.count(); ++point) {
        if (series.has(point)) points.push_back(point);
    }
    return points;
}

std::vector<Slice> CutSlices(const SeriesValues& series, const std::vector<int32_t>& points, double start,
                             double sweep) {
    double total = 0;
    for (int32_t point : points) total += std::abs(series.y[point]);
    std::vector<Slice> slices;
    // All values are zero, so there are no shares to divide by.
    if (total == 0) return slices;
    slices.reserve(points.size());
    for (int32_t point : points) {
        slices.push_back({point, start, std::abs(series.y[point]) / total * sweep,
                          series.model.explosionOf(point) / 100.0});
        start = slices.back().end();
    }
    return slices;
}

double RadiusForExplosion(const std::vector<Slice>& slices) {
    double farthest = 0;
    for (const Slice& slice : slices) {
        // Empty slices and a whole pie do not count, as neither needs room to move. An explosion
        // of 0.25 gives 0.8, since 0.8 * 1.25 = 1.
        if (slice.sweep > 0 && !slice.isWhole()) farthest = std::max(farthest, slice.explosion);
    }
    return 1 / (1 + farthest);
}

void PlaceSlices(std::vector<Slice>& slices, Point hub, double radius) {
    for (Slice& slice : slices) {
        slice.hub = hub;
        slice.radius = radius;
    }
}

}  // namespace kx::chart
