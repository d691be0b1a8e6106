// The picture of one page at one zoom, in tiles as large as the screen.
//
// Pictures outlive a change of the zoom: stretched, they stand in for the page until it is drawn anew
// (tile_render.h). Each tile knows which part of it shows the page itself.
//
// Places on the page are pixels at the cache's zoom; rectangles end before their right and bottom.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct PageTile {
    VxRect rect;               // its place on the page
    EngineBitmap picture;      // without pixels while there is nothing to show
    int32_t angle = 0;         // by which the picture is turned
    VxRect drawn{0, 0, 0, 0};  // of `rect`: shows the page itself

    bool isReady() const { return drawn == rect; }
    void markNotReady() { drawn = {0, 0, 0, 0}; }
    void discard();
    // The picture is lost when memory is short.
    void rotateTo(int32_t newAngle);
    // Of `rect`, stretched or not, onto this place of a target that is turned by the angle. `targetSize` is
    // that of the unturned target.
    void paint(EngineBitmap& target, VxPoint targetSize, const VxRect& place, int32_t targetAngle);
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

    // One tile that shows the whole page. When it is not ready it stands in until the page is drawn.
    static PageTileCache fromPageImage(EngineBitmap image, int32_t zoom, bool isReady);

    const Grid& grid() const { return m_grid; }
    bool hasPictures() const;
    size_t bitmapBytes() const;

    // Lays the tiles out anew where the grid has changed, and has the old ones stand in. The page stands at
    // `page` on the screen, and a tile begins where the screen does. Pictures outside of `kept` are dropped.
    void relayout(const Grid& grid, const VxRect& page, const VxRect& screen, const VxRect& kept);
    void clear() { *this = {}; }
    // Keeps the pictures until better ones are there.
    void markNotReady();

    // ---- Parts of the page. A part is given as a window onto the page, which stands at `page` and may have
    // another size than that of the grid.
    std::vector<PageTile*> tilesIn(const VxRect& page, const VxRect& window);
    // The page itself is there to see.
    bool isComplete(const VxRect& page, const VxRect& window) const;
    void releaseOutside(const VxRect& page, const VxRect& window);
    // The same for those that only stand in.
    void releasePlaceholders(const VxRect& page, const VxRect& window);

    // Shows the page at this place of a screen that is turned by the angle. `background` is an RGB colour for
    // what has no picture yet.
    void paint(EngineBitmap& screen, const VxRect& page, int32_t angle, uint32_t background);

private:
    Grid m_grid;
    int32_t m_columns = 0;
    std::vector<PageTile> m_tiles;  // row by row
};

}  // namespace kx
