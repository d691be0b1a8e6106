/*
 * Fills a new block row by row from a Resampler, which combines the source with one set of weights
 * for each axis. Both picture functions go through Scale, which averages along a shrinking axis
 * and lets the caller choose the filter for a growing one, the dithering and the pauses. A
 * separate mask travels as the fourth channel of the same rows and so stays aligned with the
 * colours.
 */
#include "engine/image/bitmap/scale_image.h"

#include <algorithm>
#include <cstring>

#include "engine/common/task/task.h"

namespace kx {

namespace {

using WeightsOf = AxisWeights (*)(int32_t source, int32_t target, int32_t from, int32_t to);

// Each axis decides for itself: from 100x20 to 50x40, the width is averaged and the height uses
// `growing`. Equal lengths count as shrinking.
AxisWeights WholeAxis(int32_t source, int32_t target, WeightsOf growing) {
    return target <= source ? BuildBoxWeights(source, target, 0, target) : growing(source, target, 0, target);
}

// Takes the nearest RGB 565 colour and passes the difference on to the next pixel. Flat areas stay flat.
class RowDitherer {
public:
    uint16_t next(uint8_t red, uint8_t green, uint8_t blue) {
        uint8_t r = wanted(red, m_lost[0]), g = wanted(green, m_lost[1]), b = wanted(blue, m_lost[2]);
        uint16_t pixel = NearestRgb565(r, g, b);
        PaletteColor shown = FullRgb565ToBgr(pixel);
        // The loss is measured from r, which already contains the earlier loss, so small
        // differences add up until they change a pixel.
        m_lost[0] = r - shown.red;
        m_lost[1] = g - shown.green;
        m_lost[2] = b - shown.blue;
        return pixel;
    }

private:
    // 250 with a loss of 9 gives 255; without the limits the cast would wrap 259 to 3.
    static uint8_t wanted(int32_t value, int32_t lost) {
        return static_cast<uint8_t>(std::clamp(value + lost, 0, 255));
    }

    int32_t m_lost[3] = {};
};

ScaledImage Scale(const PixelBlock& source, PixelSize size, const PixelBlock* mask, WeightsOf growing,
                  bool dither, ScalingPauses pauses = ScalingPauses::none) {
    constexpr int32_t kRowsAtOnce = 64;
    // The mask is read at the source's coordinates, so it may be larger but not smaller.
    if (mask && (mask->width < source.width || mask->height < source.height)) return {};
    const bool isDeep = source.bitCount == 32;
    ScaledImage scaled{DibCreateEngine(size.width, size.height, isDeep ? 32 : 16, DeepPixels::kept), nullptr};
    if (mask) scaled.mask = DibCreateMask(size.width, size.height, MaskFill::opaque);
    if (!scaled.pixels || (mask && !scaled.mask)) return {};

    Resampler rows(source, mask, MaskUse::apart, {0, 0, source.width, source.height},
                   WholeAxis(source.width, size.width, growing),
                   WholeAxis(source.height, size.height, growing), 0, size.width);
    for (int32_t y = 0; y < size.height; ++y) {
        const ChannelRow& row = rows.row(y);
        const uint8_t *red = row[0], *green = row[1], *blue = row[2];
        uint16_t* out = scaled.pixels->row16(y);
        if (isDeep) {
            uint8_t* bytes = scaled.pixels->row(y);
            for (int32_t x = 0; x < size.width; ++x, bytes += 4) {
                bytes[0] = red[x];
                bytes[1] = green[x];
                bytes[2] = blue[x];
                bytes[3] = row[3][x];
            }
        } else if (dither) {
            // A new one for each row, so no loss passes from the end of one row to the start of
            // the next.
            RowDitherer ditherer;
            for (int32_t x = 0; x < size.width; ++x) out[x] = ditherer.next(red[x], green[x], blue[x]);
        } else {
            for (int32_t x = 0; x < size.width; ++x) out[x] = NearestRgb565(red[x], green[x], blue[x]);
        }
        if (mask) std::memcpy(scaled.mask->row(y), row[3], size.width);
        // The first pause comes after row 0, the next after row 64. Source and mask must stay
        // alive and unchanged meanwhile, as later rows still need them.
        if (pauses == ScalingPauses::betweenRows && y % kRowsAtOnce == 0) YieldToNextTask();
    }
    return scaled;
}

}  // namespace

ScaledImage ScaleToNew(const PixelBlock& source, PixelSize size, const PixelBlock* mask) {
    return Scale(source, size, mask, LinearWeights, false);
}

ScaledImage ScaleImageFiltered(const PixelBlock& source, PixelSize size, const PixelBlock* mask,
                               ScalingPauses pauses) {
    // One growing axis is enough to turn the dithering off. Sources of 32 bits ignore it.
    const bool isShrunk = size.width <= source.width && size.height <= source.height;
    return Scale(source, size, mask, TentWeights, isShrunk, pauses);
}

PixelBlockPtr ScaleMaskFiltered(const PixelBlock& mask, PixelSize size) {
    if (mask.bitCount == 1) {
        PixelBlockPtr bytes = DibCreateMask(mask.width, mask.height, MaskFill::transparent);
        if (!bytes) return nullptr;
        for (int32_t y = 0; y < mask.height; ++y) {
            for (int32_t x = 0; x < mask.width; ++x) {
                // The leftmost pixel is the highest bit: x = 10 tests 0x20 in byte 1. Clear bits
                // need no write, as the block starts transparent.
                if (mask.row(y)[x / 8] & 0x80 >> x % 8) bytes->row(y)[x] = 255;
            }
        }
        return ScaleMaskFiltered(*bytes, size);
    }
    PixelBlockPtr scaled =
        mask.bitCount == 8 ? DibCreateMask(size.width, size.height, MaskFill::opaque) : nullptr;
    if (!scaled) return nullptr;
    // The mask takes the place of the picture here, so its values come out in channel 0.
    Resampler rows(mask, nullptr, MaskUse::apart, {0, 0, mask.width, mask.height},
                   TentWeights(mask.width, size.width, 0, size.width),
                   TentWeights(mask.height, size.height, 0, size.height), 0, size.width);
    for (int32_t y = 0; y < size.height; ++y) std::memcpy(scaled->row(y), rows.row(y)[0], size.width);
    return scaled;
}

}  // namespace kx
