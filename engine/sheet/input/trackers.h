// The trackers of a sheet, each made by its hit test: null where the press point is not theirs.
#pragma once

#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/sheet/edit/mouse_tracker.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

class xlsFrame;

using TrackerHitTest = std::unique_ptr<MouseTrackerBase> (*)(xlsFrame&, const PointerState&);

// How far from its middle a handle can be caught, in pixels.
constexpr int32_t kHandleReach = 20;

inline bool IsNear(VxPoint a, VxPoint b, int32_t reach) {
    return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
}

// ---- cell_trackers.cpp

// At the far corner of the selected cells; of whole rows or columns, between their headings and the next.
// Nothing while it cannot be seen.
std::optional<VxPoint> getSelectionHandle(const SheetLayout& layout);
// What SheetLayout::hitTest has found, as the modifier keys say.
void selectAt(xlsFrame& frame, CellPosition hit, const PointerState& pointer);

std::unique_ptr<MouseTrackerBase> makePanTracker(xlsFrame& frame, const PointerState& pointer);
// These change the selection.
std::unique_ptr<MouseTrackerBase> hitSelectionHandle(xlsFrame& frame, const PointerState& pointer);
std::unique_ptr<MouseTrackerBase> hitHeadings(xlsFrame& frame, const PointerState& pointer);
// With the hold flag: these fill, and move or with the control key copy.
std::unique_ptr<MouseTrackerBase> hitFillHandle(xlsFrame& frame, const PointerState& pointer);
std::unique_ptr<MouseTrackerBase> hitSelectionBorder(xlsFrame& frame, const PointerState& pointer);

// ---- resize_tracker.cpp

// The edge behind a heading, or the handle of whole rows or columns. Dragged to nothing, they are hidden; a
// double tap fits them.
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
