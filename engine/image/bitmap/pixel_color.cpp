/*
 * Converts palettes to RGB 565 and colours between RGB bytes, HSL and fractions. A colour adjusted
 * in HSL passes through RgbToHsl, HslToRgb and ColorOf, which turns the fractions back into a
 * 0x00BBGGRR word.
 */
#include "engine/image/bitmap/pixel_color.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx {

// `pixels` must have room for as many values as the palette has entries.
void PaletteToRgb565(std::span<const PaletteColor> palette, uint16_t* pixels) {
    std::transform(palette.begin(), palette.end(), pixels, BgrToRgb565);
}

uint8_t ChannelOf(double fraction) {
    return static_cast<uint8_t>(std::clamp(ToInt(fraction * 255 + 0.5), 0, 255));
}

Hsl RgbToHsl(uint8_t red, uint8_t green, uint8_t blue) {
    double r = red / 255.0, g = green / 255.0, b = blue / 255.0;
    double high = std::max({r, g, b}), low = std::min({r, g, b});
    double range = high - low, sum = high + low;
    Hsl color{0, 0, sum / 2};
    // Greys have no hue, and returning here avoids dividing by a zero range.
    if (range == 0) return color;

    if (high == r) {
        color.hue = (g - b) / 6 / range;
    } else if (high == g) {
        color.hue = (b - r) / 6 / range + 1.0 / 3;
    } else {
        color.hue = (r - g) / 6 / range + 2.0 / 3;
    }
    // Happens when red is highest and blue exceeds green: magenta gives -1/6, which becomes 5/6.
    if (color.hue < 0) color.hue += 1;
    color.saturation = range / (color.lightness < 0.5 ? sum : 2 - sum);
    return color;
}

RgbFractions HslToRgb(const Hsl& color) {
    const auto [h, s, l] = color;
    if (s == 0) return {l, l, l};
    double q = l < 0.5 ? l * (1 + s) : l + s - l * s;
    double p = 2 * l - q;
    // All three channels follow one curve between p, the lowest value, and q, the highest, a third
    // of a turn apart. The caller wraps t into 0 to 1.
    auto channel = [p, q](double t) {
        if (t < 1.0 / 6) return p + (q - p) * 6 * t;
        if (t < 1.0 / 2) return q;
        if (t < 2.0 / 3) return p + (q - p) * (2.0 / 3 - t) * 6;
        return p;
    };
    return {channel(h > 2.0 / 3 ? h - 2.0 / 3 : h + 1.0 / 3), channel(h),
            channel(h < 1.0 / 3 ? h + 2.0 / 3 : h - 1.0 / 3)};
}

uint32_t ColorOf(const RgbFractions& rgb) {
    return MakeColor(ChannelOf(rgb.red), ChannelOf(rgb.green), ChannelOf(rgb.blue));
}

}  // namespace kx
