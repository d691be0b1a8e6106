// The pictures of OfficeArt drawings. The drawing group lists them (OfficeArtFBSE); each picture itself, a
// blip record, is in that entry or in a delay stream of the file. Blips are read by ReadPictureRecord and
// CompoundStreamPicture (office/storage/compound_stream_picture.h).
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/office/art/art_records.h"

namespace kx::art {

// MSOBLIPTYPE
enum class BlipType : uint8_t {
    error = 0,
    emf = 2,
    wmf = 3,
    pict = 4,
    jpeg = 5,
    png = 6,
    dib = 7,
    tiff = 0x11
};

using BlipId = std::array<uint8_t, 16>;
BlipId Md4Digest(std::span<const uint8_t> bytes);

struct CBlipEntry {
    BlipType btWin32 = BlipType::error;
    BlipId rgbUid{};
    uint32_t size = 0;  // of the blip record, with its header
    uint32_t cRef = 0;
    uint32_t foDelay = 0;  // its position in the delay stream
    // The blip record, if it is in the entry: a part of the bytes that the entry was read from.
    std::span<const uint8_t> embedded;

    // Throws DamagedData for a body that is too short.
    static CBlipEntry read(ByteReader body);
    // The whole record.
    void write(CStream& out) const;
};

// The entries of an OfficeArtBStoreContainer; a shape refers to them by pib, from 1. A damaged entry keeps
// its index, with a size of 0.
std::vector<CBlipEntry> readBlipStore(ByteReader body);

// Writes an encoded picture as a blip record, and returns its entry, whose foDelay is the position of the
// record in the stream. JPEG and PNG files are copied, metafiles and PICT compressed, and formats without a
// blip type converted to PNG. Writes and returns nothing for bytes that are not a picture.
std::optional<CBlipEntry> WriteBlipRecord(CStream& out, std::span<const uint8_t> picture);
// Writes a packed DIB unchanged: the format for the tile of a pattern.
CBlipEntry WriteDibRecord(CStream& out, std::span<const uint8_t> dib);

}  // namespace kx::art
