// A chain of affine and perspective transforms of flat points, as the shadows of shapes need it.
#pragma once

#include <array>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

// A 3 x 3 matrix. Results are truncated to integers.
class Transform2D {
public:
    // The identity.
    void reset() { *this = {}; }
    // x' = a x + b y + c, y' = d x + e y + f
    void setAffine(float a, float b, float c, float d, float e, float f);
    // Perspective, for a view at `resolution` dots per inch and `zoom` percent.
    void setPerspective2D(float depthX, float depthY, int resolution, int zoom);
    VxPoint apply(VxPoint point) const;

private:
    bool m_bActive = false;
    bool m_bAffine = true;
    float m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
};

struct TransformChain2D {
    std::array<Transform2D, 8> steps;

    VxPoint apply(VxPoint point) const;
    void applyAll(std::span<VxPoint> points) const;
};

}  // namespace kx
