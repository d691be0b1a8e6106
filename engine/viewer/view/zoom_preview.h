// Draws the preview during a pinch, scaled from existing bitmaps.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class EngineBitmap;
struct XwpZoom;

// The bitmap belongs to the view; null if there is nothing to show. For a spreadsheet larger than the screen,
// this point is at the top left corner.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context, VxPoint point);

// Draws the page bitmap of a text, or a wider picture of it, scaled and moved to the current view.
void DrawMovedText(EngineBitmap& screen, const EngineBitmap& page, const XwpZoom& zoom, int32_t dpi);

}  // namespace kx
