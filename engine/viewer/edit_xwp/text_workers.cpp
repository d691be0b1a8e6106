// Worker functions for text, keys and undo.

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_refused.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

int32_t BodyPageOfCaret(const CWpDocument& document) {
    // The answer is 0 when the caret has no frame, or one that is not a body frame or is on no
    // page. Typing relies on 0 meaning that there is no page to compare.
    const CFrame* frame = document.m_Caret->getFrame();
    return frame && frame->m_nType == FrameType::body && frame->m_pPage ? frame->m_pPage->m_nPageNumber : 0;
}

// Notifies the app's page list when typing moves the caret to another page.
template <typename Edit>
bool Typing(TextView& view, Edit edit) {
    // Has to be read before the edit, which moves the caret.
    const int32_t before = BodyPageOfCaret(view.document);
    if (!edit()) return false;
    const int32_t after = BodyPageOfCaret(view.document);
    // Both pages must be known: going from page 2 to page 3 sets the notice, but from 0 to 3 does
    // not. The flag is not cleared here, so an earlier notice stays.
    if (before != 0 && after != 0 && before != after) Globals().notifications.notePageChanged = true;
    return true;
}

// Keys act where text would go, unless cells or objects are selected. Without either, a slide has no such
// place.
void PlaceCaretForKey(CWpDocument& document) {
    const bool hasObjects = document.m_TableSelection->hasCells() || !document.m_ObjectSelection.isEmpty();
    if (!hasObjects && !document.m_bSlides) ensureCaret(document);
}

bool DeleteByKey(CWpDocument& document, const KeyEvent& event) {
    constexpr uint16_t kBackspace = 8;
    // Other keys, and Backspace while the caret is not in text, go to deleteCommand.
    if (event.key != kBackspace || !document.m_Caret->isInText()) return deleteCommand(document);
    // The bool counts as 1, so a selection is deleted even if the event's count is 0. A count of 3
    // stays 3, and 0 without a selection stays 0.
    return deleteUnitsBefore(document, std::max<int32_t>(event.count, document.m_Caret->hasSelection()));
}

// After a tap on a picture, or on a slide beside its texts, nobody would look for letters at the caret's last
// place.
bool TakesLetters(const CWpDocument& document) {
    if (document.m_Caret->isInText() || document.m_TableSelection->hasCells()) return true;
    const CFrame* object = document.m_ObjectSelection.getFirstFrame();
    // With no object selected, a document with a text flow still takes letters, but a slide does
    // not.
    if (!object) return !document.m_bSlides;
    // An object that cannot hold a caret blocks letters just when it is the one last tapped. If it
    // was selected in another way, its id differs from m_nTappedFrame and typing goes on.
    return takesCaret(*object) || object->getId() != document.m_Editor->m_nTappedFrame;
}

// There Tab is not typed: it goes on to the next cell, and leaves selected ones as they are.
bool IsInTable(const CWpDocument& document) {
    const CFrame* frame = document.m_Caret->getFrame();
    return document.m_TableSelection->hasCells() || (frame && frame->m_pCell);
}

// Tab puts these on a deeper level, in place of deleting them.
bool HasSelectedItems(const CWpDocument& document) {
    if (!document.m_Caret->hasSelection()) return false;
    const CRange range = document.m_Caret->getRange();
    const CLine* first = range.start.line->getParaFirstLine();
    // Comparing the first lines of the two paragraphs shows whether the selection spans more than
    // one. Inside a single item the answer is false, and Tab is typed as a character. The bullet
    // is looked up for the first paragraph alone.
    return first->m_nBulletId != 0 && first != range.end.line->getParaFirstLine();
}

Key NavigationKeyOf(EventCode code) {
    // The order must match that of the event codes from caretUp onwards, because the code's
    // distance from caretUp is the index: caretUp + 2 gives Key::left. The code passed in must be
    // one of these eight, as the index is not checked.
    constexpr Key kKeys[] = {Key::up,   Key::down, Key::left,   Key::right,
                             Key::home, Key::end,  Key::pageUp, Key::pageDown};
    return kKeys[Number(code) - Number(EventCode::caretUp)];
}

