// Draws the pictures that a page holds. One that is still encoded is decoded as large as it is seen, and
// stays decoded while there is memory for that.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
class RasterPainter;
struct MemoShapePicture;

// The whole picture into a place, which ends before its right and bottom. It is turned and mirrored as
// painter.state says. False when there is nothing to draw, or it cannot be decoded.
bool DrawPagePicture(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                     const MemoShapePicture& look);

}  // namespace kx
