// The worker for touches: a tap places the caret, a drag scrolls, and a gesture or a handle selects text.

#include <cstdlib>

#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_pointer.h"

namespace kx {

namespace {

// A finger on a handle would hide the text, so the handle stands off it by this much.
constexpr int32_t kHandleReach = 45;

void PointerDown(TextView& view, VxPoint point) {
    EditorState& editor = *view.document.m_Editor;
    editor.m_Pointer = {.isDown = true, .down = point, .last = point};
    editor.setEditState(EditOperation::none);
    if (const auto handle = getSelectionHandleAt(view.document, point)) {
        grabSelectionHandle(view.document, *handle);
        editor.m_Pointer.reach = {0, *handle == SelectionHandle::start ? kHandleReach : -kHandleReach};
        editor.setEditState(EditOperation::dragSelection);
    }
}

void PointerMove(TextView& view, VxPoint point) {
    constexpr int32_t kSlop = 150;  // twips of the screen
    EditorState& editor = *view.document.m_Editor;
    PointerState& pointer = editor.m_Pointer;
    if (!pointer.isDown) return;
    if (editor.m_nEditState == EditOperation::dragSelection)
        return dragSelectionEnd(view.document, point += pointer.reach);
    const int32_t slop = TwipsToPixels(kSlop, view.engine.m_nResX, 100);
    const VxPoint moved = VxPoint(point) -= pointer.down;
    if (editor.m_nEditState == EditOperation::none && std::abs(moved.x) <= slop && std::abs(moved.y) <= slop)
        return;
    editor.m_nEditState = EditOperation::scroll;
    view.scrollTo((view.engine.getScrollPixels() += std::exchange(pointer.last, point)) -= point);
}

void PointerUp(TextView& view, VxPoint point) {
    CWpDocument& document = view.document;
    EditorState& editor = *document.m_Editor;
    const bool wasDown = std::exchange(editor.m_Pointer.isDown, false);
    const EditOperation operation = editor.m_nEditState;
    editor.setEditState(EditOperation::none);
    if (operation == EditOperation::dragSelection) return finishSelectionDrag(document);
    if (!wasDown || operation != EditOperation::none || view.engine.m_bKeepSelection) return;
    if (!placeCaretAtPoint(document, point)) finishEdit(document);
}

// While the finger stays down, it goes on selecting.
void SelectGesture(TextView& view, VxPoint point, bool goesOn) {
    EditorState& editor = *view.document.m_Editor;
    if (!selectWordAtPoint(view.document, point)) return;
    editor.m_Pointer = {.isDown = goesOn, .down = point, .last = point};
    editor.setEditState(goesOn ? EditOperation::dragSelection : EditOperation::none);
}

}  // namespace

int32_t XwpTouchEvent(EngineContext& context, const TouchEvent& touch) {
    TextView view(context);
    CWpDocument& document = view.document;
    const XwpViewState before = view.getState();
    document.m_InvalidRect.setEmpty();
    switch (touch.kind) {
        case TouchEvent::Kind::down:
            PointerDown(view, touch.point);
            break;
        case TouchEvent::Kind::move:
            PointerMove(view, touch.point);
            break;
        case TouchEvent::Kind::up:
            PointerUp(view, touch.point);
            break;
        case TouchEvent::Kind::select:
        case TouchEvent::Kind::endSelection:
            SelectGesture(view, touch.point, document.m_Editor->m_Pointer.isDown);
            break;
        case TouchEvent::Kind::cancel:
            document.m_Editor->m_Pointer = {};
            document.m_Editor->setEditState(EditOperation::none);
            break;
    }
    UpdateEditorStatus(document);
    view.memory.onlyCaretMoved = document.m_InvalidRect.isEmpty() && view.getState() == before;
    return static_cast<int32_t>(view.memory.onlyCaretMoved ? Repaint::handleDragged : Repaint::wholeView);
}

}  // namespace kx
