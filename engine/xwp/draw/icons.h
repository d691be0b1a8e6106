// The small signs that the view puts on a page. They keep their size in pixels at every zoom.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class RasterPainter;

constexpr int32_t kLinkMarkerSize = 12;
// A sheet with a folded corner, on frames and fields that lead somewhere.
void DrawLinkMarker(RasterPainter& painter, VxPoint topLeft);
// A yellow slip, at the top right corner of the text that a memo is about.
void DrawMemoMarker(RasterPainter& painter, VxPoint corner);
// A crossed-out frame, in place of a picture.
void DrawMissingPicture(RasterPainter& painter, VxPoint centre);

}  // namespace kx
