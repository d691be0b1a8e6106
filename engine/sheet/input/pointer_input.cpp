/*
 * Turns touch events into taps, drags, double taps and long presses on the sheet. A press stores
 * its point and picks a tracker, moves decide whether the touch has become a drag and feed the
 * tracker, and a release either finishes the drag or acts as a tap. A drag exists only with a
 * tracker, so m_isDragging must never be set without one. Double tap and long press start with a
 * press of their own and then take the tracker over. The hold flag outlasts single touches, and
 * taps and most other drags clear it.
 */
#include "engine/sheet/input/pointer_input.h"

#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/input/key_input.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

// The limits overlap on purpose of release(): a movement of 3 pixels already drags, yet still
// counts as a click for trackers that yield to one.
constexpr int32_t kDragThreshold = 2, kClickTolerance = 4;  // pixels

// Limits coordinates to 32768 either way, so that the sums and differences formed from them stay
// far from the range of int32_t.
VxPoint PointOf(const TouchEvent& touch) {
    constexpr int32_t kFar = 1 << 15;
    return {std::clamp(touch.point.x, -kFar, kFar), std::clamp(touch.point.y, -kFar, kFar)};
}

// The first test that accepts wins, so the order settles which handle is gripped where several
// overlap. The result must not be null, because doubleTap() uses it without a test.
std::unique_ptr<MouseTrackerBase> onPointerDown(xlsFrame& frame, const PointerState& pointer) {
    for (TrackerHitTest hitTest : {hitRangeHandle, hitObject, hitLineEdge, hitFillHandle, hitSelectionHandle,
                                   hitSelectionBorder, hitHeadings}) {
        if (auto tracker = hitTest(frame, pointer)) return tracker;
    }
    return makePanTracker(frame, pointer);
}

// The filter button is the right quarter of the heading cell.
bool OpenFilterMenu(xlsFrame& frame, CellPosition cell, VxPoint point) {
    const xlsCellRange header = filterHeaderOf(frame.getActiveSheet());
    if (frame.isViewOnly || !cell.isValid() || !header.contains(cell)) return false;
    const SheetRect box = frame.view().getLayout().cellRect(xlsCellRange(cell));
    // The division comes first and rounds down: in a cell 90 pixels wide, 90 / 4 * 3 is 66, and
    // the button begins there.
    if (point.x < box.x + box.width / 4 * 3) return false;
    const int32_t menu = cell.col - header.firstCol;
    // The items are built at each opening, so they reflect the present cells.
    frame.filterMenus[menu].items = buildFilterMenu(frame.getActiveSheet(), menu);
    frame.filterMenus.focused = menu;
    return true;
}

bool SelectObject(xlsFrame& frame, const PointerState& pointer) {
    if (frame.isViewOnly || frame.getActiveSheet().protectedFlag ||
        !frame.getActiveSheet().window.allowObjectSelection)
        return false;
    xlsShapeBase* object = objectAt(frame.view().getLayout(), pointer.press);
    if (!object) return false;
    // Shift adds an object just as Control does, as objects have no range that could be extended.
    if (pointer.adds || pointer.extends)
        frame.selection().addShape(*object);
    else
        frame.selection().selectShape(*object);
    return true;
}

}  // namespace

void selectBlockAt(xlsSheet& sheet, CellPosition cell) {
    const xlsCellRange block = sheet.merged.enclose(xlsCellRange(cell));
    sheet.window.selection().select(block.topLeft(), block.bottomRight(), block.topLeft());
}

bool SheetPointer::dispatchPointer(const TouchEvent& touch) {
    switch (touch.kind) {
        case TouchEvent::Kind::down:
            press(touch);
            return false;
        case TouchEvent::Kind::move:
            return move(PointOf(touch));
        case TouchEvent::Kind::up:
            // The last event may bring a new point, which the tracker must get before it finishes.
            move(PointOf(touch));
            release();
            break;
        case TouchEvent::Kind::select:
            doubleTap(touch);
            break;
        case TouchEvent::Kind::endSelection:
            longPress(touch);
            break;
        default:
            abandonDrag();
    }
    return true;
}

void SheetPointer::cancel() {
    abandonDrag();
    m_holds = false;
}

// The tracker is taken out first, so m_tracker is already null while onCancel() runs. A tracker
// that has not begun to drag is dropped without a call.
void SheetPointer::abandonDrag() {
    const std::unique_ptr<MouseTrackerBase> tracker = std::move(m_tracker);
    if (std::exchange(m_isDragging, false)) tracker->onCancel();
}

