// Scrolls the view to the caret or selection. Does nothing in a document without a view.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CLocation;
class CPage;
class CWpDocument;

// The position in the view of a line that was not visible.
enum class Reveal : uint8_t {
    nearest,     // at the nearer edge, if it is only a few lines away; else as after a jump
    afterJump,   // a little below the top, with the text behind it
    atTop,       // after a move up
    atBottom,    // after a move down
    upperThird,  // as room for a keyboard
};

// Does pending layout as far as necessary.
void ensureVisible(CWpDocument& document, const CLocation& place, Reveal how = Reveal::nearest);
// Shows the caret, and scrolls to it or to the moving end of the selection.
void revealCaret(CWpDocument& document, Reveal how = Reveal::nearest);

// Shows the whole selection if it finds room, else its start.
void revealSelection(CWpDocument& document);

// A part of a page, in twips. Scrolls only if nothing of it is seen.
bool isInView(const CWpDocument& document, const CPage& page, const VxRect& part);
void revealPart(CWpDocument& document, const CPage& page, const VxRect& part);

// The first line that begins in view, from this page on, also in a table: where a reader is. The last one if
// all are above the view.
CLine* firstLineInView(const CWpDocument& document, const CPage& page);
int32_t topInView(const CWpDocument& document, const CLine& line);
// The line itself, or the one of the running text that holds its box.
const CLine& lineInBody(const CLine& line);

// What the user edits: the caret, or the selected frames.
bool isFocusInView(const CWpDocument& document);
// After pages were placed anew.
void keepCaretInView(CWpDocument& document);
// After the view's size or zoom has changed: the caret, or the one selected frame.
void keepFocusInViewAfterZoom(CWpDocument& document);
// Scrolls to the caret and returns 0; without one, returns the y of the selected frame's bottom in the view.
int32_t revealFocus(CWpDocument& document);

}  // namespace kx
