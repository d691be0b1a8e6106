// Worker functions for touches: a tap sets the caret or selects an object, a drag scrolls or moves the
// selected object or text, a gesture or a handle selects text, and a pen draws.

#include <cstdlib>

#include "engine/api/state/globals.h"
#include "engine/common/finger_reach.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/edit_xwp/held_touch.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/clip/text_drag.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// Selection handles are offset from the text by this distance, so that the finger does not hide it.
constexpr int32_t kHandleReach = 45;

// Does not cancel a pen stroke, because its points may come without a touch.
void cancelTouchOperation(CWpDocument& document) {
    EditorState& editor = *document.m_Editor;
    // This also clears isDown, so onPointerMove ignores further moves until the next press.
    editor.m_Pointer = {};
    editor.m_PressedWord.reset();
    editor.m_TableDrag.reset();
    editor.setEditState(EditOperation::none);
    clearHandlePreview(document);
    eraseDropCaret(document);
}

// The app hears nothing of a finger that is lifted while something else covers it, and when the screen is
// turned or the view zoomed or moved, the finger is on something else. What was drawn, moved or selected by
// then stays.
void finishInterruptedTouch(CWpDocument& document) {
    const EditorState& editor = *document.m_Editor;
    // With no finger down there is nothing to complete, and just the clearing below is done.
    if (editor.m_Pointer.isDown) {
        // The first operation that fits is completed. A table drag that has not moved is not ended
        // as one, and the frame drag, the last choice, ends at the last point the finger was seen
        // at.
        if (editor.m_Pen.mode == PenMode::draw)
            finishPenStroke(document);
        else if (editor.m_TableDrag && editor.m_TableDrag->hasMoved)
            endTableDrag(document);
        else if (editor.m_nEditState == EditOperation::dragSelection)
            finishSelectionDrag(document);
        else
            endFrameDrag(document, editor.m_Pointer.last);
    }
    // Must come last, because the steps above still need the pointer, the table drag and the edit
    // state that it clears.
    cancelTouchOperation(document);
}

bool isOfOtherView(const CWpDocument& document) {
    const PointerState& pointer = document.m_Editor->m_Pointer;
    // The view was stored at the end of the previous touch event, so a difference means that it
    // changed between the two.
    return pointer.isDown && pointer.view != getTouchedView(document);
}

void onPointerDown(TextView& view, VxPoint point) {
    EditorState& editor = *view.document.m_Editor;
    // Has to be worked out before finishInterruptedTouch, which resets the pointer and its glide
    // with it.
    const bool stopsFling = Globals().gesture.kind == EventCode::flick && editor.m_Pointer.glide != VxPoint();
    finishInterruptedTouch(view.document);
    // A touch that stops a fling is not a tap, so lifting the finger does not set the caret.
    editor.m_Pointer = {.isDown = true, .isTap = !stopsFling, .down = point, .last = point};
    if (stopsFling) return;
    // The order decides what a press means where several things lie under the finger: the pen
    // first, then objects, the selecting pen, the selection handles and at last the lines of a
    // table.
    if (editor.m_Pen.mode == PenMode::draw) {
        editor.setEditState(EditOperation::draw);
        drawPenStrokeStep(view.document, point);
    } else if (beginFrameDrag(view.document, point)) {
        return;
    } else if (editor.m_Pen.mode == PenMode::selectText && placeAtPoint(view.document, point)) {
        editor.m_Pointer.isTap = false;  // the caret is there already
        editor.setEditState(EditOperation::dragSelection);
    } else if (const auto handle = getSelectionHandleAt(view.document, point)) {
        grabSelectionHandle(view.document, *handle);
        const int32_t reach = FingerReach(kHandleReach);
        // The start handle gets a positive distance and the end handle a negative one: a reach of
        // 30 gives {0, 30} or {0, -30}.
        editor.m_Pointer.reach = {0, *handle == SelectionHandle::start ? reach : -reach};
        editor.setEditState(EditOperation::dragSelection);
    } else {
        // If no table line is there either, the press stays open, to become a scroll when the
        // finger moves or a tap when it is lifted.
        beginTableDrag(view.document, point);
    }
}

void selectFromPressedWord(CWpDocument& document, VxPoint finger) {
    // Cells are tried first; the selection grows from the pressed word when selectFromCell
    // declines.
    if (!selectFromCell(document, finger)) dragFromPressedWord(document, finger);
}

void scrollWithFinger(TextView& view, VxPoint point) {
    EditorState& editor = *view.document.m_Editor;
    editor.m_nEditState = EditOperation::scroll;
    const VxPoint before = view.engine.getScrollPixels();
    // The new position is the old one plus the last finger point minus the present one, and the
    // present one is stored for the next move. At scroll 100, a finger going from 300 to 280 gives
    // 120.
    view.scrollTo((VxPoint(before) += std::exchange(editor.m_Pointer.last, point)) -= point);
    // At the end of the document the position may stay the same, and then the current page is
    // kept.
    if (view.engine.getScrollPixels() != before) view.engine.chooseCurPage(view.engine.getMostVisiblePage());
}

