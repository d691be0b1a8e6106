/*
 * Brings pictures into the form in which writers store them. Encoded files go through
 * ConvertPictureForExport, which keeps, unpacks, packs or redraws them; drawings without a file
 * are rendered and end in PixelsToPngPicture. Both ways meet in Stored, so that the id belongs to
 * the final bytes. An unusable picture gives nothing while a shortage of memory throws, and new
 * code must keep the two apart.
 */
#include "engine/xwp/export/picture_export.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "engine/common/errors.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/pict.h"
#include "engine/office/crypto/hashes.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx {
namespace {

ExportedPicture Stored(ImageFormat format, SharedBytes bytes, size_t unpackedSize = 0) {
    // Taken before the bytes are moved away in the next line.
    const ExportedPicture::Id id = Md4::of(bytes.span());
    return {format, std::move(bytes), unpackedSize, id};
}

bool IsCarried(ImageFormat format, PictureStore store) {
    return FactsOf(format).readers & (store == PictureStore::package ? kReadInPackages : kReadInBinaryFiles);
}

HeapBlock Allocate(size_t size) {
    HeapBlock block = HeapBlock::uninitialised(size);
    if (!block) RaiseDocumentError(kErrorOutOfMemory);
    return block;
}

std::optional<ExportedPicture> PackMetafile(ImageFormat format, std::span<const uint8_t> bytes) {
    // The unpacked size returned below is that without this header, as only the rest is
    // compressed.
    if (format == kFormatWmf) bytes = WithoutPlaceableHeader(bytes);
    if (bytes.empty()) return std::nullopt;
    // compressBound gives room for the worst case. The copy into a block of the exact size keeps
    // the spare room from staying with the picture.
    uLongf size = compressBound(bytes.size());
    const HeapBlock room = Allocate(size);
    if (compress2(room.data(), &size, bytes.data(), bytes.size(), Z_DEFAULT_COMPRESSION) != Z_OK)
        RaiseDocumentError(kErrorOutOfMemory);
    HeapBlock packed = Allocate(size);
    std::memcpy(packed.data(), room.data(), size);
    return Stored(format, SharedBytes(std::move(packed)), bytes.size());
}

}  // namespace

std::u16string NetworkAddressOf(const CPictureFrame& frame) {
    const std::u16string_view address = frame.m_strPicturePath.view();
    const bool isInNetwork = address.starts_with(u"http://") || address.starts_with(u"https://");
    return std::u16string(frame.m_bPictureMissing && isInNetwork ? address : u"");
}

std::optional<ExportedPicture> ConvertPictureForExport(const SharedBytes& encoded, PictureStore store) {
    if (!encoded) return std::nullopt;
    const ImageFormat outer = DetectImageFormat(encoded.span(), encoded.size());
    const ImageFormat format = FoldImageType(outer);
    // Tried before the decoder, so that a PICT keeps its file instead of becoming PNG.
    if (format == kFormatUnknown && store == PictureStore::package)
        if (HeapBlock pict = PictFileOf(encoded.span())) return Stored(format, SharedBytes(std::move(pict)));
    if (!IsCarried(format, store)) {
        EngineBitmap bitmap;
        if (bitmap.decodeMemory(encoded.span(), {})) return PixelsToPngPicture(bitmap);
        // A failed decode means an invalid picture, unless the status tells that memory ran out.
        if (bitmap.status() == kBitmapNoMemory) RaiseDocumentError(kErrorOutOfMemory);
        // A package may still take the file undecoded, with its format as unknown; a binary file
        // gets nothing.
        const bool isKept = store == PictureStore::package && WebFormatOf(encoded.span()).readers != 0;
        return isKept ? KeepPictureFile(encoded) : std::nullopt;
    }
    // The two formats differ when the file is a packed form of the inner one, which must then be
    // unpacked.
    SharedBytes plain = outer == format ? encoded : SharedBytes(UnpackPicture(encoded.span(), outer));
    if (!plain) return std::nullopt;
    // A metafile that came packed has been unpacked above and is packed again here, which yields
    // its unpacked size and takes the placeable header off a WMF.
    if (store == PictureStore::binary && IsMetafile(format)) return PackMetafile(format, plain.span());
    return Stored(format, std::move(plain));
}

std::optional<ExportedPicture> KeepPictureFile(const SharedBytes& encoded) {
    return encoded ? std::optional(Stored(kFormatUnknown, encoded)) : std::nullopt;
}

std::optional<ExportedPicture> LoadPictureObject(CPictureFrame& frame) {
    // Read directly from the source, so that the frames do not cache the bytes of all pictures after a save.
    PictureSource* source = frame.getPictureSource();
    return ConvertPictureForExport(source ? source->getData() : frame.getEncodedData(),
                                   PictureStore::package);
}

std::optional<ExportedPicture> DrawPictureObject(CPictureFrame& frame) {
    constexpr int32_t kDpi = 192, kFullSize = 100;
    // A frame of 1440 twips, which is one inch, becomes 192 pixels wide.
    const PixelSize size{TwipsToPixels(frame.getWidth(), kDpi, kFullSize),
                         TwipsToPixels(frame.getHeight(), kDpi, kFullSize)};
    PictureSource* source = frame.getPictureSource();
    if (!source) {
        const EngineBitmap* shown = frame.renderDisplayBitmap(size);
        return shown ? PixelsToPngPicture(*shown) : std::nullopt;
    }
    if (size.width < 1 || size.height < 1) return std::nullopt;
    // Not by way of the frame, which would keep the pixels.
    EngineBitmap drawn;
    if (source->drawForFrame({frame.getWidth(), frame.getHeight()},
                             {.width = size.width, .height = size.height}, drawn))
        return PixelsToPngPicture(drawn);
    if (drawn.status() == kBitmapNoMemory) RaiseDocumentError(kErrorOutOfMemory);
    return std::nullopt;
}

std::optional<ExportedPicture> PixelsToPngPicture(const EngineBitmap& pixels) {
    if (!pixels.hasPixels()) return std::nullopt;
    HeapBlock png = pixels.encodeToBuffer(kFormatPng);
    // There are pixels to encode, so an empty result is taken for a shortage of memory.
    if (!png) RaiseDocumentError(kErrorOutOfMemory);
    return Stored(kFormatPng, SharedBytes(std::move(png)));
}

std::optional<ExportedPicture> PatternFillPicture(const CFillAttr& fill) {
    if (fill.pattern < 1) return std::nullopt;
    // Pattern numbers begin at 1, while makePatternPicture counts from 0: pattern 3 is asked for
    // as 2.
    return ConvertPictureForExport(CFillAttr::makePatternPicture(fill.pattern - 1)->getEncodedData(),
                                   PictureStore::package);
}

std::optional<int32_t> FindExportedPattern(std::span<const uint8_t> png) {
    if (DetectImageFormat(png, png.size()) != kFormatPng) return std::nullopt;
    // The PNG of each pattern is made anew and compared byte for byte, so a tile that looks the
    // same but was encoded differently is not found. The lowest matching number wins.
    for (int32_t pattern = 1; pattern <= kLastDrawnPattern; ++pattern)
        if (const auto picture = PatternFillPicture({.pattern = pattern});
            picture && std::ranges::equal(picture->bytes.span(), png))
            return pattern;
    return std::nullopt;
}

}  // namespace kx
