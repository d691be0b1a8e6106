// Draws the pictures of a page. An encoded picture is decoded at the size that it is shown at, and stays
// decoded while memory allows. The same goes for pictures that their source draws, such as charts.
#pragma once

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class EngineBitmap;
struct ImageAttributes;
class RasterPainter;

// Puts the picture into `shown` as the attributes want it, and at least this large where it has so many
// pixels. False when it cannot be decoded; the picture's status says why.
bool preparePictureBitmap(EngineBitmap& picture, PixelSize size, const ImageAttributes& look,
                          EngineBitmap& shown);

// The whole picture into a place, which ends before its right and bottom. It is turned and mirrored as
// painter.state says. False when there is nothing to draw, or it cannot be decoded.
bool DrawPagePicture(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                     const ImageAttributes& look);

}  // namespace kx
