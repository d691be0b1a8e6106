// Draws pages into their tiles.
#pragma once

#include <functional>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
class PageTileCache;

struct TileRequest {
    VxRect page;    // where the page is on the screen
    VxRect screen;  // before it is turned
    VxRect window;  // what is wanted: the screen, or more around it
    // Else only the part of each tile that the window shows: for the steps of a movement.
    bool wholeTiles = true;
    VxPoint travel;  // which way the view moves; there the tiles come first
};

// Draws what is missing. False when it had to stop because memory is short. Nothing is lost then, nor when
// the page cannot be drawn: a tile changes when its new picture is complete.
bool RenderTiles(const PageView& view, PageTileCache& tiles, const TileRequest& request);

// What draws the pages in place of PaintPageContent, for as long as it lives.
class PagePainterReplacement {
public:
    using Painter = std::function<void(const PageView& view, EngineBitmap& bitmap)>;

    explicit PagePainterReplacement(Painter painter);
    ~PagePainterReplacement();
    PagePainterReplacement(const PagePainterReplacement&) = delete;
    PagePainterReplacement& operator=(const PagePainterReplacement&) = delete;

private:
    Painter m_before;
};

}  // namespace kx
