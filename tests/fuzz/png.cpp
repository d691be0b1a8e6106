/*
 * Runs the bytes as a PNG picture, after mending the chunk checksums in a copy so that changes
 * reach the decoder.
 */
#include <zlib.h>

#include "tests/fuzz/fuzz_picture.h"

namespace {

void Put32(uint8_t* bytes, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) *bytes++ = static_cast<uint8_t>(value >> shift);
}

// Gives each chunk the checksum of what it holds by now, or no change would get past the first.
void MendChecksums(std::vector<uint8_t>& file) {
    // Length, type and checksum take four bytes each, 12 around the data.
    constexpr size_t kSignature = 8, kAroundChunk = 12;
    for (size_t start = kSignature; start + kAroundChunk <= file.size();) {
        const uint8_t* size = file.data() + start;
        const size_t length = size_t{size[0]} << 24 | size[1] << 16 | size[2] << 8 | size[3];
        // The loop has made sure of 12 bytes, so this subtraction cannot wrap around.
        if (length > file.size() - start - kAroundChunk) return;
        uint8_t* end = file.data() + start + 8 + length;
        // The checksum covers type and data, without the length.
        Put32(end, static_cast<uint32_t>(crc32(0, size + 4, static_cast<uInt>(length + 4))));
        start += kAroundChunk + length;
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::vector<uint8_t> file(data, data + size);
    MendChecksums(file);
    return kx::FuzzPicture(kx::kFormatPng, file.data(), file.size());
}
