// What the navigation keys do to the caret and the selection.
#pragma once

#include <cstdint>

#include "engine/xwp/edit/caret.h"

namespace kx {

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

// Hands a key to the selected cells, the selected frames or the caret, whichever the user works with.
void dispatchKey(CWpDocument& document, Key key, KeyModifiers modifiers = {});

// Each shows the caret or the moving end afterwards. The caret's way leads through tables and text boxes in
// the text; a selection takes them whole.
void moveByKey(CCaret& caret, Key key, bool control);
void extendByKey(CCaret& caret, Key key, bool control);

// `operation` is for CaretKeyMode::cellOperation, as CTableSelection::selectByOperation takes it.
void setKeyMode(CCaret& caret, CaretKeyMode mode, int32_t operation = 0);

// Over one character as the user sees it, within the place's own text: bookmark marks and labels are passed,
// and neither a surrogate pair nor a divided table is entered. False at the end of that text.
bool stepCharacter(CLocation& place, Side side);
// Between the halves of a surrogate pair, within an emoji of several characters, or between the parts of a
// table.
bool isInsideCharacter(const CLocation& place);

}  // namespace kx
