// Typing and deleting at the caret. Each operation is one undo step, lays out the changed text and scrolls to
// the caret. False, and nothing is changed, in a read-only document and without a caret.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// ---- These replace the selection. Text gets the typing attribute and the direction of its script, and
// belongs to the field at the caret. A line feed ends the paragraph; carriage returns are dropped.

// Enter on an empty list item removes it from the list. In overwrite mode the next character is replaced.
// Without a caret, both create one (ensureCaret).
bool typeChar(CWpDocument& document, char16_t code);
bool insertText(CWpDocument& document, std::u16string_view text, UndoType type = UndoType::textInserted);
// Inserts cells unchanged, with their objects.
bool insertAtCaret(CWpDocument& document, TextFragment fragment, UndoType type = UndoType::rangeInserted);
bool insertPageBreak(CWpDocument& document);

// What makes new text at this place a part of the field there; 0 outside of fields.
uint8_t fieldTextSubKind(const CLocation& place);

// ---- The input method

// Replaces the running composition after its first `kept` characters. Unless it is committed, the whole text
// remains the composition. Without a running one, a new one begins with so many characters before the caret:
// input methods take up words again that are already there.
bool composeText(CWpDocument& document, std::u16string_view text, int32_t kept, bool committed);
// Replaces the composing syllable before the caret.
bool replaceAtCaret(CWpDocument& document, char16_t code);

// ---- Deleting

// Deletes the selection, else one character on this side. A note, an object or a field that cannot be edited
// is deleted as a whole. Backspace after a list label removes the paragraph from its list.
bool deleteChar(CWpDocument& document, Side side);
// The same backward until as many units of UTF-16 are gone, which is how input methods count.
bool deleteUnitsBefore(CWpDocument& document, int32_t count);
// True also without a selection.
bool deleteSelection(CWpDocument& document);
// For the Delete key or menu: deletes the text of the selected cells, the selected frames, the selection, or
// else `count` characters after the caret.
bool deleteCommand(CWpDocument& document, int32_t count = 1);

// Leaves the selected cells for a caret in the first, and empties them if the user has selected them. False
// without any.
bool replaceCells(CWpDocument& document);
// Creates a caret if there is none: at its last place, on the current page, or at the end of the document.
bool ensureCaret(CWpDocument& document);

}  // namespace kx
