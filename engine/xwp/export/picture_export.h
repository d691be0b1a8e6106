// The pictures of a document as its writers store them. They stay in memory: nothing of a locked or encrypted
// document is left in a temporary file.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/image/bitmap/image_source.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

class CPictureFrame;
class EngineBitmap;
struct CFillAttr;

// Each keeps the formats that it can carry byte for byte, and gets any other as PNG.
enum class PictureStore : uint8_t {
    package,  // PNG, JPEG, GIF, TIFF, WMF and EMF, as files of their own have them
    binary,   // PNG, JPEG, and metafiles as an OfficeArtBlip has them: packed, without the placeable header
};

struct ExportedPicture {
    using Id = std::array<uint8_t, 16>;

    ImageFormat format = kFormatUnknown;  // of a packed metafile, what is inside
    SharedBytes bytes;
    size_t unpackedSize = 0;  // 0 unless the bytes are packed with zlib
    Id id{};                  // MD4 of the bytes: frames with the same id share one stored picture
};

// All of these answer nothing for what is no picture, and throw EngineError when memory runs out.

std::optional<ExportedPicture> ConvertPictureForExport(const SharedBytes& encoded, PictureStore store);
// A file of any other format, for those who can do more with it.
std::optional<ExportedPicture> KeepPictureFile(const SharedBytes& encoded);
std::optional<ExportedPicture> LoadPictureObject(CPictureFrame& frame, PictureStore store);
std::optional<ExportedPicture> PixelsToPngPicture(const EngineBitmap& pixels);
// The 8 x 8 tile of a pattern fill in black and white, as PNG.
std::optional<ExportedPicture> PatternFillPicture(const CFillAttr& fill);
// The number of the pattern that such a picture was made of.
std::optional<int32_t> FindExportedPattern(std::span<const uint8_t> png);

// The placeable header of a WMF file, which binary documents leave out.
bool IsMetafileWithHeader(std::span<const uint8_t> bytes);

}  // namespace kx
