/*
 * Shrinks decoded rows by averaging boxes of pixels, and turns rows of colours into 565 pixels or
 * packed indexes. computeReduction chooses the box size, and a BoxAverage made with it collects
 * sums between calls of addRow until a row of boxes is complete, so the rows must be added in
 * order and once each. DitherRow565 keeps nothing from one row to the next and works on four parts
 * of a row in parallel vector lanes.
 */
#include "engine/image/codec/row_convert.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/image_attributes.h"

namespace kx {

namespace {

// How many pixels the whole picture needs so that what is left of it after a crop has the wanted size.
int32_t Uncropped(int32_t wanted, double cutBefore, double cutAfter) {
    // A negative cut counts as none. With 100 wanted and cuts of 0.25 on both sides, half is left,
    // so the whole picture needs 200. If the cuts leave nothing, the wanted size stays as it is.
    const double left = 1 - std::max(cutBefore, 0.0) - std::max(cutAfter, 0.0);
    return left > 0 ? ToInt(wanted / left) : wanted;
}

// The pixels of one of `count` boxes that divide a side of this length.
int32_t SideOfBox(int32_t box, int32_t length, int32_t count) {
    // A box starts at box * length / count, rounded down, so the sides add up to the length: 10
    // pixels in 3 boxes start at 0, 3 and 6 and give sides of 3, 3 and 4.
    return static_cast<int32_t>((int64_t{box} + 1) * length / count - int64_t{box} * length / count);
}

// Vectors of the compiler, which has them for every processor: 16 bytes, or as many as 4 colours.
using Bytes = uint8_t __attribute__((vector_size(16)));
using Halves = uint16_t __attribute__((vector_size(16)));
using Words = uint32_t __attribute__((vector_size(16)));

Words LoadColors(const PaletteColor* colors) {
    Words words;
    std::memcpy(&words, colors, sizeof words);
    return words;
}

// Makes 4 columns of 4 rows, and the other way round.
void Transpose(Words& a, Words& b, Words& c, Words& d) {
    // A vector comes in with 4 neighbours of one part and leaves with the same column of 4 parts,
    // so that the error can run along the row in four lanes at once.
    const Words abLow = __builtin_shufflevector(a, b, 0, 4, 1, 5),
                abHigh = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    const Words cdLow = __builtin_shufflevector(c, d, 0, 4, 1, 5),
                cdHigh = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    a = __builtin_shufflevector(abLow, cdLow, 0, 1, 4, 5);
    b = __builtin_shufflevector(abLow, cdLow, 2, 3, 6, 7);
    c = __builtin_shufflevector(abHigh, cdHigh, 0, 1, 4, 5);
    d = __builtin_shufflevector(abHigh, cdHigh, 2, 3, 6, 7);
}

// Four colours at once, each with what its left neighbour lost.
class Ditherer {
public:
    Words next(Words colors, uint8_t offset) {
        // Adds at most the room up to 255, so a byte can't wrap. The low bits that 565 drops are
        // carried on: with offset 0, blue 13 is stored as 1 and loses 5, so a following 13 becomes
        // 18, is stored as 2 and loses 2. A byte of 255 passes nothing on.
        const Bytes lost = m_carry + offset, room = ~reinterpret_cast<Bytes>(colors);
        const Bytes sum = reinterpret_cast<Bytes>(colors) + (lost < room ? lost : room);
        m_carry = sum & kLostBits & ~reinterpret_cast<Bytes>(sum == 255);
        return reinterpret_cast<Words>(sum);
    }

private:
    static constexpr uint32_t kLost = 0x070307;
    static inline const Bytes kLostBits = reinterpret_cast<Bytes>(Words{kLost, kLost, kLost, kLost});

