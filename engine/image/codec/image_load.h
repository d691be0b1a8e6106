// How encoded pictures are turned into pixels: what a caller asks for when it has an EngineBitmap decode one.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class RasterPainter;
struct ImageAttributes;

// Lets a metafile be drawn as vectors, straight onto a page, in place of being turned into pixels first.
struct DecodeRequest {
    RasterPainter* painter = nullptr;
    VxRect rect;                  // where the picture goes
    bool drawIntoBitmap = false;  // the bitmap that decodes takes the drawing as well
    PixelSize naturalSize;        // answered: the picture's own size
    SharedBytes metafile;         // answered: the bytes, when the picture was drawn
};

struct DecodeOptions {
    int32_t width = 0;  // 0 for the picture's own size
    int32_t height = 0;
    int32_t scalePercent = 100;
    const ImageAttributes* attributes = nullptr;
    DecodeRequest* request = nullptr;
    bool mayYield = true;  // false where the caller must not be interrupted
};

}  // namespace kx
