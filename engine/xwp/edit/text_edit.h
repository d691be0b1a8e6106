// Edits of text as the user's commands make them: recorded for undo, with list labels kept in sequence, and
// laid out. The caret follows its characters; showing it is the caller's business.
#pragma once

#include <cstdint>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// Answers the place behind the new text, which is invalid when nothing could be inserted. Typing may join
// the record of what was typed before.
CLocation insertAt(CWpDocument& document, const CLocation& place, TextFragment fragment,
                   UndoType type = UndoType::rangeInserted);

// How a deletion is recorded: the two keys each go on in one record, and undo selects a range again.
enum class Deletion : uint8_t { forward, backward, range };
// Deletes the range with what hangs in it, and its notes. The mark of a bookmark or field whose other end is
// outside stays. Where whole paragraphs go, the one behind them keeps its format; else the joined paragraph
// has that of the first. Answers the place of the deletion; invalid when it was refused.
CLocation deleteRange(CWpDocument& document, const CRange& range, Deletion how = Deletion::range);

// Composes the lines of a range after a change, has them repainted, and marks the document as modified.
void layOutEdit(CWpDocument& document, const CRange& range);

}  // namespace kx
