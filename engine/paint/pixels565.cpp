/*
 * Writes runs of colour into rows of 16-bit pixels. A run is first cut to the surface, which also
 * finds its part of the clip mask. Then the coverage of each pixel, reduced by the mask if there
 * is one, decides how far the colour replaces what is there. Plain drawing ends in drawPixel,
 * which knows the draw mode; blendColors goes to combinePixel instead when a raster operation
 * other than copying is set.
 */
#include "engine/paint/pixels565.h"

#include <algorithm>

namespace kx {

namespace {

// Adding 255 before the shift keeps the ends exact: a mask of 255 leaves the coverage as it is, 0
// gives 0, and 1 with 1 still gives 1.
constexpr uint32_t Masked(uint32_t coverage, uint8_t mask) { return (coverage * mask + 255) >> 8; }

// The operators work on int, so `~` also sets the upper bits; the return type cuts them off.
uint16_t Combine(uint32_t operation, uint16_t source, uint16_t below) {
    switch (operation) {
        case kSourceInvert:
            return below ^ source;
        case kSourcePaint:
            return below | source;
        case kSourceAnd:
            return below & source;
        case kMergePaint:
            return ~source | below;
        case kNotSourceCopy:
            return ~source;
        case kNotSourceErase:
            return ~(source | below);
        case kSourceErase:
            return source & ~below;
        case kDestinationInvert:
            return ~below;
        // Also reached by the operations that paint one colour, because combinePixel has already
        // put that colour into the source.
        default:
            return source;
    }
}

constexpr bool PaintsOneColor(uint32_t operation) {
    return operation == kWhiteness || operation == kBlackness || operation == kRawPixel;
}

}  // namespace

SurfaceRenderer::Part SurfaceRenderer::clip(int32_t x, int32_t y, int32_t length) const {
    int32_t first = std::max(x, 0);
    // Added in 64 bits, so that a long run cannot overflow. With x = -3 and length 10 on a wide
    // surface, 3 pixels are skipped and 7 remain.
    int64_t end = std::min<int64_t>(int64_t{x} + length, width());
    if (y < 0 || y >= height() || first >= end) return {};
    const uint8_t* mask = clipMask ? clipMask + size_t(y) * size_t(width()) + first : nullptr;
    return {m_surface.row16(y) + first, mask, first - x, static_cast<int32_t>(end - first)};
}

void SurfaceRenderer::drawPixel(uint16_t& pixel, Rgba color, uint32_t coverage) const {
    uint32_t alpha = EffectiveAlpha(color.alpha, coverage);
    if (alpha == 0) return;
    uint16_t value = alpha == 255 ? color.pixel() : BlendIntoPixel(pixel, color, alpha);
    pixel = drawMode == DrawMode::exclusiveOr ? pixel ^ value : value;
}

void SurfaceRenderer::combinePixel(uint16_t& pixel, Rgba color, uint32_t coverage) const {
    uint32_t alpha = EffectiveAlpha(color.alpha, coverage);
    if (alpha == 0) return;
    // The alpha was taken from the source colour before this, so transparent source pixels stay
    // untouched here too.
    if (PaintsOneColor(rasterOperation)) color = operationColor;
    uint16_t source = alpha == 255 ? color.pixel() : BlendIntoPixel(pixel, color, alpha);
    pixel = Combine(rasterOperation, source, pixel);
}

void SurfaceRenderer::blendRun(int32_t x, int32_t y, int32_t length, Rgba color, uint8_t coverage) {
    Part part = clip(x, y, length);
    uint32_t alpha = EffectiveAlpha(color.alpha, coverage);
    if (part.length == 0 || alpha == 0 || drawMode == DrawMode::nothing) return;

    uint16_t* pixels = part.pixels;
    // With a mask the coverage differs from pixel to pixel; without one the alpha is the same for
    // the whole run, which allows the short loops below.
    if (part.mask) {
        for (int32_t i = 0; i < part.length; ++i) drawPixel(pixels[i], color, Masked(coverage, part.mask[i]));
    } else if (alpha == 255 && drawMode != DrawMode::exclusiveOr) {
        std::fill_n(pixels, part.length, color.pixel());
    } else if (alpha == 255) {
        uint16_t value = color.pixel();
        for (int32_t i = 0; i < part.length; ++i) pixels[i] ^= value;
    } else {
        for (int32_t i = 0; i < part.length; ++i) drawPixel(pixels[i], color, coverage);
    }
}

void SurfaceRenderer::blendSpan(int32_t x, int32_t y, int32_t length, Rgba color, const uint8_t* coverage) {
    Part part = clip(x, y, length);
    if (part.length == 0 || drawMode == DrawMode::nothing) return;
    // The array starts at the unclipped x, so it must move on with the pixels cut off at the left.
    coverage += part.skipped;
    for (int32_t i = 0; i < part.length; ++i) {
        drawPixel(part.pixels[i], color, part.mask ? Masked(coverage[i], part.mask[i]) : coverage[i]);
    }
}

void SurfaceRenderer::blendColors(int32_t x, int32_t y, int32_t length, const Rgba* colors,
                                  const uint8_t* coverage, uint8_t constantCoverage) {
    Part part = clip(x, y, length);
    if (part.length == 0) return;
    bool combines = rasterOperation != kSourceCopy;
    // A raster operation takes precedence over the draw mode, even over `nothing`.
    if (!combines && drawMode == DrawMode::nothing) return;

    colors += part.skipped;
    if (coverage) coverage += part.skipped;
    for (int32_t i = 0; i < part.length; ++i) {
        uint32_t share = coverage ? coverage[i] : constantCoverage;
        if (part.mask) share = Masked(share, part.mask[i]);
        if (combines) {
            combinePixel(part.pixels[i], colors[i], share);
        } else {
            drawPixel(part.pixels[i], colors[i], share);
        }
    }
}

}  // namespace kx
