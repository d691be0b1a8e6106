/*
 * Translates the model's frames and drawing objects into plain values for writers: a box with its
 * offset, answers about fitting and wrapping, the visible stroke and fill, and outline paths. The
 * functions only read the frame and keep no state. GetFloatingPlace builds on GetUprightBox, so
 * position and size refer to the same box. Figure outlines start at (0, 0) and are scaled to the
 * size passed in.
 */
#include "engine/xwp/export/drawing_outline.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/line.h"

namespace kx {
namespace {

// The first point starts the path; a curve then takes three points per piece. Seven points give a
// start and two pieces, and points left over become straight lines.
OutlinePath PolygonPath(const CPolygonObject& polygon, VxPoint size) {
    const std::vector<VxPoint> points = polygon.scaleToRect({0, 0, size.x, size.y});
    auto at = [&](size_t i) { return ShapePoint{1.0 * points[i].x, 1.0 * points[i].y}; };
    OutlinePath path;
    size_t next = 0;
    if (!points.empty()) path.moveTo(at(next++));
    for (; polygon.m_bCurve && next + 2 < points.size(); next += 3)
        path.curveTo(at(next), at(next + 1), at(next + 2));
    // The last point of a closed one repeats the first.
    for (; next + polygon.m_bClosed < points.size(); ++next) path.lineTo(at(next));
    if (polygon.m_bClosed) path.close();
    return path;
}

// The model's angles run counter-clockwise.
OutlinePath ArcPath(const VxRect& ellipse, double start, double sweep) {
    // The factor comes first so that the subtraction is done in double and can't overflow.
    const double radiusX = (1.0 * ellipse.right - ellipse.left) / 2,
                 radiusY = (1.0 * ellipse.bottom - ellipse.top) / 2;
    OutlinePath path;
    path.arcTo({ellipse.left + radiusX, ellipse.top + radiusY}, radiusX, radiusY, -start, -sweep);
    return path;
}

}  // namespace

VxRect GetUprightBox(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    const bool liesOnItsSide = object && !object->m_bUprightBox && IsSideways(object->m_nRotation);
    return liesOnItsSide ? rotateBox90(frame.m_rcFrame) : frame.m_rcFrame;
}

FloatingPlace GetFloatingPlace(const CFrame& frame) {
    const VxPoint corner = GetUprightBox(frame).topLeft();
    if (!frame.m_pAnchorLine) return {.offset = corner};
    // The anchor offset belongs to m_rcFrame, so it is moved by as much as the upright box is: if
    // that starts 30 further right and m_nPosX is 100, the result is 130.
    return {frame.m_nHorzRelative,
            frame.m_nVertRelative,
            {WrapAdd(frame.m_nPosX, WrapSub(corner.x, frame.m_rcFrame.left)),
             WrapAdd(frame.m_nPosY, WrapSub(corner.y, frame.m_rcFrame.top))}};
}

// One direction tied to the page or margin is enough for false.
bool FollowsText(const CFrame& frame) {
    return frame.m_nHorzRelative != HorzRelative::page && frame.m_nHorzRelative != HorzRelative::margin &&
           frame.m_nVertRelative != VertRelative::page && frame.m_nVertRelative != VertRelative::margin;
}

const char* SideOfColumn(const CFrame& frame) {
    if (frame.m_nInlineAlign == InlineAlign::none) return nullptr;
    return frame.m_nInlineAlign == InlineAlign::left ? "left" : "right";
}

bool MayFitText(const CFrame& frame) {
    const int32_t least = frame.m_pShapeAttr ? frame.m_pShapeAttr->m_nLeastHeight : 0;
    // With a least height of 600, a frame 600 high gives false and one of 900 gives true. Without
    // a least height, the rule alone decides.
    return frame.m_Fit.rule == Autofit::growFrame && (least <= 0 || frame.getHeight() > least);
}

bool BreaksNoLine(const CFrame& frame) {
    // A line with a successor that ends neither a paragraph nor in a break was wrapped by the
    // layout. The last line has no successor and never counts.
    const auto isBroken = [](const CLine& line) {
        return line.getNextInList() && !line.m_bParaEnd && !line.endsWithCode11() && !line.endsWithBreak();
    };
    return frame.m_Fit.noWrap || (frame.m_Fit.autoWidth && frame.getLineList() &&
                                  std::ranges::none_of(*frame.getLineList(), isBroken));
}

CDrawAttr GetVisibleLook(const CFrame& frame) {
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    const CDrawObject* object = shape ? shape : frame.getDrawObject();
    CDrawAttr look;
    // The shape has precedence over the frame's own object. A plain box, like a frame without
    // either, gets default values with no stroke colour.
    if (object && (!shape || shape->m_nKind != CPresetShape::kPlainBox))
        look = *object;
    else
        look.m_Stroke.color = kNoColor;
    if (frame.m_bPictureFrame) look.m_Fill.kind = FillKind::picture;
    // Must follow the picture fill above, so that a line ends up without fill even in a picture
    // frame.
    if (frame.m_nType == FrameType::line || (shape && shape->isLine())) look.m_Fill.kind = FillKind::none;
    if (frame.m_nType == FrameType::polygon && look.m_Stroke.style == 0) look.m_Stroke.style = kPenSolid;
    return look;
}

ShapeOutline GetFigureOutline(const CDrawObject& object, VxPoint size) {
    const VxRect box(0, 0, size.x, size.y);
    if (const auto* polygon = dynamic_cast<const CPolygonObject*>(&object))
        return {{PolygonPath(*polygon, size)}};
    if (const auto* arc = dynamic_cast<const CQuarterArcObject*>(&object)) {
        // Quadrant 2, for example, starts at 180 degrees and sweeps 90. The mask keeps the number
        // within 0 to 3.
        const int32_t quadrant = arc->m_nQuadrant & 3;
        return {{ArcPath(CStrokeAttr::quadrantRect(box, quadrant), 90 * quadrant, 90)}};
    }
    if (const auto* arc = dynamic_cast<const CAngleArcObject*>(&object)) {
        // fmod keeps the sign: from 350 to 10 degrees it gives -340, and adding 360 makes that the
        // sweep of 20.
        const double sweep = std::fmod(arc->m_fEndAngle - arc->m_fStartAngle, 360);
        OutlinePath line = ArcPath(box, arc->m_fStartAngle, sweep < 0 ? sweep + 360 : sweep);
        if (!arc->m_Fill.isVisible()) return {{std::move(line)}};
        // The fill reaches to the centre, where there is no line.
        OutlinePath wedge = line;
        wedge.lineTo({size.x / 2.0, size.y / 2.0});
        wedge.close();
        wedge.stroked = false;
        line.fill = PathFill::none;
        return {{std::move(wedge), std::move(line)}};
    }
    return {};
}

}  // namespace kx
