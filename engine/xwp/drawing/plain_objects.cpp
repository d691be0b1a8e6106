/*
 * Draws the simple figures, finds whether a point hits them and lets their points be moved.
 * Figures with an inside share one course of painting in CAreaObject: turn the painter, fill the
 * shadow, fill the figure, draw its line; each figure supplies the fill and stroke for a given
 * box. Hit tests work the other way round, turning the point back and comparing it with the
 * unturned figure. Lines and polygons keep points of their own, which are fitted to the frame,
 * while arcs keep a quadrant or angles and take their extent from the frame's box.
 */
#include "engine/xwp/drawing/plain_objects.h"

#include <algorithm>
#include <cmath>

#include "engine/paint/raster_painter.h"
#include "engine/xwp/drawing/outline_geometry.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

// Types not listed have no plain object, so callers must expect null.
std::unique_ptr<CDrawObject> NewDrawObject(FrameType type) {
    switch (type) {
        case FrameType::line:
            return std::make_unique<CLineObject>();
        case FrameType::rectangle:
            return std::make_unique<CRectObject>();
        case FrameType::ellipse:
            return std::make_unique<CEllipseObject>();
        case FrameType::polygon:
            return std::make_unique<CPolygonObject>();
        case FrameType::quarterArc:
            return std::make_unique<CQuarterArcObject>();
        case FrameType::angleArc:
            return std::make_unique<CAngleArcObject>();
        default:
            return nullptr;
    }
}

static int32_t WidthOf(const VxRect& box) { return WrapSub(box.right, box.left); }
static int32_t HeightOf(const VxRect& box) { return WrapSub(box.bottom, box.top); }

// Undoes the turn that the frame is seen with, so that the result can be compared with the
// unturned m_rcFrame.
static VxPoint TurnBack(const CFrame& frame, VxPoint point) {
    return RotatePoint(-getSeenAngle(frame), frame.m_rcFrame.center(), point);
}

// ---- Line

void CLineObject::setFromRect(const VxRect& rect) {
    // Makes the line span the new box and keeps its direction: from 300 to 0 with a length of 500
    // becomes from 500 to 0. Equal ends count as running forward. A length of 0 leaves that
    // direction as it was.
    const auto stretch = [](int32_t& start, int32_t& end, int32_t length) {
        if (length == 0) return;
        const bool runsBack = start > end;
        start = runsBack ? length : 0;
        end = runsBack ? 0 : length;
    };
    stretch(m_ptStart.x, m_ptEnd.x, WidthOf(rect));
    stretch(m_ptStart.y, m_ptEnd.y, HeightOf(rect));
}

void CLineObject::draw(const FrameDrawing& drawing, const VxRect& frame, bool) {
    if (!m_Stroke.isVisible()) return;
    // The ends are stored relative to the frame, so they are first moved to the page, then turned
    // about the frame's centre, and converted to the view last.
    const auto place = [&](VxPoint point) {
        return drawing.view.toView(RotatePoint(m_nRotation, frame.center(), point += frame.topLeft()));
    };
    m_Stroke.drawLine(drawing, place(m_ptStart), place(m_ptEnd));
}

bool CLineObject::hitTest(int32_t x, int32_t y, const CFrame& frame) const {
    const VxPoint point = TurnBack(frame, {x, y});
    // The point is made relative to the frame, as the ends of the line are. The reach is twice the
    // one that outlines get below.
    return hitTestBounds(point.x, point.y, frame.m_rcFrame) &&
           IsPointNearSegment(m_ptStart, m_ptEnd, frame.pointToFrame(point), 2 * getHitDistance());
}

// ---- Figures with an inside

namespace {

// An arc is turned about the centre of its frame, of which it fills only a part.
class FrameBounds {
public:
    // Remembers the bounds in force before it replaces them, so that they can be put back at the
    // end of the block.
    FrameBounds(RasterPainter& painter, const VxRect& box)
        : m_painter(painter), m_before(painter.fillBounds()) {
        painter.setFillBoundsRect(box);
    }
    ~FrameBounds() {
        // Having had no bounds is a state of its own and is restored by clearing.
        if (m_before)
            m_painter.setFillBoundsRect(*m_before);
        else
            m_painter.clearFillBounds();
    }
    FrameBounds(const FrameBounds&) = delete;
    FrameBounds& operator=(const FrameBounds&) = delete;

private:
    RasterPainter& m_painter;
    std::optional<VxRect> m_before;
};

}  // namespace

