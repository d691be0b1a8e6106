// Converts drawing operations to outlines: the area for the brush, the strokes for the pen, and the
// arrowheads. Used for direct drawing and for the replay of recorded paths.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/paint/device_context.h"
#include "engine/paint/line_end.h"
#include "engine/paint/paint_path.h"
#include "engine/paint/path_recorder.h"
#include "engine/paint/pen_attributes.h"
#include "engine/paint/raster/stroke_outline.h"

namespace kx {

// A rectangle with fractional coordinates.
struct PaintBox {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    PaintBox() = default;
    PaintBox(double l, double t, double r, double b) : left(l), top(t), right(r), bottom(b) {}
    explicit PaintBox(const VxRect& rect) : PaintBox(rect.left, rect.top, rect.right, rect.bottom) {}
    // The bounding box of at least one point.
    template <typename Point>
    static PaintBox around(std::span<const Point> points) {
        auto left = points[0].x, top = points[0].y, right = left, bottom = top;
        for (const Point& point : points) {
            left = std::min(left, point.x);
            top = std::min(top, point.y);
            right = std::max(right, point.x);
            bottom = std::max(bottom, point.y);
        }
        return PaintBox(left, top, right, bottom);
    }

    bool isPoint() const { return left == right && top == bottom; }
};

struct Figure {
    struct Stroke {
        PaintPath path;
        double width;
    };
    struct Tip {
        Arrowhead arrowhead;
        PointD point;
        PointD behind;  // a point on the line, which determines the direction
    };

    // The box for gradients, whose centre is the centre of the rotation.
    PaintBox box;
    bool turnsAboutWholePixel = false;
    bool isRound = false;  // for gradients
    // What has curves is moved as a whole, so that they go on from its edges.
    PixelAlignment alignment = PixelAlignment::edges;

    PaintPath inside;
    bool isAliased = false;  // the inside is filled without antialiasing
    std::vector<Stroke> strokes;
    std::vector<Tip> tips;
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::miter;
};

enum class LineForm : uint8_t { open, arc, closed };

class FigureMaker {
public:
    // The requested parts of the figures; the others stay empty.
    bool fills = false;
    bool strokes = false;
    bool isDashed = false;
    // One stroke for each line, even if the pen has parallel lines.
    bool singleLines = false;
    // Draws polygons without an area as lines of one pixel. Must be false if colours are combined, because
    // common edges of neighbours would be drawn twice.
    bool fillsFlatPolygons = true;
    bool startArrowhead = true;
    bool endArrowhead = true;

    // Figures may start at `position`, and update it.
    FigureMaker(const PenAttributes& pen, const DrawingState& state, PointD& position)
        : m_pen(pen), m_state(state), m_position(position) {}

    Figure operator()(const LineRecord& line);
    Figure operator()(const PointsRecord& record);
    Figure operator()(const RectRecord& rect);
    Figure operator()(const RoundRectRecord& rect);
    Figure operator()(const EllipseRecord& ellipse);
    Figure operator()(const ArcRecord& arc);
    Figure operator()(const PolyPolygonRecord& polygons);
    // These two records produce no figures.
    Figure operator()(const MoveRecord&) { return {}; }
    Figure operator()(const FigureMarker&) { return {}; }

    // A line of at least two points.
    Figure polyline(std::span<const PointD> line, LineForm form = LineForm::open);
    // The complete line of an open figure, including the current position if it continues from there.
    std::vector<PointD> lineOf(const PathRecord& record);

private:
    // One of the parallel lines of a compound pen.
    struct Component {
        double offset;  // outwards, or sideways for a straight line
        double width;
    };

    Figure polygon(std::span<const VxPoint> points);
    Figure polyBezier(const PointsRecord& record);
    std::vector<PointD> pointsOf(const PointsRecord& record) const;

    std::vector<Component> componentsOfLine() const;
    std::vector<Component> componentsOfShape() const;
    void addStroke(Figure& figure, PaintPath path, double width) const;
    bool hasTips() const { return (startArrowhead && m_pen.start) || (endArrowhead && m_pen.end); }
    CutLine cutLine(std::span<const PointD> line) const;
    // Adds a line that is shortened for its arrowheads. If nothing is left of an arc, they are joined by a
    // straight line.
    void addOpenStroke(Figure& figure, std::span<const PointD> line, double width, bool isArc = false) const;
    void addTips(Figure& figure, std::span<const PointD> line) const;
    // Fills an area without width or height as a line of one pixel, unless the pen will outline it.
    void fillCollapsed(Figure& figure) const;
    // Moves coordinates on the left or top edge of the page inwards by one pixel.
    double inSightX(double x) const { return x == m_state.pageCorner.x ? x + 1 : x; }
    double inSightY(double y) const { return y == m_state.pageCorner.y ? y + 1 : y; }
    // Thin lines have simple caps and joins.
    bool showsCapAndJoin() const { return m_pen.width > 1; }

    const PenAttributes& m_pen;
    const DrawingState& m_state;
    PointD& m_position;
};

}  // namespace kx
