// The projection of a 3-D chart's box to the screen. Coordinates in the box run from 0 to 1: x to the right,
// y upwards, z away from the front. With axes at right angles the front is not distorted, and deeper points
// are shifted.
#pragma once

#include <functional>

#include "engine/sheet/chart/model/chart_data.h"
#include "engine/sheet/chart/view/geometry.h"

namespace kx::chart {

struct Point3 {
    double x = 0, y = 0, z = 0;

    friend Point3 operator+(Point3 a, Point3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Point3 operator-(Point3 a, Point3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Point3 operator*(Point3 a, double factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
    double dot(Point3 other) const { return x * other.x + y * other.y + z * other.z; }
};

class xlsChart3DProjection {
public:
    explicit xlsChart3DProjection(const xlsChartView3D& view);

    // Fits a box of these proportions into the middle of the rectangle.
    void setupBox(Point3 size, const SheetRect& fit);
    // The same, with the height with which it fills the rectangle best. `depthOf` returns the depth for a
    // height; the width is 1.
    void setupBoxToFill(const std::function<double(double)>& depthOf, const SheetRect& fit);

    Point toDevice(Point3 place) const;
    Polygon toDevice(std::span<const Point3> places) const;
    // The viewer's position, in coordinates of the box; far away without perspective.
    Point3 eye() const { return m_eye; }

    // The shade of a flat face (see Painter::pendingShade). Its front is the side away from the point
    // `inside`; nothing is returned when the viewer sees only its back. Without `inside`, both sides are
    // visible.
    std::optional<int32_t> shadeFace(std::span<const Point3> corners, std::optional<Point3> inside) const;

private:
    Point3 toModel(Point3 place) const;
    Point3 rotatePoint(Point3 model) const;
    // With y upwards, before it is scaled and moved.
    Point project(Point3 model) const;
    // Sets the members that depend only on the proportions. Returns the size of the projected box.
    Point measure(Point3 size);

    bool m_hasPerspective;
    bool m_isShaded;
    double m_fieldOfView;
    double m_fSinRotation, m_fCosRotation, m_fSinElevation, m_fCosElevation;

    Point3 m_size{1, 1, 1};
    double m_fEyeDistance = 0;  // from the middle of the box; 0 for parallel lines
    Point3 m_eye;
    Point m_middle;
    double m_fScale = 1;
    Point m_origin;
};

}  // namespace kx::chart
