// Lighter and darker versions of a colour, for the faces of three-dimensional presets. Colours are
// 0x00BBGGRR.
#pragma once

#include <cstdint>

namespace kx {

struct Hsv {
    int32_t hue = -1;        // 0 to 359, -1 for grey
    int32_t saturation = 0;  // 0 to 255, as the value
    int32_t value = 0;

    friend bool operator==(const Hsv&, const Hsv&) = default;
};
Hsv rgbToHsv(uint32_t color);
uint32_t hsvToRgb(const Hsv& color);

// Multiplies or divides the value by a percentage. A value beyond the maximum reduces the saturation instead.
uint32_t scaleValueUp(uint32_t color, int32_t percent);
uint32_t scaleValueDown(uint32_t color, int32_t percent);

// Multiplies each channel by this percentage.
uint32_t ScaleChannels(uint32_t color, int32_t percent);
// The light copy of a double or embossed shadow: each channel two fifths of the range brighter.
uint32_t ShadowHighlight(uint32_t color);

}  // namespace kx
