// A drawing object of a sheet. Its properties are public, and changing them sends no notification: code that
// edits a visible sheet calls xlsSheet::notifyObjectChanged afterwards.
//
// A frame is the object's box before it is mirrored and then turned about its centre. Frames and points are
// in any one unit, usually the pixels of a view (shape_placement.h).
//
// The kinds are in preset_shape.h, line_shape.h, freeform.h, picture.h and wordart.h; shape_factory.h makes
// them by their type. A chart is one too.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/model/hyperlink.h"
#include "engine/sheet/paint/attributes.h"
#include "engine/sheet/paint/text_box.h"
#include "engine/sheet/shapes/shape_anchor.h"

namespace kx {
class ShapeGeometry;
struct ShapePose;
}  // namespace kx

namespace kx::sheet {

class AdjustRecorder;
class Painter;
class xlsEditContext;

// The shape types ([MS-ODRAW] 2.4.24 MSOSPT) that code has to tell apart.
enum ShapeType : int32_t {
    kRectangleShape = 1,
    kRoundRectangleShape = 2,
    kEllipseShape = 3,
    kArcShape = 19,
    kLineShape = 20,
    kStraightConnectorShape = 32,
    kPictureShape = 75,
    kChartShape = 201,
    kTextBoxShape = 202,
    kFreeformShape = 206,
};

// [MS-XLS] 2.5.143 FtCmo.ot
enum class ObjectType : uint16_t {
    group = 0,
    line = 1,
    rectangle = 2,
    oval = 3,
    arc = 4,
    chart = 5,
    text = 6,
    button = 7,
    picture = 8,
    polygon = 9,
    dropDown = 20,
    comment = 25,
    drawing = 30,
};

// The eight handles of a frame, before mirroring and rotation.
enum class FrameHandle : uint8_t { topLeft, top, topRight, left, right, bottomLeft, bottom, bottomRight };

struct ShapeText {
    // Twips between the text and the sides of the outline's text rectangle.
    struct Insets {
        int32_t left = 144;
        int32_t top = 72;
        int32_t right = 144;
        int32_t bottom = 72;
        friend bool operator==(const Insets&, const Insets&) = default;
    };

    RefString text;  // with a line feed between paragraphs
    std::vector<RichRun> textRuns;
    // One for each paragraph; the last one also applies to those that follow, and an empty list means left.
    std::vector<TextAlignX> horizontal;
    TextAlignY vertical = TextAlignY::top;
    Insets insets;
    int32_t rotation = 0;  // within the shape: quarter turns, in degrees clockwise
    bool wrap = true;

    TextAlignX alignmentOf(size_t paragraph) const {
        return horizontal.empty() ? TextAlignX::left : horizontal[std::min(paragraph, horizontal.size() - 1)];
    }
    friend bool operator==(const ShapeText&, const ShapeText&) = default;
};

struct xlsShadow {
    // [MS-ODRAW] 2.4.17 MSOSHADOWTYPE
    enum class Kind : uint8_t { offset, twice, rich, shape, drawing, emboss };

    Kind kind = Kind::offset;
    ColorValue color = ExplicitColor(0x808080);
    std::optional<ColorValue> highlightColor;  // of the second copy; only kept
    uint8_t opacity = 255;
    int32_t blur = 0;        // twips: how wide its soft edge is
    VxPoint offset{40, 40};  // twips
    VxPoint secondOffset;
    // These are 16.16 fixed point, as in XLS files. The origin is the point that stays in place when the
    // shadow is scaled, from the centre of the shape in parts of its size.
    std::array<int32_t, 4> scale{0x10000, 0, 0, 0x10000};  // x to x, y to x, x to y, y to y
    VxPoint perspective;
    VxPoint origin;

    friend bool operator==(const xlsShadow&, const xlsShadow&) = default;
};

// All that objects of every kind have, as a value: an undo step keeps a copy and assigns it back.
struct ShapeProperties {
    int32_t objectId = 0;  // unique in its list, from 1
    int32_t kind = 0;      // a shape type
    RefString name;
    RefString altText;
    xlsHyperlink link;  // on the whole object, without a range; of an unknown kind for none

    ShapeAnchor anchor;
    int32_t rotation = 0;  // degrees, clockwise, 0 to 359
    bool flipHorizontal = false;
    bool flipVertical = false;
    ShapeAdjusts adjusts;
    // Members of one group of the file have the same number; 0 for none. They are edited independently all
    // the same.
    int32_t groupId = 0;

    xlsFillAttr fill;
    uint8_t opacity = 255;  // of the fill
    xlsLineAttr line;
    LineKind lineKind = LineKind::single;
    std::optional<xlsShadow> shadow;
    ShapeText text;

