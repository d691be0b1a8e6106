/*
 * Turns the path of a finger into a move, resize or rotation of the selected frames.
 * beginFrameDrag decides from the point which of these it is and stores a FrameDrag in the editor
 * state. Each dragFrameStep computes a new offset, size or angle, keeps it there if the frames may
 * take it, and replaces the preview with new copies. endFrameDrag hands the last accepted value to
 * the command that changes the document. m_pFrameDrag and m_pPreview carry the state between these
 * calls, and clearHandlePreview drops both.
 */
#include "engine/xwp/object/frame_drag.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/common/finger_reach.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

VxPoint SizeOf(const CFrame& frame) { return {frame.getWidth(), frame.getHeight()}; }

// Null when an edit has removed it meanwhile.
CFrame* DraggedFrame(const CWpDocument& document) {
    // The drag holds an id and no pointer, so the frame is looked up again at each step.
    const FrameDrag* drag = document.m_Editor->m_pFrameDrag.get();
    for (CFrame* frame : document.m_ObjectSelection) {
        if (drag && frame->getId() == drag->frameId && frame->m_pPage) return frame;
    }
    return nullptr;
}

VxRect AreaOf(const CFrame& frame) {
    // A table in a cell is measured against the page, like a frame without an anchor, so m_pPage
    // must be set for these.
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    return holder && holder->m_nType == FrameType::cell && !frame.getTable() ? holder->m_rcFrame
                                                                             : GetPageRect(*frame.m_pPage);
}

// Creates copies of the selected frames, and calls `shape(copy, original)` for each.
template <typename Shape>
void ShowPreview(CWpDocument& document, const CPage& page, bool hidesSelection, Shape shape) {
    // The copies are made in the order of the selection, because getDragPreview finds them by that
    // index.
    auto preview = std::make_unique<EditPreview>(page.m_nPageNumber);
    preview->hidesSelection = hidesSelection;
    for (const CFrame* frame : document.m_ObjectSelection) {
        CFrame& copy = *preview->frames.emplace_back(frame->clone());
        copy.setPage(document, nullptr, kCellFrames | kGroupMembers);
        // Frames that are anchored in it belong to the document, and must not move with the copy.
        std::vector<CFrame*> parts{&copy};
        // The list grows while it is walked, so that members within cells and cells within members
        // are reached too. It is walked by index since push_back would invalidate iterators.
        for (size_t i = 0; i < parts.size(); ++i) {
            if (const CTable* table = parts[i]->getTable())
                std::ranges::copy(table->getCellFrames(), std::back_inserter(parts));
            if (const CFrameList* members = parts[i]->getChildren()) {
                for (CFrame& member : *members) parts.push_back(&member);
            }
            for (CLine* line = parts[i]->getFirstLine(); line; line = line->getNextInList()) {
                for (CTextChar& cell : line->m_Chars) {
                    if (cell.getKind() == CharKind::anchor) cell.code = 0;
                }
            }
        }
        shape(copy, *frame);
    }
    // This frees the preview shown before, so a pointer to it must not be used after this call.
    document.m_Editor->m_pPreview = std::move(preview);
    invalidateView(document);
}

void dragMoveStep(CWpDocument& document, FrameDrag& drag, const CFrame& frame, VxPoint point) {
    const CCmdEngine& view = *document.m_CmdEngine;
    const EditPreview* shown = document.m_Editor->m_pPreview.get();
    // On slides, and when the anchor is outside of the body text, as in a cell, the finger cannot
    // take the frames to another page.
    const bool staysOnPage =
        document.m_bSlides || (frame.m_pAnchorLine && !frame.isInline() &&
                               frame.m_pAnchorLine->getFrame()->m_nType != FrameType::body);
    const CPage* page = staysOnPage ? nullptr : view.pageAtScreenPoint(point);
    // Between two pages the preview stays on the page where it was shown last.
    if (!page && shown) page = document.getActivePages().getPage(shown->page);
    if (!page) page = frame.m_pPage;
    // The offset counts from where the drag began and not from the last step, so no errors add up:
    // a grip at (1000, 1000) and a finger at (1300, 900) give (300, -100) before the limits.
    drag.offset = clampMoveOffset(document.m_ObjectSelection,
                                  view.screenToPagePoint(page, point) -= drag.grip, GetPageRect(*page));
    ShowPreview(document, *page, true, [&](CFrame& copy, const CFrame& original) {
        copy.moveTo(VxRect(original.m_rcFrame).offsetByPoint(drag.offset));
    });
}

