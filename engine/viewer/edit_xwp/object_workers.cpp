// Worker functions for drawing objects: insertion, appearance, position and order.

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/editor_info.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/viewer/edit_xwp/chart_fill.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/undo/undo_record.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// -1 means "unchanged" and is kept.
int32_t TwipsOf(int32_t millimetres) {
    // The limit is applied before the conversion, so a huge input ends as 10 metres in twips
    // instead of a larger figure. Zero passes through as 0, and each negative input, not just -1,
    // becomes -1.
    constexpr int32_t kLongest = 10'000;
    return millimetres < 0 ? -1 : MillimetresToTwips(std::min(millimetres, kLongest));
}

// Shared upper limit for the widths that both ApplyLine overloads and XwpInsertLine write. A
// requested width of 2000 ends as 1440.
constexpr int32_t kWidestLine = 1440;

// ---- New objects

int32_t InsertShape(EngineContext& context, const InsertShapeEvent& shape, std::optional<VxPoint> point) {
    constexpr int32_t kOvalCode = 209;
    constexpr uint8_t kLargeArrow = 9;
    // Freehand drawing inserts nothing here. It switches the pen mode, and the result of that call
    // is returned.
    if (shape.code == kFreehandShapeCode)
        return SetPenDrawMode(context, {static_cast<int32_t>(PenMode::draw)});
    const std::optional<int32_t> preset = PresetOfShapeCode(shape.code);
    // A code that is no preset is cast straight to ObjectKind below, so it must lie between 1 and
    // angleArc. Other codes leave the document untouched and return 0.
    if (!preset && (shape.code < 1 || shape.code > static_cast<int32_t>(ObjectKind::angleArc))) return 0;
    return RunAndReport(context, [&](CWpDocument& document) {
        // The look starts as a copy of the document's drawing defaults, so the changes below
        // affect this object and not the defaults.
        NewObject object{.kind = preset ? ObjectKind::preset : static_cast<ObjectKind>(shape.code),
                         .preset = preset.value_or(CPresetShape::kRectangle),
                         .look = *document.m_DrawDefaults,
                         .point = point};
        // The quick style goes first, so that an explicit colour replaces the fill colour it
        // brings.
        applyQuickStyle(object.look, shape.style);
        if (shape.color != kKeepColor) object.look.m_Fill.setColor(shape.color);
        if (shape.code == kOvalCode) object.size = {1440, 1152};
        // The offset from kFirstLineCode counts the arrowheads: 0 gives a bare line, 1 an arrow at
        // the end, 2 arrows at both ends. A negative offset or one above 2 belongs to another
        // shape and keeps the stroke it has.
        if (const int32_t arrows = shape.code - kFirstLineCode; arrows >= 0 && arrows <= 2) {
            CStrokeAttr& line = object.look.m_Stroke;
            line.style = kPenSolid;
            line.kind = 1;
            if (arrows >= 1) line.end = {ArrowheadType::open, kLargeArrow};
            // Copies the arrowhead that the line above has just set, so the two must stay in this
            // order.
            if (arrows == 2) line.start = line.end;
        }
        return insertObject(document, object);
    });
}

// ---- Appearance

// Applies `change` to the drawing of a frame, or of each member of a group.
template <typename Change>
void ForEachDrawing(CFrame& frame, Change change) {
    // Groups are followed down to their innermost members. The group's own frame gets neither the
    // change nor the edited mark in this function; only the leaves do.
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) ForEachDrawing(member, change);
        return;
    }
    // A text box without a shape, or with a plain box, is first given a rectangle, so that there
    // is a drawing to take the fill and line.
    const bool isPlain = !frame.m_pShapeAttr || frame.m_pShapeAttr->m_nKind == CPresetShape::kPlainBox;
    if (frame.m_nType == FrameType::textBox && isPlain) {
        std::unique_ptr<CPresetShape> shape = CPresetShape::create(CPresetShape::kRectangle, frame.m_rcFrame);
        // The outline is switched off before the old attributes are copied, so a box that had no
        // shape does not gain a visible border. The copy must come before the move below, which
        // replaces the old shape.
        shape->m_Stroke.kind = 0;
        if (frame.m_pShapeAttr) shape->copyAttributes(*frame.m_pShapeAttr);
        frame.m_pShapeAttr = std::move(shape);
    }
    // Fetched only now, so that `change` receives the rectangle made above and not the shape it
    // replaced. A frame without a drawing skips the change but is still marked as edited and loses
    // its cache.
    if (CDrawObject* drawing = frame.getDrawObject()) change(frame, *drawing);
    frame.setEdited(kShapeEdited);
    frame.invalidateCache();
}

