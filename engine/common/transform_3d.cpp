/*
 * Tilts flat points about an origin and projects them as a camera sees them. The setup comes
 * first: it resets all matrices, then fills those whose angle is not zero. The points then pass
 * through the matrices one after another, relative to the origin, and are written back in place;
 * an inactive matrix changes nothing.
 */
#include "engine/common/transform_3d.h"

#include "engine/common/maths.h"

namespace kx {
namespace {

constexpr double kRadians = 0.017453292;
constexpr double kTwipsToPixels = 144000;  // twips in an inch, times 100 percent
constexpr double kEyeDistance = 8820;      // twips

// Turns the plane of the two given axes.
void SetRotation(Transform3D& transform, int first, int second, double degrees) {
    if (degrees == 0) return;
    const auto cosine = static_cast<float>(CosApprox(degrees * kRadians));
    const auto sine = static_cast<float>(SinApprox(degrees * kRadians));
    transform.m_bActive = true;
    transform.m[first][first] = transform.m[second][second] = cosine;
    transform.m[first][second] = -sine;
    transform.m[second][first] = sine;
}

}  // namespace

void Transform3D::apply(double& x, double& y, double& z) const {
    if (!m_bActive) return;
    // The coordinates are captured by value, and the rows are computed before a result is stored,
    // since each row needs the old three.
    const auto row = [=, this](int i) { return m[i][0] * x + m[i][1] * y + m[i][2] * z + m[i][3]; };
    const double w = m_bAffine ? 1 : row(3);
    const double transformed[] = {row(0), row(1), row(2)};
    const double divisor = w == 0 ? 1 : w;
    x = transformed[0] / divisor;
    y = transformed[1] / divisor;
    z = transformed[2] / divisor;
}

void Transform3DSet::setup(PointF origin, const Tilt& tilt, int resolution, int zoom) {
    *this = {};
    m_origin = origin;
    SetRotation(m_aboutX, 1, 2, tilt.x);
    SetRotation(m_aboutY, 2, 0, tilt.y);
    SetRotation(m_aboutZ, 0, 1, tilt.z);

    // At 96 dpi and 100 percent this is 9600 / 144000 * 8820 = 588 pixels.
    const double pixels = resolution * static_cast<double>(zoom) / kTwipsToPixels * kEyeDistance;
    if (tilt.fieldOfView == 0 || pixels == 0) return;
    m_perspective.m_bActive = true;
    m_perspective.m_bAffine = false;
    m_perspective.m[2][2] = 0;
    // The last row now gives w = 1 - z * tan / pixels. With 90 degrees and 588 pixels, a point at
    // z = 294 gets w = 0.5 and moves to twice its distance from the origin.
    m_perspective.m[3][2] = static_cast<float>(-TanApprox(tilt.fieldOfView * kRadians / 2) / pixels);
}

void Transform3DSet::applyAll(std::span<PointF> points) const {
    for (PointF& point : points) {
        double x = point.x - m_origin.x, y = point.y - m_origin.y, z = 0;
        // Rotations do not commute, so another order gives another picture. The perspective is
        // last because it needs the final z.
        for (const Transform3D* step : {&m_aboutY, &m_aboutX, &m_aboutZ, &m_perspective})
            step->apply(x, y, z);
        point = {static_cast<float>(m_origin.x + x), static_cast<float>(m_origin.y + y)};
    }
}

void ProjectRectCorners(std::span<PointF, 4> corners, PointF centre, const Tilt& tilt, int resolution,
                        int zoom) {
    Transform3DSet transforms;
    transforms.setup(centre, tilt, resolution, zoom);
    transforms.applyAll(corners);
}

}  // namespace kx
