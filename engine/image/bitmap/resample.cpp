/*
 * Scales a picture in two passes for each requested target row: first the source rows are weighed
 * and added up, then the columns of these sums, and only the result is rounded to bytes. RGB 565
 * pictures without a mask are summed directly from their packed pixels in 16 bits. All others are
 * first unpacked into separate 8-bit channels, with the mask as opacity, and summed in 32 bits.
 * Both ways share the column pass and differ in the factor that brings the totals back to 0 to
 * 255.
 */
#include "engine/image/bitmap/resample.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace kx {

namespace {

// ---- RGB 565 rows without opacity, which is what large pictures are: their fields are weighed as they
// are, in 16 bits. The weights of the rows add up to 2^10, because the green field has 6 bits.

constexpr uint32_t kFieldWeights = 1024;
// Longer filters are split into groups of this many rows, whose results add up in the same sums.
constexpr size_t kMostRows = 8;

struct WeighedRows {
    std::array<const uint16_t*, kMostRows> rows;
    std::array<uint16_t, kMostRows> weights;
};

// These loops visit every source pixel, so vectorising them pays; for the rest of the file it does not.
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC push_options
#pragma GCC optimize("O3")
#endif

template <size_t kRows>
void AddRows565(const WeighedRows& group, int32_t width, uint16_t* __restrict red, uint16_t* __restrict green,
                uint16_t* __restrict blue) {
    // The outputs have the same type as the weights, so without a local copy the compiler might
    // have to reload the weights after each write.
    const WeighedRows rows = group;
    for (int32_t x = 0; x < width; ++x) {
        // 16 bits suffice because all weights together are 1024: the largest green sum is 63 *
        // 1024 = 64512.
        uint16_t r = 0, g = 0, b = 0;
        for (size_t i = 0; i < kRows; ++i) {
            uint16_t pixel = rows.rows[i][x], weight = rows.weights[i];
            r += (pixel >> 11) * weight;
            g += (pixel >> 5 & 63) * weight;
            b += (pixel & 31) * weight;
        }
        red[x] += r;
        green[x] += g;
        blue[x] += b;
    }
}

// The low bits repeat the high ones, so that white becomes 255.
void Unpack565(const uint16_t* pixels, int32_t count, uint8_t* red, uint8_t* green, uint8_t* blue) {
    for (int32_t i = 0; i < count; ++i) {
        uint16_t pixel = pixels[i];
        // A red field of 16 becomes 128 | 4 = 132.
        red[i] = static_cast<uint8_t>((pixel >> 8 & 0xF8) | pixel >> 13);
        green[i] = static_cast<uint8_t>((pixel >> 3 & 0xFC) | (pixel >> 9 & 3));
        blue[i] = static_cast<uint8_t>((pixel << 3 & 0xF8) | (pixel >> 2 & 7));
    }
}

void AddWeighted(const uint8_t* values, int32_t count, uint16_t weight, uint32_t* sums) {
    for (int32_t i = 0; i < count; ++i) sums[i] += static_cast<uint32_t>(uint16_t{values[i]}) * weight;
}

#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC pop_options
#endif

using RowAdder = void (*)(const WeighedRows&, int32_t, uint16_t*, uint16_t*, uint16_t*);
// Indexed by the number of rows minus 1, so that each inner loop has a fixed length.
constexpr RowAdder kRowAdders[] = {AddRows565<1>, AddRows565<2>, AddRows565<3>, AddRows565<4>,
                                   AddRows565<5>, AddRows565<6>, AddRows565<7>, AddRows565<8>};

}  // namespace

// Needs at least one target column, and weights for all of them. The members from m_channels on
// are computed from earlier ones, so their order in the class matters.
Resampler::Resampler(const PixelBlock& source, const PixelBlock* mask, MaskUse maskUse, const VxRect& part,
                     AxisWeights across, AxisWeights down, int32_t from, int32_t to)
    : m_source(source),
      m_mask(mask),
      m_maskUse(maskUse),
      m_part(part),
      m_across(std::move(across)),
      m_down(std::move(down)),
      m_from(from),
      m_to(to),
      m_channels(source.isMask                   ? 1
                 : mask || source.bitCount == 32 ? 4
                                                 : 3),
      m_left(m_across.at(from).first),
      m_width(m_across.at(to - 1).first + static_cast<int32_t>(m_across.at(to - 1).weights.size()) - m_left),
      m_read(m_width),
      m_scaled(to - from) {}

// Unpacks the needed columns of one source row into m_read. The mask uses the same coordinates as
// the source.
void Resampler::read(int32_t y) {
    const int32_t left = m_part.left + m_left;
    const uint8_t* row = m_source.row(y);
    uint8_t *red = m_read[0], *green = m_read[1], *blue = m_read[2], *opacity = m_read[3];
    if (m_source.isMask) {
        std::memcpy(red, row + left, m_width);
    } else if (m_source.bitCount == 16) {
        Unpack565(m_source.row16(y) + left, m_width, red, green, blue);
    } else if (m_source.bitCount <= 8) {
        const int32_t bits = m_source.bitCount, ones = (1 << bits) - 1;
        for (int32_t i = 0; i < m_width; ++i) {
            int32_t bit = (left + i) * bits;
            PaletteColor color = m_source.palette[row[bit / 8] >> (8 - bits - bit % 8) & ones];
            red[i] = color.red;
            green[i] = color.green;
            blue[i] = color.blue;
        }
    } else {
        const int32_t bytes = m_source.bitCount / 8;
        const uint8_t* pixel = row + ptrdiff_t{left} * bytes;
        for (int32_t i = 0; i < m_width; ++i, pixel += bytes) {
            red[i] = pixel[0];
            green[i] = pixel[1];
            blue[i] = pixel[2];
            if (bytes == 4) opacity[i] = pixel[3];
        }
    }
    if (m_mask) {
        // Replaces the opacity that a 32-bit source brought along.
        std::memcpy(opacity, m_mask->row(y) + left, m_width);
        if (m_maskUse == MaskUse::multiplied) multiplyByOpacity();
    }
}

