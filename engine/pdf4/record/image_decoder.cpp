/*
 * Turns the samples of an image into a bitmap, row by row, so that a large image need not be held
 * at full size. reductionOf() chooses how many samples make one pixel, forEachRow() delivers rows
 * from the core's stream or from a JPEG decoder, and RowReducer averages them. Images keep their
 * palette if they are not reduced, otherwise they are converted to colours; masks become
 * opacities. Rows have to arrive from top to bottom without gaps, because the reducer adds them up
 * as they come.
 */
#include "engine/pdf4/record/image_decoder.h"

#include <GfxState.h>
#include <Stream.h>

#include <algorithm>
#include <cmath>

#include "engine/pdf4/record/scaled_jpeg.h"
#include "platform/canvas/shader.h"

namespace kx::pdf {

namespace {

// An image with fewer rows than this is decoded without a call of m_betweenRows.
constexpr int32_t kRowsPerTurn = 51;

// In 64 bits, because two sides of 1 << 18 already give 1 << 36 samples.
int64_t SampleCount(const ImageSamples& image) { return int64_t{image.width} * image.height; }

// The core ends the process when it cannot allocate a row.
bool IsReadable(const ImageSamples& image) {
    constexpr int32_t kLongestSide = 1 << 18;
    constexpr int64_t kMostSamples = 600'000'000;
    // Both limits are inclusive: 30,000 by 20,000 samples just pass.
    return image.width > 0 && image.height > 0 && std::max(image.width, image.height) <= kLongestSide &&
           SampleCount(image) <= kMostSamples;
}

bool IsBilevel(const ImageSamples& image) {
    // Stencils have no colour map and so do not count as bilevel here.
    return image.colours && image.colours->getNumPixelComps() == 1 && image.colours->getBits() == 1 &&
           !image.colourKey;
}

// Closes the stream however the reading ends.
struct OpenStream {
    ::Stream& stream;
    ~OpenStream() { stream.close(); }
};

// This loop visits every sample, so vectorising it pays.
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC push_options
#pragma GCC optimize("O3")
#endif
void AddSamples(std::span<const uint8_t> samples, uint16_t* __restrict sums) {
    for (const uint8_t sample : samples) *sums++ += sample;
}
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC pop_options
#endif

// At most 256 * 255 = 65,280, below the limit of 65,535.
constexpr int32_t kLargestReduction = 256;  // a sum of as many samples fits 16 bits

// Averages squares of samples with kChannels bytes each.
template <size_t kChannels>
class RowReducer {
public:
    // With a factor of 1 rows pass straight through, so no buffers are allocated. The size of
    // m_row comes from size(), so m_source and m_factor must be declared before it.
    RowReducer(PixelSize source, int32_t factor)
        : m_source(source),
          m_factor(factor),
          m_sums(factor == 1 ? 0 : source.width * kChannels),
          m_row(factor == 1 ? 0 : size().width * kChannels) {}

    PixelSize size() const {
        // Rounded up so that the edge is not lost: 1000 columns at a factor of 3 give 334 pixels,
        // the last of them from a single column.
        return {(m_source.width + m_factor - 1) / m_factor, (m_source.height + m_factor - 1) / m_factor};
    }

