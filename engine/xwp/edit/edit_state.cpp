/*
 * Moves a document between editing text, handling objects and having nothing selected, and runs
 * undo and redo on top of that. The functions that leave a state build on clearSelection, which
 * empties the cell selection, the frame selection and the caret mode; EnterSubState then sets the
 * new sub-state and ends the running operation. Undo, redo and the calls that take edits back go
 * through ApplyRecords, so that caret, pages and view are brought up to date once, after the last
 * step. The parts live in the document and are created by attachEditor.
 */
#include "engine/xwp/edit/edit_state.h"

#include "engine/common/task/task.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

EditorState::EditorState() : m_pFindEngine(std::make_unique<CFindEngine>()) {}
// Defined here because the header only declares the types behind the unique_ptr members, and
// deleting them needs the full types.
EditorState::~EditorState() = default;

// m_Editor stands for all four parts: once it is set, further calls do nothing, so an existing
// caret and history survive.
void attachEditor(CWpDocument& document) {
    if (document.m_Editor) return;
    document.m_Editor = MakePart<EditorState>();
    document.m_Caret = MakePart<CCaret>(document);
    document.m_TableSelection = MakePart<CTableSelection>(document);
    document.m_Undo = MakePart<CUndoManager>(document);
}

bool IsEditable(const CWpDocument& document) {
    return document.m_Editor && !document.m_bReadOnly && !document.m_bViewOnly;
}

// Needs a view. Two results compare equal only if size, scroll position and zoom all agree.
TouchedView getTouchedView(const CWpDocument& document) {
    const CCmdEngine& view = *document.m_CmdEngine;
    return {view.m_szView, view.getScrollPixels(), view.getZoom()};
}

// ---- Leaving a state

static void RequestViewRepaint(CWpDocument& document) {
    if (document.m_CmdEngine) document.m_CmdEngine->m_nRepaint = Repaint::wholeView;
}

static void DeselectFrames(CWpDocument& document) {
    // Asked before clear(), since afterwards it could not be told whether anything on screen has
    // to change.
    const bool wasEmpty = document.m_ObjectSelection.isEmpty();
    document.m_ObjectSelection.clear();
    if (wasEmpty) return;
    if (document.m_Editor) clearHandlePreview(document);
    invalidateView(document);
    RequestViewRepaint(document);
}

void leaveCaretMode(CWpDocument& document) {
    if (!document.m_Caret) return;
    // The repaint is requested before the mode changes, while the caret can still tell that it has
    // a selection.
    if (document.m_Caret->hasSelection()) RequestViewRepaint(document);
    document.m_Caret->setMode(CaretMode::none);
}

void clearSelection(CWpDocument& document) {
    if (document.m_TableSelection) document.m_TableSelection->clear();
    // While the user picks several objects, they stay selected.
    if (!document.m_CmdEngine || !document.m_CmdEngine->m_bNoTapCaret) DeselectFrames(document);
    leaveCaretMode(document);
}

static void EnterSubState(CWpDocument& document, EditSubState state) {
    if (!document.m_Editor) return;
    clearSelection(document);
    document.m_Editor->m_nEditSubState = state;
    // setEditState keeps the operation that ends here in m_nPrevEditState; a plain assignment
    // would lose it.
    document.m_Editor->setEditState(EditOperation::none);
}

void resetEditState(CWpDocument& document) {
    EnterSubState(document, EditSubState::text);
    // clearSelection keeps the frames while m_bNoTapCaret is set, but text editing must start
    // without them. If they are already gone, this call repaints nothing.
    DeselectFrames(document);
}

// The place for new text: that of the selected object, where the user looks, comes before the caret's last
// one.
void returnToText(CWpDocument& document) {
    const CFrame* object = document.m_ObjectSelection.getFirstFrame();
    if (object && takesCaret(*object))
        return editTextAt(document, getFlowAt({object->getFirstLine(), 0}).end);
    // The reset takes the caret out of its mode, so restore() has to come after it.
    resetEditState(document);
    if (document.m_Caret) document.m_Caret->restore(true);
}

void finishEdit(CWpDocument& document) { EnterSubState(document, EditSubState::objects); }

