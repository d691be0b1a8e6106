// Converts the pictures of a document for its writers. This is done in memory, so that no part of a locked or
// encrypted document is left in a temporary file.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/image/bitmap/image_source.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

class CPictureFrame;
class EngineBitmap;
struct CFillAttr;

// Supported formats are stored unchanged, all others are converted to PNG.
enum class PictureStore : uint8_t {
    package,  // PNG, JPEG, GIF, TIFF, WMF, EMF and PICT, in the form of separate files
    binary,   // PNG, JPEG, and metafiles in the form of OfficeArtBlip: packed, without the placeable header
};

struct ExportedPicture {
    using Id = std::array<uint8_t, 16>;

    ImageFormat format = kFormatUnknown;  // of a packed metafile, what is inside
    SharedBytes bytes;
    size_t unpackedSize = 0;  // 0 unless the bytes are packed with zlib
    Id id{};                  // MD4 of the bytes: frames with the same id share one stored picture
};

// Where in the network a picture is that the document does not have; other programs may load it. Empty for
// others.
std::u16string NetworkAddressOf(const CPictureFrame& frame);

// All of these return nothing for invalid pictures, and throw EngineError when memory is short.

std::optional<ExportedPicture> ConvertPictureForExport(const SharedBytes& encoded, PictureStore store);
// Keeps a file of any other format, for writers that support it.
std::optional<ExportedPicture> KeepPictureFile(const SharedBytes& encoded);
std::optional<ExportedPicture> LoadPictureObject(CPictureFrame& frame);
// Draws a picture without a file, such as a chart, at the size of its frame.
std::optional<ExportedPicture> DrawPictureObject(CPictureFrame& frame);
std::optional<ExportedPicture> PixelsToPngPicture(const EngineBitmap& pixels);
// The 8 x 8 tile of a pattern fill in black and white, as PNG.
std::optional<ExportedPicture> PatternFillPicture(const CFillAttr& fill);
// The number of the pattern from which such a picture was made.
std::optional<int32_t> FindExportedPattern(std::span<const uint8_t> png);

}  // namespace kx
