// Colours, and their conversion to the engine's 16-bit pixels: RGB 565, red in the high bits.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

// 0x00BBGGRR words. A word with kRawPixel set contains an RGB 565 value in its low half.
constexpr uint32_t kNoColor = 0xFFFFFFFF;
constexpr uint32_t kRawPixel = 0x10000000;

// A colour in the byte order of palettes and files.
struct PaletteColor {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t reserved = 0;

    // (30 red + 59 green + 11 blue) / 100
    constexpr int32_t luminance() const { return (30 * red + 59 * green + 11 * blue) / 100; }
    constexpr bool sameColor(PaletteColor other) const {
        return blue == other.blue && green == other.green && red == other.red;
    }
    friend bool operator==(const PaletteColor&, const PaletteColor&) = default;
};

constexpr uint32_t MakeColor(uint8_t red, uint8_t green, uint8_t blue) {
    return static_cast<uint32_t>(red | green << 8 | blue << 16);
}
// Converts between 0xRRGGBB, the order in texts, and 0xBBGGRR.
constexpr uint32_t SwapRedBlue(uint32_t color) {
    return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}
// Converts a fraction between 0 and 1 to the byte of a channel or opacity.
uint8_t ChannelOf(double fraction);
constexpr uint8_t RedOf(uint32_t color) { return color & 0xFF; }
constexpr uint8_t GreenOf(uint32_t color) { return color >> 8 & 0xFF; }
constexpr uint8_t BlueOf(uint32_t color) { return color >> 16 & 0xFF; }
constexpr PaletteColor ToPaletteColor(uint32_t color) {
    return {BlueOf(color), GreenOf(color), RedOf(color)};
}

constexpr uint16_t RgbToRgb565(uint8_t red, uint8_t green, uint8_t blue) {
    return static_cast<uint16_t>((red & 0xF8) << 8 | (green & 0xFC) << 3 | blue >> 3);
}
constexpr uint16_t BgrToRgb565(PaletteColor color) { return RgbToRgb565(color.red, color.green, color.blue); }
// Also accepts kRawPixel words.
constexpr uint16_t ColorToRgb565(uint32_t color) {
    return color & kRawPixel ? static_cast<uint16_t>(color)
                             : RgbToRgb565(RedOf(color), GreenOf(color), BlueOf(color));
}

// Rounds to the nearest colour, while the other functions truncate the low bits.
constexpr uint16_t NearestRgb565(uint8_t red, uint8_t green, uint8_t blue) {
    auto five = [](int32_t value) { return (value * 249 + 1014) >> 11; };
    auto six = [](int32_t value) { return (value * 253 + 505) >> 10; };
    return static_cast<uint16_t>(five(red) << 11 | six(green) << 5 | five(blue));
}

constexpr PaletteColor Grey(uint8_t level) { return {level, level, level}; }

// Scales each field to the full range 0 to 255.
constexpr PaletteColor FullRgb565ToBgr(uint16_t pixel) {
    return {static_cast<uint8_t>((pixel << 3 & 0xF8) | (pixel >> 2 & 7)),
            static_cast<uint8_t>((pixel >> 3 & 0xFC) | (pixel >> 9 & 3)),
            static_cast<uint8_t>((pixel >> 8 & 0xF8) | pixel >> 13)};
}
// Shifts each field to the high bits of its byte; only the maximum becomes 255.
constexpr PaletteColor Rgb565ToBgr(uint16_t pixel) {
    auto full = [](int32_t value, int32_t top) { return static_cast<uint8_t>(value == top ? 255 : value); };
    return {full(pixel << 3 & 0xF8, 0xF8), full(pixel >> 3 & 0xFC, 0xFC), full(pixel >> 8 & 0xF8, 0xF8)};
}
constexpr PaletteColor Rgb565ToBgra(uint16_t pixel, uint8_t alpha) {
    PaletteColor color = Rgb565ToBgr(pixel);
    color.reserved = alpha;
    return color;
}
void PaletteToRgb565(std::span<const PaletteColor> palette, uint16_t* pixels);

// Hue, saturation and lightness, each from 0 to 1.
struct Hsl {
    double hue = 0;
    double saturation = 0;
    double lightness = 0;
};
struct RgbFractions {
    double red = 0;
    double green = 0;
    double blue = 0;
};
Hsl RgbToHsl(uint8_t red, uint8_t green, uint8_t blue);
RgbFractions HslToRgb(const Hsl& color);
uint32_t ColorOf(const RgbFractions& rgb);

}  // namespace kx
