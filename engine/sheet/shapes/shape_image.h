// A drawing object as a picture of its own, for dragging and for the clipboard.
#pragma once

#include "engine/image/bitmap/image_source.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

// Half transparent, for an object that is being dragged. A negative width or height counts from the other
// side.
void drawTranslucentImage(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame);

// A PNG file that shows this part of the sheet, in twips, with the shape alone on a clear ground, at twice
// the size that it has at 100 percent. Empty when memory is short.
SharedBytes drawShapeAsPng(const xlsShapeBase& shape, const SheetRect& seen);

}  // namespace kx::sheet
