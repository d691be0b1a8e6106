// Decoded colours on their way into RGB 565. `reserved` of a colour is its opacity.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/image/bitmap/pixel_block.h"

namespace kx {

struct ImageAttributes;

// One pixel is made of a box of `columns` x `rows`.
struct Reduction {
    int32_t columns = 1;
    int32_t rows = 1;

    explicit operator bool() const { return columns > 1 || rows > 1; }
    PixelSize of(PixelSize size) const { return {size.width / columns, size.height / rows}; }
    friend bool operator==(const Reduction&, const Reduction&) = default;
};

// The boxes that bring a picture down to the wanted size, or a little above: a picture is never cut, and
// never grows. A size of 0 wants the whole picture. What the attributes crop away is not counted. The
// percentage lowers the size and then the share that is kept of it, so that few tries lead to a picture that
// fits.
Reduction computeReduction(PixelSize size, PixelSize wanted, int32_t percent,
                           const ImageAttributes* attributes);

// Averages the boxes of a picture row by row. Transparent colours do not count.
class BoxAverage {
public:
    BoxAverage(int32_t width, Reduction reduction);

    // The averages, once the last row of the boxes is added; else null.
    const PaletteColor* addRow(const PaletteColor* colors);

private:
    struct Sum {
        std::array<uint64_t, 3> colors;  // multiplied by their opacity
        uint64_t opacity;
    };

    Reduction m_reduction;
    int32_t m_rowsAdded = 0;
    std::vector<Sum> m_sums;
    std::vector<PaletteColor> m_averages;
};

// From the bytes red, green, blue, multiplied by the opacity that follows them.
PaletteColor Unmultiplied(const uint8_t* pixel);

// Packs a row. What a colour loses goes to its right neighbour, in a pattern that changes with y: smooth
// areas show no steps then. It starts anew in each quarter of the row.
void DitherRow565(const PaletteColor* colors, int32_t count, int32_t y, uint16_t* pixels);

// Indexes as they are packed in rows of 1, 2, 4 or 8 bits, the leftmost in the highest bits, and as a byte
// each.
void UnpackIndexes(const uint8_t* row, int32_t bitCount, int32_t count, uint8_t* indexes);
void PackIndexes(const uint8_t* indexes, int32_t count, int32_t bitCount, uint8_t* row);

}  // namespace kx
