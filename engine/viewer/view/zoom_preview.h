// The view at the zoom that the fingers have reached, scaled from what was drawn before.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class EngineBitmap;
struct XwpZoom;

// A bitmap that the view keeps; null when there is nothing to show. A spreadsheet larger than the screen
// shows this point of it at the top left corner.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context, VxPoint point);

// The page bitmap of a text, or a wider picture of it, as it is where the view is now.
void DrawMovedText(EngineBitmap& screen, const EngineBitmap& page, const XwpZoom& zoom, int32_t dpi);

}  // namespace kx
