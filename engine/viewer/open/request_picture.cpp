/*
 * Turns the picture of a request into the bytes of a picture file. A path is read and bytes of a
 * file are copied, and both are then turned upright if their header is recognised; raw pixels are
 * split into colours and opacities and encoded as PNG or JPEG. An empty result stands for failure
 * throughout.
 */
#include "engine/viewer/open/request_picture.h"

#include <algorithm>
#include <span>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_file.h"
#include "engine/image/codec/image_save.h"
#include "engine/xwp/drawing/picture_data.h"

namespace kx {

namespace {

size_t BytesPerPixel(ImageDataFormat format) {
    return format == ImageDataFormat::rgba8888 ? 4 : format == ImageDataFormat::alpha8 ? 1 : 2;
}

// Converts the platform's premultiplied colours. The opacity is stored in `reserved`.
PaletteColor PixelAt(const uint8_t* pixel, ImageDataFormat format) {
    // Such pixels have no colour of their own, so they become black with the given opacity.
    if (format == ImageDataFormat::alpha8) return {.reserved = pixel[0]};
    const auto word = static_cast<uint16_t>(pixel[0] | pixel[1] << 8);
    PaletteColor color = FullRgb565ToBgr(word);
    color.reserved = 255;
    // Widens 4 bits to 8 so that 0xF becomes 255: 0x8 * 0x11 is 136. The word 0x8448 gives red
    // 136, green 68, blue 68 and opacity 136.
    auto nibble = [&](int shift) { return static_cast<uint8_t>((word >> shift & 0xF) * 0x11); };
    if (format == ImageDataFormat::rgba4444) color = {nibble(4), nibble(8), nibble(12), nibble(0)};
    if (format == ImageDataFormat::rgba8888) color = {pixel[2], pixel[1], pixel[0], pixel[3]};
    for (uint8_t* channel : {&color.red, &color.green, &color.blue}) {
        // Undoes the premultiplication: 68 at opacity 136 becomes 68 * 255 / 136 = 127. The limit
        // catches a channel above its opacity, and opacity 0 is left out because it would divide
        // by zero.
        if (color.reserved != 0)
            *channel = static_cast<uint8_t>(std::min(*channel * 255 / color.reserved, 255));
    }
    return color;
}

HeapBlock EncodePixels(const ImageEvent& image, PixelsAs encoding) {
    const size_t step = BytesPerPixel(image.format);
    const int32_t width = image.pixelWidth, height = image.pixelHeight;
    // Dividing the size avoids the overflow that width * height * step could have. For 10 x 10
    // pixels of 4 bytes, 399 bytes give 99, then 9 rows, and are refused. The rows must follow
    // each other without padding.
    if (width <= 0 || height <= 0 || image.data.size() / step / width < size_t(height)) return {};
    const size_t count = size_t(width) * height;
    std::vector<uint8_t> colors, opacities;
    colors.reserve(3 * count);
    opacities.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        const PaletteColor color = PixelAt(&image.data[i * step], image.format);
        colors.insert(colors.end(), {color.blue, color.green, color.red});
        opacities.push_back(color.reserved);
    }
    // The block only points into the vector, which must therefore live until the encoding is done.
    auto blockOver = [&](std::vector<uint8_t>& rows, int32_t bytesPerPixel) {
        PixelBlock block;
        block.width = width;
        block.height = height;
        block.bitCount = 8 * bytesPerPixel;
        block.isMask = bytesPerPixel == 1;
        block.pixels = rows.data();
        block.stride = ptrdiff_t{width} * bytesPerPixel;
        return block;
    };
    // JPEG has no opacity, so a single pixel below 255 leads to PNG. The minimum needs at least
    // one pixel, which the size check above ensures.
    if (encoding == PixelsAs::jpegUnlessTransparent && std::ranges::min(opacities) == UINT8_MAX)
        return EncodeDibToBuffer({.pixels = blockOver(colors, 3)}, kFormatJpeg);
    const PixelBlock mask = blockOver(opacities, 1);
    return EncodeDibToBuffer({.pixels = blockOver(colors, 3), .mask = &mask}, kFormatPng);
}

}  // namespace

static SharedBytes CopyOf(std::span<const uint8_t> bytes) {
    HeapBlock copy = HeapBlock::uninitialised(bytes.size());
    if (!copy) return {};
    std::ranges::copy(bytes, copy.data());
    return SharedBytes(std::move(copy));
}

// A path takes precedence over data. Without a path, a format other than none marks the data as
// pixels; otherwise they are the bytes of a file.
SharedBytes PictureFileOf(const ImageEvent& image, PixelsAs encoding) {
    if (image.path.empty() && image.data.empty()) return {};
    if (image.path.empty() && image.format != ImageDataFormat::none)
        return SharedBytes(EncodePixels(image, encoding));
    const SharedBytes file = image.path.empty() ? CopyOf(image.data) : ReadPictureFile(image.path);
    ImageInfo info;
    // Bytes that are not recognised as a picture are returned unchanged, not refused.
    return GetImageInfo(file.span(), info) ? TurnPhotoUpright(file, info) : file;
}

}  // namespace kx
