// Bitmaps in the records of metafiles: a header with a palette, and the pixels, often directly after it.
#pragma once

#include <cstdint>

#include "engine/image/metafile/metafile_records.h"
#include "engine/image/metafile/metafile_state.h"

namespace kx {

struct MetafileBitmapPart {
    size_t offset = 0;
    size_t size = 0;
};

struct MetafileBitmap {
    // Offsets in the record. Without a header the rectangle is filled according to the raster operation.
    MetafileBitmapPart header;
    MetafileBitmapPart pixels;  // without a size: directly after the header, up to the end of the record

    // The drawn part of the picture, in its pixels; width 0 means the whole picture.
    VxPoint sourceCorner;
    PixelSize sourceSize;
    // Row numbers start at the bottom if the picture is stored bottom-up.
    bool countsFromBottom = false;

    uint32_t rasterOperation = kSourceCopy;
    uint8_t opacity = 255;
    bool pixelsHaveOpacity = false;
};

// Stretches the picture over a rectangle in logical units; a negative size mirrors it. Draws nothing if it is
// damaged.
void drawDib(MetafileCanvas& canvas, const MetafileRecords& records, const MetafileBitmap& bitmap,
             VxPoint corner, VxPoint size);

// Returns a brush that tiles the picture, or solid white if it is damaged.
MetafileBrushObject MakeBitmapBrush(const MetafileRecords& records, const MetafileBitmap& bitmap);

}  // namespace kx