void onPointerMove(TextView& view, VxPoint point) {
    constexpr int32_t kSlop = 150;  // twips of the screen
    EditorState& editor = *view.document.m_Editor;
    PointerState& pointer = editor.m_Pointer;
    if (!pointer.isDown) return;
    // The fixed 100 in place of the zoom keeps the distance the same on the screen at each zoom.
    // At 96 dots per inch, 150 twips are 10 pixels.
    const int32_t slop = TwipsToPixels(kSlop, view.engine.m_nResX, 100);
    const VxPoint moved = VxPoint(point) -= pointer.down;
    // Once set, this stays set, so a finger that returns to where it started is still no tap.
    pointer.hasMoved = pointer.hasMoved || std::abs(moved.x) > slop || std::abs(moved.y) > slop;
    if (editor.m_nEditState == EditOperation::dragSelection) {
        // Small movements on a handle are ignored so that it can still be tapped. After a long
        // press or a placed caret isTap is false, and the selection follows at once.
        if (pointer.isTap && !pointer.hasMoved) return;
        pointer.last = point;
        return editor.m_PressedWord ? selectFromPressedWord(view.document, point)
                                    : dragSelectionEnd(view.document, point, pointer.reach);
    }
    // Comes before the check for movement, so a stroke has its points from the very start.
    if (editor.m_Pen.mode == PenMode::draw) return drawPenStrokeStep(view.document, pointer.last = point);
    if (!pointer.hasMoved) return;
    // A table drag that needs no rest follows the finger now. One still waiting for it is given up
    // below, since the finger moved too early, and the move goes on to scroll.
    if (editor.m_TableDrag && !editor.m_TableDrag->needsRest)
        return moveTableDrag(view.document, pointer.last = point);
    editor.m_TableDrag.reset();
    const bool goesIntoText = editor.m_nEditState == EditOperation::dragText;
    if (goesIntoText) trackDropTarget(view.document, point);
    if (isDraggingFrames(view.document)) return dragFrameStep(view.document, pointer.last = point);
    if (!goesIntoText) scrollWithFinger(view, point);
}

bool isSelecting(const CWpDocument& document) {
    const EditOperation operation = document.m_Editor->m_nEditState;
    return operation == EditOperation::dragSelection || operation == EditOperation::selectCells;
}

void onPointerUp(TextView& view, VxPoint point) {
    CWpDocument& document = view.document;
    EditorState& editor = *document.m_Editor;
    const PointerState& pointer = editor.m_Pointer;
    // A tap needs a press before it: isDown is read and cleared in one go, so lifting without a
    // press does not count.
    const bool isTap = std::exchange(editor.m_Pointer.isDown, false) && pointer.isTap && !pointer.hasMoved;
    // Kept because the state is reset on the next line, while the steps below still depend on what
    // was going on.
    const EditOperation operation = editor.m_nEditState;
    editor.setEditState(EditOperation::none);
    editor.m_PressedWord.reset();
    if (operation == EditOperation::dragSelection) {
        if (!endTableDrag(document)) finishSelectionDrag(document);
        // A handle that was touched but not dragged is treated further as a tap.
        if (!isTap) return;
    }
    // The text is dropped if the finger moved and the selection still exists. Otherwise the drop
    // caret is erased and the selection stays.
    if (operation == EditOperation::dragText && pointer.hasMoved && document.m_Caret->hasSelection()) {
        dropSelection(document);
        return;
    }
    eraseDropCaret(document);
    // The points of a stroke may have come without a touch.
    if (finishPenStroke(document) || editor.m_Pen.mode == PenMode::draw) return;
    // The tap is tested last, so that both drags are ended even when the finger has moved.
    if (endTableDrag(document) || endFrameDrag(document, point) || !isTap) return;
    const bool isOnHandle = operation == EditOperation::dragSelection ||
                            operation == EditOperation::resizeFrame ||
                            operation == EditOperation::rotateFrame;
    const bool isSelectionRead = view.engine.m_bKeepSelection && isOnSelectedText(document, point);
    // A tap on a selection that is being kept, or on a handle lying over nothing but the
    // selection, leaves everything as it is.
    if (isSelectionRead || (isOnHandle && isOnSelectionOnly(document, point))) return;
    if (editor.m_Pen.mode == PenMode::selectStrokes) {
        selectPenStrokeAt(document, point);
    } else if (!tapObjects(document, point) && !placeAtPoint(document, point)) {
        // The tap met neither an object nor text, which ends editing unless the selection is to be
        // kept.
        if (!view.engine.m_bKeepSelection) finishEdit(document);
    } else if (std::exchange(view.engine.m_bKeepSelection, false)) {
        // A tap that met something has just cleared m_bKeepSelection, and the view is drawn again
        // without it.
        invalidateView(document);
    }
}