// The app draws the caret, so moving only the caret needs no repaint. Returns whether a repaint is needed.
bool Navigate(TextView& view, Key key, bool extend) {
    const XwpViewState before = view.getState();
    // Emptied before the key is handled, so that whatever is in it afterwards was caused by this
    // key.
    view.document.m_InvalidRect.setEmpty();
    dispatchKey(view.document, key, {.extend = extend});
    // Comes before the states are compared, so a change it makes to the view state counts as a
    // reason to repaint.
    view.engine.setCurPageFromCaret();
    view.memory.onlyCaretMoved = view.document.m_InvalidRect.isEmpty() && view.getState() == before;
    UpdateEditorStatus(view.document);
    return !view.memory.onlyCaretMoved;
}

// For what writes: nothing else would tell why no letter appears. Who only views a document does not write.
bool TakesWords(const CWpDocument& document) {
    // A read-only document raises an exception, while one that is not editable for another reason
    // gives a quiet false. Callers ask this before they change anything.
    if (document.m_bReadOnly) throw EditRefused("the document may only be read");
    return IsEditable(document);
}

}  // namespace

int32_t XwpInsertText(EngineContext& context, const InsertTextEvent& event) {
    TextView view(context);
    const std::u16string text = Utf8ToUtf16(event.text);
    CCaret& caret = *view.document.m_Caret;
    // Noted before endComposition, so that the result below can tell whether there was a
    // composition to end.
    const bool isComposing = caret.m_nCompositionLength > 0;
    // Committing an empty text keeps what has been composed and merely ends the composition.
    if (text.empty() && event.committed) {
        caret.endComposition();
        return isComposing;
    }
    // An input method may begin with words that are already there, or empty what is selected.
    if (text.empty() && !isComposing && !caret.hasSelection() && event.cursor <= 0) return 0;
    // TakesWords is asked first, so a read-only document reports its refusal even where letters
    // would have been ignored anyway.
    if (!TakesWords(view.document) || !TakesLetters(view.document)) return 0;
    requireRoomFor(text);
    return Typing(view, [&] {
        // Enter commits a composition unchanged.
        if (text == u"\n") return typeChar(view.document, kParagraphMark);
        // Unfinished and committed text take the same way, and the last argument tells them apart.
        return composeText(view.document, text, event.cursor, event.committed != 0);
    });
}

int32_t XwpKeyCommand(EngineContext& context, EventCode key, const KeyEvent& event) {
    TextView view(context);
    CWpDocument& document = view.document;
    const bool writes = key == EventCode::insertCharacter || key == EventCode::overwriteCharacter ||
                        key == EventCode::deleteCharacter;
    // Writing into a read-only document throws, but moving the caret in a document that is not
    // editable just returns 0.
    if (writes ? !TakesWords(document) : !IsEditable(document)) return 0;
    PlaceCaretForKey(document);
    // Read after PlaceCaretForKey, which may have had to provide the caret. In table mode
    // characters are neither inserted nor overwritten, but deleting and moving still work.
    const bool types = document.m_Caret->m_nKeyMode != CaretKeyMode::table;
    switch (key) {
        case EventCode::insertCharacter:
            // The table is asked before the list, so Tab in a cell moves on even when several list
            // items are selected there.
            if (event.key == '\t' && IsInTable(document)) return Navigate(view, Key::tab, event.extend);
            if (event.key == '\t' && HasSelectedItems(document)) return increaseListLevel(document);
            return types && TakesLetters(document) &&
                   Typing(view, [&] { return typeChar(document, event.key); });
        case EventCode::overwriteCharacter:
            return types && Typing(view, [&] { return replaceAtCaret(document, event.key); });
        case EventCode::deleteCharacter:
            return Typing(view, [&] { return DeleteByKey(document, event); });
        default:
            // Every code other than the three writing ones ends up here, so callers must send
            // nothing beyond the eight caret codes that NavigationKeyOf knows.
            return Navigate(view, NavigationKeyOf(key), event.extend);
    }
}

