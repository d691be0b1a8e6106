// Two old formats: PCX, used by paint programs for DOS, and WBMP, black and white pictures of early phones.
#pragma once

#include <span>

#include "engine/image/codec/image_decoder.h"

namespace kx {

ImageInfo ReadPcxInfo(CStream& stream);
void DecodePcx(CStream& stream, PictureBuilder& picture);

ImageInfo GetWbmpInfo(CStream& stream);
void DecodeWbmp(CStream& stream, PictureBuilder& picture);

// WBMP files have no signature, so their size must be exactly what their header implies.
bool IsWbmp(std::span<const uint8_t> start, size_t totalSize);

}  // namespace kx
