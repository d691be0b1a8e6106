// Recognises encoded pictures by their first bytes or their name, and reads their headers.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace kx {

class CStream;

// The codes are passed to the app and stored in documents. Pictures compressed with zlib in Office documents
// have separate codes.
enum ImageFormat : int32_t {
    kFormatUnknown = 0,
    kFormatJpeg = 1,
    kFormatGif = 2,
    kFormatPng = 3,
    kFormatBmp = 4,
    kFormatPcx = 6,
    kFormatWbmp = 7,
    kFormatTiff = 9,
    kFormatWmf = 10,
    kFormatEmf = 11,
    kFormatDib = 12,  // a BMP without its file header
    kFormatPackedBmp = 14,
    kFormatPackedWmf = 15,
    kFormatPackedEmf = 16,
    kFormatPackedDib = 17,
    kFormatWmz = 18,  // with gzip
    kFormatEmz = 19,
};

// ImageInfo::transparentColor of a picture with an alpha channel.
constexpr int32_t kPixelsHaveOpacity = 0x1000F7BE;

// The orientation of a photo: to show it upright, it must be rotated clockwise, then mirrored horizontally.
// Cameras store it in the metadata; it is not applied when the pixels are decoded.
struct PictureTurn {
    bool isMirrored = false;
    int16_t degrees = 0;  // a multiple of 90

    // From the orientation of EXIF and TIFF, 1 to 8. Any other number means no turn.
    static PictureTurn fromOrientation(int32_t orientation);
    bool exchangesSides() const { return degrees % 180 != 0; }
    friend bool operator==(const PictureTurn&, const PictureTurn&) = default;
};

struct ImageInfo {
    int32_t type = kFormatUnknown;
    int32_t width = 0;
    int32_t height = 0;
    int32_t transparentColor = -1;  // a colour, or negative with a palette index in the low bits; -1 for none
    int32_t count = 1;              // pages of a TIFF
    int32_t xDpi = 96;
    int32_t yDpi = 96;
    int32_t bitCount = 0;
    PictureTurn turn;

    // Changes the sizes to those of the upright picture.
    void turnUpright();
};

// `start` contains the first bytes of the picture: 256 are enough, except for gzip data. `totalSize` is that
// of the whole picture.
ImageFormat DetectImageFormat(std::span<const uint8_t> start, size_t totalSize);
// The same for a stream, which keeps its position.
ImageFormat DetectImageFormat(CStream& stream);
// The format inside a compressed picture; other formats are returned unchanged.
ImageFormat FoldImageType(ImageFormat format);
inline ImageFormat DetectPlainImageFormat(std::span<const uint8_t> start, size_t totalSize) {
    return FoldImageType(DetectImageFormat(start, totalSize));
}
bool IsMetafile(ImageFormat format);
ImageFormat ImageFormatFromExtension(std::string_view path);

// Read only the header, for a compressed picture that of its contents. They return false if the data is not a
// picture.
bool GetImageInfo(std::span<const uint8_t> data, ImageInfo& info);
// Reads from the start of the stream, and restores its position. `formatByName` is used if the format cannot
// be detected from the bytes.
bool GetImageInfo(CStream& stream, ImageInfo& info, ImageFormat formatByName = kFormatUnknown);
bool GetImageInfoFromFile(const std::string& path, ImageInfo& info);

}  // namespace kx
