// The records of formats. Each is made before the change, and only while the history records.
#pragma once

#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// How each character of the range looks. With `select`, undo and redo select the range.
void recordCharFormats(CWpDocument& document, const CRange& range, bool select);
// The attributes, style, list and label of the paragraphs from that of one line to that of another.
void recordParagraphs(CWpDocument& document, UndoType type, CLine& first, CLine& last);
// How the text will look that is typed at the caret.
void recordTypingAttr(CWpDocument& document);
// In place of a record: the format was set before.
void noteIdleFormat(const CWpDocument& document);

}  // namespace kx
