// Rotates flat points in space and projects them in perspective: tilted pictures and outlines of shapes.
#pragma once

#include <span>

namespace kx {

struct PointF {
    float x = 0;
    float y = 0;
};

// A 4 x 4 matrix. `m_bActive` is unset for the identity, `m_bAffine` while the last row is that of the
// identity.
struct Transform3D {
    bool m_bActive = false;
    bool m_bAffine = true;
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    void reset() { *this = {}; }
    void apply(double& x, double& y, double& z) const;
};

// The rotation of a flat figure about its origin and the camera's field of view, all in degrees. Without a
// field of view there is no perspective.
struct Tilt {
    double x = 0;
    double y = 0;
    double z = 0;
    double fieldOfView = 0;
};

class Transform3DSet {
public:
    // The perspective depends on the size of what is shown: `resolution` in dots per inch, `zoom` in percent.
    void setup(PointF origin, const Tilt& tilt, int resolution, int zoom);
    void applyAll(std::span<PointF> points) const;

private:
    PointF m_origin;
    Transform3D m_aboutX, m_aboutY, m_aboutZ, m_perspective;
};

// Moves the corners of a rectangle to where they appear when it is tilted about `centre`.
void ProjectRectCorners(std::span<PointF, 4> corners, PointF centre, const Tilt& tilt, int resolution,
                        int zoom);

}  // namespace kx
