/*
 * Encodes pictures to memory or to a file with the function that FindImageEncoder returns. The
 * free functions take a PictureToSave, and the methods of EngineBitmap wrap their pixels and mask
 * in one and call them. Engine errors while encoding become an empty block or false; ConvertToPng
 * turns lack of memory back into an exception.
 */
#include "engine/image/codec/image_save.h"

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/codec/image_load.h"

namespace kx {

HeapBlock EncodeDibToBuffer(const PictureToSave& picture, int32_t format) {
    const ImageEncoder encode = FindImageEncoder(format);
    if (!encode) return {};
    try {
        CMemStream stream;
        encode(stream, picture);
        return stream.takeBytes();
    } catch (const EngineError&) {
        return {};
    }
}

HeapBlock EncodeRowsToBuffer(int32_t width, int32_t height, int32_t bitCount, const uint8_t* pixels) {
    // Encoders only read.
    const PixelBlockPtr block = DibOverPixels(const_cast<uint8_t*>(pixels), width, height, bitCount);
    if (!block) return {};
    return EncodeDibToBuffer({*block}, bitCount == 16 || bitCount == 24 ? kFormatJpeg : kFormatPng);
}

HeapBlock ConvertToPng(std::span<const uint8_t> picture) {
    EngineBitmap bitmap;
    const bool isDecoded = bitmap.decodeMemory(picture, {});
    HeapBlock png = isDecoded ? bitmap.encodeToBuffer(kFormatPng) : HeapBlock();
    // encodeToBuffer does not tell why it failed. After a successful decoding, a missing PNG is
    // therefore reported as lack of memory, and only undecodable input returns an empty block.
    if (!png && (isDecoded || bitmap.status() == kBitmapNoMemory))
        throw EngineError(kErrorOutOfMemory, "a picture as PNG");
    return png;
}

bool SaveImageBlock(const std::string& path, const PictureToSave& picture, int32_t format) {
    const ImageEncoder encode = FindImageEncoder(format);
    // A packed DIB has no file header, so it is only encoded to memory.
    if (!encode || format == kFormatDib) return false;
    try {
        FileReplacement file(path);
        encode(file.file(), picture);
        // Reached only when the encoder has written everything. An exception before it skips the
        // replacement of the old file.
        file.commit();
        return true;
    } catch (const EngineError&) {
        return false;
    }
}

bool EngineBitmap::saveToFile(const std::string& path, int32_t format) const {
    return m_pixels && SaveImageBlock(path, {*m_pixels, m_mask.get()}, format);
}

bool EngineBitmap::saveRegion(const std::string& path, int32_t format, const VxRect& region) const {
    if (!m_pixels) return false;
    // The whole picture needs no cropped copy.
    if (region == m_pixels->bounds()) return saveToFile(path, format);
    const PixelBlockPtr pixels = DibCrop(*m_pixels, region);
    const PixelBlockPtr mask = m_mask ? DibCrop(*m_mask, region) : nullptr;
    // If there is a mask but it could not be cropped, saving fails instead of silently losing the
    // opacity.
    return pixels && !m_mask == !mask && SaveImageBlock(path, {*pixels, mask.get()}, format);
}

HeapBlock EngineBitmap::encodeToBuffer(int32_t format) const {
    return m_pixels ? EncodeDibToBuffer({*m_pixels, m_mask.get()}, format) : HeapBlock();
}

}  // namespace kx
