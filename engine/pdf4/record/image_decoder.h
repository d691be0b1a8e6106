// Decodes the samples of an image into a bitmap.
//
// An image that is much finer than the page can ever show, or too large to keep, is scaled down while it is
// read. Returns null if there is no memory even for that.
#pragma once

#include <functional>

#include "engine/image/bitmap/pixel_block.h"

class GfxImageColorMap;
class Stream;

namespace kx::pdf {

struct ImageSamples {
    ::Stream* stream = nullptr;
    int32_t width = 0;
    int32_t height = 0;
    GfxImageColorMap* colours = nullptr;  // null for a stencil
    bool isInverted = false;              // a stencil that marks where its samples are 1
    const int* colourKey = nullptr;  // for each component the lowest and highest value that is transparent
};

class ScaledJpeg;

class ImageDecoder {
public:
    // `shown` is the size on the page in base units. `betweenRows` is called regularly for progress and
    // yielding, and may throw.
    ImageDecoder(PixelSize shown, std::function<void()> betweenRows)
        : m_shown(shown), m_betweenRows(std::move(betweenRows)) {}

    // How many samples in each direction are averaged into one pixel.
    int32_t reductionOf(const ImageSamples& image) const;

    // The bitmap has a palette, or is in RGB 565, or has 32 bits if there is a colour key.
    PixelBlockPtr decodeImage(const ImageSamples& image) const;
    PixelBlockPtr decodeTo32Bits(const ImageSamples& image) const { return decodeColours(image, 32); }
    // A stencil, or the grey values of a soft mask, as opacities.
    PixelBlockPtr decodeMask(const ImageSamples& image) const;

private:
    PixelBlockPtr decodeIndexed(const ImageSamples& image) const;
    PixelBlockPtr decodeColours(const ImageSamples& image, int32_t bitCount) const;
    template <typename Row>
    void forEachRow(const ImageSamples& image, Row row) const;
    template <typename Row>
    void forEachRow(ScaledJpeg& image, Row row) const;

    PixelSize m_shown;
    std::function<void()> m_betweenRows;
};

}  // namespace kx::pdf
