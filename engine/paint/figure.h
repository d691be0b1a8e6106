// A shape on its way from the operation that asks for it to the pixels: what the brush fills, what the pen
// strokes, and which arrowheads its lines end in. The painter's operations and the replay of recorded paths
// make their figures here, from one kind of record each.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/paint/device_context.h"
#include "engine/paint/line_end.h"
#include "engine/paint/paint_path.h"
#include "engine/paint/path_recorder.h"
#include "engine/paint/pen_attributes.h"

namespace kx {

// A rectangle that need not lie on whole pixels.
struct PaintBox {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    PaintBox() = default;
    PaintBox(double l, double t, double r, double b) : left(l), top(t), right(r), bottom(b) {}
    explicit PaintBox(const VxRect& rect) : PaintBox(rect.left, rect.top, rect.right, rect.bottom) {}
    // Around at least one point.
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
};

struct Figure {
    struct Stroke {
        PaintPath path;
        double width;
    };
    struct Tip {
        Arrowhead arrowhead;
        PointD point;
        PointD behind;  // on the line, to tell the direction
    };

    // What gradients are laid out on, and what the figure turns about.
    PaintBox box;
    bool turnsAboutWholePixel = false;
    bool isRound = false;  // for gradients
    bool isCurve = false;  // no edge of the outline is a straight one

    PaintPath inside;
    bool isAliased = false;  // inside, in whole pixels
    std::vector<Stroke> strokes;
    std::vector<Tip> tips;
    LineCap cap = LineCap::butt;
    LineJoin join = LineJoin::miter;
};

enum class LineForm : uint8_t { open, arc, closed };

class FigureMaker {
public:
    // What is wanted of the figures; the rest stays empty.
    bool fills = false;
    bool strokes = false;
    bool isDashed = false;
    // One stroke for each line, whatever kind the pen has.
    bool singleLines = false;
    // As lines of one pixel. Not where colours are combined: a neighbour's edge would be there twice.
    bool fillsFlatPolygons = true;
    bool startArrowhead = true;
    bool endArrowhead = true;

    // Figures go on from the position and move it.
    FigureMaker(const PenAttributes& pen, const DrawingState& state, PointD& position)
        : m_pen(pen), m_state(state), m_position(position) {}

    Figure operator()(const LineRecord& line);
    Figure operator()(const PointsRecord& record);
    Figure operator()(const RectRecord& rect);
    Figure operator()(const RoundRectRecord& rect);
    Figure operator()(const EllipseRecord& ellipse);
    Figure operator()(const ArcRecord& arc);
    Figure operator()(const PolyPolygonRecord& polygons);
    // These two aren't figures.
    Figure operator()(const MoveRecord&) { return {}; }
    Figure operator()(const FigureMarker&) { return {}; }

    // A line of at least two points.
    Figure polyline(std::span<const PointD> line, LineForm form = LineForm::open);
    // The whole line of a figure that isn't closed, from the position if it goes on from there.
    std::vector<PointD> lineOf(const PathRecord& record);

private:
    // One of the parallel lines of a compound pen.
    struct Component {
        double offset;  // outwards, or sidewards from a straight line
        double width;
    };

    Figure polygon(std::span<const VxPoint> points);
    Figure polyBezier(const PointsRecord& record);
    std::vector<PointD> pointsOf(const PointsRecord& record) const;

    std::vector<Component> componentsOfLine() const;
    std::vector<Component> componentsOfShape() const;
    void addStroke(Figure& figure, PaintPath path, double width) const;
    CutLine cutLine(std::span<const PointD> line) const;
    // A line that stops where its arrowheads begin. If they take up all of an arc, a straight line joins them.
    void addOpenStroke(Figure& figure, std::span<const PointD> line, double width, bool isArc = false) const;
    void addTips(Figure& figure, std::span<const PointD> line) const;
    // Fills an area without width or height as a line of one pixel, unless the pen will outline it.
    void fillCollapsed(Figure& figure) const;
    // Moves what lies on the left or top edge of the page a pixel further in.
    double inSightX(double x) const { return x == m_state.pageCorner.x ? x + 1 : x; }
    double inSightY(double y) const { return y == m_state.pageCorner.y ? y + 1 : y; }
    // Thin lines have plain ends and corners.
    bool showsCapAndJoin() const { return m_pen.width > 1; }

    const PenAttributes& m_pen;
    const DrawingState& m_state;
    PointD& m_position;
};

}  // namespace kx
