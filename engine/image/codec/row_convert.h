// Converts decoded colours to RGB 565. `reserved` in a colour is its opacity.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/image/bitmap/pixel_block.h"

namespace kx {

struct ImageAttributes;

// The size of the box that is averaged to one pixel.
struct Reduction {
    int32_t columns = 1;
    int32_t rows = 1;

    explicit operator bool() const { return columns > 1 || rows > 1; }
    PixelSize of(PixelSize size) const { return {size.width / columns, size.height / rows}; }
    friend bool operator==(const Reduction&, const Reduction&) = default;
};

// Computes the boxes that reduce a picture to the requested size, or a little above. A size of 0 means no
// reduction. The requested size is that after cropping. The percentage reduces the size further, for retries
// if memory is short.
Reduction computeReduction(PixelSize size, PixelSize wanted, int32_t percent,
                           const ImageAttributes* attributes);

// Averages the boxes of a picture row by row. Transparent colours do not count. If the sides are no multiples
// of a box's, some boxes are larger, so that nothing is lost at the edges.
class BoxAverage {
public:
    BoxAverage(PixelSize size, Reduction reduction);

    // The row of boxes with this row of the picture.
    int32_t rowOfBoxes(int32_t y) const;
    // Returns the averages when all rows of the boxes were added, else null.
    const PaletteColor* addRow(int32_t y, const PaletteColor* colors);

private:
    struct Sum {
        std::array<uint64_t, 3> colors;  // multiplied by their opacity
        uint64_t opacity;
    };

    const PixelSize m_size;
    const int32_t m_rowCount;      // of boxes
    std::vector<int32_t> m_sides;  // the columns of each box
    int32_t m_rowsAdded = 0;
    std::vector<Sum> m_sums;
    std::vector<PaletteColor> m_averages;
};

// Converts premultiplied bytes in the order red, green, blue, opacity.
PaletteColor Unmultiplied(const uint8_t* pixel);

// Converts a row with error diffusion to the right neighbour, in a pattern that changes with y, which hides
// the steps in smooth areas. The error is reset in each quarter of the row.
void DitherRow565(const PaletteColor* colors, int32_t count, int32_t y, uint16_t* pixels);

// Converts between packed indexes of 1, 2, 4 or 8 bits, the leftmost in the highest bits, and one byte per
// index.
void UnpackIndexes(const uint8_t* row, int32_t bitCount, int32_t count, uint8_t* indexes);
void PackIndexes(const uint8_t* indexes, int32_t count, int32_t bitCount, uint8_t* row);

}  // namespace kx
