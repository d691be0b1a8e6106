// Draws preset shapes: converts them for engine/shape.
#include <algorithm>

#include "engine/paint/raster_painter.h"
#include "engine/shape/effect3d/shape_solid.h"
#include "engine/shape/geometry/shape_draw.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

namespace {

// draw stops on a plain box before any conversion; drawFilled does not ask this.
bool IsDrawable(const CPresetShape& shape) { return shape.m_nKind != CPresetShape::kPlainBox; }

// Whether the shape, such as the background of a cell, can be drawn as a rectangle without computing an
// outline.
bool IsBareRectangle(const CPresetShape& shape) {
    // Widths are in twips here, so 20 is one point, or 1.33 pixels at 96 dpi and full size. At
    // that width a round or bevelled corner looks like a sharp one, and the join need not be
    // asked.
    constexpr int32_t kThinLine = 20;
    const CStrokeAttr& line = shape.m_Stroke;
    const bool hasSharpCorners = !line.isVisible() || line.width <= kThinLine || line.join == LineJoin::miter;
    return hasSharpCorners &&
           (shape.m_nKind == CPresetShape::kRectangle || shape.m_nKind == CPresetShape::kTextBox) &&
           std::holds_alternative<std::monostate>(shape.m_Geometry) && shape.m_nRotation == 0 &&
           !shape.m_bFlipH && !shape.m_bFlipV && !shape.hasShadow() && !shape.is3D();
}

TextEffectRecord ToTextEffect(const TextPathProperties& path) {
    return {.text = std::u16string(path.text.view()),
            .faceName = std::u16string(path.fontName.view()),
            .fontSize = path.fontSize,
            .alignment = static_cast<uint16_t>(path.alignment),
            .styles = {path.isBold, path.isItalic, path.isUnderlined, path.isStruckOut},
            .color = path.color,
            .mode = path.isVertical};
}

// Where the origin of the page lies in the view; draw3D passes it on along with the corner of the
// box.
VxPoint PageCorner(const CDrawParams& view) { return view.toView(VxPoint()); }

}  // namespace

ShapeItem CPresetShape::toShapeItem(const VxRect& frame) const {
    const bool hasOwnOutline = !std::holds_alternative<std::monostate>(m_Geometry);
    // A kind without any outline to offer is converted as a rectangle, so the item has a form in
    // each case.
    const bool hasForm = hasOwnOutline || isTextEffect() || hasPresetGeometry(m_nKind);
    ShapeItem item(hasForm ? m_nKind : kRectangle);
    // The item has the box before its rotation, which is applied when it is drawn. For a sideways
    // shape the frame is therefore turned first, unless m_bUprightBox says that it is upright
    // already.
    item.setBox(m_bUprightBox || !IsSideways(m_nRotation) ? frame : rotateBox90(frame));
    item.geometry.setDrawingUnits(m_bOoxmlAdjusts);
    // Entries without a value are skipped but still counted, so that each value keeps its own
    // index.
    for (size_t i = 0; i < m_AdjustValues.size(); ++i) {
        if (m_AdjustValues[i]) item.geometry.setAdjust(i, *m_AdjustValues[i]);
    }
    // The variant can hold a null pointer. Then no custom outline is set, though the item has kept
    // the kind of the shape.
    if (const auto* binary = std::get_if<std::shared_ptr<const CustomGeometry>>(&m_Geometry);
        binary && *binary)
        item.geometry.setCustom(*binary);
    if (const auto* defined = std::get_if<std::shared_ptr<const ShapeDefinition>>(&m_Geometry);
        defined && *defined)
        item.geometry.setCustom(*defined);
    // The remainder keeps the sign: 450 becomes 90, and -450 becomes -90.
    item.rotation = m_nRotation % 360;
    item.flipHorizontal = m_bFlipH;
    item.flipVertical = m_bFlipV;
    item.line = m_Stroke;
    item.fill = m_Fill.toShapeFill();
    if (hasShadow()) item.shadow = m_Shadow->toShapeShadow();
    if (m_TextPath) item.textEffect = ToTextEffect(*m_TextPath);
    return item;
}

void CPresetShape::draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) {
    const bool isFilled = m_Fill.isVisible() && !outlineOnly;
    // With neither fill nor line nothing at all is drawn, not even the shadow.
    if (!IsDrawable(*this) || (!isFilled && !m_Stroke.isVisible())) return;
    if (IsBareRectangle(*this)) {
        const VxRect box = drawing.view.toView(frame);
        // The fill comes first, since the line lies partly over its edge.
        if (isFilled) FillRectShaded(m_Fill, drawing.painter, box);
        if (m_Stroke.isVisible()) m_Stroke.drawRect(drawing, box);
        return;
    }
    ShapeItem item = toShapeItem(frame);
    if (outlineOnly) item.fill = {}, item.shadow = {};
    // The order of the tests matters: draw3D dereferences m_Object3D, so is3D is asked before. If
    // the solid can't be drawn, the flat shape is drawn instead. An outline is flat in any case.
    if (!is3D() || outlineOnly || !draw3D(drawing, item)) drawItem(drawing, item, {});
}

void CPresetShape::drawFilled(const FrameDrawing& drawing, const VxRect& frame, EngineBitmap& picture,
                              const ShapePicture& look) {
    ShapeItem item = toShapeItem(frame);
    // The picture replaces the fill of the shape but takes over its opacity. A shape whose own
    // fill is a picture decides by its `turns`; with any other kind of fill, `turns` is set.
    item.fill = {.type = look.tiles ? ShapeFill::Type::texture : ShapeFill::Type::picture,
                 .opacity = m_Fill.opacity,
                 .picture = look,
                 .turns = m_Fill.turns || m_Fill.kind != FillKind::picture};
    drawItem(drawing, item, {.fill = &picture});
}

void CPresetShape::drawItem(const FrameDrawing& drawing, const ShapeItem& item,
                            const ShapePictures& pictures) {
    const CDrawParams& view = drawing.view;
    const ShapePlace place{view.toView(item.box), view.dpiX, view.zoom};
    // The shadow is painted before the shape, which then covers it. Types with shadow styles get
    // no pictures for theirs.
    if (drawsShadowStyles(item.geometry.type())) {
        drawShadowStyle(drawing.painter, item, place);
    } else {
        DrawShapeShadow(drawing.painter, item, place, pictures);
    }
    DrawShape(drawing.painter, item, place, pictures);
}

// Needs m_Object3D; a missing scene is replaced by the default one. False tells draw to fall back
// on the flat shape.
bool CPresetShape::draw3D(const FrameDrawing& drawing, const ShapeItem& item) {
    const CDrawParams& view = drawing.view;
    const std::optional<VxRect> bounds =
        DrawShapeSolid(drawing.painter, item, {*m_Object3D, m_Scene3D.value_or(Scene3DProperties())},
                       {item.box.topLeft(), view.dpiX, view.zoom, PageCorner(view)});
    // Kept from the last successful drawing: a failed one leaves the old extent.
    if (bounds) m_EffectExtent = *bounds;
    return bounds.has_value();
}

}  // namespace kx
