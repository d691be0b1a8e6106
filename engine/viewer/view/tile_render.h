// Draws pages into their tiles.
#pragma once

#include <functional>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
class PageTileCache;

struct TileRequest {
    VxRect page;    // the rectangle of the page on the screen
    VxRect screen;  // the screen before rotation
    VxRect window;  // the area to draw: the screen, or more around it
    // If false, only the part of each tile inside the window is drawn, for the steps of a movement.
    bool wholeTiles = true;
    VxPoint travel;  // the scroll direction; tiles on that side are drawn first
};

// Draws the missing tiles. Returns false if it had to stop because memory is short. On failure the tiles keep
// their old pictures: each is replaced only when its new picture is complete.
bool RenderTiles(const PageView& view, PageTileCache& tiles, const TileRequest& request);

// Replaces PaintPageContent with another function while it exists. For tests.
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
