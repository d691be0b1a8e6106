// Places the caret and selects text by touch. Points are pixels of the view.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/model/location.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

// Lines, strokes, text that is drawn as a shape, and some objects of notes take no caret.
bool takesCaret(const CFrame& frame);
// Over the body, a touch does not reach what headers and footers have put there, such as a watermark. `point`
// is on the frame's page.
bool isWithinReach(const CFrame& frame, VxPoint point);

// The innermost frame with text at a point of the page, in twips: a cell rather than the column with its
// table, a text box rather than the text below it. Outside of all frames it is the nearest column. Null on a
// page without text.
CFrame* findTextFrameAtPoint(CWpDocument& document, CPage& page, VxPoint point);
// Invalid where there is no text.
CLocation locateTextInView(CWpDocument& document, VxPoint point);

// Each enters text editing. False, and nothing changes, where there is no text.
bool placeAtPoint(CWpDocument& document, VxPoint point);
// Where there is no text under the finger, these only set the caret.
bool selectWordAtPoint(CWpDocument& document, VxPoint point);
bool selectParagraphAtPoint(CWpDocument& document, VxPoint point);
bool isOnWord(CWpDocument& document, VxPoint point);
bool isOnSelectedText(const CWpDocument& document, VxPoint point);

// ---- Dragging one end of the selection

enum class SelectionHandle : uint8_t { start = 34, end = 35 };
std::optional<SelectionHandle> getSelectionHandleAt(CWpDocument& document, VxPoint point);
// Makes it the moving end.
void grabSelectionHandle(CWpDocument& document, SelectionHandle handle);
// Moves that end to the text at this distance from the finger, and scrolls where the finger is at the view's
// edge. The anchor stays, also when the ends meet.
void dragSelectionEnd(CWpDocument& document, VxPoint finger, VxPoint reach = {});
// Selects the pressed word, and the text between it and the finger.
void dragFromPressedWord(CWpDocument& document, VxPoint finger);
// Puts the ends in order, and outside of fields that cannot be edited.
void finishSelectionDrag(CWpDocument& document);

// Scrolls by a step towards a point within 12 pixels of an edge. False when the view does not move.
bool autoScrollAtEdge(CWpDocument& document, VxPoint point);

}  // namespace kx
