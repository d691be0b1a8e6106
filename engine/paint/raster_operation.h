// The combination of drawn colours and pictures with the existing pixels. The values are those of the
// metafile formats.
#pragma once

#include <cstdint>

namespace kx {

// For solid colours. All other values mean `copy`.
enum class DrawMode : int32_t { exclusiveOr = 7, nothing = 11, copy = 13 };

// For pictures. All other values mean copying, except that a value with kRawPixel set paints all opaque
// pixels in the 0x00RRGGBB colour of its low bits.
enum RasterOperation : uint32_t {
    kBlackness = 0x42,
    kNotSourceErase = 0x1100A6,
    kNotSourceCopy = 0x330008,
    kSourceErase = 0x440328,
    kDestinationInvert = 0x550009,
    kSourceInvert = 0x660046,
    kSourceAnd = 0x8800C6,
    kMergePaint = 0xBB0226,
    kSourceCopy = 0xCC0020,
    kSourcePaint = 0xEE0086,
    kWhiteness = 0xFF0062,
};

}  // namespace kx
