// The state of the word processor as a whole, for the app's menus: word-processor documents, notes and
// slides.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/editor_info.h"

namespace kx {

class CWpDocument;

// Whether the document cannot be edited.
bool IsReadOnlyView(CWpDocument& document);
bool IsDocModified(CWpDocument& document);
bool IsWebMode(CWpDocument& document);
bool IsShowMemo(CWpDocument& document);

// Bits of EditStatus.
uint32_t GetEditStatus(CWpDocument& document);
VxOperationInfo GetXwpOpInfo(CWpDocument& document);

// ---- Undo

// While this is on, all edits are combined to one undo step.
void SetUndoContinueFlag(CWpDocument& document, bool on);
void ClearUndoRedoStack(CWpDocument& document);
// The same, but the undo manager keeps its state.
void ClearUndoState(CWpDocument& document);
void ClearRedoStack(CWpDocument& document);
// Removes the marker of a step that the app undoes itself.
void ClearExternalUndoObject(CWpDocument& document);

// ---- Bookmarks and memos. An index outside the list gives an empty text.

int32_t GetBookmarkCount(CWpDocument& document);
std::string GetBookmarkName(CWpDocument& document, int32_t index);
bool CanInsertBookmark(CWpDocument& document);
// The index is one of the document's fields.
std::string GetMemoString(CWpDocument& document, int32_t index);

}  // namespace kx