// Width and height are changed separately, each only if all selected frames stay within their areas.
VxPoint AcceptSize(const CWpDocument& document, const FrameDrag& drag, CFrame& frame, VxPoint size) {
    // The size is first kept from getting too small, then a picture gets its proportions back,
    // then the areas are checked. If the whole size does not fit, the new width is tried with the
    // last accepted height, then the reverse, so a frame that has met one edge can still grow
    // along it.
    const CCmdEngine& view = *document.m_CmdEngine;
    constexpr int32_t kSmallest = 13;  // pixels
    constexpr int32_t kOverhang = 50;
    const bool isLine =
        frame.m_nType == FrameType::line || (frame.m_pShapeAttr && frame.m_pShapeAttr->isLine());
    const bool keepsAspect = frame.m_bPictureFrame && IsCornerHandle(drag.handle) && !view.m_bNoRotateHandle;
    if (const VxPoint least = view.screenToLength({kSmallest, kSmallest}); !isLine) {
        // A frame that is already below the minimum is held at its own width. A small negative
        // size becomes positive here, so mirroring begins only beyond the minimum.
        if (std::abs(size.x) < least.x) size.x = std::min(least.x, frame.getWidth());
        if (std::abs(size.y) < least.y) size.y = std::min(least.y, frame.getHeight());
    }
    if (keepsAspect) size = keepAspect(size, float(frame.getHeight()) / float(std::max(frame.getWidth(), 1)));
    auto fits = [&](VxPoint tried) {
        // Shrinking is accepted without a check, so that a frame that already sticks out can be
        // made smaller.
        const bool shrinks =
            tried.x >= 0 && tried.y >= 0 && tried.x <= frame.getWidth() && tried.y <= frame.getHeight();
        return shrinks || std::ranges::none_of(document.m_ObjectSelection, [&](const CFrame* each) {
                   const VxRect rect =
                       GetResizedRect(*each, SizeOf(frame), tried, OppositeHandle(drag.handle));
                   return rotatedFrameLeavesArea(rect, getSeenAngle(*each), AreaOf(*each), kOverhang);
               });
    };
    if (fits(size)) return size;
    if (!keepsAspect && fits({size.x, drag.size.y})) return {size.x, drag.size.y};
    // With fixed proportions one side cannot change alone, so the last accepted size stays.
    return !keepsAspect && fits({drag.size.x, size.y}) ? VxPoint(drag.size.x, size.y) : drag.size;
}

void dragResizeStep(CWpDocument& document, FrameDrag& drag, CFrame& frame, VxPoint point) {
    const CCmdEngine& view = *document.m_CmdEngine;
    const FrameHandle fixed = OppositeHandle(drag.handle);
    const VxRect area = AreaOf(frame);
    point = view.screenToPagePoint(frame.m_pPage, point);
    // std::clamp requires that the lower limit is not above the upper one, which max ensures.
    point = {std::clamp(point.x, area.left, std::max(area.left, area.right)),
             std::clamp(point.y, area.top, std::max(area.top, area.bottom))};
    drag.size = AcceptSize(document, drag, frame,
                           sizeFromDragPoint(frame.m_rcFrame, getSeenAngle(frame), fixed, point));
    // While a picture is cropped, or a table resized, only the app's outline shows the new size.
    const bool isShown = !view.m_bNoRotateHandle && !frame.getTable();
    ShowPreview(document, *frame.m_pPage, isShown, [&](CFrame& copy, const CFrame& original) {
        reshapeFrame(copy, GetResizedRect(original, SizeOf(frame), drag.size, fixed));
        copy.m_bVisible = isShown;
    });
}

// Near the frame the angle snaps to steps.
int32_t rotationFromDrag(const CCmdEngine& view, const CFrame& frame, VxPoint point) {
    constexpr int32_t kNear = 110;  // pixels beyond the frame
    constexpr int32_t kStep = 5;
    const VxRect box = view.docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    point -= box.center();
    // Measured clockwise from straight up, since y grows downwards: a finger to the right of the
    // centre gives 90, one below it 180 and one to the left -90.
    const auto angle = static_cast<int32_t>(std::atan2(point.x, -point.y) * 180 / std::numbers::pi);
    // Up to half the height plus the reach, the angle is cut towards zero to a multiple of 5: 47
    // becomes 45, and -47 becomes -45.
    return std::hypot(point.x, point.y) > (box.bottom - box.top) / 2 + FingerReach(kNear)
               ? angle
               : angle - angle % kStep;
}

