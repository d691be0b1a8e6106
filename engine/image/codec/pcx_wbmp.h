// Two small formats of old: PCX from DOS paint programs, and WBMP, black and white for the first phones.
#pragma once

#include <span>

#include "engine/image/codec/image_decoder.h"

namespace kx {

ImageInfo ReadPcxInfo(CStream& stream);
void DecodePcx(CStream& stream, PictureBuilder& picture);

ImageInfo GetWbmpInfo(CStream& stream);
void DecodeWbmp(CStream& stream, PictureBuilder& picture);

// WBMP files have no mark: their size must be exactly what their header asks for.
bool IsWbmp(std::span<const uint8_t> start, size_t totalSize);

}  // namespace kx