// What is selected can be dragged once the finger has rested on it, and stays selected if it is lifted again.
// So can the lines of a table, where there is no word to select.
bool takeHold(CWpDocument& document, VxPoint point) {
    EditorState& editor = *document.m_Editor;
    const std::optional<TableDrag>& drag = editor.m_TableDrag;
    if (beginTextDrag(document, point) || (drag && !drag->needsRest)) {
        editor.m_Pointer.isTap = false;
        return true;
    }
    // A table drag that was waiting for the finger to rest starts now. On a word the answer is
    // false, so the long press selects that word.
    return drag && !isOnWord(document, point) && holdTableDrag(document);
}

// While the finger is still down, it extends the selection as it moves.
void onSelectGesture(TextView& view, VxPoint point, bool isLongPress) {
    EditorState& editor = *view.document.m_Editor;
    // The gesture may arrive after the finger was lifted; then it selects, but no drag follows.
    const bool goesOn = editor.m_Pointer.isDown;
    // A stroke, a preview or a text drag in progress must not be disturbed by a new selection.
    if (editor.m_Pen.mode == PenMode::draw || editor.m_pPreview || editor.m_DropTarget.isValid()) return;
    if (isLongPress && goesOn && takeHold(view.document, point)) return;
    CFrame* object = objectFrameAtScreenPoint(view.document, point);
    // An object with neither room for a caret nor children is selected as a whole. In others the
    // word at the point is looked for.
    if (object && !takesCaret(*object) && !object->getChildren()) {
        if (!view.document.m_bViewOnly) selectFrame(view.document, *object);
        if (goesOn) beginFrameDrag(view.document, point);
        return;
    }
    // Without a word there, the pending table drag and the pointer are left as they were.
    if (!selectWordAtPoint(view.document, point)) return;
    editor.m_TableDrag.reset();
    // The press starts anew at this point. As it is not a tap, the next move extends the selection
    // without waiting for the slop.
    editor.m_Pointer = {.isDown = goesOn, .isTap = false, .down = point, .last = point};
    // Taken after the word was selected, so the range is that word, from which
    // selectFromPressedWord extends.
    editor.m_PressedWord.emplace(view.document.m_Caret->getRange());
    editor.setEditState(goesOn ? EditOperation::dragSelection : EditOperation::none);
}

}  // namespace

Repaint XwpTouchEvent(EngineContext& context, const TouchEvent& touch) {
    TextView view(context);
    CWpDocument& document = view.document;
    // In a slide show touches have no effect here unless the pen draws.
    if (view.engine.m_bSlideShow && document.m_Editor->m_Pen.mode != PenMode::draw) return Repaint::none;
    const VxPoint point = ScreenToView(context, touch.point);
    const XwpViewState before = view.getState();
    document.m_InvalidRect.setEmpty();
    // The old touch is completed before this event is handled. A move that follows finds isDown
    // cleared and does nothing, while a press starts afresh. Cancelling is left out because it
    // discards the touch itself.
    if (touch.kind != TouchEvent::Kind::cancel && isOfOtherView(document)) finishInterruptedTouch(document);
    switch (touch.kind) {
        case TouchEvent::Kind::down:
            onPointerDown(view, point);
            break;
        case TouchEvent::Kind::move:
            onPointerMove(view, point);
            // It goes on while the finger rests there.
            if (isSelecting(document) && view.getState().scroll != before.scroll)
                Globals().gesture = {.kind = EventCode::touch};
            break;
        case TouchEvent::Kind::up:
            onPointerUp(view, point);
            break;
        case TouchEvent::Kind::select:
        case TouchEvent::Kind::endSelection:
            onSelectGesture(view, point, touch.kind == TouchEvent::Kind::endSelection);
            break;
        case TouchEvent::Kind::cancel:
            // Cancelling drops the stroke, which cancelTouchOperation alone would leave.
            cancelPenStroke(document);
            cancelTouchOperation(document);
            break;
    }
    // Stored after the event was handled, because the event itself may have scrolled. Otherwise
    // the next one would take the touch for interrupted.
    document.m_Editor->m_Pointer.view = getTouchedView(document);
    UpdateEditorStatus(document);
    view.memory.onlyCaretMoved = document.m_InvalidRect.isEmpty() && view.getState() == before;
    return view.memory.onlyCaretMoved ? Repaint::handleDragged : Repaint::wholeView;
}

bool XwpHeldTouchStep(EngineContext& context) {
    TextView view(context);
    PointerState& pointer = view.document.m_Editor->m_Pointer;
    if (!pointer.isDown || !isSelecting(view.document) || isOfOtherView(view.document)) return false;
    // Repeating the last point lets a selection go on scrolling under a finger that rests.
    onPointerMove(view, pointer.last);
    // Before the step the views were equal, so a difference now means that the step has moved the
    // view. If it has not, false is returned and nothing is painted.
    if (!isOfOtherView(view.document)) return false;
    // Without this the next touch event would see another view and end the selection.
    pointer.view = getTouchedView(view.document);
    UpdateEditorStatus(view.document);
    RepaintXwpView(context, SlideImages::kept);
    return true;
}

}  // namespace kx