void dragRotateStep(CWpDocument& document, FrameDrag& drag, const CFrame& frame, VxPoint point) {
    const int32_t angle = rotationFromDrag(*document.m_CmdEngine, frame, point);
    // Only a frame that is inside its area now and would leave it forbids the turn. One that
    // already sticks out does not block the others.
    auto wouldLeave = [&](const CFrame* turned) {
        const VxRect area = AreaOf(*turned);
        return rotatedFrameLeavesArea(turned->m_rcFrame, getSeenAngle(*turned) + angle - getSeenAngle(frame),
                                      area) &&
               !rotatedFrameLeavesArea(turned->m_rcFrame, getSeenAngle(*turned), area);
    };
    if (std::ranges::none_of(document.m_ObjectSelection, wouldLeave)) drag.angle = angle;
    ShowPreview(document, *frame.m_pPage, true, [&](CFrame& copy, const CFrame& original) {
        // All frames turn by the same difference: if the dragged one goes from 30 to 75, another
        // at 10 goes to 55.
        if (original.canRotate()) turnFrame(copy, drag.angle - getSeenAngle(frame));
    });
}

}  // namespace

bool beginFrameDrag(CWpDocument& document, VxPoint point) {
    if (!IsEditable(document)) return false;
    const CCmdEngine& view = *document.m_CmdEngine;
    auto [frame, handle] = getHandleInfo(document, point);
    EditOperation operation =
        handle == FrameHandle::rotation ? EditOperation::rotateFrame : EditOperation::resizeFrame;
    if (!frame) {
        // While m_bNoRotateHandle is set, only the handles react.
        frame = view.m_bNoRotateHandle ? nullptr : selectedFrameAtPoint(document, point);
        if (!frame) return false;
        handle = FrameHandle::none;
        operation = frame->isInline() ? EditOperation::dragText : EditOperation::moveFrames;
    }
    // Size and angle start as the frame has them, so that a refused first step changes nothing. No
    // preview is made yet, which is how endFrameDrag knows that the finger has not moved.
    document.m_Editor->m_pFrameDrag =
        std::make_unique<FrameDrag>(FrameDrag{.frameId = frame->getId(),
                                              .handle = handle,
                                              .grip = view.screenToPagePoint(frame->m_pPage, point),
                                              .size = SizeOf(*frame),
                                              .angle = getSeenAngle(*frame)});
    document.m_Editor->setEditState(operation);
    return true;
}

bool isDraggingFrames(const CWpDocument& document) { return DraggedFrame(document); }

void dragFrameStep(CWpDocument& document, VxPoint point) {
    CFrame* frame = DraggedFrame(document);
    if (!frame) return clearHandlePreview(document);
    FrameDrag& drag = *document.m_Editor->m_pFrameDrag;
    // This comes before the steps, because they convert the point with the view as it is then.
    autoScrollAtEdge(document, point);
    if (drag.handle == FrameHandle::none) return dragMoveStep(document, drag, *frame, point);
    if (drag.handle == FrameHandle::rotation) return dragRotateStep(document, drag, *frame, point);
    dragResizeStep(document, drag, *frame, point);
}

bool endFrameDrag(CWpDocument& document, VxPoint point) {
    EditorState& editor = *document.m_Editor;
    const CFrame* frame = DraggedFrame(document);
    // The drag is taken over after DraggedFrame has read it, and before clearHandlePreview would
    // delete the values that are needed below.
    const std::unique_ptr<FrameDrag> drag = std::move(editor.m_pFrameDrag);
    CPage* page = editor.m_pPreview ? document.getActivePages().getPage(editor.m_pPreview->page) : nullptr;
    clearHandlePreview(document);
    if (!frame || !page) return false;

    const FrameHandle fixed = OppositeHandle(drag->handle);
    if (drag->handle == FrameHandle::rotation) {
        rotateFrame(document, drag->angle - getSeenAngle(*frame));
    } else if (drag->handle == FrameHandle::none && frame->isInline()) {
        // An inline frame goes to the text position under the finger; the accepted offset only
        // served its preview.
        moveInlineFrame(document, locateTextInView(document, point));
    } else if (drag->handle == FrameHandle::none) {
        moveSelectedFrames(document, *page, drag->offset);
    } else if (document.m_CmdEngine->m_bNoRotateHandle && frame->m_bPictureFrame) {
        cropSelectedPicture(document, rotatedResizeRect(frame->m_rcFrame, 0, fixed, drag->size));
    } else {
        resizeSelectedFrames(document, *frame, drag->size, fixed);
    }
    return true;
}

const CFrame* getDragPreview(const CWpDocument& document, const CFrame& frame) {
    const EditPreview* preview = document.m_Editor->m_pPreview.get();
    // The selection may have changed since the copies were made, so the index is checked against
    // their number.
    const int32_t index = document.m_ObjectSelection.indexOf(&frame);
    return preview && index >= 0 && size_t(index) < preview->frames.size() ? preview->frames[index].get()
                                                                           : nullptr;
}

void clearHandlePreview(CWpDocument& document) {
    // The drag is dropped even without a preview, as after a touch that did not move.
    if (document.m_Editor->m_pPreview) invalidateView(document);
    document.m_Editor->m_pPreview.reset();
    document.m_Editor->m_pFrameDrag.reset();
}

}  // namespace kx
