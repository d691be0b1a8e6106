// Drawing objects in a window or on paper: where they lie, which one a point hits, and painting them. Frames
// and points are the layout's pixels. Nothing is kept between calls.
#pragma once

#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

// As this pane would show it if it had no bounds.
SheetRect frameInPane(const SheetLayout& layout, const SheetLayout::Pane& pane, const xlsShapeBase& shape);
// In the pane that its first cell belongs to.
SheetRect frameInView(const SheetLayout& layout, const xlsShapeBase& shape);

// The other way round: anchors the object so that frameInView gives this frame, moved into the sheet where it
// would lie before the first row or column. A negative width or height mirrors the object.
void setFrameRect(const SheetLayout& layout, xlsShapeBase& shape, SheetRect frame);

// The one in front; null where there is none.
xlsShapeBase* objectAt(const SheetLayout& layout, VxPoint point);

// Over the cells, pane by pane, each part of an object once. Those that are not printable only in a window.
void paintDrawingObjects(Painter& painter, const SheetLayout& layout);
// The same for one pane, within the painter's clip.
void paintDrawingObjects(Painter& painter, const SheetLayout& layout, const SheetLayout::Pane& pane);

// Around those of these cells that visible objects reach into; nothing without any.
std::optional<xlsCellRange> getDrawingsExtent(const xlsSheet& sheet,
                                              const xlsCellRange& within = xlsCellRange::wholeSheet());

}  // namespace kx::sheet
