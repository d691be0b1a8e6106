/*
 * Draws lines, boxes, ellipses, arcs and polylines by turning the attributes of a stroke into a
 * pen for the raster painter. Each drawing method makes a StrokeTool, which fills its pen through
 * setupPen and keeps it selected until the method returns. The figures arrive in pixels, so only
 * the width of the line is converted from twips. A quarter arc is first widened to the box of its
 * whole ellipse and then drawn as an arc by angles.
 */
#include "engine/xwp/drawing/stroke.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/paint/tool_selection.h"
#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

namespace {

// The highest style passed on to the pen; with 10 or more, setupPen chooses kPenNone.
constexpr int32_t kLastPenStyle = 9;

// Selects a pen into the painter while it lives.
class StrokeTool {
public:
    StrokeTool(const CStrokeAttr& stroke, const FrameDrawing& drawing)
        : m_selection(drawing.painter, makePen(stroke, drawing)) {}

    RasterPen& pen() { return m_pen; }

private:
    RasterPen& makePen(const CStrokeAttr& stroke, const FrameDrawing& drawing) {
        stroke.setupPen(m_pen, drawing);
        return m_pen;
    }

    // Must stand before m_selection: members are initialized in this order, and makePen fills the
    // pen while m_selection is being built. On destruction the selection ends first, while the pen
    // still exists.
    RasterPen m_pen;
    PenSelection m_selection;
};

}  // namespace

void CStrokeAttr::setArrowTypes(ArrowheadType startType, ArrowheadType endType) {
    start.type = startType;
    end.type = endType;
    // equals compares the arrowheads whole, so a leftover size would make two lines without arrows
    // differ. With an arrow at one end, both sizes stay.
    if (startType == ArrowheadType::none && endType == ArrowheadType::none) start = end = {};
}

bool CStrokeAttr::equals(const CStrokeAttr& other) const {
    return style == other.style && kind == other.kind && color == other.color && width == other.width &&
           start == other.start && end == other.end;
}

int32_t CStrokeAttr::getPixelWidth(const CDrawParams& view) const {
    // The default of 5 twips is a third of a pixel at 96 dpi and full size, and is raised to 1. A
    // width given in pixels is returned as it is.
    return pixelWidth ? width : std::max(TwipsToPixels(width, view.dpiX, view.zoom), 1);
}

void CStrokeAttr::setupPen(RasterPen& pen, const FrameDrawing& drawing) const {
    const CDrawParams& view = drawing.view;
    const bool isDrawn = isVisible() && style <= kLastPenStyle;
    pen.setAll(isDrawn ? int32_t{style} : kPenNone, getPixelWidth(view), color);
    pen.setLineKind(LineKind{kind});
    pen.opacity = opacity;
    pen.cap = cap;
    pen.join = join;
    pen.start = start;
    pen.end = end;
    pen.setZoomPercent(view.zoom, view.dpiX);
}

void CStrokeAttr::drawLine(const FrameDrawing& drawing, VxPoint from, VxPoint to) const {
    // The tool needs a name: a temporary would end the selection before the painter is called.
    StrokeTool tool(*this, drawing);
    drawing.painter.drawLine(from.x, from.y, to.x, to.y);
}

void CStrokeAttr::drawRect(const FrameDrawing& drawing, const VxRect& rect, int32_t cornerRadius) const {
    StrokeTool tool(*this, drawing);
    if (cornerRadius != 0) {
        // The painter gets the full width and height of the corner ellipse, so a radius of 10 is
        // passed as 20, 20.
        drawing.painter.frameRoundRect(rect.left, rect.top, rect.right, rect.bottom, 2 * cornerRadius,
                                       2 * cornerRadius);
    } else {
        drawing.painter.frameRect(rect.left, rect.top, rect.right, rect.bottom);
    }
}

void CStrokeAttr::drawEllipse(const FrameDrawing& drawing, const VxRect& rect) const {
    StrokeTool tool(*this, drawing);
    drawing.painter.frameEllipse(rect.left, rect.top, rect.right, rect.bottom);
}

void CStrokeAttr::drawPolyline(const FrameDrawing& drawing, std::span<const VxPoint> points, bool closed,
                               bool curve) const {
    // The style is not asked here, as 0 stands for a solid line below. The test for no points also
    // protects the subtraction in the curve branch.
    if (points.empty() || kind == 0 || color == kNoColor) return;
    StrokeTool tool(*this, drawing);
    if (style == 0) tool.pen().style = kPenSolid;
    tool.pen().cap = LineCap::round;
    tool.pen().join = LineJoin::round;

    RasterPainter& painter = drawing.painter;
    if (curve) {
        // Leaves out points that don't complete a piece: of 9 points, 8 / 3 * 3 + 1 = 7 are used.
        // `closed` has no effect on a curve.
        painter.polyBezier(points.first((points.size() - 1) / 3 * 3 + 1));
        return;
    }
    if (closed) {
        painter.strokePolygon(points);
    } else {
        painter.strokePolyline(points);
    }
}

void CStrokeAttr::drawArc(const FrameDrawing& drawing, const VxRect& rect, int32_t quadrant) const {
    // Quadrant 1 starts at 90 degrees and ends at 180, which is the top left quarter.
    drawAngleArc(drawing, quadrantRect(rect, quadrant), quadrant * 90, 90);
}

void CStrokeAttr::drawAngleArc(const FrameDrawing& drawing, const VxRect& rect, double start,
                               double sweep) const {
    StrokeTool tool(*this, drawing);
    // The painter takes the angle of the end, not the sweep: 45 and 90 become 45 and 135.
    drawing.painter.arc(rect.left, rect.top, rect.right, rect.bottom, static_cast<float>(start),
                        static_cast<float>(start + sweep));
}

VxRect CStrokeAttr::quadrantRect(const VxRect& quarter, int32_t quadrant) {
    // The box is doubled away from the outer corner. For quadrant 0, a quarter from 100, 0 to 200,
    // 50 becomes 0, 0 to 200, 100, whose centre 100, 50 is the bottom left corner of the quarter.
    const int32_t width = WrapSub(quarter.right, quarter.left), height = WrapSub(quarter.bottom, quarter.top);
    VxRect whole = quarter;
    const bool isRight = quadrant == 0 || quadrant == 3, isTop = quadrant <= 1;
    if (isRight) {
        whole.left = WrapSub(whole.left, width);
    } else {
        whole.right = WrapAdd(whole.right, width);
    }
    if (isTop) {
        whole.bottom = WrapAdd(whole.bottom, height);
    } else {
        whole.top = WrapSub(whole.top, height);
    }
    return whole;
}

int32_t ArrowExtent(const Arrowhead& arrow) {
    // Width and length in millimetres, for sizes 1 to 9.
    static constexpr std::array<std::array<int32_t, 2>, 9> kSizes{
        {{3, 3}, {3, 5}, {3, 10}, {5, 3}, {5, 5}, {5, 10}, {10, 3}, {10, 5}, {10, 10}}};
    if (arrow.size < 1 || arrow.size > kSizes.size()) return 0;
    auto [width, length] = kSizes[arrow.size - 1];
    // An inch is 1440 twips or 25.4 mm, hence the factor. Size 2 is 3 by 5 mm: the larger, 5,
    // gives 283 twips.
    return MulDivRound(std::max(width, length), 14400, 254);
}

}  // namespace kx
