/*
 * Changes the brightness of a colour, either through hue, saturation and value or channel by
 * channel. The value functions convert to `Hsv`, change it and convert back, and pass percentages
 * below 100 to each other as reciprocals. All arithmetic is on integers: the conversions round,
 * the scaling truncates.
 */
#include "engine/shape/geometry/shade.h"

#include <algorithm>

#include "engine/image/bitmap/pixel_color.h"

namespace kx {

Hsv rgbToHsv(uint32_t color) {
    const int32_t red = RedOf(color), green = GreenOf(color), blue = BlueOf(color);
    const int32_t value = std::max({red, green, blue}), range = value - std::min({red, green, blue});
    if (value == 0) return {};
    const int32_t saturation = (value + 510 * range) / (2 * value);
    // Grey has no hue, and its range of 0 must not reach the division in `part`.
    if (saturation == 0) return {-1, 0, value};

    // A sixth of the circle, rounded.
    auto part = [range](int32_t difference) {
        const int32_t twice = 120 * difference;
        // Half the divisor is added with the sign of the difference, because integer division
        // truncates towards zero.
        return (twice + (twice < 0 ? -range : range)) / (2 * range);
    };
    int32_t hue = 0;
    if (value == red)
        hue = part(green - blue);
    else if (value == green)
        hue = 120 + part(blue - red);
    else
        hue = 240 + part(red - green);
    return {(hue + 360) % 360, saturation, value};
}

uint32_t hsvToRgb(const Hsv& color) {
    const auto& [hue, saturation, value] = color;
    auto rgb = [](int32_t red, int32_t green, int32_t blue) {
        return static_cast<uint32_t>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
    };
    if (saturation == 0 || hue == -1) return rgb(value, value, value);

    const int32_t degrees = (hue % 360 + 360) % 360, within = degrees % 60;
    const int32_t low = ((255 - saturation) * 2 * value + 255) / 510;
    // 15300 is 60 * 255, so the position within the sixth and the saturation share one division.
    // Hue 20, saturation 191 and value 200 give a low of 50 and a rising of 100.
    const int32_t falling = (value * (15300 - saturation * within) + 7650) * 2 / 30600;
    const int32_t rising = (value * (15300 - saturation * (60 - within)) + 7650) * 2 / 30600;
    switch (degrees / 60) {
        case 0:
            return rgb(value, rising, low);
        case 1:
            return rgb(falling, value, low);
        case 2:
            return rgb(low, value, rising);
        case 3:
            return rgb(low, falling, value);
        case 4:
            return rgb(rising, low, value);
        default:
            return rgb(value, low, falling);
    }
}

uint32_t scaleValueUp(uint32_t color, int32_t percent) {
    if (percent < 1) return 0;
    // 50 percent up is 200 percent down. The reciprocal of 1 to 99 is at least 101, so the two
    // functions cannot call each other endlessly.
    if (percent < 100) return scaleValueDown(color, 10000 / percent);
    Hsv hsv = rgbToHsv(color);
    const int64_t value = int64_t{hsv.value} * percent / 100;
    hsv.value = static_cast<int32_t>(std::min<int64_t>(value, 255));
    // Value 200 at 150 percent is 300: the value stops at 255 and the saturation loses the other
    // 45, which moves the colour towards white.
    if (value > 255)
        hsv.saturation = static_cast<int32_t>(std::max<int64_t>(0, hsv.saturation + 255 - value));
    return hsvToRgb(hsv);
}

uint32_t scaleValueDown(uint32_t color, int32_t percent) {
    if (percent < 1) return 0;
    if (percent < 100) return scaleValueUp(color, 10000 / percent);
    Hsv hsv = rgbToHsv(color);
    hsv.value = 100 * hsv.value / percent;
    return hsvToRgb(hsv);
}

template <typename Change>
static uint32_t ChangeChannels(uint32_t color, Change change) {
    uint32_t changed = 0;
    // Clamping before the shift keeps a channel from spilling into the next one. The top byte is
    // dropped.
    for (int shift : {0, 8, 16}) changed |= std::clamp(change(int{uint8_t(color >> shift)}), 0, 255) << shift;
    return changed;
}

uint32_t ScaleChannels(uint32_t color, int32_t percent) {
    return ChangeChannels(color, [&](int channel) { return channel * percent / 100; });
}

uint32_t ShadowHighlight(uint32_t color) {
    return ChangeChannels(color, [](int channel) { return channel + 102; });
}

}  // namespace kx