void CAreaObject::draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) {
    // Declared first so that it lasts through the shadow, the fill and the line.
    const TurnedPainter turned(drawing.painter, m_nRotation, m_bFlipH, m_bFlipV);
    const VxRect box = drawing.view.toView(frame);
    if (m_Fill.isVisible() && !outlineOnly) {
        // The shadow is painted before the fill that covers it. It belongs to the fill: a figure
        // without one, or drawn as an outline, gets no shadow here.
        if (hasShadow()) {
            const VxRect place = m_Shadow->getPlace(frame, drawing.view);
            // The shadow has its own place and so its own bounds, which end with this block before
            // those of the figure are set.
            const FrameBounds bounds(drawing.painter, place);
            fill(m_Shadow->getFill(), drawing.painter, place);
        }
        const FrameBounds bounds(drawing.painter, box);
        fill(m_Fill, drawing.painter, box);
    }
    // The bounds for the fill ended with their block, and without a fill there were none, so the
    // line needs them set again.
    const FrameBounds bounds(drawing.painter, box);
    if (m_Stroke.color != kNoColor) stroke(drawing, box);
}

bool CAreaObject::hitTest(int32_t x, int32_t y, const CFrame& frame) const {
    const VxPoint point = TurnBack(frame, {x, y});
    if (!hitTestBounds(point.x, point.y, frame.m_rcFrame)) return false;
    // A filled figure or a picture is hit anywhere within its bounds, another one just near its
    // line. Outline and point are both in page coordinates here.
    return m_Fill.isVisible() || frame.m_bPictureFrame ||
           IsPointNearPolyline(getOutline(frame.m_rcFrame), point, getHitDistance());
}

// ---- Rectangle

void CRectObject::fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const {
    if (m_nRounding == 0)
        FillRectShaded(fill, painter, box);
    else
        FillRoundRect(fill, painter, box, m_nRounding);
}

void CRectObject::stroke(const FrameDrawing& drawing, const VxRect& box) const {
    m_Stroke.drawRect(drawing, box, GetCornerRadius(box, m_nRounding));
}

std::vector<VxPoint> CRectObject::getOutline(const VxRect& box) const {
    // The side of the square around a corner's circle. With a radius of 0 the four arcs shrink to
    // the corners of the box.
    const int32_t size = 2 * GetCornerRadius(box, m_nRounding);
    const int32_t right = WrapSub(box.right, size), bottom = WrapSub(box.bottom, size);
    // Top left points of the four corner squares, counter-clockwise from the top right, to match
    // the start angles 0, 90, 180 and 270. In a box of 1000 by 600 with a radius of 50, the first
    // square starts at 900,0 and its arc runs from 1000,50 to 950,0. The lines between one arc and
    // the next become the straight sides.
    const VxPoint corners[] = {{right, box.top}, {box.left, box.top}, {box.left, bottom}, {right, bottom}};
    std::vector<VxPoint> outline;
    double start = 0;
    for (VxPoint corner : corners) {
        const std::vector<VxPoint> arc =
            GetArcPoints(VxRect(0, 0, size, size).offsetByPoint(corner), start, 90);
        outline.insert(outline.end(), arc.begin(), arc.end());
        start += 90;
    }
    // The first point again, which adds the right side.
    outline.push_back(outline.front());
    return outline;
}

// ---- Ellipse

void CEllipseObject::fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const {
    FillEllipse(fill, painter, box);
}

void CEllipseObject::stroke(const FrameDrawing& drawing, const VxRect& box) const {
    m_Stroke.drawEllipse(drawing, box);
}

std::vector<VxPoint> CEllipseObject::getOutline(const VxRect& box) const { return GetArcPoints(box, 0, 360); }

bool CEllipseObject::hitTest(int32_t x, int32_t y, const CFrame& frame) const {
    // Without an inside to hit, the distance to the outline decides.
    if (!m_Fill.isVisible() && !frame.m_bPictureFrame) return CAreaObject::hitTest(x, y, frame);
    const VxRect& box = frame.m_rcFrame;
    const VxPoint point = TurnBack(frame, {x, y});
    // Maps the box to -1 to 1 in both directions, which makes the ellipse a unit circle. In a box
    // from 100 to 300, x 250 gives 0.5. A corner gives 1 and 1, about 1.41 from the middle, and so
    // misses. Sides below 1 count as 1 to avoid dividing by zero.
    const double across = 2 * (1.0 * point.x - box.left) / std::max(WidthOf(box), 1) - 1;
    const double down = 2 * (1.0 * point.y - box.top) / std::max(HeightOf(box), 1) - 1;
    return std::hypot(across, down) <= 1;
}

