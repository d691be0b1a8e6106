// Draws the preview during a pinch, scaled from existing bitmaps.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;
class EngineBitmap;
struct XwpZoom;

// The bitmap belongs to the view; null if there is nothing to show.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context);

// Draws the page bitmap of a text, or a wider picture of it, scaled and moved to the current view.
void DrawMovedText(EngineBitmap& screen, const EngineBitmap& page, const XwpZoom& zoom, int32_t dpi);

}  // namespace kx
