// Typing and deleting at the caret. Each operation is one step of the history, lays out what it changed and
// leaves the caret in view. False, and nothing changed, in a document that may not be edited and where there
// is no caret.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// ---- In place of the selection. Text takes the typing attribute and the direction of its script, and goes
// on in a field. A line feed ends the paragraph; carriage returns are dropped.

// Enter on an empty list item takes it out of the list. In overwrite mode the next character goes.
bool typeChar(CWpDocument& document, char16_t code);
// Without a caret, one is put on the current page first.
bool insertText(CWpDocument& document, std::u16string_view text, UndoType type = UndoType::textInserted);
// Cells as they are, with all that belongs to them.
bool insertAtCaret(CWpDocument& document, TextFragment fragment, UndoType type = UndoType::rangeInserted);
bool insertPageBreak(CWpDocument& document);

// ---- The input method

// The first `kept` characters of the running composition stay, and the text replaces the others. Unless it is
// committed, all of it is the composition afterwards.
bool composeText(CWpDocument& document, std::u16string_view text, int32_t kept, bool committed);
// Replaces the syllable before the caret that is still being composed.
bool replaceAtCaret(CWpDocument& document, char16_t code);

// ---- Deleting

// The selection, else one character on this side: a note, an object or a field that cannot be edited goes
// whole. Backspace behind a list label takes the paragraph out of its list.
bool deleteChar(CWpDocument& document, Side side);
// True also without a selection.
bool deleteSelection(CWpDocument& document);
// The Delete key or menu: the text of the selected cells, the selected frames, the selection, or else `count`
// characters behind the caret.
bool deleteCommand(CWpDocument& document, int32_t count = 1);

// Makes sure that there is a caret: where it was, or on the current page, or at the end of the document.
bool ensureCaret(CWpDocument& document);

}  // namespace kx
