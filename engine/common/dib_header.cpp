#include "engine/common/dib_header.h"

namespace kx {

namespace {

constexpr int64_t kHeaderSize = 40;
constexpr int64_t kColourMasksSize = 12;

int64_t PaletteSize(const DibHeader& header) {
    if (header.coloursUsed != 0) return int64_t{header.coloursUsed} * 4;
    return header.bitCount <= 8 ? int64_t{4} << header.bitCount : 0;
}

}  // namespace

int64_t GetDibRowStride(const DibHeader& header, int alignBits) {
    if (alignBits != 8 && alignBits != 16 && alignBits != 32) return 0;
    int64_t bits = int64_t{header.width} * header.bitCount;
    return (bits + alignBits - 1) / alignBits * (alignBits / 8);
}

int64_t GetDibImageSize(const DibHeader& header, int alignBits) {
    return header.height * GetDibRowStride(header, alignBits);
}

int64_t GetDibTotalSize(const DibHeader& header, int alignBits) {
    int64_t masks = header.compression == DibHeader::kBitFields ? kColourMasksSize : 0;
    return kHeaderSize + masks + PaletteSize(header) + GetDibImageSize(header, alignBits);
}

}  // namespace kx
