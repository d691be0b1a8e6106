#include "engine/image/codec/row_convert.h"

#include <algorithm>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/image_attributes.h"

namespace kx {

namespace {

// How many pixels the whole picture needs so that what is left of it after a crop has the wanted size.
int32_t Uncropped(int32_t wanted, double cutBefore, double cutAfter) {
    const double left = 1 - std::max(cutBefore, 0.0) - std::max(cutAfter, 0.0);
    return left > 0 ? ToInt(wanted / left) : wanted;
}

uint16_t Pack565(uint32_t red, uint32_t green, uint32_t blue) {
    // Sets the 4 where one of the lost bits is set. A branch would be wrong half of the time.
    green |= ((green & 3) + 3) & 4;
    return static_cast<uint16_t>((red & 0xF8) << 8 | (green & 0xFC) << 3 | blue >> 3);
}

// One colour channel of a row while it loses its lowest bits.
template <uint32_t kLostBits>
class DitheredChannel {
public:
    uint32_t next(uint32_t value, uint32_t offset) {
        value += m_carry + offset;
        if (value >= 255) {
            m_carry = 0;
            return 255;
        }
        m_carry = value & kLostBits;
        return value;
    }

private:
    uint32_t m_carry = 0;
};

}  // namespace

Reduction ComputeReduction(PixelSize size, PixelSize wanted, int32_t percent,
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
        return static_cast<int32_t>(int64_t{have} * 100 / (int64_t{want} * percent));
    };
    const Reduction reduction{boxes(size.width, wanted.width), boxes(size.height, wanted.height)};
    return reduction.columns < 1 || reduction.rows < 1 ? Reduction{} : reduction;
}

BoxAverage::BoxAverage(int32_t width, Reduction reduction)
    : m_reduction(reduction),
      m_sums(static_cast<size_t>(width / reduction.columns)),
      m_averages(m_sums.size()) {}

const PaletteColor* BoxAverage::addRow(const PaletteColor* colors) {
    for (Sum& sum : m_sums) {
        for (int32_t i = 0; i < m_reduction.columns; ++i, ++colors) {
            const uint32_t opacity = colors->reserved;
            sum.colors[0] += colors->blue * opacity;
            sum.colors[1] += colors->green * opacity;
            sum.colors[2] += colors->red * opacity;
            sum.opacity += opacity;
        }
    }
    if (++m_rowsAdded < m_reduction.rows) return nullptr;

    m_rowsAdded = 0;
    const uint64_t count = static_cast<uint64_t>(m_reduction.columns) * m_reduction.rows;
    for (size_t x = 0; x < m_sums.size(); ++x) {
        const Sum sum = std::exchange(m_sums[x], Sum{});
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
        return static_cast<uint8_t>(opacity == 0 ? 0 : std::min(255, (value * 255 + opacity / 2) / opacity));
    };
    return {full(pixel[2]), full(pixel[1]), full(pixel[0]), pixel[3]};
}

void ConvertRow565(const PaletteColor* colors, int32_t count, uint16_t* pixels) {
    for (int32_t x = 0; x < count; ++x) pixels[x] = Pack565(colors[x].red, colors[x].green, colors[x].blue);
}

void DitherRow565(const PaletteColor* colors, int32_t count, int32_t y, uint16_t* pixels) {
    DitheredChannel<7> red, blue;
    DitheredChannel<3> green;
    const uint32_t rowOffset = 2 * (y & 1);
    for (int32_t x = 0; x < count; ++x) {
        const uint32_t offset = rowOffset + (x & 1);
        pixels[x] = Pack565(red.next(colors[x].red, offset), green.next(colors[x].green, offset),
                            blue.next(colors[x].blue, offset));
    }
}

void UnpackIndexes(const uint8_t* row, int32_t bitCount, int32_t count, uint8_t* indexes) {
    const int32_t mask = (1 << bitCount) - 1;
    for (int32_t x = 0, bit = 0; x < count; ++x, bit += bitCount) {
        indexes[x] = row[bit / 8] >> (8 - bitCount - bit % 8) & mask;
    }
}

void PackIndexes(const uint8_t* indexes, int32_t count, int32_t bitCount, uint8_t* row) {
    if (bitCount == 8) {
        std::copy_n(indexes, count, row);
        return;
    }
    const int32_t perByte = 8 / bitCount, mask = (1 << bitCount) - 1;
    for (int32_t x = 0; x < count; x += perByte) {
        int32_t byte = 0;
        for (int32_t i = x; i < x + perByte; ++i)
            byte = byte << bitCount | (i < count ? indexes[i] & mask : 0);
        *row++ = static_cast<uint8_t>(byte);
    }
}

}  // namespace kx
