// The records of text that came or went. Each function does nothing while the history does not record.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/model/doc_position.h"

namespace kx {

// A place as records keep it. Nothing for one outside of the document's text.
std::optional<CDocPosition> PositionOf(CWpDocument& document, const CLocation& place);
// Where that is now; invalid when it is gone.
CLocation LocationOf(CWpDocument& document, const CDocPosition& position);

// After the text was inserted. Typing goes on in one record up to the start of the next word.
void recordInsertion(CWpDocument& document, const CRange& inserted, UndoType type);
// After the text was cut at this place.
void recordDeletion(CWpDocument& document, const CLocation& place, TextFragment removed, Deletion how);
// For a model edit that deletes cells of one line: cuts them. False, and the history is gone, when they hold
// more than text and marks.
bool cutIntoRecord(CWpDocument& document, CLine& line, int32_t index, int32_t count);

// Makes the history forget that the range was typed, before an input method replaces it. False unless it is
// the end of what was typed last.
bool retractTyping(CWpDocument& document, const CRange& range);

}  // namespace kx
