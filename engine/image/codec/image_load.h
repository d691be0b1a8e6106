// How encoded pictures are turned into pixels: what a caller asks for when it has an EngineBitmap decode one,
// and how large a picture the screen and the memory can take.
//
// EngineBitmap's decode operations find the format by themselves. Each format is a pair of functions behind
// one interface: see image_decoder.h.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class RasterPainter;
struct ImageAttributes;
struct ImageInfo;

// Lets a metafile be drawn as vectors, straight onto a page, in place of being turned into pixels first.
struct DecodeRequest {
    RasterPainter* painter = nullptr;
    VxRect rect;                  // where the picture goes
    bool drawIntoBitmap = false;  // the bitmap that decodes takes the drawing as well
    PixelSize naturalSize;        // set by the decoder: the picture's own size
    SharedBytes metafile;         // set by the decoder: the bytes, when the picture was drawn
};

struct DecodeOptions {
    // What is wanted; 0 for the picture's own size. Pictures are shrunk by whole factors, so they come at
    // least as large, and never larger than they are.
    int32_t width = 0;
    int32_t height = 0;
    int32_t scalePercent = 100;
    const ImageAttributes* attributes = nullptr;
    DecodeRequest* request = nullptr;
    bool standsUpright = false;  // turned by its PictureTurn; the size is that of the upright picture
    bool mayYield = true;        // false where the caller must not be interrupted
};

// The size to decode a picture to: not much larger than the screen, with `large` up to twice, and small
// enough for the memory that is left. `encodedSize` is the size of its file.
PixelSize ComputeDecodeSize(const ImageInfo& picture, size_t encodedSize, bool large = false);

// The scale, from 0 to 1, at which a picture fits the heap that the app grants. `kind` is the EngineKind of its
// document. Mode 13 leaves pictures alone.
double GetDownscaleFactor(int32_t width, int32_t height, int32_t kind, int32_t mode);

}  // namespace kx
