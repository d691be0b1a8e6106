/*
 * Maps each format to the pair of functions that read its header and its rows, and opens pictures
 * so that a decoder sees plain data. Callers look up the decoder by format and hand it the stream
 * from OpenPicture, which has already removed any zlib or gzip packing. Packed and plain bitmaps
 * can therefore share one decoder.
 */
#include "engine/image/codec/image_decoder.h"

#include "engine/common/errors.h"
#include "engine/image/codec/bmp.h"
#include "engine/image/codec/gif.h"
#include "engine/image/codec/jpeg.h"
#include "engine/image/codec/pcx_wbmp.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/image/codec/png.h"
#include "engine/image/codec/tiff.h"

namespace kx {

const ImageDecoder* FindImageDecoder(ImageFormat format) {
    static constexpr ImageDecoder kJpeg{GetJpegInfo, DecodeJpeg};
    static constexpr ImageDecoder kGif{GetGifInfo, DecodeGif};
    static constexpr ImageDecoder kPng{GetPngInfo, DecodePng};
    static constexpr ImageDecoder kBmp{GetBmpInfo, DecodeBmp};
    static constexpr ImageDecoder kTopDownBmp{GetBmpInfo, DecodeTopDownBmp};
    static constexpr ImageDecoder kPcx{ReadPcxInfo, DecodePcx};
    static constexpr ImageDecoder kWbmp{GetWbmpInfo, DecodeWbmp};
    static constexpr ImageDecoder kTiff{GetTiffInfo, DecodeTiff};
    switch (format) {
        case kFormatJpeg:
            return &kJpeg;
        case kFormatGif:
            return &kGif;
        case kFormatPng:
            return &kPng;
        case kFormatPcx:
            return &kPcx;
        case kFormatWbmp:
            return &kWbmp;
        case kFormatTiff:
            return &kTiff;
        case kFormatBmp:
        case kFormatDib:
        case kFormatPackedBmp:
            return &kBmp;
        case kFormatPackedDib:
            return &kTopDownBmp;
        default:
            return nullptr;
    }
}

// The top bit marks the value as a palette index: entry 5 gives 0x80000005. Without a transparent
// entry the result is -1, which no real palette index can produce.
int32_t TransparentIndex(const std::vector<PaletteColor>& palette) {
    for (size_t i = palette.size(); i-- > 0;) {
        if (palette[i].reserved == 0) return static_cast<int32_t>(0x80000000 | i);
    }
    return -1;
}

// Rewinds the stream first, whatever its position. The result reads from it, so the stream must
// outlive the result.
std::shared_ptr<CStream> OpenPicture(CStream& stream, ImageFormat format) {
    stream.seek(0);
    const PictureFormat facts = FactsOf(format);
    return facts.packing ? std::make_shared<InflateStream>(Borrowed(stream), *facts.packing)
                         : Borrowed(stream);
}

// Only damaged data leads to the empty result; other exceptions reach the caller.
HeapBlock UnpackPicture(std::span<const uint8_t> picture, ImageFormat format) try {
    CMemStream packed(picture);
    return OpenPicture(packed, format)->readRest();
} catch (const DamagedData&) {
    NoteCaughtError("packed picture");
    return {};
}

}  // namespace kx
