// Pictures in the records of metafiles: a header with its colours, and the pixels, often one behind the
// other.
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
    // Places in the record. Without a header the rectangle is filled as the raster operation says.
    MetafileBitmapPart header;
    MetafileBitmapPart pixels;  // without a size: right behind the header, to the end of the record

    // What is drawn of the picture, in its pixels; no width for all of it.
    VxPoint sourceCorner;
    PixelSize sourceSize;
    // Rows count from the bottom of a picture that is stored that way.
    bool countsFromBottom = false;

    uint32_t rasterOperation = kSourceCopy;
    uint8_t opacity = 255;
    bool pixelsHaveOpacity = false;
};

// Stretches the picture over a rectangle, in the units of the records; a negative size mirrors it. Nothing is
// drawn of one that is damaged.
void drawDib(MetafileCanvas& canvas, const MetafileRecords& records, const MetafileBitmap& bitmap,
             VxPoint corner, VxPoint size);

// A brush that repeats the picture. Solid white for one that is damaged.
MetafileBrushObject MakeBitmapBrush(const MetafileRecords& records, const MetafileBitmap& bitmap);

}  // namespace kx
