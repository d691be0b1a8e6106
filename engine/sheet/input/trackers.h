// The trackers for drags on a sheet. Each is created by a hit test, which returns null if the touch point
// does not belong to it.
#pragma once

#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/common/finger_reach.h"
#include "engine/sheet/edit/mouse_tracker.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

class xlsFrame;

using TrackerHitTest = std::unique_ptr<MouseTrackerBase> (*)(xlsFrame&, const PointerState&);

// The touch radius of a handle (see FingerReach).
constexpr int32_t kHandleReach = 20;

inline bool IsNear(VxPoint a, VxPoint b, int32_t reach) {
    reach = FingerReach(reach);
    return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
}

// ---- cell_trackers.cpp

// The position of the handle at the bottom right corner of the selected cells; for whole rows or columns,
// between their headings and the next. No value if it is not visible.
std::optional<VxPoint> getSelectionHandle(const xlsSheetLayout& layout);
// Selects a result of xlsSheetLayout::hitTest, depending on the modifier keys.
void selectAt(xlsFrame& frame, CellPosition hit, const PointerState& pointer);

std::unique_ptr<MouseTrackerBase> makePanTracker(xlsFrame& frame, const PointerState& pointer);
// These change the selection.
std::unique_ptr<MouseTrackerBase> hitSelectionHandle(xlsFrame& frame, const PointerState& pointer);
std::unique_ptr<MouseTrackerBase> hitHeadings(xlsFrame& frame, const PointerState& pointer);
// With the hold flag: the handle fills cells, the border moves them, or copies them if the control key is
// pressed.
std::unique_ptr<MouseTrackerBase> hitFillHandle(xlsFrame& frame, const PointerState& pointer);
std::unique_ptr<MouseTrackerBase> hitSelectionBorder(xlsFrame& frame, const PointerState& pointer);

// ---- resize_tracker.cpp

// The edge after the heading of a selected line, that after any heading once the finger has rested, or the
// handle of whole rows or columns. Dragging to size 0 hides them; a double tap fits them to their contents.
std::unique_ptr<MouseTrackerBase> hitLineEdge(xlsFrame& frame, const PointerState& pointer);
bool canResizeLines(const xlsFrame& frame);

// ---- object_tracker.cpp

// A selected object, or one of its handles.
std::unique_ptr<MouseTrackerBase> hitObject(xlsFrame& frame, const PointerState& pointer);

// ---- range_tracker.cpp

// At the corner of a range that the formula being typed refers to.
SheetRect handleRect(const SheetRect& range);
std::unique_ptr<MouseTrackerBase> hitRangeHandle(xlsFrame& frame, const PointerState& pointer);

}  // namespace kx::sheet
