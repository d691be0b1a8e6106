// Pictures for tests, and their pixels read one by one.
#pragma once

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/jpeg_writer.h"

namespace kx {

// The generator gives the same numbers for a seed on every platform, so a picture can be made
// again from its size, depth and seed.
inline PixelBlockPtr RandomPicture(int32_t width, int32_t height, int32_t bitCount, uint32_t seed = 1) {
    std::mt19937 random(seed);
    PixelBlockPtr block = DibCreateEngine(width, height, bitCount, DeepPixels::kept);
    // The palette takes its numbers before the pixels do; another order would change the pictures
    // of all paletted depths.
    for (PaletteColor& color : block->palette) {
        color = {uint8_t(random()), uint8_t(random()), uint8_t(random()), 0};
    }
    for (size_t i = 0; i < GetDibImageSize(*block); ++i) block->pixels[i] = uint8_t(random());
    return block;
}

// A JPEG as a camera writes it: its notes come before the picture.
inline std::string AsPhoto(const std::string& jpeg, char orientation, bool isBigEndian = false) {
    using namespace std::string_literals;
    std::string notes = isBigEndian ? "MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\0\0\0\0\0\0\0"s
                                    : "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0\0\0\0\0\0\0\0\0"s;
    // The value has two bytes. Its low byte comes second in big-endian notes and first in the
    // others.
    notes[isBigEndian ? 19 : 18] = orientation;
    // The notes go in after the two bytes that open a JPEG. Their stated length, 0x22 = 34, counts
    // its own 2 bytes, 6 for the name and 26 for the notes.
    return jpeg.substr(0, 2) + "\xFF\xE1\0\x22"s + "Exif\0\0"s + notes + jpeg.substr(2);
}

// A JPEG of one colour: small, whatever its size is.
inline std::string PlainJpeg(PixelSize size) {
    CMemStream file;
    JpegWriter jpeg(file, {.size = size, .quality = 50});
    // One row serves for the whole height, so memory for pixels grows with the width alone.
    const std::vector<PaletteColor> row(size.width);
    for (int32_t y = 0; y < size.height; ++y) jpeg.add(row.data());
    // The file must be finished before its bytes are read.
    jpeg.finish();
    return std::string(AsText(file.getBuffer()));
}

// The index or RGB 565 value.
inline int32_t PixelAt(const PixelBlock& block, int32_t x, int32_t y) {
    const uint8_t* row = block.pixels + y * block.stride;
    switch (block.bitCount) {
        case 1:
            // The leftmost pixel is the highest bit: x = 10 is bit 0x20 of byte 1.
            return (row[x / 8] & (0x80 >> x % 8)) != 0;
        case 4:
            // The left pixel of a pair is in the upper half of the byte.
            return x % 2 == 0 ? row[x / 2] / 16 : row[x / 2] % 16;
        case 8:
            return row[x];
        default:
            // The low byte comes first, whatever the byte order of the machine.
            return row[2 * x] + 256 * row[2 * x + 1];
    }
}

inline int32_t Rgb565At(const PixelBlock& block, int32_t x, int32_t y) {
    int32_t pixel = PixelAt(block, x, y);
    if (block.bitCount > 8) return pixel;
    PaletteColor color = block.palette[pixel];
    // Low bits are dropped, not rounded: 255, 255, 255 gives 31 * 2048 + 63 * 32 + 31 = 0xFFFF.
    return color.red / 8 * 2048 + color.green / 4 * 32 + color.blue / 8;
}

// Compares every pixel with what `expected(x, y)` says.
template <typename Expected>
testing::AssertionResult HasPixels(const PixelBlock& block, Expected expected) {
    for (int32_t y = 0; y < block.height; ++y) {
        for (int32_t x = 0; x < block.width; ++x) {
            // `expected` is called once for each pixel up to the first difference, so a test may
            // also add things up in it.
            int32_t pixel = PixelAt(block, x, y), wanted = expected(x, y);
            if (pixel != wanted) {
                // Colours are shown in hexadecimal, places in decimal.
                return testing::AssertionFailure() << std::hex << "pixel " << pixel << " in place of "
                                                   << wanted << std::dec << " at " << x << ", " << y;
            }
        }
    }
    return testing::AssertionSuccess();
}

}  // namespace kx
