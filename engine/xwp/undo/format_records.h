// Undo records of format changes. Call these before the change. They do nothing while the history does not
// record.
#pragma once

#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// Records the attributes of each character in the range. With `select`, undo and redo select the range. The
// mark of a paragraph alone has the look of text to come, which is no step of its own unless one sees it
// anyway.
void recordCharFormats(CWpDocument& document, const CRange& range, bool select, bool isSeenAnyway = false);
// The attributes, style, list and label of the paragraphs from that of one line to that of another.
void recordParagraphs(CWpDocument& document, UndoType type, CLine& first, CLine& last);
// Records the typing attribute.
void recordTypingAttr(CWpDocument& document);
// To be called instead when the text already has the format.
void noteIdleFormat(const CWpDocument& document);

}  // namespace kx
