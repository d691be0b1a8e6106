/*
 * Maps points of the unit box to the screen, and decides which faces show and how dark they are.
 * The constructor fixes the angles; setupBox or setupBoxToFill must follow before toDevice, eye or
 * shadeFace are used, since they set the proportions, the eye, the scale and the origin. A point
 * is centred and stretched to the proportions, flattened by project, and then scaled and moved
 * into the rectangle with y turned downwards.
 */
#include "engine/sheet/chart/solid/projection.h"

namespace kx::chart {

namespace {

constexpr double kFarAway = 1e6;

Point3 Cross(Point3 a, Point3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Point3 CornerOfBox(int corner) { return {1.0 * (corner & 1), 1.0 * (corner >> 1 & 1), 1.0 * (corner >> 2)}; }

}  // namespace

xlsChart3DProjection::xlsChart3DProjection(const xlsChartView3D& view)
    : m_hasPerspective(view.perspectiveMode),
      m_isShaded(view.shading),
      m_fieldOfView(std::clamp(view.perspective, 0, 100)),
      m_fSinRotation(std::sin(Radians(view.rotation % 360))),
      m_fCosRotation(std::cos(Radians(view.rotation % 360))),
      m_fSinElevation(std::sin(Radians(std::clamp(view.elevation, -90, 90)))),
      m_fCosElevation(std::cos(Radians(std::clamp(view.elevation, -90, 90)))) {
    // With axes at right angles the front face always stays in front.
    if (!m_hasPerspective) m_fCosRotation = std::abs(m_fCosRotation);
}

Point3 xlsChart3DProjection::toModel(Point3 place) const {
    return {(place.x - 0.5) * m_size.x, (place.y - 0.5) * m_size.y, (place.z - 0.5) * m_size.z};
}

// Turns about the upright axis first and then tilts. At elevation 90 without rotation, (x, y, z)
// becomes (x, z, -y), so the top of the box faces the viewer.
Point3 xlsChart3DProjection::rotatePoint(Point3 model) const {
    const double deep = m_fCosRotation * model.z - m_fSinRotation * model.x;
    return {m_fCosRotation * model.x + m_fSinRotation * model.z,
            m_fCosElevation * model.y + m_fSinElevation * deep,
            m_fCosElevation * deep - m_fSinElevation * model.y};
}

Point xlsChart3DProjection::project(Point3 model) const {
    // Depth becomes a mere shift: at elevation 30, a point that is deeper by 1 appears 0.5 higher.
    if (!m_hasPerspective) return {model.x + m_fSinRotation * model.z, model.y + m_fSinElevation * model.z};
    const Point3 turned = rotatePoint(model);
    return Point{turned.x, turned.y} *
           (m_fEyeDistance > 0 ? m_fEyeDistance / (m_fEyeDistance + turned.z) : 1);
}

Point xlsChart3DProjection::measure(Point3 size) {
    m_size = size;
    m_fEyeDistance = 0;
    if (m_hasPerspective && m_fieldOfView > 0) {
        // Half the diagonal keeps every corner in front of the eye, so the divisor in project
        // stays positive.
        m_fEyeDistance =
            std::sqrt(size.dot(size)) / 2 + std::max(size.x, size.y) / std::tan(Radians(m_fieldOfView) / 2);
    }
    // Points along this direction hide each other. With right-angled axes, a step along it cancels
    // the shift by depth: sin - sin * 1 = 0.
    const Point3 towardsEye = m_hasPerspective ? Point3{m_fSinRotation * m_fCosElevation, m_fSinElevation,
                                                        -m_fCosRotation * m_fCosElevation}
                                               : Point3{m_fSinRotation, m_fSinElevation, -1};
    const Point3 eye = towardsEye * (m_fEyeDistance > 0 ? m_fEyeDistance : kFarAway);
    m_eye = {eye.x / size.x + 0.5, eye.y / size.y + 0.5, eye.z / size.z + 0.5};

    Point low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (int corner = 0; corner < 8; ++corner) {
        const Point seen = project(toModel(CornerOfBox(corner)));
        low = {std::min(low.x, seen.x), std::min(low.y, seen.y)};
        high = {std::max(high.x, seen.x), std::max(high.y, seen.y)};
    }
    m_middle = (low + high) * 0.5;
    return high - low;
}

void xlsChart3DProjection::setupBox(Point3 size, const SheetRect& fit) {
    const Point extent = measure(size);
    m_fScale = std::min(fit.width / extent.x, fit.height / extent.y);
    m_origin = CentreOf(fit);
}

void xlsChart3DProjection::setupBoxToFill(const std::function<double(double)>& depthOf,
                                          const SheetRect& fit) {
    constexpr int32_t kHalvings = 16;

    double low = 0.15, high = 5;
    // The bisection relies on the box looking taller, relative to its width, as the height grows.
    // 16 halvings narrow the range of 4.85 to less than 0.0001. setupBox then measures again,
    // since the last trial may have left another height in the members.
    for (int32_t step = 0; step < kHalvings; ++step) {
        const double height = (low + high) / 2;
        const Point extent = measure({1, height, depthOf(height)});
        (extent.y * fit.width > extent.x * fit.height ? high : low) = height;
    }
    setupBox({1, low, depthOf(low)}, fit);
}

Point xlsChart3DProjection::toDevice(Point3 place) const {
    const Point seen = (project(toModel(place)) - m_middle) * m_fScale;
    return m_origin + Point{seen.x, -seen.y};
}

Polygon xlsChart3DProjection::toDevice(std::span<const Point3> places) const {
    Polygon points;
    for (Point3 place : places) points.push_back(toDevice(place));
    return points;
}

std::optional<int32_t> xlsChart3DProjection::shadeFace(std::span<const Point3> corners,
                                                       std::optional<Point3> inside) const {
    // From above and a little to the left of the viewer.
    constexpr Point3 kLight{-0.25, 0.55, -0.8};
    constexpr double kDarkest = 175, kLightest = 95;

    const Point3 first = toModel(corners[0]);
    Point3 normal;
    // Adds up a fan of triangles, so corners that coincide contribute nothing; a face without area
    // ends up with length 0.
    for (size_t i = 2; i < corners.size(); ++i) {
        normal = normal + Cross(toModel(corners[i - 1]) - first, toModel(corners[i]) - first);
    }
    const double length = std::sqrt(normal.dot(normal)), facing = normal.dot(toModel(m_eye) - first);
    // Reversing the corners changes the sign of both factors, so their order does not matter. The
    // product is negative when the eye and `inside` are on the same side of the face.
    if (length == 0 || (inside && facing * normal.dot(first - toModel(*inside)) < 0)) return {};
    if (!m_isShaded) return 0;
    // The normal is pointed towards the eye and turned into the viewer's frame, so the light moves
    // with the viewer. A face straight towards the viewer gives 0.8 and the shade 95; 0.4 gives
    // 135, and 0 or less gives 175.
    const double lit = rotatePoint(normal * (std::copysign(1.0, facing) / length)).dot(kLight);
    return RoundToInt(std::lerp(kDarkest, kLightest, std::clamp(lit / 0.8, 0.0, 1.0)));
}

}  // namespace kx::chart
