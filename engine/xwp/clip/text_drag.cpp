/*
 * Moves selected text by dragging. beginTextDrag puts the editor into the dragText state,
 * trackDropTarget keeps the place under the pointer in m_DropTarget, and dropSelection hands that
 * place to moveSelectionTo. The second caret is not stored: its rectangle is computed from
 * m_DropTarget, so a change of target has to invalidate the old place before it and the new place
 * after it.
 */
#include "engine/xwp/clip/text_drag.h"

#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

static void InvalidateDropCaret(CWpDocument& document) {
    if (const VxRect rect = getDropCaretRect(document); !rect.isEmpty()) invalidateRect(document, rect);
}

bool beginTextDrag(CWpDocument& document, VxPoint point) {
    if (!IsEditable(document) || !isOnSelectedText(document, point)) return false;
    document.m_Editor->setEditState(EditOperation::dragText);
    return true;
}

void trackDropTarget(CWpDocument& document, VxPoint point) {
    eraseDropCaret(document);
    autoScrollAtEdge(document, point);
    const CLocation place = locateTextInView(document, point);
    document.m_Editor->m_DropTarget.set(place.line, place.index);
    InvalidateDropCaret(document);
}

bool dropSelection(CWpDocument& document) {
    // A copy, because eraseDropCaret clears m_DropTarget before the move uses it.
    const CLocation target = document.m_Editor->m_DropTarget;
    eraseDropCaret(document);
    return moveSelectionTo(document, target);
}

void eraseDropCaret(CWpDocument& document) {
    InvalidateDropCaret(document);
    document.m_Editor->m_DropTarget.clear();
}

VxRect getDropCaretRect(const CWpDocument& document) {
    const CLocation& target = document.m_Editor->m_DropTarget;
    return target.isValid() ? CaretRectAt(*document.m_Caret, target) : VxRect(0, 0, 0, 0);
}

}  // namespace kx
