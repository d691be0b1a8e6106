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

// Fills the whole bitmap with this part of the sheet, in twips, but only the shape on white. The bitmap has
// 16 bits per pixel.
void renderShapeToBitmap(const xlsShapeBase& shape, const SheetRect& seen, EngineBitmap& bitmap);

// What the image for the clipboard shows, in twips: more than its frame if the shape is turned, say.
SheetRect clipImageFrame(const xlsShapeBase& shape);

// Writes its picture file, or an image of it at 100 percent, into the folder, and returns the path. Empty on
// failure.
std::string exportClipImage(const xlsShapeBase& shape, const std::string& folder);

}  // namespace kx::sheet
