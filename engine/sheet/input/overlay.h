// What shows of the editing: frames that are painted over the view, and what the app needs to draw its own
// handles, buttons and fields.
#pragma once

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class xlsFrame;

// After the view has painted itself: the cell being typed into and the ranges of its formula, the selection
// that is held, the selected objects, and the feedback of a drag.
void paintOverlay(xlsFrame& frame, EngineBitmap& bitmap);

// After every change of the view: fills the formula field and the name box, and notes for the next picture
// where the selection, the filter's buttons and the formula's ranges are.
void publishOverlay(xlsFrame& frame);

}  // namespace kx::sheet
