// Where the caret and the selection are seen, and which place in the text lies under a point.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/location.h"

namespace kx {

class CCaret;
class CFrame;
class CPage;

// ---- In the frame, twips

// Along its line: beside the character before it, on the side where that one's text runs on.
int32_t getCaretX(const CLocation& place);
// The place of the line that is seen nearest to x. Never within a list label, nor behind the line's end mark.
int32_t indexAtX(CLine& line, int32_t x);

// The place nearest to a point of the page in the text of a frame. False where no line is placed.
bool locateTextAtPoint(CFrame& frame, VxPoint point, CLocation& location);
// The same in the column under the point, or the nearest one.
bool locateTextOnPage(CPage& page, VxPoint point, CLocation& location);

// ---- On the page, twips

struct PageRect {
    CPage* page = nullptr;
    VxRect rect;
};
// A caret of this font size at a place, without any thickness. Nothing on a line that is not placed.
std::optional<PageRect> getCaretBox(const CLocation& place, int32_t fontSize);

// ---- In the view, pixels

// Empty where the caret cannot be seen.
VxRect getCaretRect(const CCaret& caret);
VxRect CaretRectAt(const CCaret& caret, const CLocation& place);  // if it stood there
// What is highlighted of the selection on the visible pages: a rectangle for each line, or for each run of a
// line with text of both directions.
std::vector<VxRect> getSelectionRects(const CCaret& caret);
// Around the word at the caret. Nothing between words, and with a selection.
std::optional<VxRect> getWordRect(const CCaret& caret);

// Publishes the ends of the selection and their handles for the app (SelectionReport). Answers how many
// rectangles are highlighted.
int32_t updateSelectionReport(const CCaret& caret);

// The numbers are the app's.
enum class CaretState : int32_t { none = 0, caret = 1, selection = 2, hidden = 5, object = 7 };
CaretState getCaretState(const CCaret& caret);

}  // namespace kx