    Bytes m_carry{};
};

// Packs the colours of two columns, which become neighbours. A remainder of green rounds it up: that makes up
// for the brighter colours that the shorter fields of red and blue get on the screen.
Words PackPairs(Words left, Words right) {
    Halves blueGreen = reinterpret_cast<Halves>((left & 0xFFFF) | right << 16);
    const Halves red = reinterpret_cast<Halves>(left >> 16 | (right & 0xFFFF0000));
    // Setting the lowest kept bit, instead of adding one, can't overflow the field: green 9 would
    // be stored as 2 and becomes 3, while 254 stays 63.
    blueGreen |= ((blueGreen & 0x300) + 0x300) & 0x400;
    return reinterpret_cast<Words>((blueGreen >> 3 & 0x1F) | (blueGreen >> 5 & 0x7E0) | (red << 8 & 0xF800));
}

// Dithers four parts of a row side by side. Their length is a multiple of 4.
void DitherParts(const PaletteColor* colors, int32_t length, int32_t y, uint16_t* pixels) {
    const uint8_t even = 2 * (y & 1), odd = even + 1;
    Ditherer ditherer;
    for (int32_t x = 0; x < length; x += 4) {
        Words a = LoadColors(colors + x), b = LoadColors(colors + length + x),
              c = LoadColors(colors + 2 * length + x), d = LoadColors(colors + 3 * length + x);
        Transpose(a, b, c, d);
        // The ditherer carries the error from column to column, so these calls must go from left
        // to right.
        a = ditherer.next(a, even);
        b = ditherer.next(b, odd);
        c = ditherer.next(c, even);
        d = ditherer.next(d, odd);
        const Words left = PackPairs(a, b), right = PackPairs(c, d);
        const Words first = __builtin_shufflevector(left, right, 0, 4, 1, 5),
                    last = __builtin_shufflevector(left, right, 2, 6, 3, 7);
        std::memcpy(pixels + x, &first, 8);
        std::memcpy(pixels + length + x, reinterpret_cast<const uint8_t*>(&first) + 8, 8);
        std::memcpy(pixels + 2 * length + x, &last, 8);
        std::memcpy(pixels + 3 * length + x, reinterpret_cast<const uint8_t*>(&last) + 8, 8);
    }
}

}  // namespace

Reduction computeReduction(PixelSize size, PixelSize wanted, int32_t percent,
                           const ImageAttributes* attributes) {
    if (percent == 0) percent = 100;
    if (percent > 0 && percent < 100) {
        wanted = {MulDivRound(wanted.width, percent, 100), MulDivRound(wanted.height, percent, 100)};
    }
    if (attributes && attributes->crop) {
        const ImageCrop& crop = attributes->crop;
        wanted = {Uncropped(wanted.width, crop.left, crop.right),
                  Uncropped(wanted.height, crop.top, crop.bottom)};
    }
    if (wanted.width < 1 || wanted.height < 1 || percent < 1) return {};
    auto boxes = [percent](int32_t have, int32_t want) {
        // Rounding down keeps the result from falling below the request: at 100 percent, 4000
        // columns with 1500 wanted give boxes of 2 and leave 2000.
        return static_cast<int32_t>(int64_t{have} * 100 / (int64_t{want} * percent));
    };
    const Reduction reduction{boxes(size.width, wanted.width), boxes(size.height, wanted.height)};
    // A picture that is smaller than wanted in one direction is not reduced in the other either.
    return reduction.columns < 1 || reduction.rows < 1 ? Reduction{} : reduction;
}

// The reduced size must be at least 1 by 1. m_sides is declared before the sums and averages,
// which take their length from it.
BoxAverage::BoxAverage(PixelSize size, Reduction reduction)
    : m_size(size),
      m_rowCount(reduction.of(size).height),
      m_sides(static_cast<size_t>(reduction.of(size).width)),
      m_sums(m_sides.size()),
      m_averages(m_sides.size()) {
    const auto count = static_cast<int32_t>(m_sides.size());
    for (int32_t i = 0; i < count; ++i) m_sides[i] = SideOfBox(i, size.width, count);
}

int32_t BoxAverage::rowOfBoxes(int32_t y) const {
    // Inverts the starts that SideOfBox uses. With 10 rows in 3 boxes, row 5 gives 17 / 10 = 1 and
    // row 6 gives 20 / 10 = 2, where the third box starts.
    return static_cast<int32_t>((int64_t{y + 1} * m_rowCount - 1) / m_size.height);
}

const PaletteColor* BoxAverage::addRow(int32_t y, const PaletteColor* colors) {
    for (size_t x = 0; x < m_sums.size(); ++x) {
        Sum& sum = m_sums[x];
        for (const PaletteColor* const end = colors + m_sides[x]; colors != end; ++colors) {
            const uint32_t opacity = colors->reserved;
            sum.colors[0] += colors->blue * opacity;
            sum.colors[1] += colors->green * opacity;
            sum.colors[2] += colors->red * opacity;
            sum.opacity += opacity;
        }
    }
    const int32_t rows = SideOfBox(rowOfBoxes(y), m_size.height, m_rowCount);
    if (++m_rowsAdded < rows) return nullptr;

    m_rowsAdded = 0;
    for (size_t x = 0; x < m_sums.size(); ++x) {
        // Empties the sum for the next row of boxes. The averages stay valid until that one is
        // complete.
        const Sum sum = std::exchange(m_sums[x], Sum{});
        const uint64_t count = static_cast<uint64_t>(m_sides[x]) * rows;
        // A box without any opacity has no colour to divide and becomes 0.
        auto average = [&](uint64_t color) { return static_cast<uint8_t>(DivOrZero(color, sum.opacity)); };
        m_averages[x] = {average(sum.colors[0]), average(sum.colors[1]), average(sum.colors[2]),
                         static_cast<uint8_t>((sum.opacity + count / 2) / count)};
    }
    return m_averages.data();
}

PaletteColor Unmultiplied(const uint8_t* pixel) {
    const int32_t opacity = pixel[3];
    if (opacity == 255) return {pixel[2], pixel[1], pixel[0], 255};
    auto full = [opacity](int32_t value) {
        // Rounds to the nearest: 64 at opacity 128 gives 16384 / 128 = 128. A value above its
        // opacity is held at 255.
        return static_cast<uint8_t>(opacity == 0 ? 0 : std::min(255, (value * 255 + opacity / 2) / opacity));
    };
    return {full(pixel[2]), full(pixel[1]), full(pixel[0]), pixel[3]};
}

void DitherRow565(const PaletteColor* colors, int32_t count, int32_t y, uint16_t* pixels) {
    constexpr int32_t kStep = 16;
    // 37 colours give four parts of 8 and a rest of 5. The rest is padded to 16 in a buffer of its
    // own, so nothing is read or written beyond the row.
    const int32_t part = count / kStep * 4, rest = count % kStep;
    DitherParts(colors, part, y, pixels);
    if (rest == 0) return;
    std::array<PaletteColor, kStep> lastColors{};
    std::array<uint16_t, kStep> lastPixels;
    std::copy_n(colors + 4 * part, rest, lastColors.begin());
    DitherParts(lastColors.data(), kStep / 4, y, lastPixels.data());
    std::copy_n(lastPixels.begin(), rest, pixels + 4 * part);
}

void UnpackIndexes(const uint8_t* row, int32_t bitCount, int32_t count, uint8_t* indexes) {
    const int32_t mask = (1 << bitCount) - 1;
    for (int32_t x = 0, bit = 0; x < count; ++x, bit += bitCount) {
        // The second index of 4 bits starts at bit 4, so it is shifted by 8 - 4 - 4 = 0 and the
        // mask keeps the low half.
        indexes[x] = row[bit / 8] >> (8 - bitCount - bit % 8) & mask;
    }
}

void PackIndexes(const uint8_t* indexes, int32_t count, int32_t bitCount, uint8_t* row) {
    if (bitCount == 8) {
        std::copy_n(indexes, count, row);
        return;
    }
    // The last byte is filled up with zeros: 5 indexes of 2 bits take 2 bytes, and the fifth is in
    // the top bits of the second.
    const int32_t perByte = 8 / bitCount, mask = (1 << bitCount) - 1;
    for (int32_t x = 0; x < count; x += perByte) {
        int32_t byte = 0;
        for (int32_t i = x; i < x + perByte; ++i)
            byte = byte << bitCount | (i < count ? indexes[i] & mask : 0);
        *row++ = static_cast<uint8_t>(byte);
    }
}

}  // namespace kx