// Changes only what the mask names, with one addition: a width or dash also makes a hidden line
// visible. A colour alone does not, it is merely stored.
void ApplyLine(CStrokeAttr& line, const ObjectAttributesEvent& style) {
    using enum ObjectAttributesEvent::Mask;
    if (style.mask & kLineColor) line.color = style.lineColor;
    if (style.mask & kDash) line.style = PenStyleOfLineCode(style.dash);
    if ((style.mask & kLineWidth) && style.lineWidth <= 0) {
        // A width of zero or less hides the line through its kind. The stored width and style stay
        // as they were.
        line.kind = 0;
    } else if (style.mask & (kLineWidth | kDash)) {
        if (style.mask & kLineWidth) line.width = std::min(style.lineWidth, kWidestLine);
        // The next three lines fill only gaps. A line that already has a kind, a style or a colour
        // keeps it, and a colour that came with this event is not replaced even if it is kNoColor.
        if (line.kind == 0) line.kind = 1;
        if (line.style == 0) line.style = kPenSolid;
        if (line.color == kNoColor && !(style.mask & kLineColor)) line.color = 0;
    }
}

void ApplyArrows(CStrokeAttr& line, const ObjectAttributesEvent& style) {
    using enum ObjectAttributesEvent::Mask;
    // Both ends share one number: the low four bits are the start, the next four the end. With
    // 0x21 the start gets ArrowheadOfBit(1) and the end ArrowheadOfBit(2).
    if (style.mask & kStartArrow) line.start = ArrowheadOfBit(style.arrows & 0xF);
    if (style.mask & kEndArrow) line.end = ArrowheadOfBit(style.arrows >> 4 & 0xF);
}

void ApplyStyle(CFrame& frame, CDrawObject& drawing, const ObjectAttributesEvent& style) {
    using enum ObjectAttributesEvent::Mask;
    // The quick style and shadow come before the single attributes, so that a fill or line given
    // in the same event overrides what the style set.
    if (style.mask & kShapeStyle) applyQuickStyle(drawing, style.shapeStyle);
    if (style.mask & kShadowStyle) setShadowDirection(drawing, style.shadowStyle);
    if (style.mask & kFillColor) {
        drawing.m_Fill.kind = FillKind::solid;
        drawing.m_Fill.color = style.fillColor;
    }
    // Runs after the fill colour, so with both bits set the drawing ends without a fill but
    // remembers the colour. A picture fill is left alone by this bit.
    if ((style.mask & kNoFill) && drawing.m_Fill.kind != FillKind::picture)
        drawing.m_Fill.kind = FillKind::none;
    if (style.mask & kTransparency) frame.setTransparency(style.transparency);
    // The chart is told after the drawing and the frame have their new values, since these calls
    // receive nothing but the frame. A fill change takes the first branch even if the transparency
    // changed too.
    if (style.mask & (kShapeStyle | kFillColor | kNoFill)) {
        PassFillToChart(frame);
    } else if (style.mask & kTransparency) {
        PassTransparencyToChart(frame);
    }
    // Has to precede ApplyLine, so that the attributes named in the mask are written last and win.
    if (style.mask & (kLineColor | kLineWidth | kDash)) TakeLineFromChart(frame);
    ApplyLine(drawing.m_Stroke, style);
    if (drawing.hasEnds()) ApplyArrows(drawing.m_Stroke, style);
}

