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

// These give a bitmap of context.buffers, or null when there is nothing to show.
EngineBitmap* DrawCurrentView(EngineContext& context);
// Without what is laid over the pages.
EngineBitmap* ComposeViewSnapshot(EngineContext& context);
// What the screen would show, for a call on a closed file, which wants a thumbnail.
EngineBitmap* DrawHalfView(EngineContext& context, const EngineBitmap& view);
// Captions, marks and highlights.
void DrawOverlays(const EngineContext& context, EngineBitmap& screen);

// Chooses the zoom anew and draws the current page.
void RefitAndRenderView(EngineContext& context);

// ---- The tiles of the single-page view

enum class TileArea : uint8_t {
    // What the screen shows, to the pixel: for the steps of a movement. A page that cannot be drawn does not
    // stop that; the job that follows it reports it.
    seen,
    screen,  // the whole tiles that the screen shows
    around,  // and those that it may show next
};
// Draws what is missing there. The page is at its place, or at this one. False when memory was short, and
// without a page.
bool RenderPageTiles(EngineContext& context, TileArea area);
bool RenderPageTiles(EngineContext& context, TileArea area, const VxRect& page);

// The part of a page for which tiles are kept: as large as nine screens, around the one that is shown.
VxRect GetTileWindow(const VxRect& page, VxPoint screenSize);

// A page that gives way to the next one: the tiles of both, each page at its place.
EngineBitmap* DrawTileTransition(EngineContext& context, PageTileCache& oldTiles, const VxRect& oldPage,
                                 const VxRect& newPage);

}  // namespace kx
