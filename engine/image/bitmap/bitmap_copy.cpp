// Drawing one bitmap into another, scaling and turning.

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/raster_blitter.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "platform/canvas/canvas.h"

namespace kx {

namespace {

// Saturates where the right or bottom edge would overflow.
VxRect RectOfSize(int32_t x, int32_t y, int32_t width, int32_t height) {
    // The sums are made in double because they can exceed 32 bits: 2000000000 + 1000000000 would
    // overflow as int32_t.
    return {x, y, ToInt(double(x) + width), ToInt(double(y) + height)};
}

// Splits a 32-bit picture into colours and a mask. Fully transparent pixels become white.
void SplitOpacity(const PixelBlock& source, PixelBlock& pixels, PixelBlock& mask) {
    // Both targets must be at least as large as the source, pixels with 16 bits and mask with 8
    // bits for each pixel.
    for (int32_t y = 0; y < source.height; ++y) {
        const uint8_t* from = source.row(y);
        for (int32_t x = 0; x < source.width; ++x, from += 4) {
            const int32_t opacity = from[3];
            auto color = [opacity](int32_t value) {
                // The source has its colours multiplied by the opacity, and this divides them
                // again: 64 at opacity 128 gives 64 * 255 / 128 = 127. A value above its opacity
                // would pass 255, as 130 at 128 gives 258, hence the minimum. The test for 0 also
                // prevents a division by zero.
                return static_cast<uint8_t>(opacity == 0 ? 255 : std::min(value * 255 / opacity, 255));
            };
            pixels.row16(y)[x] = NearestRgb565(color(from[0]), color(from[1]), color(from[2]));
            mask.row(y)[x] = static_cast<uint8_t>(opacity);
        }
    }
}

}  // namespace

// The common guard of the drawing methods. True means that both bitmaps have pixels, not that
// anything was drawn, since the result of draw is not used. Only the source's mask is handed over;
// the mask of this bitmap stays as it was.
template <typename Draw>
bool EngineBitmap::drawFrom(const EngineBitmap& source, Draw draw) {
    if (!m_pixels || !source.m_pixels) return false;
    draw(*m_pixels, *source.m_pixels, source.m_mask.get());
    return true;
}

bool EngineBitmap::copyFrom(int32_t x, int32_t y, const EngineBitmap& source, int32_t srcX, int32_t srcY,
                            int32_t width, int32_t height) {
    return drawFrom(source, [&](PixelBlock& to, const PixelBlock& from, const PixelBlock* mask) {
        // Compares the copied area with the target only. A 200 by 80 source copied into a 100 by
        // 80 target passes this test, so the source's size is compared separately below.
        bool isWhole = x == 0 && y == 0 && srcX == 0 && srcY == 0 && PixelSize{width, height} == to.size();
        if (mask) {
            DibMaskedCopy(to, x, y, from, srcX, srcY, width, height, *mask);
        } else if (isWhole && from.size() == to.size() && from.bitCount == to.bitCount) {
            // Pixels of a palette bitmap are indices, so the palette has to come along. That is
            // possible only because the whole picture is replaced; after a partial copy the
            // remaining old indices would show the new colours.
            to.palette = from.palette;
            DibCopyRows(to, from);
        } else {
            DibCopyRect(to, x, y, from, srcX, srcY, width, height);
        }
    });
}

bool EngineBitmap::stretchFrom(int32_t x, int32_t y, int32_t width, int32_t height,
                               const EngineBitmap& source, int32_t srcX, int32_t srcY, int32_t srcWidth,
                               int32_t srcHeight) {
    return drawFrom(source, [&](PixelBlock& to, const PixelBlock& from, const PixelBlock* mask) {
        DibStretchDraw(to, RectOfSize(x, y, width, height), to.bounds(), from,
                       RectOfSize(srcX, srcY, srcWidth, srcHeight), mask);
    });
}

bool EngineBitmap::drawScaledFrom(const VxRect& image, const EngineBitmap& source, const VxRect& clip) {
    return drawFrom(source, [&](PixelBlock& to, const PixelBlock& from, const PixelBlock* mask) {
        DibDrawScaled(to, image, clip, from, mask);
    });
}

bool EngineBitmap::maskedCopyFrom(const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                                  const EngineBitmap& source) {
    return drawFrom(source, [&](PixelBlock& to, const PixelBlock& from, const PixelBlock* mask) {
        DibDrawScaledClip2(to, image, clip1, clip2, from, mask);
    });
}

bool EngineBitmap::copyFromClipped(int32_t x, int32_t y, const VxRect* clip1, const VxRect* clip2,
                                   const EngineBitmap& source) {
    // The rectangle has the source's own size, so the scaling path draws it unscaled and supplies
    // the two clips.
    return maskedCopyFrom(RectOfSize(x, y, source.width(), source.height()), clip1, clip2, source);
}

bool EngineBitmap::resize(int32_t width, int32_t height) {
    if (!acceptsBlocks() || !m_pixels || isBorrowed()) return false;
    if (getSize() == PixelSize{width, height}) return true;
    // Pixels and mask are both made before either is replaced, so a failure leaves the bitmap
    // unchanged.
    ScaledImage scaled = ScaleToNew(*m_pixels, {width, height}, m_mask.get());
    if (!scaled) return false;
    setPixels(std::move(scaled.pixels), Ownership::owned, m_locked);
    setMask(std::move(scaled.mask));
    return true;
}

bool EngineBitmap::scaledCopyTo(int32_t width, int32_t height, EngineBitmap& target) const {
    if (!target.acceptsBlocks() || !m_pixels || width < 1 || height < 1) return false;
    if (getSize() == PixelSize{width, height}) return target.assignPixels(*this);
    ScaledImage scaled = ScaleImageFiltered(*m_pixels, {width, height}, m_mask.get());
    if (!scaled) return false;
    // The target takes over the lock state of this bitmap, not its own earlier one.
    target.setPixels(std::move(scaled.pixels), Ownership::owned, m_locked);
    target.setMask(std::move(scaled.mask));
    return true;
}

bool EngineBitmap::rotateInPlace(int32_t angle, EngineBitmap* scratch) {
    if (!m_pixels || m_locked) return false;
    // The mask is turned into a new block first, while nothing has changed yet. It replaces the
    // old one only after the pixels have been turned, so a failure at either step does not pair
    // turned pixels with an unturned mask.
    PixelBlockPtr turnedMask = m_mask ? DibRotated(*m_mask, angle) : nullptr;
    if (m_mask && !turnedMask) return false;
    if (!DibRotateInPlace(*m_pixels, angle, scratch ? scratch->m_pixels.get() : nullptr)) return false;
    if (turnedMask) setMask(std::move(turnedMask));
    // A quarter turn exchanges the sides, so 300 by 200 becomes 200 by 300; a half turn keeps
    // them.
    if (m_fullSize && angle != 180) std::swap(m_fullSize->width, m_fullSize->height);
    return true;
}

std::unique_ptr<EngineBitmap> EngineBitmap::rotatedCopy(int32_t angle) const {
    // Null also stands for an angle of 0, so a caller has to handle that case itself and cannot
    // take null as a failure alone.
    if (!m_pixels || angle == 0) return nullptr;
    auto copy = std::make_unique<EngineBitmap>();
    if (angle == 90 || angle == 180 || angle == 270) {
        copy->setPixels(DibRotated(*m_pixels, angle));
        // This must follow setPixels, because an opaque mask takes its size from the turned
        // pixels. Either way the copy has a mask, as it does after a free rotation.
        copy->setMask(m_mask ? DibRotated(*m_mask, angle)
                             : DibCreateMask(copy->width(), copy->height(), MaskFill::opaque));
        return copy->hasPixels() && copy->mask() ? std::move(copy) : nullptr;
    }

    const double c = std::fabs(CosApprox(DegToRad(angle))), s = std::fabs(SinApprox(DegToRad(angle)));
    // The box that encloses the turned picture. For 100 by 50 at 30 degrees it is 100 * 0.866 + 50
    // * 0.5 = 111.6 wide and 50 * 0.866 + 100 * 0.5 = 93.3 high, before ToInt. The absolute values
    // above keep both sums positive at angles whose sine or cosine is negative.
    const PixelSize turned{ToInt(width() * c + height() * s), ToInt(height() * c + width() * s)};
    // Drawn with 32 bits so that colour and opacity are turned together; SplitOpacity then parts
    // them into the 16-bit pixels and the mask of the copy.
    PixelBlockPtr drawn = DibCreateEngine(turned.width, turned.height, 32, DeepPixels::kept);
    PixelBlockPtr source = m_mask ? PremultiplyWithMask(*m_pixels, *m_mask, m_pixels->bounds()) : m_pixels;
    if (!drawn || !source || !copy->createWithMask(turned.width, turned.height)) return nullptr;

    Canvas canvas(drawn);
    // The steps apply to the picture in reverse order: its centre is moved to the origin, it is
    // turned there, and the origin is moved to the centre of the new box. In another order it
    // would swing around a corner and partly leave the box.
    canvas.translate(turned.width / 2.0, turned.height / 2.0);
    canvas.rotate(angle);
    canvas.translate(-width() / 2.0, -height() / 2.0);
    canvas.drawBitmap(source, {});
    SplitOpacity(*drawn, *copy->m_pixels, *copy->m_mask);
    return copy;
}

}  // namespace kx
