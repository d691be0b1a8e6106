// Turns one gesture of a finger into one effect. Whatever was hit at the press makes a tracker, which lives
// until the finger lifts or something else changes the workbook. Until onRelease it changes nothing that the
// history would have to know. Points are pixels of the view.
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

    VxPoint offset() const { return {point.x - press.x, point.y - press.y}; }
};

class MouseTrackerBase {
public:
    virtual ~MouseTrackerBase() = default;

    // Only once the finger has left the press point: a tap reaches neither.
    virtual void onDrag(const PointerState& pointer) = 0;
    virtual void onRelease(const PointerState&) {}
    // In place of onRelease.
    virtual void onCancel() {}
    // Whether a finger that has hardly moved meant a tap, in spite of onDrag.
    virtual bool yieldsToClick() const { return false; }
    // Whether it had a use for it.
    virtual bool onDoubleClick() { return false; }

    // The feedback of the drag: on the view, and for the app.
    virtual void paint(Painter&) const {}
    virtual void report(SelectionReport&) const {}
};

}  // namespace kx::sheet
