// Drawing objects in a window or on paper: their positions, hit testing and painting. Frames and points are
// the layout's pixels. These functions keep no state.
#pragma once

#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

// In the coordinates of this pane, even if it lies outside the pane.
SheetRect frameInPane(const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane,
                      const xlsShapeBase& shape);
// From where its first cell is seen to where its last one is, which may be in another pane.
SheetRect frameInView(const xlsSheetLayout& layout, const xlsShapeBase& shape);

// Mirrors an object of which a side has been dragged past the opposite one, so that the width or height of
// its frame is negative. Pictures and text boxes stay upright.
void turnOver(xlsShapeBase& shape, const SheetRect& frame);
// The inverse: anchors the object so that frameInView returns this frame, moved into the sheet where it would
// begin before the first row or column.
void setFrameRect(const xlsSheetLayout& layout, xlsShapeBase& shape, SheetRect frame);
// The same for a frame that has only been moved: the object keeps its exact size, which pixels round.
void moveFrameTo(const xlsSheetLayout& layout, xlsShapeBase& shape, const SheetRect& frame);

// The frontmost one; null where there is none.
xlsShapeBase* objectAt(const xlsSheetLayout& layout, VxPoint point);

// Paints them over the cells, pane by pane, each part of an object once. Objects that are not printable are
// painted only in a window.
void paintDrawingObjects(Painter& painter, const xlsSheetLayout& layout);
// The same for one pane, within the painter's clip.
void paintDrawingObjects(Painter& painter, const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane);

// Decodes the pictures in the window, and lets other tasks run meanwhile: painting cannot pause.
void preparePictures(const xlsSheetLayout& layout);
// Whether that has something to do.
bool isPictureUnprepared(const xlsSheetLayout& layout);

// The bounds of the cells in `within` that the objects cover which this medium shows; nothing without any.
std::optional<xlsCellRange> getDrawingsExtent(const xlsSheet& sheet,
                                              const xlsCellRange& within = xlsCellRange::wholeSheet(),
                                              xlsSheetLayout::Medium medium = xlsSheetLayout::Medium::window);

}  // namespace kx::sheet
