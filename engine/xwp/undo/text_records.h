// Undo records of inserted and deleted text. The functions do nothing while the history does not record.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/model/doc_position.h"

namespace kx {

// Converts a place to the form that records store. Nothing for a place outside of the document's text.
std::optional<CDocPosition> PositionOf(CWpDocument& document, const CLocation& place);
// The current place for it; invalid when it no longer exists.
CLocation LocationOf(CWpDocument& document, const CDocPosition& position);

// To be called after the text was inserted. Typing is added to the same record up to the start of the next
// word, or clause in Chinese and Japanese.
void recordInsertion(CWpDocument& document, const CRange& inserted, UndoType type);
// To be called after the text was cut at this place.
void recordDeletion(CWpDocument& document, const CLocation& place, TextFragment removed, Deletion how);
// Cuts cells of one line into a record, for edits of the model. False, and the history is cleared, when they
// are not only text and marks.
bool cutIntoRecord(CWpDocument& document, CLine& line, int32_t index, int32_t count);

// Removes the range from the record of the last typing, before an input method replaces it. False unless it
// is the end of that text.
bool retractTyping(CWpDocument& document, const CRange& range);

}  // namespace kx
