// The see-through image of an object that the user drags, turns or resizes over a page. The page isn't
// painted again meanwhile: the preview keeps a copy of what it covers, and brings back only what it uncovers.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class DragPreview {
public:
    // Page and sprite, the object's image, are RGB 565. False for missing ones and when memory is short; the
    // preview then shows nothing. Nothing appears before the first of the operations below.
    bool init(PixelBlockPtr page, PixelBlockPtr sprite);
    // For turning alone: copies only the page around the object, which unturned takes `rect`. False also when
    // all of this lies off the page.
    bool begin(PixelBlockPtr page, PixelBlockPtr sprite, const VxRect& rect);

    // Show the object with its unturned corner at (x, y), turned clockwise about its centre.
    void move(int32_t x, int32_t y, int32_t angle = 0);
    void moveResize(int32_t x, int32_t y, int32_t width, int32_t height, int32_t angle = 0);
    void rotate(int32_t angle);

private:
    void restoreAround(const VxRect& place);
    void showTurned(const PixelBlock& image, int32_t angle);
    void showStraight(const PixelBlock& image, int32_t x, int32_t y);
    // The sprite at the size of the current place; of that, the part which `window` shows.
    PixelBlockPtr scaledSprite(const VxRect& window) const;

    PixelBlockPtr m_page;
    PixelBlockPtr m_sprite;
    PixelBlockPtr m_background;
    VxPoint m_backgroundPlace;
    VxRect m_place;              // of the unturned object
    VxRect m_shown{0, 0, 0, 0};  // what the preview covers now
};

}  // namespace kx
