// Composes the bitmap of the screen from page bitmaps and tiles.
//
// Pages of objects are first drawn into tiles by a job. The screen can be composed at any time, with the
// tiles that exist.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class EngineBitmap;
class PageTileCache;

// These return a bitmap of context.buffers, or null if there is nothing to show.
EngineBitmap* DrawCurrentView(EngineContext& context);
// The same without overlays.
EngineBitmap* ComposeViewSnapshot(EngineContext& context);
// What the screen would show, for a call on a closed file, which wants a thumbnail.
EngineBitmap* DrawHalfView(EngineContext& context, const EngineBitmap& view);
// Captions, marks and highlights.
void DrawOverlays(const EngineContext& context, EngineBitmap& screen);

// Chooses the zoom again and draws the current page.
void RefitAndRenderView(EngineContext& context);

// ---- The tiles of the single-page view

enum class TileArea : uint8_t {
    // Exactly the visible area, for the steps of a movement. Drawing errors are ignored here; the following
    // job reports them.
    seen,
    screen,  // all visible tiles completely
    around,  // also the tiles around the screen
};
// Draws the missing tiles of this area. `page` is the rectangle of the page, by default its current one.
// Returns false if memory is short, or if there is no page.
bool RenderPageTiles(EngineContext& context, TileArea area);
bool RenderPageTiles(EngineContext& context, TileArea area, const VxRect& page);

// The part of a page for which tiles are kept: an area of nine screens around the visible one.
VxRect GetTileWindow(const VxRect& page, VxPoint screenSize);

// For the page-turn animation: draws the tiles of the old and the new page at these rectangles.
EngineBitmap* DrawTileTransition(EngineContext& context, PageTileCache& oldTiles, const VxRect& oldPage,
                                 const VxRect& newPage);

}  // namespace kx
