/*
 * Blurs a block in place, first along the rows and then along the columns, with one LineBlur for
 * both passes. It slides a window along each line and keeps running sums, so a step costs a few
 * additions whatever the radius. Channels and Opacity supply the sums for colours and masks.
 */
#include "engine/image/bitmap/stack_blur.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace kx {

namespace {

// Keeps the product in LineBlur::mean within 32 bits: at radius 254 the largest sum is 255 * 65025
// and the factor 259, which gives 4294576125, just below 2^32.
constexpr int32_t kMaxRadius = 254;

// The pixels and their sums.
struct Channels {
    using Pixel = uint16_t;
    uint32_t red = 0;
    uint32_t green = 0;
    uint32_t blue = 0;

    Channels() = default;
    // Brings the channels to the scale of 8 bits with their low bits 0, so white gives 248, 252,
    // 248.
    explicit Channels(uint16_t pixel)
        : red((pixel & 0xF800) >> 8), green((pixel & 0x07E0) >> 3), blue(pixel << 3 & 0xFF) {}

    Channels& operator+=(const Channels& other) {
        return red += other.red, green += other.green, blue += other.blue, *this;
    }
    Channels& operator-=(const Channels& other) {
        return red -= other.red, green -= other.green, blue -= other.blue, *this;
    }
    Channels operator*(uint32_t factor) const {
        Channels product;
        product.red = red * factor;
        product.green = green * factor;
        product.blue = blue * factor;
        return product;
    }
    template <typename Divide>
    Pixel mean(const Divide& divide) const {
        return RgbToRgb565(divide(red), divide(green), divide(blue));
    }
};

struct Opacity {
    using Pixel = uint8_t;
    uint32_t value = 0;

    Opacity() = default;
    explicit Opacity(uint32_t sum) : value(sum) {}

    Opacity& operator+=(const Opacity& other) { return value += other.value, *this; }
    Opacity& operator-=(const Opacity& other) { return value -= other.value, *this; }
    Opacity operator*(uint32_t factor) const { return Opacity(value * factor); }
    template <typename Divide>
    Pixel mean(const Divide& divide) const {
        return divide(value);
    }
};

template <typename Sums>
class LineBlur {
    using Pixel = typename Sums::Pixel;

public:
    explicit LineBlur(int32_t radius) : m_radius(radius), m_window(2 * radius + 1) {
        // Dividing by the sum of the weights, (radius + 1)^2, without a division.
        uint32_t weights = static_cast<uint32_t>((radius + 1) * (radius + 1));
        // Radius 2 has the weight 9, a shift of 12 and the factor 456. A flat line of 200 sums to
        // 1800, and 1800 * 456 >> 12 is 200. The factor is rounded up because 455 would give 199
        // and darken flat areas.
        m_shift = std::bit_width(512 * weights) - 1;
        m_factor = ((1u << m_shift) + weights - 1) / weights;
    }

    void run(Pixel* line, ptrdiff_t step, int32_t length) {
        // `window` holds the pixels around the current one, its oldest at `oldest`. `leaving` sums those up
        // to the current pixel, `coming` those behind it.
        auto pixel = [&](int32_t i) { return Sums(line[std::min(i, length - 1) * step]); };
        Sums sum, leaving, coming;
        // The first pixel stands in for those before the line: with radius 2 it gets the weights
        // 1, 2, 3, and the next two pixels get 2 and 1.
        for (int32_t i = 0; i <= m_radius; ++i) {
            m_window[i] = pixel(0);
            leaving += m_window[i];
            sum += m_window[i] * static_cast<uint32_t>(i + 1);
        }
        for (int32_t i = 1; i <= m_radius; ++i) {
            m_window[m_radius + i] = pixel(i);
            coming += m_window[m_radius + i];
            sum += m_window[m_radius + i] * static_cast<uint32_t>(m_radius + 1 - i);
        }

        size_t oldest = 0, current = m_radius;
        for (int32_t i = 0; i < length; ++i) {
            // Writing in place works because the window keeps the original values of pixels
            // already overwritten.
            line[i * step] = mean(sum);
            // A step takes 1 off the weight of each pixel in `leaving` and adds 1 to each in
            // `coming`. So the oldest must be subtracted from `sum` before it is dropped, and the
            // new pixel must be in `coming` before that is added.
            sum -= leaving;
            leaving -= m_window[oldest];
            m_window[oldest] = pixel(i + m_radius + 1);
            coming += m_window[oldest];
            sum += coming;
            oldest = next(oldest);
            current = next(current);
            // The new current pixel changes sides, as its weight falls from the next step on.
            leaving += m_window[current];
            coming -= m_window[current];
        }
    }

private:
    size_t next(size_t i) const { return i + 1 == m_window.size() ? 0 : i + 1; }
    Pixel mean(const Sums& sum) const {
        return sum.mean([this](uint32_t value) { return static_cast<uint8_t>(value * m_factor >> m_shift); });
    }

    int32_t m_radius;
    std::vector<Sums> m_window;
    uint32_t m_factor;
    int32_t m_shift;
};

template <typename Sums>
void Blur(PixelBlock& block, int32_t radius) {
    using Pixel = typename Sums::Pixel;
    LineBlur<Sums> blur(std::min(radius, kMaxRadius));
    const auto row = [&](int32_t y) { return reinterpret_cast<Pixel*>(block.row(y)); };
    for (int32_t y = 0; y < block.height; ++y) blur.run(row(y), 1, block.width);
    // The stride counts bytes, but `run` steps in pixels: 200 bytes are 100 pixels of 16 bits.
    const ptrdiff_t below = block.stride / static_cast<ptrdiff_t>(sizeof(Pixel));
    for (int32_t x = 0; x < block.width; ++x) blur.run(row(0) + x, below, block.height);
}

}  // namespace

bool StackBlur(PixelBlock& block, int32_t radius) {
    if (radius < 1 || block.bitCount != 16) return false;
    Blur<Channels>(block, radius);
    return true;
}

bool StackBlurMask(PixelBlock& mask, int32_t radius) {
    if (radius < 1 || mask.bitCount != 8) return false;
    Blur<Opacity>(mask, radius);
    return true;
}

}  // namespace kx
