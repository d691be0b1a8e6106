// Small icons that the view draws on a page, with the same size in pixels at every zoom.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class RasterPainter;

constexpr int32_t kLinkMarkerSize = 12;
// A sheet with a folded corner, on frames and fields with a link.
void DrawLinkMarker(RasterPainter& painter, VxPoint topLeft);
// A yellow slip, at the top right corner of the text with a memo.
void DrawMemoMarker(RasterPainter& painter, VxPoint corner);
// A crossed-out frame, in place of a picture.
void DrawMissingPicture(RasterPainter& painter, VxPoint centre);

}  // namespace kx
