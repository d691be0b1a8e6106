// The visual positions of the caret and the selection, and hit tests for text.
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
class CRange;
class CWpDocument;

// ---- In the frame, twips

// The position along the line: at the end of the previous character in its direction.
int32_t getCaretX(const CLocation& place);
// The index in the line that is visually nearest to x. Never within a list label, nor after the line's end
// mark or the spaces at which it is wrapped.
int32_t indexAtX(CLine& line, int32_t x);

// The place in the text of a frame that is nearest to a point of the page. False if no line is placed.
bool locateTextAtPoint(CFrame& frame, VxPoint point, CLocation& location);
// The same in the column under the point, or the nearest one.
bool locateTextOnPage(CPage& page, VxPoint point, CLocation& location);

// ---- On the page, twips

// Across and down together; 0 for a point within.
int64_t DistanceTo(const VxRect& rect, VxPoint point);

struct PageRect {
    CPage* page = nullptr;
    VxRect rect;
};
// The position and height of a caret of this font size at a place. Nothing on a line that is not placed.
std::optional<PageRect> getCaretBox(const CLocation& place, int32_t fontSize);

// ---- In the view, pixels

// Empty if the caret is not visible.
VxRect getCaretRect(const CCaret& caret);
VxRect CaretRectAt(const CCaret& caret, const CLocation& place);  // for another place
// The highlighted rectangles of the selection on the visible pages: one for each line, or for each run in a
// line with mixed directions or with frames in its way.
std::vector<VxRect> getSelectionRects(const CCaret& caret);
std::vector<VxRect> getTextRects(const CWpDocument& document, const CRange& text);  // the same for other text

// Reports the ends of the selection and their handles to the app (SelectionReport). Returns the number of
// highlighted rectangles.
int32_t updateSelectionReport(const CCaret& caret);

// The numbers are the app's.
enum class CaretState : int32_t {
    none = 0,
    caret = 1,
    selection = 2,
    hidden = 5,  // not laid out yet, or at the selected object in the text
    object = 7,  // a floating one is selected
};
CaretState getCaretState(const CCaret& caret);

}  // namespace kx
