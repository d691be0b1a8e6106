// Encodes pictures in memory or saves them. EngineBitmap has similar functions for itself.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/memory/heap.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

// `format` is one of FindImageEncoder. Returns an empty block on failure.
HeapBlock EncodeDibToBuffer(const PictureToSave& picture, int32_t format);
// Encodes packed rows: as JPEG if they have 16 or 24 bits, else as PNG.
HeapBlock EncodeRowsToBuffer(int32_t width, int32_t height, int32_t bitCount, const uint8_t* pixels);
// Returns an empty block for a picture that cannot be decoded. Without the memory for it, throws: a saved
// file would silently lack the picture.
HeapBlock ConvertToPng(std::span<const uint8_t> picture);

// Replaces the file atomically. On failure returns false, and the old file is unchanged.
bool SaveImageBlock(const std::string& path, const PictureToSave& picture, int32_t format);

}  // namespace kx
