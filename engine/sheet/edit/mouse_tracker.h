// Handles one drag gesture. The element that was hit at the press creates a tracker, which lives until the
// finger lifts or something else changes the workbook. Before onRelease it makes no change that would have to
// be undoable. Points are pixels of the view.
#pragma once

#include "engine/common/geometry.h"

namespace kx {
struct SelectionReport;
}

namespace kx::sheet {

class Painter;

struct PointerState {
    VxPoint press;
    VxPoint point;
    bool extends = false;  // the shift key
    bool adds = false;     // the control key
    bool isAimed = false;  // the finger has rested there or tapped twice, so this is no scroll

    VxPoint offset() const { return {point.x - press.x, point.y - press.y}; }
};

class MouseTrackerBase {
public:
    virtual ~MouseTrackerBase() = default;

    // Called only once the finger has left the press point, and so not for a tap.
    virtual void onDrag(const PointerState& pointer) = 0;
    virtual void onRelease(const PointerState&) {}
    // Called instead of onRelease.
    virtual void onCancel() {}
    // Whether a gesture that has hardly moved counts as a tap, although onDrag was called.
    virtual bool yieldsToClick() const { return false; }
    // Whether it moves or fills what a long press holds: all other drags end the hold.
    virtual bool dragsHeldCells() const { return false; }
    // Returns whether it handled the double click.
    virtual bool onDoubleClick() { return false; }

    // The feedback of the drag: on the view, and for the app.
    virtual void paint(Painter&) const {}
    virtual void report(SelectionReport&) const {}
};

}  // namespace kx::sheet
