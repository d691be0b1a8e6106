// Edits of text for the user's commands: recorded for undo, with renumbered list labels, and laid out. The
// caret stays with its characters; the caller must scroll to it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CLine;
class CWpDocument;
struct CParaAttr;

// To be called before a text replaces a selection, or a table is inserted, whose cells are paragraphs. Throws
// std::bad_alloc if there is no memory for it: in the middle of the edit that would cost the selected text.
void requireRoomFor(size_t characters, size_t paragraphs);
void requireRoomFor(std::u16string_view text);

// Returns the place after the new text, which is invalid when nothing could be inserted. Typing may be added
// to the record of earlier typing.
CLocation insertAt(CWpDocument& document, const CLocation& place, TextFragment fragment,
                   UndoType type = UndoType::rangeInserted);

// How a deletion is recorded: repeated use of one of the two keys makes one record, and undo selects a
// deleted range again.
enum class Deletion : uint8_t { forward, backward, range };
// Deletes the range with its anchored frames and notes. The marks of bookmarks and fields that are only
// partly in the range are kept. What stays of the last paragraph keeps its format when all before that goes
// (leavesLastParagraph); else the joined paragraph has that of the first. Returns the place of the deletion;
// invalid when it was refused.
CLocation deleteRange(CWpDocument& document, const CRange& range, Deletion how = Deletion::range);
// Whether the range goes from the start of a paragraph to the start of another, or into its text.
bool leavesLastParagraph(const CRange& range);

// Records the change of a paragraph's format, which begins with `first`, and leaves its layout to the caller.
// Whether it is a change.
bool setParagraphFormat(CWpDocument& document, CLine& first, const CParaAttr& attr);

// Lays out the lines of a range after a change, invalidates them, and marks the document as modified.
void layOutEdit(CWpDocument& document, const CRange& range);
// Calls `work`. The tables in whose cells it lays out edits are laid out once, after it, and not for each
// cell. Meanwhile the places of lines are outdated.
void layOutCellsTogether(CWpDocument& document, const std::function<void()>& work);
// The same, and the pages are laid out once for all edits in their text and notes.
void layOutTextTogether(CWpDocument& document, const std::function<void()>& work);
// Whether it runs, and the caret cannot be shown yet.
bool isLayoutPutOff(const CWpDocument& document);

}  // namespace kx
