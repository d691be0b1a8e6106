// The pictures of the view that the app gets: of each document the one that its viewer has drawn. Pixels last
// until the next one.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct PictureResult;
class EngineBitmap;

// The view as it is, drawn anew where that is due. Null pixels when there is nothing to show.
PictureResult GetCurrentViewBits();
// The view at the zoom that the fingers have reached, scaled from what is there.
PictureResult GetZoomPreviewBits(VxPoint point);

// The bitmap as an answer.
PictureResult ShowBitmap(const EngineBitmap* bitmap);

}  // namespace kx