    // Returns the reduced row y / factor when this row completes it, else null.
    const uint8_t* add(int32_t y, const uint8_t* samples) {
        if (m_factor == 1) return samples;
        AddSamples({samples, m_sums.size()}, m_sums.data());
        const int32_t rows = y % m_factor + 1;
        // The last block may be shorter. With 10 rows and a factor of 4, row 9 completes a block
        // of 2 rows, and the mean is divided by 2 instead of 4.
        if (rows < m_factor && y + 1 < m_source.height) return nullptr;
        uint8_t* mean = m_row.data();
        for (int32_t left = 0; left < m_source.width; left += m_factor) {
            const int32_t columns = std::min(m_factor, m_source.width - left);
            std::array<uint32_t, kChannels> total{};
            const uint16_t* sums = &m_sums[left * kChannels];
            for (int32_t x = 0; x < columns; ++x)
                for (uint32_t& channel : total) channel += *sums++;
            for (const uint32_t channel : total) *mean++ = static_cast<uint8_t>(channel / (rows * columns));
        }
        std::ranges::fill(m_sums, 0);
        // The next completed block overwrites this buffer, so the caller must copy the row before
        // it adds more.
        return m_row.data();
    }

private:
    PixelSize m_source;
    int32_t m_factor;
    std::vector<uint16_t> m_sums;  // of the rows so far
    std::vector<uint8_t> m_row;
};

void ApplyColourKey(const ImageSamples& image, const uint8_t* samples, std::span<CanvasColor> row) {
    const int components = image.colours->getNumPixelComps();
    for (CanvasColor& pixel : row) {
        bool isKeyed = true;
        // Both ends belong to the range, and all components must lie in theirs. With 0 to 10 for
        // each of three, (5, 10, 0) is cleared and (5, 11, 0) stays.
        for (int c = 0; c < components; ++c, ++samples)
            isKeyed &= image.colourKey[2 * c] <= *samples && *samples <= image.colourKey[2 * c + 1];
        if (isKeyed) pixel = {};
    }
}

// The number of values that a sample of one component can have.
int32_t LevelCount(const GfxImageColorMap& colours) { return 1 << std::min(colours.getBits(), 8); }

}  // namespace

// Example: 6000 by 6000 samples shown at 1000 by 1000 have unseen = 6 and needed = 2, so the
// factor is 6. Shown at 5000 by 5000, unseen is 1 and the factor 2 leaves 9 million pixels.
int32_t ImageDecoder::reductionOf(const ImageSamples& image) const {
    constexpr int64_t kAlwaysKept = 1 << 18, kMostBilevelPixels = 80'000'000;
    constexpr int64_t kMostPixels = 9'000'000;  // a scan of a letter, with 300 dots per inch

    const int64_t count = SampleCount(image);
    if (count <= (IsBilevel(image) ? kMostBilevelPixels : kAlwaysKept)) return 1;
    // The smaller ratio, rounded down, keeps both directions at least as fine as the page shows
    // them. A shown size of 0 counts as 1 to avoid dividing by zero.
    const int32_t unseen =
        std::min(image.width / std::max(m_shown.width, 1), image.height / std::max(m_shown.height, 1));
    const int32_t needed = ToInt(std::ceil(std::sqrt(double(count) / kMostPixels)));
    return std::clamp(std::max(unseen, needed), 1, kLargestReduction);
}

// Calls `row(y, samples)` with one byte for each component.
template <typename Row>
void ImageDecoder::forEachRow(const ImageSamples& image, Row row) const {
    // A stencil has no colour map: one component of one bit.
    ImageStream samples(image.stream, image.width, image.colours ? image.colours->getNumPixelComps() : 1,
                        image.colours ? image.colours->getBits() : 1);
    samples.reset();
    // Declared after the reset, so the stream is also closed if a row ends the loop early or
    // m_betweenRows throws.
    const OpenStream open{*image.stream};
    for (int32_t y = 0; y < image.height; ++y) {
        uint8_t* const line = samples.getLine();
        if (!line) return;
        row(y, line);
        if ((y + 1) % kRowsPerTurn == 0) m_betweenRows();
    }
}

template <typename Row>
void ImageDecoder::forEachRow(ScaledJpeg& image, Row row) const {
    for (int32_t y = 0; y < image.size().height; ++y) {
        uint8_t* const line = image.nextRow();
        if (!line) return;
        row(y, line);
        if ((y + 1) % kRowsPerTurn == 0) m_betweenRows();
    }
}

PixelBlockPtr ImageDecoder::decodeImage(const ImageSamples& image) const {
    // A colour key needs transparency, which RGB 565 cannot hold.
    if (image.colourKey) return decodeColours(image, 32);
    // Palette numbers cannot be averaged: the mean of entries 0 and 200 would be entry 100, an
    // unrelated colour. An unreadable image goes to decodeColours(), which returns null for it.
    const bool isIndexed =
        image.colours->getNumPixelComps() == 1 && IsReadable(image) && reductionOf(image) == 1;
    return isIndexed ? decodeIndexed(image) : decodeColours(image, 16);
}

PixelBlockPtr ImageDecoder::decodeIndexed(const ImageSamples& image) const {
    PixelBlockPtr pixels = DibCreateEngine(image.width, image.height, IsBilevel(image) ? 1 : 8);
    if (!pixels) return nullptr;
    for (int32_t level = 0; level < LevelCount(*image.colours); ++level) {
        const auto sample = static_cast<uint8_t>(level);
        GfxRGB rgb;
        image.colours->getRGB(&sample, &rgb);
        pixels->palette[level] = {colToByte(rgb.b), colToByte(rgb.g), colToByte(rgb.r)};
    }
    if (!IsBilevel(image)) {
        const auto copyRow = [&](int32_t y, const uint8_t* samples) {
            std::copy_n(samples, image.width, pixels->row(y));
        };
        if (const std::unique_ptr<ScaledJpeg> jpeg = ScaledJpeg::open(image, 1)) {
            // Rows that the decoder does not deliver keep this value.
            for (int32_t y = 0; y < image.height; ++y) std::fill_n(pixels->row(y), image.width, 0xFF);
            forEachRow(*jpeg, copyRow);
        } else {
            forEachRow(image, copyRow);
        }
        return pixels;
    }
    // Scans keep the format of the file, eight samples to the byte. The missing part of a damaged one is
    // white.
    image.stream->reset();
    const OpenStream open{*image.stream};
    // Rounded up to whole bytes: 1001 samples take 126.
    const int32_t rowBytes = (image.width + 7) / 8;
    // A byte whose eight bits all select the lighter of the two palette entries.
    const uint8_t paper = pixels->palette[1].luminance() > pixels->palette[0].luminance() ? 0xFF : 0;
    for (int32_t y = 0; y < image.height; ++y) {
        // A failed read counts as 0 bytes, so the whole row is filled. If 40 of 126 bytes arrive,
        // the other 86 become paper.
        const int32_t read = std::max(image.stream->doGetChars(rowBytes, pixels->row(y)), 0);
        std::fill_n(pixels->row(y) + read, rowBytes - read, paper);
        if ((y + 1) % kRowsPerTurn == 0) m_betweenRows();
    }
    return pixels;
}

PixelBlockPtr ImageDecoder::decodeColours(const ImageSamples& image, int32_t bitCount) const {
    if (!IsReadable(image)) return nullptr;
    // A colour key and the matte of a mask need every sample as it is.
    const std::unique_ptr<ScaledJpeg> jpeg =
        bitCount == 16 ? ScaledJpeg::open(image, reductionOf(image)) : nullptr;
    const PixelSize size = jpeg ? jpeg->size() : PixelSize{image.width, image.height};
    // For a JPEG this is the factor that remains to be applied to the rows it delivers, whose size
    // is the one above.
    const int32_t factor = jpeg ? jpeg->reduction() : reductionOf(image);
    RowReducer<sizeof(CanvasColor)> reducer(size, factor);
    PixelBlockPtr pixels =
        DibCreateEngine(reducer.size().width, reducer.size().height, bitCount, DeepPixels::kept);
    if (!pixels) return nullptr;
    std::vector<CanvasColor> row(size.width);
    std::vector<uint8_t> keyed;
    const auto addRow = [&](int32_t y, uint8_t* samples) {
        // Converting a row changes its samples.
        if (image.colourKey)
            keyed.assign(samples, samples + size_t(image.width) * image.colours->getNumPixelComps());
        image.colours->getRGBXLine(samples, reinterpret_cast<uint8_t*>(row.data()), size.width);
        // Before the reduction, so keyed pixels enter the mean as zeros: three values of 200 and
        // one keyed pixel give 150.
        if (image.colourKey) ApplyColourKey(image, keyed.data(), row);
        const uint8_t* reduced = reducer.add(y, reinterpret_cast<const uint8_t*>(row.data()));
        // The block is not complete yet; its last row writes the pixels.
        if (!reduced) return;
        if (bitCount == 32)
            return void(std::copy_n(reduced, pixels->width * sizeof(CanvasColor), pixels->row(y / factor)));
        uint16_t* const target = pixels->row16(y / factor);
        for (int32_t x = 0; x < pixels->width; ++x, reduced += sizeof(CanvasColor))
            target[x] = NearestRgb565(reduced[0], reduced[1], reduced[2]);
    };
    if (jpeg) {
        // For the rows that a damaged file lacks.
        DibFill(*pixels, 0xFFFFFF);
        forEachRow(*jpeg, addRow);
    } else {
        forEachRow(image, addRow);
    }
    return pixels;
}

PixelBlockPtr ImageDecoder::decodeMask(const ImageSamples& image) const {
    if (!IsReadable(image) || (image.colours && image.colours->getNumPixelComps() != 1)) return nullptr;
    std::array<uint8_t, 256> opacities{};
    // A stencil normally marks where its samples are 0, so entry 0 is opaque and entry 1
    // transparent; inverted, it is the other way round.
    if (!image.colours) opacities[image.isInverted ? 1 : 0] = 255;
    for (int32_t level = 0; image.colours && level < LevelCount(*image.colours); ++level) {
        const auto sample = static_cast<uint8_t>(level);
        GfxGray grey;
        image.colours->getGray(&sample, &grey);
        opacities[level] = colToByte(grey);
    }
    // Passed without colours, so even a mask of one bit gets the lower limit of 1 << 18 samples,
    // as it is stored with a byte for each pixel. 1000 by 1000 samples shown at 250 by 250 are
    // reduced by 4.
    const int32_t factor = reductionOf({.width = image.width, .height = image.height});
    RowReducer<1> reducer({image.width, image.height}, factor);
    // Starts transparent, so rows missing from the stream hide what they cover.
    PixelBlockPtr mask = DibCreateMask(reducer.size().width, reducer.size().height, MaskFill::transparent);
    if (!mask) return nullptr;
    forEachRow(image, [&](int32_t y, uint8_t* samples) {
        // Converted before averaging, so that edges become smooth: one opaque sample in a block of
        // four gives 255 / 4 = 63.
        for (int32_t x = 0; x < image.width; ++x) samples[x] = opacities[samples[x]];
        if (const uint8_t* reduced = reducer.add(y, samples))
            std::copy_n(reduced, mask->width, mask->row(y / factor));
    });
    return mask;
}

}  // namespace kx::pdf
