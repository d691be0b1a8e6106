// Paints the editing frames over the view, and publishes the data that the app needs to draw its own handles,
// buttons and fields.
#pragma once

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class xlsFrame;

// Paints over the finished view: the cell being edited and the ranges of its formula, the held selection, the
// selected objects, and the feedback of a drag.
void paintOverlays(xlsFrame& frame, EngineBitmap& bitmap);

// Must be called after every change of the view: updates the formula field and the name box, and queues the
// positions of the selection, the filter buttons and the formula ranges for the next drawing.
void publishOverlay(xlsFrame& frame);

}  // namespace kx::sheet
