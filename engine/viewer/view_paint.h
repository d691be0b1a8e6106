// The picture of the view: what is on the screen, composed of the bitmaps and tiles behind it.
//
// Pages of objects are drawn into tiles first, by a job. The picture can be made at any time; it shows what
// there is.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class EngineBitmap;
class PageTileCache;
struct PageView;

// Each of these gives a bitmap of context.buffers, or null when there is nothing to show.
EngineBitmap* DrawCurrentView(EngineContext& context);
// Without what is laid over the pages: marks, highlights, captions.
EngineBitmap* ComposeViewSnapshot(EngineContext& context);
// The view at the zoom that the fingers have reached, scaled from what is there. A spreadsheet larger than
// the screen shows this point of it at the top left corner.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context, int32_t zoom, VxPoint point);

// Chooses the zoom anew and draws the current page.
void RefitAndRenderView(EngineContext& context);

// ---- The tiles of the single-page view

enum class TileArea : uint8_t {
    seen,    // what the screen shows, to the pixel: for the steps of a movement
    screen,  // the whole tiles that the screen shows
    around,  // and those that it may show next
};
// Draws what is missing there. The page stands at its place, or at this one. False when memory was short.
bool RenderPageTiles(EngineContext& context, TileArea area);
bool RenderPageTiles(EngineContext& context, TileArea area, const VxRect& page);

// A page that gives way to the next one: the tiles of both, each page at its place. Null as above.
EngineBitmap* DrawTileTransition(EngineContext& context, PageTileCache& oldTiles, const VxRect& oldPage,
                                 const VxRect& newPage);

// ---- Whether the current page can be drawn as it is

// For a view that is a single bitmap: whether it has its page at the present size and zoom, and how it gets
// it.
bool IsSingleBitmapCurrent(const PageView& view);
void PrepareSingleBitmapPage(EngineContext& context);
// For every other: the current page has to be read again.
bool IsPageLayoutStale(const PageView& view);

}  // namespace kx
