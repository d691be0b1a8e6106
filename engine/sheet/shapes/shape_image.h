// A drawing object as a picture of its own, for dragging and for the clipboard.
#pragma once

#include <string>

#include "engine/sheet/shapes/shape_base.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

// Half transparent, for an object that is being dragged. A negative width or height counts from the other
// side.
void drawTranslucentImage(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame);

// With the whole bitmap for its frame, on white. The bitmap has 16 bits.
void renderShapeToBitmap(const xlsShapeBase& shape, EngineBitmap& bitmap);

// Writes its picture, or what it looks like at 100 percent, into the folder, and answers the file's path.
// Empty when that fails.
std::string exportClipImage(const xlsShapeBase& shape, const std::string& folder);

}  // namespace kx::sheet
