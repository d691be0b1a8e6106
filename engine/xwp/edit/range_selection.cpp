// The operations of places, ranges, bookmarks and fields that read or move the caret.

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/range.h"

namespace kx {

// The caret has to move first, as revealing goes by where it is.
void CLocation::moveCaretTo(CCaret& caret) const {
    caret.moveToLocation(*this);
    revealCaret(caret.getDocument());
}

// On failure the range keeps what it had.
bool CRange::setFromCaret(const CCaret* caret) {
    if (!caret || !caret->isInText()) return false;
    *this = caret->getRange();
    return true;
}

// Works through the selection and ends where the caret is afterwards, because the old ends may
// refer to lines that the deletion took away. An empty range succeeds without touching the caret.
bool CRange::deleteText() {
    if (getState() == State::empty) return true;
    CWpDocument* document = start.getDocument();
    return document && select() && deleteSelection(*document) && setFromCaret(document->m_Caret.get());
}

// The range stays as it is, but the caret of its document moves, and a state of editing outside
// the text is ended first.
bool CRange::select() const {
    CWpDocument* document = start.getDocument();
    if (!document || !document->m_Caret || !isValid()) return false;
    if (!document->m_Caret->isInText()) resetEditState(*document);
    document->m_Caret->select(*this);
    return true;
}

bool CRange::selectAndReflow() {
    if (!select()) return false;
    CWpDocument& document = *start.getDocument();
    reflowRange(document, start.line, end.line);
    // The layout may have replaced the lines at both ends, so the range is read back from the
    // selection. That is why the selection is given up last, after the repaint has used the new
    // lines.
    if (!setFromCaret(document.m_Caret.get())) return false;
    invalidate();
    document.m_Caret->setMode(CaretMode::caret);
    return true;
}

void CRange::invalidate() const {
    CWpDocument* document = start.getDocument();
    if (document && isValid()) invalidateLines(*document, *start.line, end.line);
}

// False if the name is unknown, its marks are not found or there is no caret. A bookmark with text
// gets selected, an empty one just gets the caret.
bool goTo(CWpDocument& document, const RefString& name) {
    const CBookmark* bookmark = document.m_BookmarkList->findByName(name);
    CRange text;
    if (!bookmark || !document.m_Caret || !findMarkers(document, bookmark->m_nId, text)) return false;
    if (text.getState() == CRange::State::empty) {
        // What is written at such a place must not become the bookmark's text, which the next visit selects.
        text.end.moveForward();
        editTextAt(document, text.end);
        return true;
    }
    if (!text.select()) return false;
    revealCaret(document);
    return true;
}

bool UpdateFieldTextAtCaret(CWpDocument& document, const CField& field) {
    CRange text;
    if (!text.setFromCaret(document.m_Caret.get()) || !text.selectEnclosingField(false)) return false;
    // Opened after the field has been found, so a caret outside of fields leaves no step behind.
    // The sub-kind marks the new cells as the field's text, so that they still belong to it.
    const UndoGroup step(document);
    return text.insertText(field.m_strDisplay.view(), CharKind::field, FieldMarkSubKind(field, kFieldText)) &&
           text.selectAndReflow();
}

}  // namespace kx
