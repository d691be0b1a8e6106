// Pictures as files in memory. EngineBitmap has the same for itself, and saves to the disk.
#pragma once

#include <cstdint>

#include "engine/common/memory/heap.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

// In one of the formats of FindImageEncoder. Empty when that fails.
HeapBlock EncodeDibToBuffer(const PictureToSave& picture, int32_t format);
// Packed rows, as JPEG when they have 16 or 24 bits, else as PNG.
HeapBlock EncodeRowsToBuffer(int32_t width, int32_t height, int32_t bitCount, const uint8_t* pixels);

// Replaces the file in one step. False when that fails; the old file stays then.
bool SaveImageBlock(const std::string& path, const PictureToSave& picture, int32_t format);

}  // namespace kx
