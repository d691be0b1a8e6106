// The picture of the view: what is on the screen, and the bitmaps behind it.
#pragma once

#include "engine/viewer/view_buffers.h"

namespace kx {

struct EngineContext;

// Chooses the zoom anew and draws the current page.
void RefitAndRenderView(EngineContext& context);
// Draws what the single-page view shows into its tiles. False when memory was short.
bool RenderVisibleTiles(EngineContext& context);

// For a view that is a single bitmap: whether it has its page at the present size and zoom, and how it gets
// it.
bool IsSingleBitmapCurrent(const EngineContext& context);
void PrepareSingleBitmapPage(EngineContext& context);
// For every other: the current page has to be read or laid out again.
bool IsPageLayoutStale(const EngineContext& context);

// The composed view, in a bitmap of context.buffers. Null when there is nothing to show.
EngineBitmap* DrawCurrentView(EngineContext& context);
// The view at the zoom that the fingers have reached, scaled from what is there. Null likewise.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context, int32_t zoom, VxPoint point);

}  // namespace kx
