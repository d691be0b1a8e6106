/*
 * Resamples a bitmap through a matrix. PlacePicture maps its rectangle forwards to find the pixels
 * needed, and DrawPicture maps points of each such pixel back into the bitmap. Premultiplied
 * colours are summed with their alpha, whose mean becomes the coverage.
 */
#include "engine/image/font/glyph_picture.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx {

namespace {

// The sum of the colours at several points of the picture.
struct ColorSum {
    uint32_t blue = 0, green = 0, red = 0, alpha = 0;

    void add(const GlyphPicture& picture, CanvasPoint point) {
        const double x = std::floor(point.x) - picture.left, y = std::floor(point.y) - picture.top;
        // Points outside count as transparent, so edges fade: two of four samples on opaque pixels
        // give a coverage of 510 / 4 = 127.
        if (!(x >= 0 && x < picture.width && y >= 0 && y < picture.rows)) return;
        const uint8_t* pixel =
            picture.pixels + (static_cast<size_t>(y) * picture.width + static_cast<size_t>(x)) * 4;
        blue += pixel[0];
        green += pixel[1];
        red += pixel[2];
        alpha += pixel[3];
    }
    uint32_t color() const {
        if (alpha == 0) return 0;
        const auto full = [this](uint32_t sum) {
            // Undoes the premultiplication: a sum of 50 with an alpha of 100 gives 127.
            return static_cast<uint8_t>(std::min(sum * 255 / alpha, 255u));
        };
        return MakeColor(full(red), full(green), full(blue));
    }
};

}  // namespace

GlyphRecord PlacePicture(const GlyphPicture& picture, const CanvasMatrix& matrix) {
    const CanvasRect area =
        matrix.mapRect({1.0 * picture.left, 1.0 * picture.top, 1.0 * picture.left + picture.width,
                        1.0 * picture.top + picture.rows});
    GlyphRecord record;
    // Rounded outwards: an area from 1.2 to 4.5 gets columns 1 to 4. DrawPicture maps back from
    // these values, so they must still count from the baseline then.
    record.left = ToInt(std::floor(area.left));
    record.top = ToInt(std::floor(area.top));
    record.width = ToInt(std::ceil(area.right)) - record.left;
    record.rows = ToInt(std::ceil(area.bottom)) - record.top;
    return record;
}

// Each pixel is the mean of a grid of sample points, whose distance is at most one pixel of the picture.
void DrawPicture(const GlyphPicture& picture, const CanvasMatrix& matrix, GlyphRecord& record) {
    constexpr int32_t kFewest = 2, kMost = 16;
    const std::optional<CanvasMatrix> back = matrix.inverse();
    if (!back) return;
    // Shrinking to a quarter takes 4 x 4 samples. The upper limit of 256 in all keeps a sum times
    // 255 within 32 bits.
    const int32_t count = std::clamp(ToInt(std::ceil(back->meanScale())), kFewest, kMost);
    uint8_t* coverage = record.coverage.get();
    uint32_t* color = record.colors.get();
    for (int32_t y = record.top; y < record.top + record.rows; ++y) {
        for (int32_t x = record.left; x < record.left + record.width; ++x) {
            ColorSum sum;
            for (int32_t i = 0; i < count * count; ++i)
                sum.add(picture, back->map({x + (i % count + 0.5) / count, y + (i / count + 0.5) / count}));
            *coverage++ = static_cast<uint8_t>(sum.alpha / (count * count));
            *color++ = sum.color();
        }
    }
}

}  // namespace kx