int32_t XwpDeleteCommand(EngineContext& context) { return deleteCommand(TextView(context).document); }

int32_t XwpKeyMode(EngineContext& context, CaretKeyMode mode, int32_t argument) {
    CWpDocument& document = TextView(context).document;
    setKeyMode(*document.m_Caret, mode, CellOperation{argument});
    // A mode set while an object or nothing is being edited leaves the sub-state as it was.
    if (document.m_Caret->isInText()) document.m_Editor->m_nEditSubState = EditSubState::text;
    return 1;
}

// Neither what the layout repeats on each slide, nor a placeholder that is still empty.
static bool IsContent(CFrame& frame) {
    using enum PlaceholderType;
    // A negative type marks a frame that is no placeholder, so being visible is enough. The check
    // also keeps negative numbers out of the cast below.
    if (frame.m_nPlaceholderType < 0) return frame.m_bVisible;
    const auto type = static_cast<PlaceholderType>(frame.m_nPlaceholderType);
    const CPictureFrame* photo = AsPictureFrame(&frame);
    // A picture frame is empty when its picture is missing, any other frame when it has no plain
    // text. A table counts as content even if its cells are blank.
    const bool isEmpty = photo ? photo->m_bPictureMissing : !frame.getTable() && frame.isPlainTextEmpty();
    return frame.m_bVisible && !isEmpty && type != date && type != footer && type != slideNumber;
}

// A note may have pictures and no text, and a slide has only objects.
static bool SelectObjectsBesideText(TextView& view) {
    // Objects of other pages are left alone, and so are those anchored to a line, which belong to
    // the text.
    const CPage* page = view.engine.getCurrentPage();
    std::vector<CFrame*> objects;
    for (CFrame& frame : view.document.m_Frames)
        if (frame.m_pPage == page && !frame.m_pAnchorLine && IsContent(frame)) objects.push_back(&frame);
    // Without this check front() below would be called on an empty list.
    if (objects.empty()) return false;
    selectFrame(view.document, *objects.front());
    for (CFrame* frame : objects) showFrame(view.document, *frame);
    return true;
}

int32_t XwpSelectAll(EngineContext& context) {
    TextView view(context);
    CWpDocument& document = view.document;
    // With cells selected, the command widens the selection to the whole table and leaves the text
    // around it alone.
    if (CTableSelection* cells = document.m_TableSelection.get(); cells && cells->hasCells()) {
        cells->selectAllCells();
        return 1;
    }
    finishReading(document);
    // Outside slides a caret that is not in text is first put at the document's start, so that
    // selectFlow has a flow to work on. The jump is the last condition and is tried just when it
    // is needed.
    if (CLocation start;
        !document.m_Caret->isInText() && !document.m_bSlides && start.jumpDocStart(document)) {
        resetEditState(document);
        document.m_Caret->moveToLocation(start);
    }
    selectFlow(*document.m_Caret);
    // Evaluated after selectFlow: a note whose caret then still has no selection has no text to
    // select. Other documents with a text flow never fall back to objects.
    const bool hasOnlyObjects =
        document.m_bSlides ? !document.m_Caret->isInText()
                           : document.m_nTypeCode == DocumentType::note && !document.m_Caret->hasSelection();
    // The result is also 1 when no object was found but the caret stands in text, as in an empty
    // note.
    return (hasOnlyObjects && SelectObjectsBesideText(view)) || document.m_Caret->isInText();
}

// ---- Undo

int32_t XwpUndoRedo(EngineContext& context, UndoStep step) {
    TextView view(context);
    // Returns before any cache or stroke is touched.
    if (view.document.m_bViewOnly) return 0;
    view.engine.purgeFarPageCaches();
    const bool all = step == UndoStep::undoAll || step == UndoStep::redoAll;
    if (step == UndoStep::undo || step == UndoStep::undoAll) {
        finishPenStroke(view.document);  // which the user sees as the last step
        undo(view.document, all);
    } else {
        redo(view.document, all);
    }
    CCaret& caret = *view.document.m_Caret;
    // XwpKeyCommand types nothing in table mode, so a caret that is back in text is given the
    // plain mode again.
    if (caret.isInText()) caret.m_nKeyMode = CaretKeyMode::plain;
    view.engine.getCurrentPageNumber();
    return 1;
}

