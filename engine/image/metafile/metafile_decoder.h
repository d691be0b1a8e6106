// Windows metafiles, WMF and EMF: drawings that are played record by record, onto a page or into pixels.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"

namespace kx {

class CStream;
class EngineBitmap;

// All of these take the unpacked metafile from the start of the stream, and throw EngineError for anything
// else.
ImageInfo GetMetafileInfo(CStream& stream);

// For formats that store these beside the metafile. The bounds of a WMF are in its own units, and it has no
// frame.
struct MetafileBounds {
    VxRect bounds{0, 0, 0, 0};
    VxRect frame{0, 0, 0, 0};  // hundredths of a millimetre
};
MetafileBounds GetMetafileBounds(CStream& stream);

// Where nothing is drawn the pixels keep this colour, which is made transparent afterwards.
constexpr uint32_t kMetafileBackground = 0xF7F7F7;
// At about this size; 0 for the picture's own.
PixelBlockPtr DecodeMetafile(CStream& stream, PixelSize size);

// Draws straight into the rectangle of the painter that the request names, with the crop of the attributes.
// With request.drawIntoBitmap `bitmap` takes what was drawn.
void DrawMetafileFromStream(CStream& stream, const DecodeRequest& request, const ImageAttributes& attributes,
                            EngineBitmap& bitmap);

}  // namespace kx