// The border counterpart of the stroke version. It differs when the width is zero or less: the
// border is cleared and the function returns before the colour is stored.
void ApplyLine(CBorderLine& line, const ObjectAttributesEvent& style) {
    using enum ObjectAttributesEvent::Mask;
    if ((style.mask & kLineWidth) && style.lineWidth <= 0) {
        line.dashStyle = line.compoundKind = 0;
        return;
    }
    if (style.mask & kLineColor) line.color = style.lineColor;
    if (!(style.mask & (kLineWidth | kDash))) return;
    // A border counts as drawn when its compound kind is not 0. If only a width arrives, a drawn
    // border keeps its pattern, while an undrawn one becomes solid. So width 20 on an undrawn,
    // colourless border gives a solid line of width 20 in colour 0.
    const bool isDrawn = line.compoundKind != 0;
    if (!isDrawn || (style.mask & kDash)) {
        const CBorderLine given = BorderFromLineCode(style.mask & kDash ? style.dash : kLineSolid);
        line.dashStyle = given.dashStyle;
        line.compoundKind = given.compoundKind;
    }
    if (style.mask & kLineWidth) line.width = std::min(style.lineWidth, kWidestLine);
    if (line.color == kNoColor && !(style.mask & kLineColor)) line.color = 0;
}

// Tables have no drawings of their own.
bool HasDrawing(const CWpDocument& document) {
    // An empty selection gives false, just like one made up of tables alone.
    return std::ranges::any_of(document.m_ObjectSelection,
                               [](const CFrame* frame) { return !frame->getTable(); });
}

// Its cells take the fill and the lines.
void ApplyStyle(const CTable& table, const ObjectAttributesEvent& style) {
    using enum ObjectAttributesEvent::Mask;
    table.getFrame().setEdited(kShapeEdited);
    for (CTableCell* cell : table.getCells()) {
        // With both bits set the colour is used. kNoFill alone writes kNoColor as the shading.
        if (style.mask & (kFillColor | kNoFill))
            setCellShading(*cell->getFrame(), style.mask & kFillColor ? style.fillColor : kNoColor);
        CCellBorders& borders = cell->m_Borders;
        // Each cell stores its own four lines, so the edges between cells change along with the
        // outer ones.
        for (CBorderLine* line : {&borders.left, &borders.top, &borders.right, &borders.bottom})
            ApplyLine(*line, style);
    }
}

}  // namespace

int32_t XwpInsertShape(EngineContext& context, const InsertShapeEvent& shape) {
    // The event's point is in screen coordinates and is converted before the insertion.
    return InsertShape(context, shape, ScreenToView(context, shape.point));
}
int32_t XwpInsertShapeAt(EngineContext& context, const InsertShapeEvent& shape) {
    // Without a point, the choice of a place is left to insertObject.
    return InsertShape(context, shape, {});
}

int32_t XwpInsertLine(EngineContext& context, const InsertLineEvent& event) {
    // Gives a triangle if the event names this side or both sides, otherwise an empty arrowhead.
    // Both ends are assigned below, so arrowheads from the drawing defaults never survive.
    const auto arrowAt = [&](int32_t side) {
        return event.arrows == side || event.arrows == kArrowsAtBoth ? ArrowheadOfBit(kArrowTriangle)
                                                                     : Arrowhead();
    };
    return RunAndReport(context, [&](CWpDocument& document) {
        NewObject object{.kind = ObjectKind::line, .look = *document.m_DrawDefaults};
        CStrokeAttr& line = object.look.m_Stroke;
        line.style = PenStyleOfLineCode(event.style);
        line.kind = 1;
        line.start = arrowAt(kArrowAtStart);
        line.end = arrowAt(kArrowAtEnd);
        if (event.color != kKeepColor) line.color = event.color;
        // Zero or less keeps the default width here, whereas in ApplyLine it hides the line.
        if (event.width > 0) line.width = std::min(event.width, kWidestLine);
        return insertObject(document, object);
    });
}

int32_t InsertObjectAtPoint(EngineContext& context, const InsertTextBoxEvent& box) {
    NewObject object{.kind = ObjectKind::textBox};
    // Only the pair 0, 0 stands for "no point". A box at 0, 5 is still placed by its coordinates.
    if (box.x != 0 || box.y != 0) object.point = ScreenToView(context, VxPoint(box.x, box.y));
    return RunAndReport(context, [&](CWpDocument& document) { return insertObject(document, object); });
}

