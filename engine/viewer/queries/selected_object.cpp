/*
 * Describes the selected objects to the app: how many there are, where they lie on the screen, how
 * they look and how text wraps around them. The look is gathered in steps, in which general frame
 * values are set first and those of the drawing object and of a chart then overwrite them. The
 * small Describe functions each fill their own part of the same structure, so their order matters
 * only where a later call replaces an earlier one. Nothing here changes the document.
 */
#include "engine/viewer/queries/selected_object.h"

#include <algorithm>
#include <iterator>

#include "engine/api/protocol/results.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/viewer/edit_xwp/chart_fill.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"

namespace kx {

namespace {

void DescribeLine(const CStrokeAttr& line, VxGraphicAttributes& info) {
    info.lineColor = line.color;
    info.lineWidth = line.width;
    info.dash = LineCodeOfStroke(line);
}

void DescribeFill(const CFillAttr& fill, VxGraphicAttributes& info) {
    // The color of a fill of kind none is withheld, so the app does not show a color that is not
    // painted.
    info.fillColor = fill.kind != FillKind::none ? fill.color : kNoColor;
    info.fillStyle = static_cast<int32_t>(fill.kind);
    info.gradient = fill.gradientStyle;
}

void DescribeLook(const CDrawAttr& look, VxGraphicAttributes& info) {
    DescribeFill(look.m_Fill, info);
    DescribeLine(look.m_Stroke, info);
    // The start of the line uses the low four bits and the end the next four: bit value 2 at the
    // start and 1 at the end give 0x12. The value for the start must therefore stay below 16.
    info.arrows = BitOfArrowhead(look.m_Stroke.start) | BitOfArrowhead(look.m_Stroke.end) << 4;
    info.shadowStyle = getShadowDirection(look);
    info.shapeStyle = getQuickStyleIndex(look);
}

}  // namespace

int32_t GetSelectedFrameCount(CWpDocument& document) { return document.m_ObjectSelection.getCount(); }

VxObjectPoints GetSelectedObjectPoints(CWpDocument& document, const EngineContext& context, int32_t index) {
    // std::next must not pass the end of the selection, so the index is checked before the
    // iterator moves.
    if (index < 0 || index >= document.m_ObjectSelection.getCount()) return {};
    SelectionReport report;
    reportFrameInfo(document, **std::next(document.m_ObjectSelection.begin(), index), report);
    report = ViewToScreen(context, report);
    const VxRect &rect = report.rectangle, &dragged = report.secondaryRectangle;
    // The values are assigned by position, so their order has to match the fields of
    // VxObjectPoints. Of the secondary rectangle only the left and top are passed on.
    return {rect.left,    rect.top,      rect.right,  rect.bottom,          report.rotation,
            report.width, report.height, report.kind, report.secondaryKind, report.dragHandle,
            dragged.left, dragged.top};
}

VxGraphicAttributes GetXwpGraphicAttrInfo(CWpDocument& document) {
    VxGraphicAttributes info;
    CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    // Selected cells win over a selected frame, and the first cell of the first row then speaks
    // for all of them. With neither, the defaults for drawing are described, so the app can show
    // what a new object would get.
    if (document.m_TableSelection && document.m_TableSelection->hasCells()) {
        info.objectType = VxObjectType::cells;
        frame = document.m_TableSelection->collectSelectedCells().front().front();
    } else if (frame) {
        info.objectType = GetObjectType(*frame);
        info.shapeType = getShapeCode(*frame);
    } else {
        DescribeLook(*document.m_DrawDefaults, info);
        return info;
    }
    // Flipping is read from the selected frame itself, before the loop below goes down to the
    // first innermost child. For a group the remaining values therefore come from one member, not
    // from the group.
    info.flip = frame->isFlippedVertical();
    info.mirror = frame->isFlippedHorizontal();
    while (frame->getChildren() && !frame->getChildren()->isEmpty()) frame = frame->getChildren()->getFirst();
    info.brightness = frame->getPictureAttr().brightness;
    info.contrast = frame->getPictureAttr().contrast;
    info.fillTransparency = frame->getTransparency();
    info.lineTransparency = frame->getAlpha();
    // Stays in place for a frame without a drawing object, which returns two lines below.
    info.fillColor = kNoColor;
    const CDrawObject* drawing = frame->getDrawObject();
    if (!drawing) return info;
    DescribeLook(*drawing, info);
    // The chart's fill and line replace those of the drawing object only where the latter are not
    // visible.
    if (const std::optional<ChartLook> chart = LookOfChart(*frame)) {
        if (!drawing->m_Fill.isVisible()) DescribeFill(chart->fill, info);
        if (chart->line && !drawing->m_Stroke.isVisible()) DescribeLine(*chart->line, info);
        // Turns opacity into a percentage of transparency, rounded down: 255 gives 0, 128 gives 49
        // and 0 gives 100. For a chart this replaces the transparency of the frame, even if the
        // fill of the drawing object was kept.
        info.fillTransparency = (UINT8_MAX - chart->fill.opacity) * 100 / UINT8_MAX;
    }
    return info;
}

// Returns -1 for no object as well as for several, since several need not share one mode.
int32_t GetTextWrap(CWpDocument& document) {
    const CFrameSelection& selection = document.m_ObjectSelection;
    return selection.getCount() == 1 ? static_cast<int32_t>(GetFrameWrapMode(*selection.getFirstFrame()))
                                     : -1;
}

}  // namespace kx
