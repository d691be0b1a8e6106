/*
 * Writes runs of coloured pixels into one row of a 16-bit surface. Each public method first clips
 * its run to the surface, then moves its per-pixel arrays on by the number of pixels cut off at
 * the left. The shared loop merges coverage, mask and colour alpha into one weight, blends, and
 * lets a callback choose the stored value from the old and blended pixels.
 */
#include "engine/paint/raster/pixels565.h"

#include <algorithm>
#include <cstring>

namespace kx {

namespace {

// The visible part of a run of pixels.
struct Part {
    uint16_t* pixels = nullptr;
    const uint8_t* mask = nullptr;
    // Pixels cut off at the left; callers advance their own arrays by this.
    int32_t skipped = 0;
    int32_t length = 0;
};

// A run wholly outside gives a zero length and null pointers, so the loops do nothing. With x = -3
// and length 10, three pixels are skipped and seven remain.
Part Clip(PixelBlock& surface, const uint8_t* mask, int32_t x, int32_t y, int32_t length) {
    int32_t first = std::max(x, 0);
    // Summed in 64 bits, since x + length could overflow 32.
    int64_t end = std::min<int64_t>(int64_t{x} + length, surface.width);
    if (y < 0 || y >= surface.height || first >= end) return {};
    if (mask) mask += size_t(y) * size_t(surface.width) + size_t(first);
    return {surface.row16(y) + first, mask, first - x, static_cast<int32_t>(end - first)};
}

void FillPixels(uint16_t* pixels, int32_t count, uint16_t pixel) {
    // The multiplication copies the pixel into all four 16-bit lanes: 0x1234 becomes
    // 0x1234123412341234.
    const uint64_t four = pixel * uint64_t{0x0001000100010001};
    for (; count >= 4; count -= 4, pixels += 4) std::memcpy(pixels, &four, sizeof four);
    std::fill_n(pixels, count, pixel);
}

// Paints color(i), covered as far as coverage(i) says. `combine` gets the pixel below, the one painted over
// it, and how much of the colour that took.
template <typename Color, typename Coverage, typename Combine>
void Paint(const Part& part, Color color, Coverage coverage, Combine combine) {
    auto paint = [&](auto coverageAt) {
        for (int32_t i = 0; i < part.length; ++i) {
            Rgba above = color(i);
            uint32_t alpha = EffectiveAlpha(above.alpha, coverageAt(i));
            uint16_t below = part.pixels[i];
            uint16_t blended = BlendIntoPixel(below, above, alpha);
            // Weights are divided by 256, so blending at 255 would fall short: red 248 over 0
            // gives 63240, whose top five bits are 30, not 31. Full alpha therefore takes the
            // colour directly.
            part.pixels[i] = combine(below, alpha == 255 ? above.pixel() : blended, alpha);
        }
    };
    if (part.mask) {
        // Adding 255 keeps full coverage under a full mask: (255 * 255 + 255) >> 8 is 255, and
        // zero stays zero.
        paint([&](int32_t i) { return (coverage(i) * part.mask[i] + 255) >> 8; });
    } else {
        paint(coverage);
    }
}

template <typename Color, typename Coverage>
void Paint(const Part& part, Color color, Coverage coverage, DrawMode mode) {
    if (mode == DrawMode::exclusiveOr) {
        Paint(part, color, coverage, [](uint16_t below, uint16_t above, uint32_t alpha) -> uint16_t {
            // At zero alpha the blend equals the old pixel, and XOR with itself would turn it
            // black.
            return alpha == 0 ? below : below ^ above;
        });
    } else if (mode != DrawMode::nothing) {
        // Without any alpha a pixel blends to itself.
        Paint(part, color, coverage, [](uint16_t, uint16_t above, uint32_t) { return above; });
    }
}

uint16_t Combine(uint32_t operation, uint16_t below, uint16_t above) {
    switch (operation) {
        case kSourceInvert:
            return below ^ above;
        case kSourcePaint:
            return below | above;
        case kSourceAnd:
            return below & above;
        case kMergePaint:
            return ~above | below;
        case kNotSourceCopy:
            return ~above;
        case kNotSourceErase:
            return ~(above | below);
        case kSourceErase:
            return above & ~below;
        case kDestinationInvert:
            return ~below;
        default:
            // Also reached by the single-colour operations, whose colour has already been
            // substituted.
            return above;
    }
}

}  // namespace

void SurfaceRenderer::blendRun(int32_t x, int32_t y, int32_t length, Rgba color, uint8_t coverage) {
    Part part = Clip(m_surface, clipMask, x, y, length);
    // Only here does the result not depend on the old pixels, so they can be overwritten without
    // reading.
    if (!part.mask && drawMode == DrawMode::copy && EffectiveAlpha(color.alpha, coverage) == 255) {
        FillPixels(part.pixels, part.length, color.pixel());
        return;
    }
    Paint(
        part, [=](int32_t) { return color; }, [=](int32_t) { return uint32_t{coverage}; }, drawMode);
}

void SurfaceRenderer::blendSpan(int32_t x, int32_t y, int32_t length, Rgba color, const uint8_t* coverage) {
    Part part = Clip(m_surface, clipMask, x, y, length);
    coverage += part.skipped;
    Paint(
        part, [=](int32_t) { return color; }, [=](int32_t i) { return uint32_t{coverage[i]}; }, drawMode);
}

void SurfaceRenderer::blendColors(int32_t x, int32_t y, int32_t length, const Rgba* colors,
                                  const uint8_t* coverage, uint8_t constantCoverage) {
    Part part = Clip(m_surface, clipMask, x, y, length);
    colors += part.skipped;
    if (coverage) coverage += part.skipped;
    auto coverageAt = [=](int32_t i) -> uint32_t { return coverage ? coverage[i] : constantCoverage; };
    if (rasterOperation == kSourceCopy) {
        Paint(
            part, [=](int32_t i) { return colors[i]; }, coverageAt, drawMode);
        return;
    }
    bool isOneColor =
        rasterOperation == kWhiteness || rasterOperation == kBlackness || rasterOperation == kRawPixel;
    Rgba oneColor = operationColor;
    auto colorAt = [=](int32_t i) {
        // Keeps the alpha of each source pixel, so transparent ones stay unpainted.
        return isOneColor ? Rgba{oneColor.red, oneColor.green, oneColor.blue, colors[i].alpha} : colors[i];
    };
    auto combine = [operation = rasterOperation](uint16_t below, uint16_t above, uint32_t alpha) {
        // Without this test, inverting operations would change pixels that nothing covers.
        return alpha == 0 ? below : Combine(operation, below, above);
    };
    Paint(part, colorAt, coverageAt, combine);
}

}  // namespace kx
