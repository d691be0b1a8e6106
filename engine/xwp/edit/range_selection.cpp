// The operations of places, ranges, bookmarks and fields that read or move the caret.

#include "engine/xwp/edit/caret.h"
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
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

void CLocation::moveCaretTo(CCaret& caret) const {
    if (caret.getMode() == CaretMode::selection) caret.setMode(CaretMode::caret);
    caret.moveToLocation(*this, CaretMode::caret);
    CWpDocument* document = getDocument();
    if (document && document->m_CmdEngine) document->m_CmdEngine->ensureVisible(line, index);
}

bool CRange::setFromCaret(const CCaret* caret) {
    const CaretMode mode = caret ? caret->getMode() : CaretMode::none;
    if (mode != CaretMode::caret && mode != CaretMode::selection) return false;
    *this = CRange(caret->getLocation());
    if (mode == CaretMode::selection) {
        start = caret->getSelectionAnchor();
        OrderPositions(start, end);
    }
    return true;
}

bool CRange::deleteText() {
    if (getState() == State::empty) return true;
    CWpDocument* document = start.getDocument();
    return document && select() && document->m_Caret->deleteSelection(true) &&
           setFromCaret(document->m_Caret.get());
}

// Where a place is seen in a line with right-to-left text, only the caret knows.
static void PlaceCaret(CCaret& caret, const CLocation& place, CaretMode mode) {
    caret.moveToLocation(place, mode);
    if (place.line->m_Holds.rightToLeft) caret.adjustForRightToLeft();
}

bool CRange::select() const {
    CWpDocument* document = start.getDocument();
    if (!document || !document->m_Caret || !isValid()) return false;
    CCaret& caret = *document->m_Caret;
    if (getState() == State::empty) {
        PlaceCaret(caret, end, CaretMode::caret);
        return true;
    }
    PlaceCaret(caret, start, CaretMode::caret);
    const CLocation anchor = caret.getLocation();
    PlaceCaret(caret, end, CaretMode::selection);
    caret.setSelectionAnchor(anchor);
    return true;
}

bool CRange::selectAndReflow() {
    if (!select()) return false;
    CWpDocument& document = *start.getDocument();
    reflowFrom(document, start.line, end.line);
    if (!setFromCaret(document.m_Caret.get())) return false;
    invalidate();
    document.m_Caret->setMode(CaretMode::caret);
    return true;
}

void CRange::invalidate() const {
    CWpDocument* document = start.getDocument();
    if (document && isValid()) invalidateLines(*document, *start.line, end.line);
}

bool goTo(CWpDocument& document, const RefString& name) {
    const CBookmark* bookmark = document.m_BookmarkList->findByName(name);
    CRange text;
    if (!bookmark || !document.m_CmdEngine || !findMarkers(document, bookmark->m_nId, text)) return false;
    document.m_CmdEngine->resetEditState();
    if (!text.select()) return false;
    document.m_CmdEngine->ensureVisible(text.end.line, text.end.index);
    return true;
}

bool UpdateFieldTextAtCaret(CWpDocument& document, const CField& field) {
    CRange text;
    if (!text.setFromCaret(document.m_Caret.get()) || !text.selectEnclosingField(false)) return false;
    const UndoGroup step(document);
    return text.insertText(field.m_strDisplay.view(), CharKind::field, FieldMarkSubKind(field, kFieldText)) &&
           text.selectAndReflow();
}

}  // namespace kx
