/*
 * Moves a point through eight steps in order, each working on the result of the one before.
 * Setting a step replaces what it held, and one that was not set returns the point unchanged.
 */
#include "engine/common/transform_2d.h"

namespace kx {

void Transform2D::setAffine(float a, float b, float c, float d, float e, float f) {
    *this = {};
    m_bActive = true;
    const float rows[2][3] = {{a, b, c}, {d, e, f}};
    for (int i = 0; i < 2; ++i)
        for (int k = 0; k < 3; ++k) m[i][k] = rows[i][k];
}

void Transform2D::setPerspective2D(float depthX, float depthY, int resolution, int zoom) {
    *this = {};
    const float size = static_cast<float>(resolution) * static_cast<float>(zoom);
    // The step stays inactive, as the terms below would divide by 0.
    if (size == 0) return;
    m_bActive = true;
    m_bAffine = false;
    m[2][0] = static_cast<float>(2.2 * depthX / size);
    m[2][1] = static_cast<float>(2.2 * depthY / size);
}

VxPoint Transform2D::apply(VxPoint point) const {
    if (!m_bActive) return point;
    const auto row = [&](int i) { return point.x * m[i][0] + point.y * m[i][1] + m[i][2]; };
    const VxPoint moved = VxPoint::fromDoubles(row(0), row(1));
    // Perspective divides by w, which grows with the position: with m[2][0] = 0.22 and x = 10, y =
    // 0 it is 3.2. At w = 0 the point stays undivided.
    const double w = m_bAffine ? 1 : row(2);
    return w == 1 || w == 0 ? moved : VxPoint::fromDoubles(moved.x / w, moved.y / w);
}

VxPoint TransformChain2D::apply(VxPoint point) const {
    for (const Transform2D& step : steps) point = step.apply(point);
    return point;
}

void TransformChain2D::applyAll(std::span<VxPoint> points) const {
    for (VxPoint& point : points) point = apply(point);
}

}  // namespace kx
