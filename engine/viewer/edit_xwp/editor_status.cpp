/*
 * Describes to the app what is selected, with rectangles on the screen and sizes in millimetres.
 * UpdateEditorStatus clears the one shared report in Globals and fills it from the first thing
 * that applies: a selected object, a block of cells with handles, or a caret in text. Objects go
 * through reportFrameInfo, which adds the drag preview while there is one. RunAndReport runs a
 * command first and reports afterwards, so the app learns of the state that the command has left.
 */
#include "engine/viewer/edit_xwp/editor_status.h"

#include "engine/api/protocol/editor_info.h"
#include "engine/api/state/globals.h"
#include "engine/common/lengths.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/xwp/cells/table_touch.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// A line is either a frame type of its own or a text box whose shape attributes call it one. The
// attributes can be missing, so the pointer is tested first.
static bool IsLine(const CFrame& frame) {
    return frame.m_nType == FrameType::line ||
           (frame.m_nType == FrameType::textBox && frame.m_pShapeAttr && frame.m_pShapeAttr->isLine());
}

// The order of the questions matters. A line can be a text box, so it is asked for before text
// frames. A chart can be shown by a picture frame, so the source is looked at before the frame
// counts as a picture.
VxObjectType GetObjectType(CFrame& frame) {
    using enum VxObjectType;
    if (frame.getTable()) return table;
    if (IsLine(frame)) return line;
    if (const CPictureFrame* shown = AsPictureFrame(&frame)) {
        if (dynamic_cast<const OpcChartSource*>(shown->getPictureSource())) return chart;
        return shown->m_bPictureMissing ? markedPicture : picture;
    }
    if (IsTextFrame(frame.m_nType)) return textBox;
    return frame.getChildren() ? group : frame.m_nType == FrameType::chart ? chart : shape;
}

// For a line, the rectangle goes from its start to its end, so its size may be negative.
static VxRect ViewRectOf(const CCmdEngine& view, const CPage* page, const CFrame& frame) {
    VxRect rect = view.docToScreenRect(page, frame.m_rcFrame);
    // With a horizontal flip, left 10 and right 50 become left 50 and right 10, a width of -40.
    if (IsLine(frame) && frame.isFlippedHorizontal()) std::swap(rect.left, rect.right);
    if (IsLine(frame) && frame.isFlippedVertical()) std::swap(rect.top, rect.bottom);
    return rect;
}

void reportFrameInfo(const CWpDocument& document, CFrame& frame, SelectionReport& report) {
    const CCmdEngine& view = *document.m_CmdEngine;
    report.objectMode = true;
    report.rectangle = ViewRectOf(view, frame.m_pPage, frame);
    report.rotation = getSeenAngle(frame);
    report.width = TwipsToMillimetres(frame.getWidth());
    report.height = TwipsToMillimetres(frame.getHeight());
    report.kind = static_cast<int32_t>(GetObjectType(frame));
    report.dragHandle = static_cast<int32_t>(frame.m_nHitHandle);
    report.objectId = getLastingId(frame);
    report.position = {TwipsToMillimetres(frame.m_rcFrame.left), TwipsToMillimetres(frame.m_rcFrame.top)};
    report.canResize = frame.canResize();
    report.canRotate = frame.canRotate() && view.offersRotationHandle();

    // The secondary fields are filled only while there is a preview. Otherwise they keep what the
    // caller put there.
    const CFrame* dragged = getDragPreview(document, frame);
    if (!dragged) return;
    const EditorState& editor = *document.m_Editor;
    const EditOperation operation = editor.m_nEditState;
    report.secondaryKind = operation == EditOperation::rotateFrame   ? 3
                           : operation == EditOperation::resizeFrame ? 2
                                                                     : 1;
    // The preview has a page number of its own, so its rectangle is not measured from the page of
    // the frame.
    const CPage* page = frame.m_pPage->m_pOwnerList->getPage(editor.m_pPreview->page);
    report.secondaryRectangle = ViewRectOf(view, page, *dragged);
    report.dragAngle = getSeenAngle(*dragged);
}

static void publishHandles(CWpDocument& document, const BlockHandles& handles, SelectionReport& report) {
    constexpr int32_t kRightToLeft = 0x1000;
    // Must be set before the loop below, which copies the kind, with its direction flag, into each
    // handle.
    report.kind = static_cast<int32_t>(VxObjectType::cells) | (handles.isRightToLeft ? kRightToLeft : 0);
    report.rectangle = {handles.start, handles.end};
    report.rectangleCount = static_cast<int32_t>(GetCellMarkRectInfo(document).size());
    for (const std::optional<VxPoint>& handle : {handles.column, handles.row}) {
        if (handle) report.handles[report.handleCount++] = {handle->x, handle->y, report.kind};
    }
}

void UpdateEditorStatus(CWpDocument& document) {
    constexpr int32_t kBodyText = 1;
    constexpr int32_t kOtherFrame = 2;
    // Cleared first, since each way out below fills only some fields. With no object, block or
    // caret in text it stays empty.
    SelectionReport& report = Globals().notifications.selection = {};
    const CCaret& caret = *document.m_Caret;
    if (CFrame* object = document.m_ObjectSelection.getFirstFrame())
        return reportFrameInfo(document, *object, report);
    if (const auto handles = getBlockHandles(document)) return publishHandles(document, *handles, report);
    if (!caret.isInText()) return;
    updateSelectionReport(caret);
    const CFrame& frame = *caret.getFrame();
    report.caretFrameKind = frame.m_nType == FrameType::body ? kBodyText : kOtherFrame;
    report.hasCaretFrame = frame.m_bVisible;
    if (frame.m_bVisible)
        report.caretFrame = document.m_CmdEngine->docToScreenRect(frame.m_pPage, frame.m_rcFrame);
}

int32_t RunAndReport(EngineContext& context, const std::function<bool(CWpDocument&)>& command) {
    TextView view(context);
    const bool isDone = command(view.document);
    // Done even if the command reports no change, as it may still have moved the caret.
    UpdateEditorStatus(view.document);
    return isDone;
}

}  // namespace kx