int32_t XwpObjectStyle(EngineContext& context, const ObjectAttributesEvent& style) {
    // Suppression that is already on stays on, even if the event asks for recording. The old value
    // returns when this function ends, after RunAndReport has finished.
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed,
                                 GetWpSettings().undoSuppressed || !style.recordUndo);
    return RunAndReport(context, [&](CWpDocument& document) {
        // Selected cells take precedence over selected frames: they accept a fill colour only, and
        // an event without one changes nothing.
        if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
            return (style.mask & ObjectAttributesEvent::kFillColor) &&
                   applyCellFormat(document, {.shading = style.fillColor});
        }
        constexpr uint32_t kForCells = ObjectAttributesEvent::kFillColor | ObjectAttributesEvent::kNoFill |
                                       ObjectAttributesEvent::kLineColor | ObjectAttributesEvent::kLineWidth |
                                       ObjectAttributesEvent::kDash;
        // Tables can take a fill and lines but no quick style, shadow, arrows or size. Leaving
        // here avoids opening an undo step for nothing.
        if (!HasDrawing(document) && !(style.mask & kForCells)) return false;
        const UndoGroup step(document);
        // Not done for kNoFill, which leaves picture fills in place in ApplyStyle as well. The
        // undo group joins this removal with the frame changes.
        if (style.mask & (ObjectAttributesEvent::kFillColor | ObjectAttributesEvent::kShapeStyle))
            removePictureFills(document);
        return changeSelectedFrames(document, UndoType::framesChanged, [&](CFrame& frame) {
            if (const CTable* table = frame.getTable()) return ApplyStyle(*table, style);
            ForEachDrawing(frame,
                           [&](CFrame& part, CDrawObject& drawing) { ApplyStyle(part, drawing, style); });
            // The size belongs to the selected frame as a whole, so it is applied once, outside
            // ForEachDrawing, and a group is not resized member by member. Both lengths must be
            // given, because the -1 from TwipsOf is no usable size.
            if ((style.mask & ObjectAttributesEvent::kSize) && style.width >= 0 && style.height >= 0 &&
                frame.canResize()) {
                reshapeFrame(frame, rotatedResizeRect(frame.m_rcFrame, 0, FrameHandle::topLeft,
                                                      {TwipsOf(style.width), TwipsOf(style.height)}));
            }
        });
    });
}

int32_t XwpObjectPattern(EngineContext& context, const ObjectPatternEvent& event) {
    constexpr uint16_t kPatterns = 16;
    // Patterns are numbered from 1 to 16. Others are turned away before the picture fills are
    // removed.
    if (event.pattern < 1 || event.pattern > kPatterns) return 0;
    return RunAndReport(context, [&](CWpDocument& document) {
        if (!HasDrawing(document)) return false;
        const UndoGroup step(document);
        removePictureFills(document);
        return changeSelectedFrames(document, UndoType::framesChanged, [&](CFrame& frame) {
            ForEachDrawing(frame, [&](CFrame&, CDrawObject& drawing) {
                CFillAttr& fill = drawing.m_Fill;
                fill.kind = FillKind::pattern;
                fill.pattern = event.pattern;
                // kKeepColor leaves the fill's present colour, so a pattern can be changed without
                // touching either of its two colours.
                if (event.foreground != kKeepColor) fill.color = event.foreground;
                if (event.background != kKeepColor) fill.backColor = event.background;
            });
        });
    });
}

