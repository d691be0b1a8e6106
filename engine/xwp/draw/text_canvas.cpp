/*
 * Maps positions in the lines of a text frame to pixels and paints fills and strokes there. A
 * point passes from lines to page through the axes, from page to pixels through the view, and is
 * then rotated about the centre of the frame if its angle is not 0. The constructor works out
 * angle, centre and visible part once, and the other methods rely on them.
 */
#include "engine/xwp/draw/text_canvas.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/paint/raster_painter.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/drawing/stroke.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {

TextCanvas::TextCanvas(const CWpDocument& textDocument, const FrameDrawing& frameDrawing,
                       const CFrame& textFrame)
    : document(textDocument),
      drawing(frameDrawing),
      frame(textFrame),
      axes(frame),
      glyphs(document, drawing.painter),
      metrics(document),
      m_angle(getTextAngle(document, frame)),
      m_centre(drawing.view.toView(frame.m_rcFrame).center()) {
    VxRect area = drawing.getPaintArea();
    // Turning the area back by the angle of the frame lets it be compared with unrotated lines.
    // The bounding box can be larger than what is really visible.
    if (m_angle != 0) area = BoundingRectOfPoints(RotateRectCorners(-m_angle, m_centre, area));
    m_visible = axes.toLines(drawing.view.toPage(area));
}

const CPage* TextCanvas::getPage() const { return drawing.page ? drawing.page : frame.m_pPage; }

int32_t TextCanvas::getLineAngle() const {
    if (!frame.m_bVerticalText) return m_angle;
    // The sum is not reduced: a frame at 280 degrees with text running down gives 370.
    return m_angle + (frame.m_nTextDirection == kBottomToTop ? 270 : 90);
}

VxPoint TextCanvas::toView(int32_t along, int32_t across) const {
    const VxPoint upright = drawing.view.toView(axes.toPage({along, across, along, across}).topLeft());
    return m_angle == 0 ? upright : RotatePoint(m_angle, m_centre, upright);
}

void TextCanvas::fill(const VxRect& inLines, uint32_t color) {
    CFillAttr solid;
    solid.setColor(RgbOf(color));
    fill(inLines, solid);
}

void TextCanvas::fill(const VxRect& inLines, const CFillAttr& attr) {
    VxRect pixels = toUprightView(inLines);
    pixels.right = std::max(pixels.right, WrapAdd(pixels.left, 1));
    pixels.bottom = std::max(pixels.bottom, WrapAdd(pixels.top, 1));
    if (m_angle == 0) return FillRectShaded(attr, drawing.painter, pixels);
    // The corners come row by row, but a polygon needs them in order around its edge, or its sides
    // would cross.
    const auto [topLeft, topRight, bottomLeft, bottomRight] = RotateRectCorners(m_angle, m_centre, pixels);
    FillPolygon(attr, drawing.painter, std::array{topLeft, topRight, bottomRight, bottomLeft});
}

void TextCanvas::stroke(const CStrokeAttr& line, VxPoint from, VxPoint to) const {
    line.drawLine(drawing, toView(from.x, from.y), toView(to.x, to.y));
}

}  // namespace kx
