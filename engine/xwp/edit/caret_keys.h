// Moves the caret and the selection with the navigation keys.
#pragma once

#include <cstdint>

#include "engine/xwp/edit/caret.h"

namespace kx {

enum class CellOperation : int32_t;

// The numbers are virtual key codes.
enum class Key : uint8_t {
    tab = 9,
    pageUp = 33,
    pageDown = 34,
    end = 35,
    home = 36,
    left = 37,
    up = 38,
    right = 39,
    down = 40,
    insert = 45,
    del = 46,
};

struct KeyModifiers {
    bool extend = false;   // the selection
    bool control = false;  // by words and paragraphs, to the ends of the document
};

// Passes a key to the selected cells, the selected frames or the caret.
void dispatchKey(CWpDocument& document, Key key, KeyModifiers modifiers = {});

// Both scroll to the caret or the moving end afterwards. The caret moves through tables and text boxes in the
// text; a selection includes them as a whole.
void moveByKey(CCaret& caret, Key key, bool control);
void extendByKey(CCaret& caret, Key key, bool control);

// `operation` is only used for CaretKeyMode::cellOperation.
void setKeyMode(CCaret& caret, CaretKeyMode mode, CellOperation operation = {});

// Moves over one visible character within the text of the place: labels and what is invisible are skipped,
// and surrogate pairs and divided tables count as one. False at the end of the text.
bool stepCharacter(CLocation& place, Side side);
// Between a letter and its accents or vowel signs, or two of these.
bool isBeforeAccent(const CLocation& place);
// There, between the halves of a surrogate pair, within an emoji of several characters, or between the parts
// of a table.
bool isInsideCharacter(const CLocation& place);

}  // namespace kx
