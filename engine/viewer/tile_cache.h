// The picture of one page at one zoom, in tiles as large as the screen.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

class PageTileCache {
public:
    // One tile that shows the whole page. When it is not ready it stands in until the page is drawn.
    static std::unique_ptr<PageTileCache> fromPageImage(std::unique_ptr<EngineBitmap> image, int32_t zoom,
                                                        bool ready);

    bool hasPictures() const;
    size_t bitmapBytes() const;
    void clear();
    // Keeps the pictures until better ones are there.
    void markNotReady();
    // Takes over everything that the other has.
    void takeTiles(PageTileCache& other);
};

}  // namespace kx
