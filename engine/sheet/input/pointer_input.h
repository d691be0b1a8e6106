// Handles touches on a sheet.
//
// A tap selects a cell, a row, a column, the whole sheet or an object, or opens a menu of the filter; a
// double tap begins an entry. A drag is handled by the first tracker (trackers.h) that accepts its start
// point, and otherwise scrolls. A long press toggles the hold flag, which enables filling with the
// selection's handle and moving it by its border; any other gesture or request ends it.
#pragma once

#include <memory>

#include "engine/api/protocol/events_text.h"
#include "engine/sheet/edit/mouse_tracker.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsFrame;
class xlsSheet;

class SheetPointer {
public:
    explicit SheetPointer(xlsFrame& frame) : m_frame(frame) {}

    // Returns whether the view must be repainted.
    bool dispatchPointer(const TouchEvent& touch);
    // Cancels a gesture, and ends a hold. Must be called before anything else changes the workbook.
    void cancel();

    bool isDragging() const { return m_isDragging; }
    // Null unless a drag is in progress.
    const MouseTrackerBase* tracker() const { return m_isDragging ? m_tracker.get() : nullptr; }
    bool getHoldFlag() const { return m_holds; }
    void setHoldFlag(bool on) { m_holds = on; }

private:
    void abandonDrag();
    void press(const TouchEvent& touch);
    bool move(VxPoint point);
    void release();
    void tap();
    void doubleTap(const TouchEvent& touch);
    void longPress(const TouchEvent& touch);

    xlsFrame& m_frame;
    PointerState m_state;
    std::unique_ptr<MouseTrackerBase> m_tracker;  // from the start of the touch
    bool m_isDragging = false;
    bool m_isClick = false;  // the finger has not moved away from its start point
    bool m_holds = false;
};

// Selects this cell, or its merged block.
void selectBlockAt(xlsSheet& sheet, CellPosition cell);

}  // namespace kx::sheet
