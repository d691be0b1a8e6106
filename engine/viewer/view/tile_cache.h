// The picture of one page at one zoom, in tiles as large as the screen.
//
// Pictures outlive a change of the zoom: stretched, they stand in for the page until it is drawn anew
// (tile_render.h). Each tile knows which part of it shows the page itself.
//
// Places on the page are pixels at the cache's zoom; rectangles end before their right and bottom.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct PageTile {
    VxRect rect;               // its place on the page
    EngineBitmap picture;      // without pixels while there is nothing to show
    int32_t angle = 0;         // by which the picture is turned
    VxRect drawn{0, 0, 0, 0};  // of `rect`: shows the page itself

    void markNotReady() { drawn = {0, 0, 0, 0}; }
    void discard();
    // The picture is lost when memory is short.
    void rotateTo(int32_t newAngle);
    // Onto this place of a target, stretched where that has another size. The place is meant before the
    // target is turned by the angle.
    void paint(EngineBitmap& target, const VxRect& place, int32_t targetAngle);
};

class PageTileCache {
public:
    // What the tiles are made for.
    struct Grid {
        int32_t zoom = 0;
        VxPoint pageSize;
        VxPoint tileSize;
        friend bool operator==(const Grid&, const Grid&) = default;
    };

    PageTileCache() = default;
    // One tile with a picture of the whole page, which stands in until the page is drawn.
    static PageTileCache fromPageImage(EngineBitmap image, int32_t zoom);

    const Grid& grid() const { return m_grid; }
    bool hasPictures() const;
    size_t bitmapBytes() const;

    // Lays the tiles out anew where the grid has changed, and has the old ones stand in. The page is at
    // `page`, and tiles begin where the screen does. Pictures outside of `kept` are dropped.
    void relayout(const Grid& grid, const VxRect& page, const VxRect& screen, const VxRect& kept);
    void clear() { *this = {}; }
    // Keeps the pictures until better ones are there.
    void markNotReady();

    // ---- Parts of the page: what a window shows of it while it is at `page`, perhaps larger or smaller
    // than the tiles are made for.
    VxRect placeOf(const VxRect& part, const VxRect& page) const;
    std::vector<PageTile*> tilesIn(const VxRect& page, const VxRect& window);
    // The page itself can be seen there, at its present size.
    bool isComplete(const VxRect& page, const VxRect& window) const;
    void releaseOutside(const VxRect& page, const VxRect& window);
    // Keeps what shows the page itself, for as long as the window shows any of the page.
    void releasePlaceholders(const VxRect& page, const VxRect& window);

    // Shows the page at this place of a screen that is turned by the angle. Where there is no picture the
    // page is empty.
    void paint(EngineBitmap& screen, const VxRect& page, int32_t angle);

private:
    PageTileCache(const Grid& grid, VxPoint firstTile);

    Grid m_grid;
    std::vector<PageTile> m_tiles;  // row by row
};

// What a page is painted on.
uint32_t PaperColor();

}  // namespace kx
