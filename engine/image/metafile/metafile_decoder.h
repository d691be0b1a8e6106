// Renders Windows metafiles, WMF and EMF, onto a page or to a bitmap.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"

namespace kx {

class CStream;
class EngineBitmap;

// All of these read an uncompressed metafile from the start of the stream, and throw EngineError for other
// data.
ImageInfo GetMetafileInfo(CStream& stream);

// For formats that store these values separately from the metafile. The bounds of a WMF are in its own units,
// and it has no frame.
struct MetafileBounds {
    VxRect bounds{0, 0, 0, 0};
    VxRect frame{0, 0, 0, 0};  // hundredths of a millimetre
};
MetafileBounds GetMetafileBounds(CStream& stream);
// Returns a WMF as a file of its own, which begins with a placeable header. Binary office documents leave
// that out, and some programs show no picture without it. A damaged one comes back unchanged.
HeapBlock WithPlaceableHeader(HeapBlock wmf);

// The initial colour of the bitmap, which is made transparent afterwards.
constexpr uint32_t kMetafileBackground = 0xF7F7F7;
// The bitmap has about this size; 0 means that of the picture.
PixelBlockPtr DecodeMetafile(CStream& stream, PixelSize size);

// Draws directly into the painter and rectangle of the request, with the crop of the attributes. With
// request.drawIntoBitmap `bitmap` also gets the drawing.
void DrawMetafileFromStream(CStream& stream, const DecodeRequest& request, const ImageAttributes& attributes,
                            EngineBitmap& bitmap);

}  // namespace kx
