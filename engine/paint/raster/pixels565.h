// The final step of painting: blends colours into the pixels of an RGB 565 surface.
//
// The arithmetic is specified exactly, so that pages have the same pixels on all devices. Weights are divided
// by 256, not 255.
#pragma once

#include <cstdint>

#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/paint/raster_operation.h"

namespace kx {

struct Rgba {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t alpha = 255;

    static constexpr Rgba of(uint32_t color, uint8_t alpha) {
        return {RedOf(color), GreenOf(color), BlueOf(color), alpha};
    }
    constexpr uint16_t pixel() const { return RgbToRgb565(red, green, blue); }
    friend bool operator==(const Rgba&, const Rgba&) = default;
};

// The effective alpha of a colour for a pixel with this coverage; 255 is full coverage.
constexpr uint32_t EffectiveAlpha(uint8_t alpha, uint32_t coverage) {
    return (alpha + coverage * alpha) >> 8;
}

constexpr uint16_t BlendIntoPixel(uint16_t old, Rgba color, uint32_t alpha) {
    auto blend = [alpha](uint32_t below, uint32_t above) { return (below << 8) + alpha * (above - below); };
    return static_cast<uint16_t>((blend(old >> 8 & 0xF8, color.red) & 0xF800) |
                                 (blend(old >> 3 & 0xFC, color.green) >> 5 & 0x07E0) |
                                 (blend(old << 3 & 0xF8, color.blue) >> 11 & 0x001F));
}

// Paints runs of pixels, clipped to the surface and by a clip mask. Coverage is 0 to 255.
class SurfaceRenderer {
public:
    // The surface must have 16 bits, and outlive this object.
    explicit SurfaceRenderer(PixelBlock& surface) : m_surface(surface) {}

    DrawMode drawMode = DrawMode::copy;  // of solid colours
    // For blendColors. Draw modes are ignored, unless it is kSourceCopy.
    uint32_t rasterOperation = kSourceCopy;
    Rgba operationColor;                // for operations that paint a single colour
    const uint8_t* clipMask = nullptr;  // a byte for each pixel of the surface, row by row without padding

    int32_t width() const { return m_surface.width; }
    int32_t height() const { return m_surface.height; }

    void blendRun(int32_t x, int32_t y, int32_t length, Rgba color, uint8_t coverage);
    void blendSpan(int32_t x, int32_t y, int32_t length, Rgba color, const uint8_t* coverage);
    // Paints each pixel in its own colour. If `coverage` is null, all pixels have the same coverage.
    void blendColors(int32_t x, int32_t y, int32_t length, const Rgba* colors, const uint8_t* coverage,
                     uint8_t constantCoverage);

private:
    PixelBlock& m_surface;
};

}  // namespace kx
