// An outline of lines and curves, to be filled, stroked or used as a clip.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/canvas/canvas_matrix.h"

namespace kx {

class CanvasPath {
public:
    enum class Verb : uint8_t { move, line, cubic, close };  // a cubic takes three points, close none
    enum class FillRule : uint8_t { winding, evenOdd };

    void moveTo(double x, double y) { add(Verb::move, {x, y}); }
    void lineTo(double x, double y) { add(Verb::line, {x, y}); }
    void cubicTo(double x1, double y1, double x2, double y2, double x, double y);
    void close() { m_verbs.push_back(Verb::close); }
    void addRect(const CanvasRect& rect);
    void addPath(const CanvasPath& other);
    void transform(const CanvasMatrix& matrix) { matrix.mapPoints(m_points); }
    void reserve(size_t points) { m_verbs.reserve(points + 1), m_points.reserve(points); }
    void setFillRule(FillRule rule) { m_fillRule = rule; }

    bool isEmpty() const { return m_verbs.empty(); }
    FillRule fillRule() const { return m_fillRule; }
    const std::vector<Verb>& verbs() const { return m_verbs; }
    const std::vector<CanvasPoint>& points() const { return m_points; }
    std::span<CanvasPoint> movablePoints() { return m_points; }
    CanvasRect bounds() const;  // of all points, including control points
    // The path as a rectangle, if it is an axis-aligned one.
    std::optional<CanvasRect> asRect() const;

private:
    void add(Verb verb, CanvasPoint point) {
        m_verbs.push_back(verb);
        m_points.push_back(point);
    }

    std::vector<Verb> m_verbs;
    std::vector<CanvasPoint> m_points;
    FillRule m_fillRule = FillRule::winding;
};

}  // namespace kx
