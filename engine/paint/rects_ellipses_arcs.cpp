// Rectangles, rounded ones, ellipses and arcs.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/paint/figure.h"

namespace kx {

namespace {

// Turns rectangles, rounded rectangles, ellipses and arcs into a Figure: a box for gradients and
// rotation, an inside path for the brush and stroke paths for the pen. Nothing is drawn here. The
// flags `fills` and `strokes` decide which paths are built, and componentsOfShape splits a
// compound pen into parallel lines, which the shapes place outside or inside their edge by an
// offset. An arc also takes the current position.
PaintBox Sorted(const VxRect& box) {
    return {double(std::min(box.left, box.right)), double(std::min(box.top, box.bottom)),
            double(std::max(box.left, box.right)), double(std::max(box.top, box.bottom))};
}

// No side passes the middle of the box.
PaintBox Grown(const PaintBox& box, double by) {
    // Growing a box from 0 to 10 by -8 takes max(-8, -5) = -5, so left and right meet at 5 instead
    // of crossing.
    double x = std::max(by, (box.left - box.right) / 2);
    double y = std::max(by, (box.top - box.bottom) / 2);
    return {box.left - x, box.top - y, box.right + x, box.bottom + y};
}

}  // namespace

// Whole pixels: the edges of thinner lines would be moved onto one another on some sides of a box.
std::vector<FigureMaker::Component> FigureMaker::componentsOfShape() const {
    // An offset is the distance of a line's centre from the edge of the shape, positive outwards.
    // A `twice` pen of width 9 gives lines of width 3 at 3 and -3, with a gap of 3 between them.
    const double u = m_pen.effectiveWidth;
    const auto component = [](double offset, double width) {
        return Component{std::round(offset), std::max(1.0, std::round(width))};
    };
    switch (singleLines ? LineKind::single : m_pen.kind) {
        case LineKind::twice:
            return {component(u / 3, u / 3), component(-u / 3, u / 3)};
        case LineKind::thickThin:
            return {component(u / 5, u * 2 / 5), component(-u * 2 / 5, u / 5)};
        case LineKind::thinThick:
            return {component(u * 2 / 5, u / 5), component(-u / 5, u * 2 / 5)};
        case LineKind::triple:
            return {component(u / 2, u / 6), component(0, u / 3), component(-u / 2, u / 6)};
        default:
            return {{0, double(m_pen.width)}};
    }
}

Figure FigureMaker::operator()(const RectRecord& rect) {
    Figure figure;
    figure.box = Sorted(rect.box);
    const PaintBox& box = figure.box;
    // A box without any extent yields a figure with no paths, for which paint returns false. A box
    // with just one side of zero goes on.
    if (box.left == box.right && box.top == box.bottom) return figure;

    if (fills && figure.inside.addLineOrRect(rect.box, m_state.pageCorner) == PathExtent::line)
        fillCollapsed(figure);
    if (strokes) {
        // `figure.box` keeps the real corners, because it sets the centre of rotation and the
        // extent of gradients. This adjusted copy serves the outline.
        PaintBox outline(inSightX(box.left), inSightY(box.top), inSightX(box.right), inSightY(box.bottom));
        for (const Component& part : componentsOfShape()) {
            PaintBox grown = Grown(outline, part.offset);
            PaintPath path;
            path.addRectD(grown.left, grown.top, grown.right, grown.bottom);
            addStroke(figure, std::move(path), part.width);
        }
    }
    return figure;
}

Figure FigureMaker::operator()(const RoundRectRecord& rect) {
    Figure figure;
    figure.box = Sorted(rect.box);
    const PaintBox& box = figure.box;
    figure.alignment = PixelAlignment::both;
    double rx = rect.radiusX(), ry = rect.radiusY();
    if (fills) figure.inside.addRoundRect(box.left, box.top, box.right, box.bottom, rx, ry);
    if (strokes) {
        PaintBox outline(inSightX(box.left), inSightY(box.top), box.right, box.bottom);
        for (const Component& part : componentsOfShape()) {
            PaintBox grown = Grown(outline, part.offset);
            PaintPath path;
            // The radii change with the offset to keep the lines parallel in the corners: 10
            // becomes 13 at offset 3 and 7 at -3. A radius of 2 at -3 stops at 0, a square corner.
            path.addRoundRect(grown.left, grown.top, grown.right, grown.bottom,
                              std::max(0.0, rx + part.offset), std::max(0.0, ry + part.offset));
            addStroke(figure, std::move(path), part.width);
        }
    }
    return figure;
}

Figure FigureMaker::operator()(const EllipseRecord& ellipse) {
    Figure figure;
    figure.box = Sorted(ellipse.box);
    figure.isRound = true;
    if (fills) figure.inside.addEllipse(Oval(ellipse.box));
    if (strokes) {
        const std::vector<Component> parts = componentsOfShape();
        // Short edges would be seen to move, and so would parallel lines of different widths.
        figure.alignment = parts.size() > 1 ? PixelAlignment::none : PixelAlignment::line;
        for (const Component& part : parts) {
            PaintPath path;
            path.addEllipse(Oval(ellipse.box).grown(part.offset));
            addStroke(figure, std::move(path), part.width);
        }
    }
    return figure;
}

Figure FigureMaker::operator()(const ArcRecord& arc) {
    // Saved before the first FlattenArc call, so that each parallel line below is computed from
    // the same starting position.
    PointD start = m_position;
    std::vector<PointD> line = FlattenArc(arc, m_position);
    Figure figure;
    figure.isRound = true;
    figure.alignment = PixelAlignment::both;
    PaintPath path;
    path.addPolyline(line, arc.type == ArcRecord::pie);
    // The box surrounds the flattened points, not the whole ellipse, so a short arc turns about
    // the middle of its visible part.
    figure.box = PaintBox::around(std::span<const PointD>(line));

    if (strokes && arc.type == ArcRecord::pie) {
        addStroke(figure, path, m_pen.width);
    } else if (strokes) {
        if (showsCapAndJoin()) figure.cap = m_pen.cap;
        std::vector<Component> parts = componentsOfShape();
        // An arc that continues from the current position is one line of the pen's width, even
        // with a compound pen.
        if (arc.type == ArcRecord::fromCurrentPoint) parts = {{0, double(m_pen.width)}};
        for (const Component& part : parts) {
            PointD position = start;
            addOpenStroke(figure, FlattenArc(arc, position, part.offset), part.width, true);
        }
        addTips(figure, line);
    }
    // Moved last, because the outline of a pie is made from the same path above.
    if (fills) figure.inside = std::move(path);
    return figure;
}

}  // namespace kx