void editTextAt(CWpDocument& document, const CLocation& place) {
    if (!document.m_Editor) return;
    // A copy, because `place` may refer to something that the reset below changes, such as the
    // caret's own location.
    const CLocation target = place;
    if (!document.m_Caret->isInText()) resetEditState(document);
    document.m_Editor->m_nEditSubState = EditSubState::text;
    document.m_Caret->moveToLocation(target);
    revealCaret(document);
}

// The page is that of the first selected frame, else of the caret, else of the current cell. If
// none of them has a page, the selection stays.
void endEditWhenCaretHidden(CWpDocument& document) {
    const CCmdEngine* view = document.m_CmdEngine.get();
    if (!view || !document.m_Editor || view->m_bKeepSelection) return;
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    if (!frame) frame = document.m_Caret->getFrame();
    if (!frame && document.m_TableSelection && document.m_TableSelection->getCurrentCell()) {
        frame = document.m_TableSelection->getCurrentCell()->getFrame();
    }
    if (frame && frame->m_pPage && !view->isPageVisible(frame->m_pPage->m_nPageNumber))
        clearSelection(document);
}

// ---- Undo

// Keeps the caret, unless it is in text that only exists on the document's own pages.
static void ReturnToLongPage(CWpDocument& document) {
    const NoYield noYield;
    switchPageList(document, TextPages::endless);
    finishLoading(document);
    const CPage* page = document.m_Caret->getPage();
    // The caret may stay only if its page belongs to m_AltPages, the list switched to above;
    // otherwise the document goes on with objects.
    if (page && page->m_pOwnerList == &document.m_AltPages)
        revealCaret(document);
    else
        finishEdit(document);
}

// Runs a function that applies records of the history, and brings caret and view up to date.
template <typename Work>
static void ApplyRecords(CWpDocument& document, Work work) {
    // Counted before the records run, to find out below whether the view must update its pages.
    const int32_t pageCount = document.getActivePages().getCount();
    document.m_Undo->m_Place = {};
    const bool wasOnLongPage = document.m_bContinuousView;
    work();
    // This comes before the page counts are compared, so that both counts are taken in the
    // continuous view.
    if (wasOnLongPage && !document.m_bContinuousView) ReturnToLongPage(document);

    document.m_Caret->endComposition();
    if (document.m_CmdEngine && document.getActivePages().getCount() != pageCount) {
        document.m_CmdEngine->updatePages();
        document.m_CmdEngine->clampViewOrigin();
        invalidateView(document);
    }
    revealChange(document);
    // The user goes on drawing, and handles around the strokes that came back would be in the way.
    if (document.m_Editor->m_Pen.mode == PenMode::draw) clearSelection(document);
}

// `can` and `step` are member functions of the history. With `all` and three steps to take, the
// loop runs three times inside one ApplyRecords, so the view is updated once. If `can` says no at
// the start, nothing is touched.
template <typename Can, typename Step>
static bool TakeSteps(CWpDocument& document, bool all, Can can, Step step) {
    CUndoManager* history = document.m_Undo.get();
    if (!history || !(history->*can)()) return false;
    ApplyRecords(document, [&] {
        do {
            // The records that remain were made for a state that the failed step did not reach, so
            // they are dropped rather than applied.
            if (!(history->*step)(document)) history->clear();
        } while (all && (history->*can)());
    });
    return true;
}

// Runs after the steps, because the selection that counts is the one they leave behind.
static void ScrollToSelectedFrame(CWpDocument& document) {
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    if (frame && document.m_CmdEngine) document.m_CmdEngine->scrollToFrame(*frame);
}

bool undo(CWpDocument& document, bool all) {
    if (!TakeSteps(document, all, &CUndoManager::canUndo, &CUndoManager::undo)) return false;
    ScrollToSelectedFrame(document);
    return true;
}

bool redo(CWpDocument& document, bool all) {
    if (!TakeSteps(document, all, &CUndoManager::canRedo, &CUndoManager::redo)) return false;
    ScrollToSelectedFrame(document);
    return true;
}

// Needs a history. Caret and view are brought up to date even if takeBack returns false.
bool takeBackEdits(CWpDocument& document, uint64_t lastRecord) {
    bool isDone = false;
    ApplyRecords(document, [&] { isDone = document.m_Undo->takeBack(document, lastRecord); });
    return isDone;
}

bool discardLastFormatChange(CWpDocument& document) {
    return TakeSteps(document, false, &CUndoManager::isFormatChangeOnTop, &CUndoManager::discardFormatChange);
}

}  // namespace kx
