// What fingers and keys do to the selection. A tap selects a cell, a row, a column or the whole sheet; a drag
// from the corner of the selection changes its size, and any other drag scrolls.
#pragma once

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/events_text.h"
#include "engine/sheet/view/sheet_view.h"

namespace kx::sheet {

class SheetPointer {
public:
    // Whether the view is to be painted again.
    bool touch(SheetView& view, const TouchEvent& touch);

private:
    enum class Gesture : uint8_t { none, scroll, extend };

    bool move(SheetView& view, VxPoint point);

    Gesture m_gesture = Gesture::none;
    bool m_hasMoved = false;  // else the gesture is a tap
    VxPoint m_start;
    VxPoint m_last;
};

// Where the selection is dragged larger. Nothing while that corner cannot be seen.
std::optional<VxPoint> getSelectionHandle(const SheetLayout& layout);

// One of the requests from caretUp to caretPageDown. `extends` moves the selection's corner in place of the
// active cell, and `jumps` goes to the edge of the data or of the sheet.
void moveCursor(SheetView& view, EventCode key, bool extends, bool jumps);

}  // namespace kx::sheet
