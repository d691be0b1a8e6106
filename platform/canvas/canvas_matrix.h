// A 3 x 3 transformation matrix, with perspective.
#pragma once

#include <array>
#include <optional>
#include <span>

namespace kx {

struct CanvasPoint {
    double x = 0;
    double y = 0;
};

struct CanvasRect {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    double width() const { return right - left; }
    double height() const { return bottom - top; }
};

class CanvasMatrix {
public:
    CanvasMatrix() = default;  // the identity
    // x' = scaleX x + skewX y + moveX, y' = skewY x + scaleY y + moveY
    CanvasMatrix(double scaleX, double skewX, double moveX, double skewY, double scaleY, double moveY)
        : m_values{scaleX, skewX, moveX, skewY, scaleY, moveY, 0, 0, 1} {}
    // Maps one rectangle onto another.
    static CanvasMatrix fromRects(const CanvasRect& from, const CanvasRect& to);

    void reset() { *this = {}; }
    void setTranslate(double dx, double dy) { *this = {1, 0, dx, 0, 1, dy}; }
    void setScale(double sx, double sy) { *this = {sx, 0, 0, 0, sy, 0}; }
    void setRotate(double degrees);  // clockwise on the screen; quarter turns are exact
    // Applies first b, then a. The pre- functions add an operation before the existing ones, the others after
    // them.
    void setConcat(const CanvasMatrix& a, const CanvasMatrix& b);
    void preConcat(const CanvasMatrix& m) { setConcat(*this, m); }
    void postConcat(const CanvasMatrix& m) { setConcat(m, *this); }
    void postTranslate(double dx, double dy) { postConcat({1, 0, dx, 0, 1, dy}); }
    void postScale(double sx, double sy) { postConcat({sx, 0, 0, 0, sy, 0}); }
    void postRotate(double degrees);

    double operator[](int i) const { return m_values[i]; }  // row by row
    bool hasPerspective() const { return m_values[6] != 0 || m_values[7] != 0 || m_values[8] != 1; }
    bool keepsRectangles() const;
    // The scale factors of horizontal and vertical lines.
    CanvasPoint scale() const;
    double meanScale() const;  // of lines in all directions

    CanvasPoint map(CanvasPoint point) const;
    void mapPoints(std::span<CanvasPoint> points) const;
    CanvasRect mapRect(const CanvasRect& rect) const;  // the bounding box of the mapped rectangle
    // Returns false if areas shrink to less than 1/4096 of their size.
    bool invert(CanvasMatrix& inverse) const;
    // The exact inverse for any scale. No value if the matrix is singular.
    std::optional<CanvasMatrix> inverse() const;

private:
    std::array<double, 9> m_values{1, 0, 0, 0, 1, 0, 0, 0, 1};
};

inline CanvasPoint CanvasMatrix::map(CanvasPoint p) const {
    const auto& m = m_values;
    CanvasPoint mapped{m[0] * p.x + m[1] * p.y + m[2], m[3] * p.x + m[4] * p.y + m[5]};
    double depth = m[6] * p.x + m[7] * p.y + m[8];
    if (depth != 1 && depth != 0) {
        mapped.x /= depth;
        mapped.y /= depth;
    }
    return mapped;
}

}  // namespace kx
