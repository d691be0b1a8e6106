// The transform of the canvas and of what is drawn on it: three by three numbers, so that it can also put a
// figure into perspective.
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
    CanvasMatrix() = default;  // changes nothing
    // x' = scaleX x + skewX y + moveX, y' = skewY x + scaleY y + moveY
    CanvasMatrix(double scaleX, double skewX, double moveX, double skewY, double scaleY, double moveY)
        : m_values{scaleX, skewX, moveX, skewY, scaleY, moveY, 0, 0, 1} {}
    // Maps one rectangle onto another.
    static CanvasMatrix fromRects(const CanvasRect& from, const CanvasRect& to);

    void reset() { *this = {}; }
    void setTranslate(double dx, double dy) { *this = {1, 0, dx, 0, 1, dy}; }
    void setScale(double sx, double sy) { *this = {sx, 0, 0, 0, sy, 0}; }
    void setRotate(double degrees);  // clockwise on the screen; quarter turns are exact
    // First b, then a. The pre- operations take place before what the matrix does already, the others after
    // it.
    void setConcat(const CanvasMatrix& a, const CanvasMatrix& b);
    void preConcat(const CanvasMatrix& m) { setConcat(*this, m); }
    void postConcat(const CanvasMatrix& m) { setConcat(m, *this); }
    void postTranslate(double dx, double dy) { postConcat({1, 0, dx, 0, 1, dy}); }
    void postScale(double sx, double sy) { postConcat({sx, 0, 0, 0, sy, 0}); }
    void postRotate(double degrees);

    double operator[](int i) const { return m_values[i]; }  // row by row
    bool hasPerspective() const { return m_values[6] != 0 || m_values[7] != 0 || m_values[8] != 1; }
    bool keepsRectangles() const;
    // How much longer a horizontal and a vertical line become.
    CanvasPoint scale() const;
    double meanScale() const;  // of lines in all directions

    CanvasPoint map(CanvasPoint point) const;
    void mapPoints(std::span<CanvasPoint> points) const;
    CanvasRect mapRect(const CanvasRect& rect) const;  // what holds the mapped rectangle
    // False when areas shrink to less than 1/4096 of their size: too little to find back from.
    bool invert(CanvasMatrix& inverse) const;
    // The way back, however small or large the matrix draws. None when it flattens everything.
    std::optional<CanvasMatrix> inverse() const;

private:
    std::array<double, 9> m_values{1, 0, 0, 0, 1, 0, 0, 0, 1};
};

}  // namespace kx
