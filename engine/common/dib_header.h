// The header of a device-independent bitmap, and the sizes that follow from it.
#pragma once

#include <cstdint>

namespace kx {

struct DibHeader {
    static constexpr uint32_t kBitFields = 3;  // the compression with three colour masks behind the header

    int32_t width = 0;
    int32_t height = 0;
    uint16_t bitCount = 0;
    uint32_t compression = 0;
    uint32_t coloursUsed = 0;
};

// In bytes; each row is filled up to a multiple of `alignBits` (8, 16 or 32, else the result is 0).
int64_t GetDibRowStride(const DibHeader& header, int alignBits);
int64_t GetDibImageSize(const DibHeader& header, int alignBits);
// Header, colour masks, palette and pixels.
int64_t GetDibTotalSize(const DibHeader& header, int alignBits);

}  // namespace kx
