/*
 * Reads a blip store into entries and writes pictures as blip records, returning the entry that
 * describes each. WriteBlipRecord chooses the form: JPEG and PNG are stored unchanged, other
 * bitmaps become PNG, EMF and WMF are deflated, and unknown data is tried as a PICT. These paths
 * end in WriteBlip, which puts the digest in front of the data and measures the record.
 */
#include "engine/office/art/blip_store.h"

#include <zlib.h>
#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_save.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/pict.h"
#include "engine/office/crypto/hashes.h"
#include "engine/office/storage/compound_stream_picture.h"

namespace kx::art {

BlipId Md4Digest(std::span<const uint8_t> bytes) { return Md4::of(bytes); }

// ---- Entries

CBlipEntry CBlipEntry::read(ByteReader body) {
    CBlipEntry entry{.btWin32 = static_cast<BlipType>(body.u8())};
    body.skip(1);  // btMacOS
    std::ranges::copy(body.bytes(entry.rgbUid.size()), entry.rgbUid.begin());
    body.skip(2);  // tag
    entry.size = body.u32();
    entry.cRef = body.u32();
    entry.foDelay = body.u32();
    // The second of these four bytes is the length of the name that follows.
    const uint8_t nameSize = body.bytes(4)[1];
    // Limited to the rest of the body, so a wrong length can't lead past its end.
    body.skip(std::min<size_t>(nameSize, body.left()));
    // Whatever follows the name is a blip stored in the entry itself; empty if there is none.
    entry.embedded = body.bytes(body.left());
    return entry;
}

void CBlipEntry::write(CStream& out) const {
    constexpr uint8_t kVersion = 2;
    constexpr uint16_t kTag = 0xFF;

    // Relies on emf, wmf and pict being adjacent in BlipType.
    const bool isMetafile = btWin32 >= BlipType::emf && btWin32 <= BlipType::pict;
    WriteRecord(out, kFBSE, kVersion, static_cast<uint16_t>(btWin32), [&] {
        out << static_cast<uint8_t>(btWin32) << static_cast<uint8_t>(isMetafile ? BlipType::pict : btWin32);
        out.write(rgbUid.data(), rgbUid.size());
        // The final zero fills the four bytes where read() expects the length of the name, so none
        // is written. The fixed part is then 1 + 1 + 16 + 2 + 4 * 4 = 36 bytes, as readBlipStore
        // requires.
        out << kTag << size << cRef << foDelay << uint32_t{0};
        if (!embedded.empty()) out.write(embedded.data(), embedded.size());
    });
}

std::vector<CBlipEntry> readBlipStore(ByteReader body) {
    constexpr size_t kEntrySize = 36;
    std::vector<CBlipEntry> entries;
    while (const auto record = NextRecord(body)) {
        if (record->type != kFBSE) continue;
        // An entry that is too short is kept as an empty one, because shapes refer to blips by
        // position; dropping it would shift the later pictures.
        entries.push_back(record->body.size() < kEntrySize ? CBlipEntry{} : CBlipEntry::read(record->body));
    }
    return entries;
}

// ---- Blips

namespace {

using Bytes = std::span<const uint8_t>;

uint16_t InstanceOf(BlipType type) {
    switch (type) {
        case BlipType::emf:
            return kEmfBlip;
        case BlipType::wmf:
            return kWmfBlip;
        case BlipType::pict:
            return kPictBlip;
        case BlipType::jpeg:
            return kJpegBlip;
        case BlipType::dib:
            return kDibBlip;
        default:
            return kPngBlip;
    }
}

template <typename WriteData>
CBlipEntry WriteBlip(CStream& out, BlipType type, Bytes picture, WriteData writeData) {
    // The offset is taken before the record is written, while the size stays 0 until its end is
    // known. The digest is of the picture as passed in, before any packing.
    CBlipEntry entry{type, Md4Digest(picture), 0, 1, static_cast<uint32_t>(out.tell())};
    WriteRecord(out, kFirstBlipRecord + static_cast<uint16_t>(type), 0, InstanceOf(type), [&] {
        out.write(entry.rgbUid.data(), entry.rgbUid.size());
        writeData();
    });
    // Includes the header: 100 bytes of PNG give 8 + 16 + 1 + 100 = 125.
    entry.size = static_cast<uint32_t>(out.tell() - entry.foDelay);
    return entry;
}

CBlipEntry WriteBitmap(CStream& out, BlipType type, Bytes picture) {
    constexpr uint8_t kTag = 0xFF;
    return WriteBlip(out, type, picture, [&] {
        out << kTag;
        out.write(picture.data(), picture.size());
    });
}

std::vector<uint8_t> Deflate(Bytes bytes) {
    // The buffer has zlib's upper bound for this input, so it can't be too small, and a failure is
    // reported as lack of memory. compress() then replaces the size with the real one.
    uLongf size = compressBound(bytes.size());
    std::vector<uint8_t> packed(size);
    if (compress(packed.data(), &size, bytes.data(), bytes.size()) != Z_OK)
        throw EngineError(kErrorOutOfMemory);
    packed.resize(size);
    return packed;
}

// After an OfficeArtMetafileHeader. The size is in EMU.
CBlipEntry WritePacked(CStream& out, BlipType type, Bytes metafile, const VxRect& bounds, VxPoint size) {
    constexpr uint8_t kDeflated = 0, kNoFilter = 0xFE;
    // Packed before the record is begun, so a failure here leaves the stream untouched.
    const std::vector<uint8_t> packed = Deflate(metafile);
    return WriteBlip(out, type, metafile, [&] {
        out << static_cast<uint32_t>(metafile.size());
        out << bounds.left << bounds.top << bounds.right << bounds.bottom << size.x << size.y;
        out << static_cast<uint32_t>(packed.size()) << kDeflated << kNoFilter;
        out.write(packed.data(), packed.size());
    });
}

// The header replaces a WMF's placeable one, so it has the bounds in the units of that.
CBlipEntry WriteMetafile(CStream& out, BlipType type, Bytes metafile, const ImageInfo& info) {
    // 914400 EMU per inch at 96 pixels per inch; 100 pixels become 952500.
    constexpr int32_t kEmuPerPixel = 9525;
    CMemStream stream(metafile);
    const VxRect bounds =
        type == BlipType::wmf ? GetMetafileBounds(stream).bounds : VxRect(0, 0, info.width, info.height);
    return WritePacked(out, type, WithoutPlaceableHeader(metafile), bounds,
                       {MulDivRound(info.width, kEmuPerPixel, 1), MulDivRound(info.height, kEmuPerPixel, 1)});
}

std::optional<CBlipEntry> WritePict(CStream& out, Bytes picture) {
    constexpr int32_t kEmuPerPoint = 12700;
    const HeapBlock file = PictFileOf(picture);
    if (!file) return {};
    const VxRect frame = PictFrameOf(file.span());
    // The blip holds the picture without its file header. The frame is in points, so a width of 72
    // becomes 914400 EMU, one inch.
    return WritePacked(
        out, BlipType::pict, file.span().subspan(kPictFileHeaderSize), frame,
        {(frame.right - frame.left) * kEmuPerPoint, (frame.bottom - frame.top) * kEmuPerPoint});
}

std::optional<CBlipEntry> WriteAsPng(CStream& out, Bytes picture) {
    const HeapBlock png = ConvertToPng(picture);
    if (!png) return {};
    return WriteBitmap(out, BlipType::png, {png.data(), png.size()});
}

}  // namespace

// Stores the DIB as given, without the detection and conversion of WriteBlipRecord.
CBlipEntry WriteDibRecord(CStream& out, Bytes dib) { return WriteBitmap(out, BlipType::dib, dib); }

// Where the result is nothing, the stream hasn't been written to, so the caller can go on with it.
std::optional<CBlipEntry> WriteBlipRecord(CStream& out, Bytes picture) {
    // The plain format is that of the content; it differs from `format` for a packed metafile,
    // which is unpacked below.
    const ImageFormat format = DetectImageFormat(picture, picture.size()), plain = FoldImageType(format);
    if (format == kFormatJpeg) return WriteBitmap(out, BlipType::jpeg, picture);
    if (format == kFormatPng) return WriteBitmap(out, BlipType::png, picture);
    if (format == kFormatUnknown) return WritePict(out, picture);
    if (!IsMetafile(plain)) return WriteAsPng(out, picture);

    // Declared outside the block because `picture` points into it until the record is written.
    HeapBlock unpacked;
    if (format != plain) {
        unpacked = UnpackPicture(picture, format);
        picture = unpacked.span();
    }
    ImageInfo info;
    if (!GetImageInfo(picture, info)) return {};
    return WriteMetafile(out, plain == kFormatEmf ? BlipType::emf : BlipType::wmf, picture, info);
}

}  // namespace kx::art