// ---- Polygon

std::vector<VxPoint> CPolygonObject::scaleToRect(const VxRect& box) const {
    if (m_Points.empty()) return {};
    // The stored points may have any scale: their bounding box is what is mapped to `box`. With
    // points from 0 to 100 and a box 300 wide, x 50 comes to 150 from its left edge.
    const VxRect bounds = BoundingRectOfPoints(m_Points);
    std::vector<VxPoint> points;
    points.reserve(m_Points.size() + 1);
    for (VxPoint point : m_Points) {
        point -= bounds.topLeft();
        points.push_back(VxPoint(MulDivRound(point.x, WidthOf(box), WidthOf(bounds)),
                                 MulDivRound(point.y, HeightOf(box), HeightOf(bounds))) += box.topLeft());
    }
    if (m_bClosed) {
        // Closing adds a point that m_Points does not have; getHandlePoints removes it again.
        points.push_back(points.front());
    } else if (points.size() == 3) {
        points.push_back(points.back());  // a cubic piece needs four
    }
    return points;
}

void CPolygonObject::dropFillIfOpen() {
    if (!m_bClosed) m_Fill.setColor(kNoColor);
}

void CPolygonObject::fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const {
    // Fill and line take their points from the same scaling, so their edges coincide.
    const std::vector<VxPoint> points = scaleToRect(box);
    if (m_bCurve)
        FillPolyBezier(fill, painter, points);
    else
        FillPolygon(fill, painter, points);
}

void CPolygonObject::stroke(const FrameDrawing& drawing, const VxRect& box) const {
    m_Stroke.drawPolyline(drawing, scaleToRect(box), m_bClosed, m_bCurve);
}

bool CPolygonObject::hitTest(int32_t x, int32_t y, const CFrame& frame) const {
    const VxPoint point = TurnBack(frame, {x, y});
    return hitTestBounds(point.x, point.y, frame.m_rcFrame) &&
           IsPointNearPolyline(scaleToRect(frame.m_rcFrame), point, getHitDistance());
}

void CPolygonObject::flipVertical(int32_t frameHeight) {
    // Mirrors within the frame: at a height of 100, y 20 becomes 80. The points must be in the
    // scale of that height.
    for (VxPoint& point : m_Points) point.y = WrapSub(frameHeight, point.y);
}

void CPolygonObject::flipHorizontal(int32_t frameWidth) {
    for (VxPoint& point : m_Points) point.x = WrapSub(frameWidth, point.x);
}

std::vector<VxPoint> CPolygonObject::getHandlePoints(const VxRect& frame) const {
    std::vector<VxPoint> points = scaleToRect({0, 0, WidthOf(frame), HeightOf(frame)});
    // Drops the points that scaleToRect may have added at the end, so that a handle has the index
    // of its point in m_Points.
    points.resize(m_Points.size());
    return points;
}

void CPolygonObject::moveHandle(int32_t handle, VxPoint point, CFrame& frame) {
    if (handle < 0 || static_cast<size_t>(handle) >= m_Points.size()) return;
    // Brings all points to the frame's present scale first; otherwise the moved point would be
    // stored in other units than the rest.
    m_Points = getHandlePoints(frame.m_rcFrame);
    m_Points[handle] = frame.pointToFrame(point);
    // The moved point may lie outside the frame or leave a side of it empty, so the frame is
    // fitted anew. If a point goes to x -50, all points shift by 50 to start at 0 again, and the
    // frame takes the bounds that begin at -50.
    const VxRect bounds = BoundingRectOfPoints(m_Points);
    for (VxPoint& moved : m_Points) moved -= bounds.topLeft();
    // The bounds are relative to the old rectangle, so they are converted to the page before it is
    // replaced.
    frame.setRect(frame.rectToPage(bounds));
}

// ---- Quarter arc

