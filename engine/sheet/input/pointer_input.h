// What fingers do on a sheet.
//
// A tap selects a cell, a row, a column, the whole sheet or an object, or opens a menu of the filter; a
// double tap begins an entry. A drag goes to the first tracker (trackers.h) that has something at its press
// point, and else scrolls. A long press switches the hold flag, with which the selection's handle fills and
// its border moves it.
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

    // Whether the view is to be painted again.
    bool dispatchPointer(const TouchEvent& touch);
    // Ends a gesture without its effect: before anything else changes the workbook.
    void cancel();

    bool isDragging() const { return m_isDragging; }
    // Null unless a finger drags.
    const MouseTrackerBase* tracker() const { return m_isDragging ? m_tracker.get() : nullptr; }
    bool getHoldFlag() const { return m_holds; }
    void setHoldFlag(bool on) { m_holds = on; }

private:
    void press(const TouchEvent& touch);
    bool move(VxPoint point);
    void release();
    void tap();
    void doubleTap(const TouchEvent& touch);
    void longPress(const TouchEvent& touch);

    xlsFrame& m_frame;
    PointerState m_state;
    std::unique_ptr<MouseTrackerBase> m_tracker;  // from the press on
    bool m_isDragging = false;
    bool m_isClick = false;  // the finger has stayed close to its press
    bool m_holds = false;
};

// The cell alone, or the merged block that it lies in.
void selectBlockAt(xlsSheet& sheet, CellPosition cell);

}  // namespace kx::sheet