// Also called for double taps and long presses, whose kind makes the state aimed; this widens what
// hitLineEdge() accepts.
void SheetPointer::press(const TouchEvent& touch) {
    abandonDrag();
    m_state = {.press = PointOf(touch),
               .point = PointOf(touch),
               .extends = touch.modifier == kShiftKey,
               .adds = touch.modifier == kControlKey,
               .isAimed = touch.kind != TouchEvent::Kind::down};
    m_tracker = onPointerDown(m_frame, m_state);
    m_isClick = true;
}

bool SheetPointer::move(VxPoint point) {
    if (!m_tracker || point == m_state.point) return false;
    m_state.point = point;
    // Both flags change only once in a touch: a finger that returns to its start is still
    // dragging, and is no longer clicking.
    m_isDragging |= !IsNear(m_state.press, point, kDragThreshold);
    m_isClick &= IsNear(m_state.press, point, kClickTolerance);
    if (!m_isDragging) return false;
    // The hold survives a drag only if the tracker moves or fills the held cells.
    m_holds &= m_tracker->dragsHeldCells();
    m_tracker->onDrag(m_state);
    return true;
}

void SheetPointer::release() {
    const std::unique_ptr<MouseTrackerBase> tracker = std::move(m_tracker);
    if (!tracker) return;
    if (!std::exchange(m_isDragging, false)) return tap();
    // A true drag is completed. A short one whose tracker yields is cancelled first, so that the
    // tap finds everything as before.
    if (!m_isClick || !tracker->yieldsToClick()) return tracker->onRelease(m_state);
    tracker->onCancel();
    tap();
}

void SheetPointer::tap() {
    m_holds = false;
    xlsSheetController& controller = m_frame.controller;
    const std::optional<CellPosition> hit = m_frame.view().getLayout().hitTest(m_state.press);
    const xlsCellEditState* edit = controller.editState();
    // A tap into the cell being edited, or its merged block, leaves the entry alone.
    const bool isOwnCell = edit && hit && &edit->sheet == &m_frame.getActiveSheet() &&
                           edit->sheet.merged.enclose(xlsCellRange(edit->cell)).contains(*hit);
    if (!hit || isOwnCell || !controller.beforeSelecting()) return;
    // Asked after beforeSelecting(), so it sees the state that call has left. Objects and filter
    // buttons respond only when no entry is open.
    if (!controller.isEditing() &&
        (SelectObject(m_frame, m_state) || OpenFilterMenu(m_frame, *hit, m_state.press)))
        return;
    selectAt(m_frame, *hit, m_state);
    controller.insertSelectionReference();
}

void SheetPointer::doubleTap(const TouchEvent& touch) {
    press(touch);
    // The tracker is moved out, so the lifting of the finger that follows finds none and does
    // nothing. If the tracker does not use the double tap, it selects the cell and begins an
    // entry.
    if (const auto tracker = std::move(m_tracker); tracker->onDoubleClick()) return;
    tap();
    const std::optional<CellPosition> hit = m_frame.view().getLayout().hitTest(m_state.press);
    if (hit && hit->isValid()) m_frame.controller.beginEdit();
}

// A long press on the selection keeps it, because the user may continue with a drag.
void SheetPointer::longPress(const TouchEvent& touch) {
    press(touch);
    if (m_frame.controller.isEditing() || m_frame.isAnySelectedSheetProtected()) return;
    const std::optional<CellPosition> hit = m_frame.view().getLayout().hitTest(m_state.press);
    const bool isOnCell = hit && hit->isValid() && !objectAt(m_frame.view().getLayout(), m_state.press);
    // Selects anew unless the press is on a cell within the active range and no object is
    // selected.
    if (!isOnCell || !m_frame.selection().shapes().empty() ||
        !m_frame.selection().activeRange().contains(*hit))
        tap();
    // tap() has cleared the flag, so a press outside the selection switches the hold on; only one
    // inside can switch it off.
    if (isOnCell) m_holds = !m_holds;
    // On a cell, further moves of this touch are ignored. Elsewhere the tracker is chosen again,
    // because the tap may have selected an object that can now be dragged.
    m_tracker = isOnCell ? nullptr : onPointerDown(m_frame, m_state);
}

}  // namespace kx::sheet
