// The options for decoding pictures with EngineBitmap, and the largest decoded size for the screen and the
// memory.
//
// The decode functions of EngineBitmap detect the format. For the decoders of the formats see
// image_decoder.h.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class RasterPainter;
struct ImageAttributes;
struct ImageInfo;

// Requests that a metafile is drawn as vectors directly onto a page, instead of being rendered to a bitmap
// first.
struct DecodeRequest {
    RasterPainter* painter = nullptr;
    VxRect rect;                  // the target rectangle
    bool drawIntoBitmap = false;  // the decoding bitmap also gets the drawing
};

struct DecodeOptions {
    // The requested size; 0 for that of the picture. Pictures are reduced by integer factors, so the result
    // is at least as large, but never larger than the original.
    int32_t width = 0;
    int32_t height = 0;
    int32_t scalePercent = 100;
    const ImageAttributes* attributes = nullptr;
    const DecodeRequest* request = nullptr;
    bool standsUpright = false;  // apply the PictureTurn; the size is that of the upright picture
    bool mayYield = true;        // false if the caller must not be interrupted
};

// The size to decode a picture to: not much larger than the screen, with `large` up to twice, and small
// enough for the memory that is left. `encodedSize` is the size of its file.
PixelSize ComputeDecodeSize(const ImageInfo& picture, size_t encodedSize, bool large = false);

// The scale, from 0 to 1, at which a picture fits the heap that the app grants. `kind` is the EngineKind of
// its document. Mode 13 means no reduction.
double GetDownscaleFactor(int32_t width, int32_t height, int32_t kind, int32_t mode);

}  // namespace kx
