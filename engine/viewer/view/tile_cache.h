// Caches the bitmap of one page at one zoom, in tiles of the screen size.
//
// After a change of the zoom the old bitmaps are stretched and used as placeholders until the page is drawn
// again (tile_render.h). Each tile records which part is up to date.
//
// Positions on the page are in pixels at the zoom of the cache; rectangles exclude their right and bottom
// edges.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct PageTile {
    VxRect rect;               // its position on the page
    EngineBitmap picture;      // without pixels while there is nothing to show
    int32_t angle = 0;         // the rotation of the picture
    VxRect drawn{0, 0, 0, 0};  // the part of `rect` that is up to date

    void markNotReady() { drawn = {0, 0, 0, 0}; }
    void discard();
    // Discards the picture if memory is short.
    void rotateTo(int32_t newAngle);
    // Draws the picture into this rectangle of the target, stretched if necessary. The rectangle is in the
    // coordinates of the target before its rotation by the angle.
    void paint(EngineBitmap& target, const VxRect& place, int32_t targetAngle);
};

class PageTileCache {
public:
    // The parameters for which the tiles were made.
    struct Grid {
        int32_t zoom = 0;
        VxPoint pageSize;
        VxPoint tileSize;
        friend bool operator==(const Grid&, const Grid&) = default;
    };

    PageTileCache() = default;
    // Creates a cache of one tile with a picture of the whole page, as a placeholder until the page is drawn.
    static PageTileCache fromPageImage(EngineBitmap image, int32_t zoom);

    const Grid& grid() const { return m_grid; }
    bool hasPictures() const;
    size_t bitmapBytes() const;

    // If the grid has changed, creates new tiles with the old pictures as placeholders. `page` is the
    // rectangle of the page, and one tile is aligned with the screen. Pictures outside of `kept` are
    // discarded.
    void relayout(const Grid& grid, const VxRect& page, const VxRect& screen, const VxRect& kept);
    void clear() { *this = {}; }
    // Marks all tiles as out of date, but keeps their pictures as placeholders.
    void markNotReady();

    // ---- Parts of the page that are visible in a window. `page` is the rectangle of the page, whose size
    // may differ from that of the grid.
    VxRect placeOf(const VxRect& part, const VxRect& page) const;
    std::vector<PageTile*> tilesIn(const VxRect& page, const VxRect& window);
    // Whether all tiles in the window are up to date and have the right size.
    bool isComplete(const VxRect& page, const VxRect& window) const;
    void releaseOutside(const VxRect& page, const VxRect& window);
    // Discards placeholders and keeps up-to-date pictures, if the page is visible in the window.
    void releasePlaceholders(const VxRect& page, const VxRect& window);

    // Draws the page into this rectangle of a screen that is rotated by the angle. Missing tiles are filled
    // with the paper colour.
    void paint(EngineBitmap& screen, const VxRect& page, int32_t angle);

private:
    PageTileCache(const Grid& grid, VxPoint firstTile);

    Grid m_grid;
    std::vector<PageTile> m_tiles;  // row by row
};

// The background colour of pages: the app's where their text has its colour, too.
uint32_t PaperColor();

}  // namespace kx