void CQuarterArcObject::setQuadrantFromPoints(VxPoint from, VxPoint to) {
    // Chosen by the direction of the drag, with y growing downwards. From 0,0 to 100,100 gives 0,
    // the arc from the top to the right; down to the left gives 1 and up to the left gives 2.
    // Everything else, including level and upright drags, gives 3.
    if (from.y < to.y && from.x != to.x) {
        m_nQuadrant = from.x < to.x ? 0 : 1;
    } else {
        m_nQuadrant = from.x > to.x && from.y > to.y ? 2 : 3;
    }
}

void CQuarterArcObject::fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const {
    // The mask keeps a stored quadrant within 0 to 3: 5 is drawn as 1.
    FillArcSegment(fill, painter, box, m_nQuadrant & 3);
}

void CQuarterArcObject::stroke(const FrameDrawing& drawing, const VxRect& box) const {
    m_Stroke.drawArc(drawing, box, m_nQuadrant & 3);
}

std::vector<VxPoint> CQuarterArcObject::getOutline(const VxRect& box) const {
    // GetArcPoints needs the box of the whole ellipse, of which the frame holds a quarter.
    // Quadrant 2 covers the angles from 180 to 270.
    return GetArcPoints(CStrokeAttr::quadrantRect(box, m_nQuadrant & 3), 90 * (m_nQuadrant & 3), 90);
}

// ---- Arc between two angles

static double ReduceAngle(double degrees) { return std::fmod(std::fmod(degrees, 360) + 360, 360); }

// Counter-clockwise from start to end, from 0 to below 360: an arc from 350 to 20 has a sweep of
// 30, not -330. Equal angles give 0.
double CAngleArcObject::getSweep() const { return ReduceAngle(m_fEndAngle - m_fStartAngle); }

VxRect CAngleArcObject::setFromCenter(VxPoint centre, VxPoint start, VxPoint end) {
    m_fStartAngle = VectorAngleDegrees(centre, start);
    m_fEndAngle = VectorAngleDegrees(centre, end);
    // The start point alone sets the radius; the end point gives no more than its angle and need
    // not lie on the circle.
    const int32_t radius = ToInt(std::hypot(1.0 * start.x - centre.x, 1.0 * start.y - centre.y));
    VxRect box(centre, centre);
    box.inflate(radius, radius);
    return box;
}

void CAngleArcObject::flipVertical(int32_t) {
    // Mirroring reverses the direction, so the ends also change places to keep the arc
    // counter-clockwise: 30 to 90 becomes 270 to 330. The exchange reads the old start before it
    // is overwritten.
    m_fStartAngle = 360 - std::exchange(m_fEndAngle, 360 - m_fStartAngle);
}

void CAngleArcObject::flipHorizontal(int32_t) {
    // Ends change places here too: 30 to 90 becomes 90 to 150. Reducing brings negative results
    // back into range, such as 180 - 200 to 340.
    m_fStartAngle = ReduceAngle(180 - std::exchange(m_fEndAngle, ReduceAngle(180 - m_fStartAngle)));
}

std::vector<VxPoint> CAngleArcObject::getHandlePoints(const VxRect& frame) const {
    // Starts at 0,0 because handles are given relative to the frame.
    const VxRect box(0, 0, WidthOf(frame), HeightOf(frame));
    return {GetEllipsePointAtAngle(box, m_fStartAngle), GetEllipsePointAtAngle(box, m_fEndAngle),
            box.center()};
}

void CAngleArcObject::moveHandle(int32_t handle, VxPoint point, CFrame& frame) {
    constexpr int32_t kEndHandle = 2;
    (handle == kEndHandle ? m_fEndAngle : m_fStartAngle) =
        VectorAngleDegrees(frame.m_rcFrame.center(), point);
}

void CAngleArcObject::fill(const CFillAttr& fill, RasterPainter& painter, const VxRect& box) const {
    FillPie(fill, painter, box, m_fStartAngle, m_fEndAngle);
}

void CAngleArcObject::stroke(const FrameDrawing& drawing, const VxRect& box) const {
    // Takes the sweep, where the pie above takes the end angle; getSweep makes it positive for
    // arcs that cross 0.
    m_Stroke.drawAngleArc(drawing, box, m_fStartAngle, getSweep());
}

std::vector<VxPoint> CAngleArcObject::getOutline(const VxRect& box) const {
    // The same start and sweep as the drawn line, so hits follow the arc and not the straight
    // sides of the pie.
    return GetArcPoints(box, m_fStartAngle, getSweep());
}

}  // namespace kx