int32_t XwpSelectionProperties(EngineContext& context, const ImageEffectsEvent& effects) {
    // A chart is drawn and no picture: it can be translucent, but no file has a place for the other effects.
    const auto isChart = [](CFrame* frame) { return GetObjectType(*frame) == VxObjectType::chart; };
    return RunAndReport(context, [&](CWpDocument& document) {
        const bool suitsCharts = effects.mask & kSetsTransparency;
        // all_of is also true for an empty selection, so this covers "nothing selected" too,
        // unless a transparency is being set.
        if (!suitsCharts && std::ranges::all_of(document.m_ObjectSelection, isChart)) return false;
        return changeSelectedFrames(document, UndoType::frameProperties, [&](CFrame& frame) {
            if (isChart(&frame)) {
                // In a mixed selection the charts are passed over and the pictures still change.
                if (!suitsCharts) return;
                frame.setTransparency(effects.transparency);
                return PassTransparencyToChart(frame);
            }
            // The attributes are read, altered and written back as a whole, so a brightness sent
            // alone keeps the contrast.
            ImageAttributes look = frame.getPictureAttr();
            if (effects.mask & kSetsBrightness) look.brightness = effects.brightness;
            if (effects.mask & kSetsContrast) look.contrast = effects.contrast;
            frame.setPictureAttr(look);
            if (effects.mask & kSetsTransparency) frame.setTransparency(effects.transparency);
            if (effects.mask & kSetsMirror) frame.setFlipHorizontal(effects.mirror);
            if (effects.mask & kSetsFlip) frame.setFlipVertical(effects.flip);
        });
    });
}

// ---- Position, size and order

int32_t XwpFrameSize(EngineContext& context, const ObjectSizeEvent& size) {
    return RunAndReport(context, [&](CWpDocument& document) {
        // Each length is converted on its own: a width of -1 with a height of 50 keeps the width
        // and changes just the height.
        return setSelectedFrameSize(document, TwipsOf(size.width), TwipsOf(size.height));
    });
}

int32_t XwpFrameWrap(EngineContext& context, const NumberEvent& mode) {
    // Values out of range move to the nearest valid mode, so 9 becomes 5 and -7 becomes -1, and
    // the cast stays within the known values.
    const auto wrap = static_cast<TextWrap>(std::clamp(mode.value, -1, 5));
    return RunAndReport(context, [&](CWpDocument& document) { return setFrameWrapMode(document, wrap); });
}

int32_t XwpRotateFrame(EngineContext& context, const NumberEvent& angle) {
    return RunAndReport(context, [&](CWpDocument& document) {
        const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
        // The event holds the angle to reach, while rotateFrame takes the turn to make. For 450
        // with the frame seen at 30, 450 % 360 is 90, and the turn is 60. Without a selected frame
        // the result is false.
        return frame && rotateFrame(document, angle.value % 360 - getSeenAngle(*frame));
    });
}

int32_t XwpAlignObjects(EngineContext& context, const NumberEvent& mode) {
    // Clamped like the wrap mode, so 12 is treated as 9.
    const auto alignment = static_cast<ObjectAlignment>(std::clamp(mode.value, 0, 9));
    return RunAndReport(context, [&](CWpDocument& document) { return alignSelection(document, alignment); });
}

int32_t XwpObjectOrder(EngineContext& context, const NumberEvent& operation) {
    switch (operation.value) {
        case kForward:
            return RunAndReport(context, bringForward);
        case kBackward:
            return RunAndReport(context, sendBackward);
        case kToFront:
            return RunAndReport(context, bringToFront);
        case kToBack:
            return RunAndReport(context, sendToBack);
        default:
            return 0;
    }
}

int32_t XwpGroupObjects(EngineContext& context, const NumberEvent& mode) {
    // Any other mode gives 0. The && reduces the result of ungrouping to 0 or 1, while that of
    // grouping is passed on as it is.
    return mode.value == kGroup ? RunAndReport(context, groupSelection)
                                : mode.value == kUngroup && RunAndReport(context, ungroupSelection);
}

int32_t XwpTapCaretFlag(EngineContext& context, const NumberEvent& several) {
    // Only a switch in the engine: the document does not change, so this bypasses RunAndReport and
    // reports success directly.
    TextView(context).engine.m_bNoTapCaret = several.value != 0;
    return 1;
}

int32_t XwpRotateHandleFlags(EngineContext& context, const CroppingModeEvent& flags) {
    return RunAndReport(context, [&](CWpDocument& document) {
        document.m_CmdEngine->m_bNoRotateHandle = flags.crop;
        // The flag alone draws nothing, so the view is invalidated to make the handle appear or
        // vanish.
        invalidateView(document);
        return true;
    });
}

}  // namespace kx