    bool visible = true;
    bool printable = true;
    bool locked = true;  // on a protected sheet

    // The equivalent angle when the rotation is applied before the flips, as the painter and XLS files do.
    int32_t rotationBeforeFlips() const {
        return flipHorizontal != flipVertical ? (360 - rotation) % 360 : rotation;
    }
};

class xlsShapeBase : public ShapeProperties {
public:
    // The tolerance of hit testing, in pixels.
    static constexpr int32_t kHitTolerance = 3;

    virtual ~xlsShapeBase();
    xlsShapeBase& operator=(const xlsShapeBase&) = delete;

    xlsSheet& sheet() const { return *m_sheet; }
    // No two objects have the same, not even copies. An address may be that of a deleted one.
    uint64_t serial() const { return m_serial; }
    virtual ObjectType getObjType() const = 0;
    bool hasText() const { return !text.text.isEmpty(); }

    // A complete copy for the context's target sheet, not in a list yet. Never null. In another workbook its
    // colours, fonts and pictures are looked up or added.
    std::unique_ptr<xlsShapeBase> clone(xlsEditContext& context) const;

    // ---- Place

    // Columns and rows with fractions. Those of a line are its start and its end.
    struct xlsAnchorRect {
        double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    };
    virtual xlsAnchorRect getAnchorPosition() const;
    // False, and nothing changes, where a corner lies outside the sheet.
    virtual bool setAnchorPosition(const xlsAnchorRect& position);
    // In twips from the corner of A1.
    SheetRect frameInTwips() const;
    void setFrameInTwips(const SheetRect& frame);
    // The box by which XLS files place it. They judge a quarter turn by the rotation before the flips, which
    // differs for mirrored objects at exactly 45 degrees and the like.
    SheetRect boxInBinaryFiles() const;
    xlsClientAnchor cornersInBinaryFiles() const;
    // The same as frameInTwips, but an object whose rows or columns are all hidden has the size that it would
    // have if they were visible. An outline that is saved with no height would stay flat.
    SheetRect frameToSave() const;
    // With its rotation and flips; for the members of a file's groups, which have no anchor of their own.
    void frameFromRecord(const ShapePose& twips, const AnchorGrid& grid);
    // Around all that is drawn of it: turned, with leaders, line, arrowheads and shadow.
    virtual SheetRect getOuterBounds() const;

    // ---- Drawing

    // Shadow, outline and text, within the canvas's clip. The canvas is afterwards as it was.
    virtual void draw(Painter& painter, const SheetRect& frame) const;
    // The outline in a frame of this size in twips.
    virtual ShapeGeometry buildOutline(int32_t width, int32_t height) const;

    // ---- Hit testing

    // One without fill and text is hit only near its outline.
    virtual bool hitTest(const SheetRect& frame, VxPoint point) const;
    // From a point on the screen to the frame before rotation and flips, and back.
    VxPoint toLocal(const SheetRect& frame, VxPoint point) const;
    VxPoint fromLocal(const SheetRect& frame, VxPoint point) const;

    // Eight, or the two ends of a line.
    virtual std::span<const FrameHandle> handles() const;
    // The position of a handle on the screen.
    VxPoint getHandlePoint(const SheetRect& frame, FrameHandle handle) const;
    // The nearest of those within `reach` in both directions.
    std::optional<FrameHandle> hitTestHandles(const SheetRect& frame, VxPoint point, int32_t reach) const;
    // The frame when the handle is dragged to the point, while the opposite handle keeps its position on the
    // screen. A side that has been dragged past the opposite one gets a negative length, which setFrameRect
    // treats as a flip.
    SheetRect applyHandleDrag(const SheetRect& frame, FrameHandle handle, VxPoint point) const;

    // ---- For objects that show cells

    virtual void valuesChanged() {}
    // The list has already adjusted the anchor.
    virtual void adjustReferences(const ReferenceChange&, AdjustRecorder*) {}

protected:
    xlsShapeBase(xlsSheet& sheet, int32_t shapeType);
    xlsShapeBase(const xlsShapeBase&) = default;

    // A copy of the same class. The class maps its own references, by index or pointer, with the context.
    virtual std::unique_ptr<xlsShapeBase> copy(xlsEditContext& context) const = 0;
    // The geometry of a preset shape, with the adjust values of this object.
    ShapeGeometry presetGeometry(int32_t type, int32_t width, int32_t height) const;

private:
    xlsSheet* m_sheet;
    uint64_t m_serial;
};

}  // namespace kx::sheet
