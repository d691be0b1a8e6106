// An uncompressed grey TIFF of one strip. Its directory comes first, so that it can be cut short.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

inline std::string PlainTiff(uint32_t width, uint32_t height, uint32_t sampleBits, char sampleByte) {
    constexpr uint32_t kEntries = 7, kPixelsAt = 8 + 2 + kEntries * 12 + 4, kLong = 4;
    const uint32_t pixelBytes = width * height * sampleBits / 8;
    std::string file("II*\0\x08\0\0\0", 8);
    const auto put = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file += static_cast<char>(value >> 8 * i);
    };
    const uint32_t entries[kEntries][2] = {
        {256, width},     {257, height}, {258, sampleBits}, {262, 1 /* black is zero */},
        {273, kPixelsAt}, {278, height}, {279, pixelBytes},
    };
    put(kEntries, 2);
    for (const auto& [tag, value] : entries) put(tag, 2), put(kLong, 2), put(1, 4), put(value, 4);
    put(0, 4);
    return file.append(pixelBytes, sampleByte);
}

}  // namespace kx
