// Draws the pictures of a page. An encoded picture is decoded at the displayed size, and the pixels are
// cached while there is enough memory. This also applies to pictures that are drawn by their source, such as
// charts.
#pragma once

#include <functional>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class EngineBitmap;
struct ImageAttributes;
struct ImageCrop;
class RasterPainter;

enum class Filled : uint8_t { yes, no, noMemory };
// What became of the bitmap.
Filled WasFilled(bool isDone, const EngineBitmap& bitmap);
// Calls `fill` with this size, and with half of it as long as there is no memory. Without memory for the
// smallest size the drawing has a gap (see work_budget.h).
bool FillWithinMemory(PixelSize size, const std::function<Filled(PixelSize)>& fill);

// The size of the whole picture, of which the crop leaves this much.
PixelSize SizeBeforeCrop(PixelSize shown, const ImageCrop& crop);

// Decodes the picture into `shown` with its attributes applied, at this size or larger if it has enough
// pixels. Returns false if it cannot be decoded; the picture's status has the reason. Lets other tasks run
// while it decodes, unless the caller has a NoYield, as all painting does.
bool preparePictureBitmap(EngineBitmap& picture, PixelSize size, const ImageAttributes& look,
                          EngineBitmap& shown);

// Decodes what a drawing at this size will need. Lets other tasks run meanwhile: drawing cannot pause.
void DecodeWithPauses(EngineBitmap& picture, PixelSize size);

// Draws the whole picture into a rectangle, which excludes its right and bottom edges, rotated and mirrored
// according to painter.state. Returns false if there is nothing to draw, or if decoding fails.
bool DrawPagePicture(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                     const ImageAttributes& look);

// Draws a metafile as vectors, which are sharp at any zoom. Returns false, and draws nothing, for any other
// picture, and for one that is rotated or mirrored, or has attributes other than a crop.
bool DrawAsVectors(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                   const ImageAttributes& look);

}  // namespace kx
