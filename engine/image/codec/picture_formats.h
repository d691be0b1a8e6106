// What there is to know of each picture format: its names, where it is understood, and what is inside a
// packed one. A new format is a row here, a test of its first bytes (image_detect.cpp) and a decoder
// (image_decoder.cpp).
#pragma once

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <string_view>

#include "engine/common/stream/inflate_stream.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

// Where a picture may be stored as it is.
enum PictureReaders : uint8_t {
    kReadByBrowsers = 1,
    kReadInPackages = 2,     // OOXML and notes
    kReadInBinaryFiles = 4,  // DOC, PPT and XLS
    kReadByOffice = kReadInPackages | kReadInBinaryFiles,
    kReadEverywhere = kReadByBrowsers | kReadByOffice,
};

struct PictureFormat {
    ImageFormat format;
    std::string_view extension = {};
    std::string_view longExtension = {};  // if there are two
    std::string_view mediaType = {};
    uint8_t readers = 0;                            // PictureReaders
    ImageFormat content = kFormatUnknown;           // of a packed format
    std::optional<Packing> packing = std::nullopt;  // ... and how it is packed

    std::string_view partExtension() const { return longExtension.empty() ? extension : longExtension; }
};

constexpr PictureFormat kPictureFormats[] = {
    {kFormatJpeg, ".jpg", ".jpeg", "image/jpeg", kReadEverywhere},
    {kFormatBmp, ".bmp"},
    {kFormatGif, ".gif", {}, "image/gif", kReadByBrowsers | kReadInPackages},
    {kFormatPng, ".png", {}, "image/png", kReadEverywhere},
    {kFormatTiff, ".tif", ".tiff", "image/tiff", kReadInPackages},
    {kFormatWmf, ".wmf", {}, "image/x-wmf", kReadByOffice},
    {kFormatEmf, ".emf", {}, "image/x-emf", kReadByOffice},
    {kFormatWbmp, ".wbmp"},
    {kFormatPcx, ".pcx"},
    {kFormatDib},
    {.format = kFormatWmz, .extension = ".wmz", .content = kFormatWmf, .packing = Packing::gzip},
    {.format = kFormatEmz, .extension = ".emz", .content = kFormatEmf, .packing = Packing::gzip},
    {.format = kFormatPackedBmp, .content = kFormatBmp, .packing = Packing::zlib},
    {.format = kFormatPackedDib, .content = kFormatDib, .packing = Packing::zlib},
    {.format = kFormatPackedWmf, .content = kFormatWmf, .packing = Packing::zlib},
    {.format = kFormatPackedEmf, .content = kFormatEmf, .packing = Packing::zlib},
};

// An unknown format has neither names nor readers.
constexpr PictureFormat FactsOf(ImageFormat format) {
    const auto* row = std::ranges::find(kPictureFormats, format, &PictureFormat::format);
    return row == std::end(kPictureFormats) ? PictureFormat{kFormatUnknown} : *row;
}

// A picture of the web that is not drawn, but kept for programs that can. It has no names if it is none.
inline PictureFormat WebFormatOf(std::span<const uint8_t> picture) {
    constexpr size_t kLongestProlog = 1024;
    constexpr uint8_t kReaders = kReadByBrowsers | kReadInPackages;
    const std::string_view start(reinterpret_cast<const char*>(picture.data()),
                                 std::min(picture.size(), kLongestProlog));
    if (start.starts_with("RIFF") && start.find("WEBP") == 8)
        return {kFormatUnknown, ".webp", {}, "image/webp", kReaders};
    if (start.find("ftypavif") == 4) return {kFormatUnknown, ".avif", {}, "image/avif", kReaders};
    if (start.find("<svg") != start.npos) return {kFormatUnknown, ".svg", {}, "image/svg+xml", kReaders};
    return {kFormatUnknown};
}

}  // namespace kx
