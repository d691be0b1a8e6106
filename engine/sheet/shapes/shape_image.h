// A drawing object as a picture of its own, for dragging and for the clipboard.
#pragma once

#include <string>

#include "engine/sheet/shapes/shape_base.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

// With the whole bitmap for its frame, on white. The bitmap has 16 bits.
void renderShapeToBitmap(const xlsShapeBase& shape, EngineBitmap& bitmap);

// Writes its picture, or what it looks like at 100 percent, into the folder, and answers the file's path.
// Empty when that fails.
std::string exportClipImage(const xlsShapeBase& shape, const std::string& folder);

}  // namespace kx::sheet
