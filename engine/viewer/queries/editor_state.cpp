/*
 * Reads the flags, undo manager, caret and selections of a word-processor document to answer the
 * app, and passes undo commands on to the undo manager. GetXwpOpInfo starts with the bits of
 * GetEditStatus, adds the clipboard and then describes what is being edited, using DescribeText
 * for a caret in text. Bookmarks and memos are looked up through EntryAt, whose null for a bad
 * index becomes an empty text.
 */
#include "engine/viewer/queries/editor_state.h"

#include <iterator>

#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

bool IsReadOnlyView(CWpDocument& document) { return document.m_bReadOnly || document.m_bViewOnly; }
bool IsDocModified(CWpDocument& document) { return document.m_bModified; }
bool IsWebMode(CWpDocument& document) { return document.m_bContinuousView; }
bool IsShowMemo(CWpDocument& document) { return document.m_Editor->m_bShowsMemos; }

uint32_t GetEditStatus(CWpDocument& document) {
    const CCmdEngine& view = *document.m_CmdEngine;
    // Compared in pixels at the current zoom: a scroll of 1400 in a view 600 high reaches the end
    // of a document of 2000. A document shorter than the view is at its end from the start.
    const bool isAtEnd = view.getScrollPixels().y + view.m_szView.y >= view.lengthToScreenY(view.m_szDoc.y);
    uint32_t status = 0;
    if (document.m_Undo->hasStepToRedo()) status |= EditStatus::kCanRedo;
    if (document.m_Undo->hasStepToUndo()) status |= EditStatus::kCanUndo;
    // Either task alone is enough to make the editor busy.
    if (!IsTaskSlotActive(TaskSlot::job) && !IsTaskSlotActive(TaskSlot::pageTask))
        status |= EditStatus::kIdle;
    if (document.m_bContinuousView && isAtEnd) status |= EditStatus::kAtEndOfView;
    if (document.m_bModified) status |= EditStatus::kModified;
    return status;
}

// Only for a caret that is in text, as its frame is used without a test. It adds bits to the
// status and keeps those already set.
static void DescribeText(const CWpDocument& document, VxOperationInfo& info) {
    const CCaret& caret = *document.m_Caret;
    const CTextChar* before = caret.getLocation().getCharAround(Side::before);
    info.caretMode = static_cast<int32_t>(caret.getMode());
    info.canCutAndCopy = caret.hasSelection();
    info.isLargeSelection = isLargeSelection(document);
    info.status |= EditStatus::kEditingText;
    if (caret.getFrame()->m_pCell) info.status |= EditStatus::kInTable;
    if (document.m_Editor->m_FormCopy) info.status |= EditStatus::kSecondView;
    // The character before the caret may be null, so it is tested before it is read. A memo mark
    // counts only while memos are shown.
    if (document.m_Editor->m_bShowsMemos && before && IsMemoMark(*before))
        info.status |= EditStatus::kAtField;
}

VxOperationInfo GetXwpOpInfo(CWpDocument& document) {
    // The mode kNoEditor remains if none of the branches below applies.
    VxOperationInfo info{.caretMode = VxOperationInfo::kNoEditor, .status = GetEditStatus(document)};
    info.canPaste = info.hasOwnClipboardData = Globals().clip || sheet::KeptClipboard();
    if (!document.m_bSlides) info.status |= EditStatus::kHasCaretObject;
    // Only one branch runs: selected objects come before selected cells, and cells before the
    // caret.
    if (!document.m_ObjectSelection.isEmpty()) {
        info.caretMode = VxOperationInfo::kObjects;
        info.canCutAndCopy = true;
        info.objectType = GetXwpGraphicAttrInfo(document).objectType;
        if (document.m_ObjectSelection.getCount() > 1) info.status |= EditStatus::kSeveralObjects;
    } else if (document.m_TableSelection && document.m_TableSelection->hasCells()) {
        // For cells the mode depends on the clipboard: with nothing to paste it is 0.
        info.caretMode = info.canPaste ? VxOperationInfo::kObjects : 0;
        info.canCutAndCopy = true;
        info.status |= EditStatus::kCellsSelected;
    } else if (document.m_Caret->isInText()) {
        DescribeText(document, info);
    } else if (info.canPaste) {
        // With nothing selected and no caret in text, something to paste is enough for this mode.
        info.caretMode = VxOperationInfo::kObjects;
    }
    return info;
}

// ---- Undo

void SetUndoContinueFlag(CWpDocument& document, bool on) { document.m_Undo->setGrouping(on); }
void ClearUndoRedoStack(CWpDocument& document) { document.m_Undo->clear(CUndoManager::Notice::none); }
void ClearUndoState(CWpDocument& document) { document.m_Undo->clear(); }
void ClearRedoStack(CWpDocument& document) { document.m_Undo->clearRedo(); }
void ClearExternalUndoObject(CWpDocument& document) { document.m_Undo->removeExternalMarkers(); }

// ---- Bookmarks and memos

template <typename List>
static auto* EntryAt(const List& list, int32_t index) {
    // The index is tested before the iterator moves, as stepping outside the list is undefined.
    // The list keeps ownership of the entry.
    return index >= 0 && index < list.getCount() ? std::next(list.begin(), index)->get() : nullptr;
}

int32_t GetBookmarkCount(CWpDocument& document) { return document.m_BookmarkList->getCount(); }

std::string GetBookmarkName(CWpDocument& document, int32_t index) {
    const CBookmark* bookmark = EntryAt(*document.m_BookmarkList, index);
    return bookmark ? Utf16ToUtf8(bookmark->m_strName) : "";
}

bool CanInsertBookmark(CWpDocument& document) {
    // A caret outside text gives no frame. Of the others only body text and table cells take a
    // bookmark.
    const CFrame* frame = document.m_Caret->isInText() ? document.m_Caret->getFrame() : nullptr;
    return frame && (frame->m_nType == FrameType::body || frame->m_nType == FrameType::cell);
}

std::string GetMemoString(CWpDocument& document, int32_t index) {
    // The index counts fields of every kind, not memos alone, so a field of another kind gives an
    // empty text. The cast passes a null on.
    const auto* memo = dynamic_cast<const CHyperlink*>(EntryAt(*document.m_FieldList, index));
    return memo && memo->m_nLinkType == LinkType::memo ? Utf16ToUtf8(memo->m_strTarget) : "";
}

}  // namespace kx