int32_t XwpDiscardFormatChange(EngineContext& context) {
    discardLastFormatChange(TextView(context).document);
    return 1;
}

int32_t VxAddExternalUndoObject(EngineContext& context) {
    TextView(context).document.m_Undo->addExternalMarker();
    return 1;
}

// ---- The caret

int32_t XwpEndEdit(EngineContext& context) {
    CWpDocument& document = TextView(context).document;
    clearSelection(document);
    invalidateView(document);
    return 1;
}

int32_t XwpPageCaret(EngineContext& context, const ShowCaretEvent& caret) {
    TextView view(context);
    const CPage* page = view.engine.getCurrentPage();
    // Showing the caret takes a current page with a first line and an editable document. If one of
    // these is missing, caret mode is left just as if hiding had been asked for, and the result is
    // 1 either way.
    if (caret.show && page && page->getFirstLine() && IsEditable(view.document)) {
        editTextAt(view.document, {page->getFirstLine(), 0});
    } else {
        leaveCaretMode(view.document);
    }
    return 1;
}

int32_t XwpPlaceCaretAtPoint(EngineContext& context, const NotePointEvent& place) {
    CWpDocument& document = TextView(context).document;
    const CLocation hit = locateTextInView(document, ScreenToView(context, place.point));
    if (!hit.isValid() || !IsEditable(document)) return 0;
    // The point merely chooses the flow. The caret goes to the end of that flow, not to the place
    // that was hit.
    editTextAt(document, getFlowAt(hit).end);
    return 1;
}

int32_t XwpInsertTextAtCaret(EngineContext& context, const NoteTextEvent& event) {
    CWpDocument& document = TextView(context).document;
    // Empty text returns before TakesWords can throw, so it is no error in a read-only document.
    if (event.text.empty() || !TakesWords(document)) return 0;
    // Opened before the caret is moved or a text box is made, and kept until the function returns,
    // so that these and the text belong to one undo step.
    const UndoGroup step(document);
    // This may fail to find a text, which is why the caret is asked again below. If it is still
    // outside, the same insertion runs inside a new text box.
    if (!document.m_Caret->isInText()) returnToText(document);
    const auto insert = [&] { return insertText(document, Utf8ToUtf16(event.text)); };
    return document.m_Caret->isInText() ? insert() : insertIntoNewTextBox(document, insert);
}

int32_t XwpDragSelectionHandle(EngineContext& context, const TouchEvent& handle) {
    CWpDocument& document = TextView(context).document;
    if (!document.m_Caret->hasSelection()) return 0;
    const auto kind = static_cast<int32_t>(handle.kind);
    // The kind of the touch is read as the number of a handle here: 0 and the value of start mean
    // the start handle, and all others the end.
    const bool isStart = kind == 0 || kind == static_cast<int32_t>(SelectionHandle::start);
    // Grabbing, dragging and finishing follow each other in one call, so no drag is left open for
    // a later touch.
    grabSelectionHandle(document, isStart ? SelectionHandle::start : SelectionHandle::end);
    dragSelectionEnd(document, ScreenToView(context, handle.point));
    finishSelectionDrag(document);
    return 1;
}

int32_t XwpEditFrameText(EngineContext& context) {
    CWpDocument& document = TextView(context).document;
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    // For a selected table the text to edit is that of its first cell.
    if (const CTable* table = frame ? frame->getTable() : nullptr) frame = table->getFirstCell()->getFrame();
    if (!frame || !takesCaret(*frame) || !IsEditable(document)) return 0;
    // The first line serves to find the flow, and the caret goes to its end.
    editTextAt(document, getFlowAt({frame->getFirstLine(), 0}).end);
    return 1;
}

}  // namespace kx