// Works in place, so it must run exactly once after each read; the row kept in m_read is already
// multiplied.
void Resampler::multiplyByOpacity() {
    const uint8_t* opacity = m_read[3];
    for (int32_t c = 0; c < 3; ++c) {
        uint8_t* values = m_read[c];
        for (int32_t i = 0; i < m_width; ++i) {
            // Adding 127 rounds to the nearest value: 3 with opacity 128 gives 511 / 255 = 2,
            // where plain division would give 1.
            values[i] = static_cast<uint8_t>((values[i] * opacity[i] + 127) / 255);
        }
    }
}

void Resampler::weighRows(const AxisWeights::Run& down) {
    m_sums.assign(size_t(m_channels) * m_width, 0);
    for (size_t i = 0; i < down.weights.size(); ++i) {
        int32_t y = m_part.top + down.first + static_cast<int32_t>(i);
        // Neighbouring target rows can share a source row. With box weights from 5 rows to 2, both
        // use source row 2, which is the last one read for the first target row and is not read
        // again for the second.
        if (y != m_readRow) read(m_readRow = y);
        for (int32_t c = 0; c < m_channels; ++c) {
            AddWeighted(m_read[c], m_width, static_cast<uint16_t>(down.weights[i]),
                        &m_sums[size_t(c) * m_width]);
        }
    }
}

// Returns false, with nothing changed, for pictures that need the general way.
bool Resampler::weighRows565(const AxisWeights::Run& down) {
    if (m_source.bitCount != 16 || m_channels != 3) return false;
    m_sums565.assign(size_t{3} * m_width, 0);
    uint16_t* sums = m_sums565.data();

    uint32_t passed = 0;
    WeighedRows group;
    size_t count = 0;
    for (size_t i = 0; i < down.weights.size(); ++i) {
        // The running total is reduced, not each weight, so the reduced weights add up to exactly
        // 1024. With a kOne of 4096, the weights 1365, 1366 and 1365 become 341, 341 and 342; one
        // by one they would give 1023, and white would darken.
        uint32_t before = passed / (AxisWeights::kOne / kFieldWeights);
        passed += down.weights[i];
        group.rows[count] =
            m_source.row16(m_part.top + down.first + static_cast<int32_t>(i)) + m_part.left + m_left;
        group.weights[count++] = static_cast<uint16_t>(passed / (AxisWeights::kOne / kFieldWeights) - before);
        if (count == kMostRows || i + 1 == down.weights.size()) {
            kRowAdders[count - 1](group, m_width, sums, sums + m_width, sums + 2 * m_width);
            count = 0;
        }
    }
    return true;
}

// The sums hold one channel after the other, each m_width long, and the output likewise with
// scaledWidth. Green, channel 1, uses the second factor, because its field is wider in RGB 565.
template <int kChannels, typename Sum>
void Resampler::weighColumns(const Sum* sums, std::array<uint64_t, 2> toByte) {
    uint8_t* out = m_scaled[0];
    const ptrdiff_t width = m_width, scaledWidth = m_to - m_from;
    for (int32_t x = m_from; x < m_to; ++x, ++out) {
        AxisWeights::Run across = m_across.at(x);
        // The sums begin at column m_left, not at the start of the part.
        const Sum* under = sums + (across.first - m_left);
        std::array<uint32_t, kChannels> totals{};
        // Unrolled, the totals stay in registers.
        for (uint32_t weight : across.weights) {
#pragma GCC unroll 4
            for (int c = 0; c < kChannels; ++c) totals[c] += weight * under[c * width];
            ++under;
        }
#pragma GCC unroll 4
        for (int c = 0; c < kChannels; ++c) {
            // Adding 2^39, half of the divisor 2^40, rounds to the nearest byte.
            out[c * scaledWidth] =
                static_cast<uint8_t>((totals[c] * toByte[c == 1] + (uint64_t{1} << 39)) >> 40);
        }
    }
}

const ChannelRow& Resampler::row(int32_t target) {
    AxisWeights::Run down = m_down.at(target);
    if (weighRows565(down)) {
        // From sums to 8 bits, with 40 bits behind the point.
        auto factor = [](uint64_t top) {
            // A full field has the total top * 1024 * kOne after both passes, and this factor
            // takes it to 255.
            return (uint64_t{255} << 40) / (top * kFieldWeights * AxisWeights::kOne);
        };
        weighColumns<3>(m_sums565.data(), {factor(31), factor(63)});
        return m_scaled;
    }
    weighRows(down);
    // The values are already bytes here, so only the weights of the two axes are divided out. 2^16
    // and the shift by 40 divide by 2^24, which matches a kOne of 4096; another kOne needs another
    // factor.
    const std::array<uint64_t, 2> toByte = {uint64_t{1} << 16, uint64_t{1} << 16};
    switch (m_channels) {
        case 1:
            weighColumns<1>(m_sums.data(), toByte);
            break;
        case 3:
            weighColumns<3>(m_sums.data(), toByte);
            break;
        default:
            weighColumns<4>(m_sums.data(), toByte);
    }
    return m_scaled;
}

}  // namespace kx
