// A preset shape of Office, as the border and background of a frame. Most are plain boxes.
//
// This is the record in the document. engine/shape computes and draws the outline, from the ShapeItem that
// toShapeItem returns.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <variant>

#include "engine/common/geometry.h"
#include "engine/shape/effect3d/effect_records.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx {

struct ShapePictures;

class CPresetShape : public CDrawObject {
public:
    enum Kind : int32_t {
        kPlainBox = -1,  // no shape was set
        kRectangle = 1,
        kRoundRectangle = 2,
        kEllipse = 3,
        kLine = 20,
        kPictureFrame = 75,
        kFreeform = 100,  // its outline is m_Geometry
        kTextBox = 202,
    };
    explicit CPresetShape(Kind kind = kPlainBox) : m_nKind(kind) {}
    // With the form of any kind; a plain box for an unknown one. Null only for numbers above all kinds.
    static std::unique_ptr<CPresetShape> create(int32_t kind, const VxRect& rect, bool flipV = false,
                                                bool flipH = false);
    std::unique_ptr<CDrawObject> clone() const override;

    // ---- Its form
    int32_t m_nKind;  // as Office numbers them (MSOSPT, and shape/preset/preset_names.h above 202)
    // In a square of 21,600 units, or with m_bOoxmlAdjusts in those of DrawingML.
    std::array<std::optional<int32_t>, 10> m_AdjustValues;
    // An outline of the document's own, in place of the kind's: of a binary file, or of DrawingML.
    std::variant<std::monostate, std::shared_ptr<const CustomGeometry>,
                 std::shared_ptr<const ShapeDefinition>>
        m_Geometry;
    bool m_bNotchedArrow = false;  // kind 100 is a notched arrow, not a freeform

    // [MS-ODRAW] 2.3.6.10 to 2.3.6.17: 327 is the first value. Other properties are ignored.
    void setAdjustByPropertyId(int32_t propertyId, int32_t value);
    // After a change of size or form. The frame's insets follow with CFrame::updateTextRect.
    void rebuildGeometry(const VxRect& rect);

    // The text rectangle and the bounds of the outline, in a box of 1000 by 1000.
    VxRect m_rcText{0, 0, 1000, 1000};
    VxRect m_rcExtent{0, 0, 1000, 1000};
    // Degrees clockwise, added to the angles of the shape and of the text direction.
    int32_t m_nTextRotation = 0;
    // The lines are as wide as a column. While they are edited, they stay below each other.
    int32_t m_nTextColumns = 1;
    int32_t m_nColumnGap = 0;
    int32_t m_nLeastHeight = 0;  // of a text box that grows with its text
    // What a box of a slide is wider than its words, which others measure a little differently.
    std::optional<int32_t> m_nSpareWidth;
    // The distances of the text rectangle from the edges of a frame of this size.
    FrameInsets getTextInsets(int32_t width, int32_t height) const;

    // ---- Effects. m_Shadow is the shadow that is drawn. The next two records are only kept for saving.
    std::optional<ShadowProperties> m_ShadowRecord;
    std::optional<PerspectiveProperties> m_Perspective;
    std::optional<Object3DProperties> m_Object3D;
    std::optional<Scene3DProperties> m_Scene3D;
    std::optional<TextPathProperties> m_TextPath;  // of a text effect
    // The bounds of the last drawn 3D effect, relative to the frame's top left corner.
    std::optional<VxRect> m_EffectExtent;
    bool is3D() const;

    bool isTextEffect() const;
    bool isLine() const;  // connectors too
    // Arcs, lines, connectors, callouts with a line, brackets and braces; and outlines of the document's own,
    // which may be open.
    bool hasEnds() const override;

    // ---- For the commands that make and change shapes
    void clearFillOfOpenKinds();
    // A colour or kind of 0 and a width of -1 mean no change; all three together remove the line.
    void setLine(uint32_t color, uint8_t lineKind, int32_t width);

    // ---- Drawing (shape_drawing.cpp)
    ShapeItem toShapeItem(const VxRect& frame) const;
    void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) override;
    // With a picture as its fill.
    void drawFilled(const FrameDrawing& drawing, const VxRect& frame, EngineBitmap& picture,
                    const ShapePicture& look);
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;

private:
    void drawItem(const FrameDrawing& drawing, const ShapeItem& item, const ShapePictures& pictures);
    // False when the 3D body cannot be drawn. The caller then draws the flat shape.
    bool draw3D(const FrameDrawing& drawing, const ShapeItem& item);
};

}  // namespace kx
