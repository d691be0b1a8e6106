/*
 * Draws pictures and tiled fills into the attached block through a Canvas that is set up anew for
 * each draw. A stretch first normalises negative sizes into positive ones plus a mirror flag, then
 * clips the source rectangle, and merges a mask into a premultiplied 32-bit picture if there is
 * one. The target, the clips and the angle are kept between draws, so they must be set before the
 * draws they should affect, and clips add up.
 */
#include "engine/image/bitmap/raster_blitter.h"

#include <cstdlib>

#include "engine/image/bitmap/pixel_copy.h"

namespace kx {

namespace {

// One axis of a draw, normalised to positive sizes.
struct Axis {
    int32_t to;
    int32_t toSize;
    int32_t from;
    int32_t fromSize;
    bool mirrors;

    // A length of -4 from 10 becomes the range from 6 with size 4. Two negative lengths cancel
    // each other out, so only a single one mirrors.
    Axis(int32_t toStart, int32_t toLength, int32_t fromStart, int32_t fromLength)
        : to(toLength < 0 ? toStart + toLength : toStart),
          toSize(std::abs(toLength)),
          from(fromLength < 0 ? fromStart + fromLength : fromStart),
          fromSize(std::abs(fromLength)),
          mirrors((toLength < 0) != (fromLength < 0)) {}
};

CanvasRect ToCanvas(const VxRect& rect) {
    return {double(rect.left), double(rect.top), double(rect.right), double(rect.bottom)};
}

}  // namespace

bool RasterBlitter::attachDib(PixelBlockPtr target) {
    if (!target) return false;
    m_target = std::move(target);
    return true;
}

bool RasterBlitter::supports(int32_t bitCount, bool hasMask) {
    return bitCount == 16 || bitCount == 32 || (bitCount == 8 && hasMask);
}

bool RasterBlitter::stretchClamped(const BlitRect& to, const PixelBlockPtr& source, const BlitRect& from,
                                   const PixelBlockPtr& mask) {
    if (!m_target || !source || !supports(source->bitCount, mask != nullptr)) return false;
    if (to.width == 0 || to.height == 0 || from.width == 0 || from.height == 0) return false;

    const Axis x(to.x, to.width, from.x, from.width), y(to.y, to.height, from.y, from.height);
    const VxRect image(x.to, y.to, x.to + x.toSize, y.to + y.toSize);
    // Only the source is clipped, the destination keeps its size. If 20 columns are requested from
    // a picture 10 wide and drawn 40 wide, the 10 existing ones fill all 40.
    VxRect part = Overlap({x.from, y.from, x.from + x.fromSize, y.from + y.fromSize}, source->bounds());
    if (!HasInside(part)) return false;

    PixelBlockPtr picture = source;
    if (mask) {
        picture = PremultiplyWithMask(*source, *mask, part);
        if (!picture) return false;
        // The merged picture holds nothing but the part, so its coordinates start at 0 again.
        part = picture->bounds();
    }
    prepareCanvas(image, x.mirrors, y.mirrors).drawBitmapRect(picture, part, ToCanvas(image));
    return true;
}

// The destination size is always positive, so a negative size in `from` mirrors the picture.
bool RasterBlitter::copy(int32_t x, int32_t y, const PixelBlockPtr& source, const BlitRect& from,
                         const PixelBlockPtr& mask) {
    return stretchClamped({x, y, std::abs(from.width), std::abs(from.height)}, source, from, mask);
}

bool RasterBlitter::fillWithBitmap(const PixelBlockPtr& source, const VxRect* rect) {
    if (!m_target || !source) return false;
    const VxRect area = rect ? *rect : m_target->bounds();
    if (!HasInside(Overlap(area, m_target->bounds()))) return false;
    CanvasPaint paint;
    paint.shader = MakeBitmapShader({source, source->bounds()});
    // The angle applies here too and turns the filled rectangle about its centre.
    prepareCanvas(area, false, false).drawRect(ToCanvas(area), paint);
    return true;
}

Canvas RasterBlitter::prepareCanvas(const VxRect& drawn, bool mirrorX, bool mirrorY) const {
    Canvas canvas(m_target);
    // Clips are set before the transformation, so they stay upright in target coordinates while
    // the picture turns. They are applied in the order they were added.
    for (const Clip& clip : m_clips) canvas.clipRect(ToCanvas(clip.rect), clip.operation);
    // Halves are kept, so that a rectangle from 10 to 15 turns about 12.5. Adding as double also
    // avoids an integer overflow.
    const double x = (double(drawn.left) + drawn.right) / 2, y = (double(drawn.top) + drawn.bottom) / 2;
    canvas.translate(x, y);
    canvas.rotate(m_angle);
    // Between the two translations, mirroring happens about the centre: with edges at 10 and 20,
    // the left one goes to -5, then 5, and ends at 20.
    canvas.scale(mirrorX ? -1 : 1, mirrorY ? -1 : 1);
    canvas.translate(-x, -y);
    return canvas;
}

// Source and mask share the same coordinates, and the result covers only what lies inside both.
PixelBlockPtr PremultiplyWithMask(const PixelBlock& source, const PixelBlock& mask, const VxRect& part) {
    const VxRect present = Overlap(Overlap(part, source.bounds()), mask.bounds());
    if (!HasInside(present) || mask.bitCount != 8) return nullptr;
    const int32_t width = present.right - present.left, height = present.bottom - present.top;
    PixelBlockPtr merged = DibCreateEngine(width, height, 32, DeepPixels::kept);
    if (!merged) return nullptr;

    Row565Reader reader(source);
    std::vector<uint16_t> pixels(width);
    for (int32_t y = 0; y < height; ++y) {
        const uint8_t* row = source.row(present.top + y) + present.left;
        const uint8_t* opacity = mask.row(present.top + y) + present.left;
        // Depths other than 8 pass through RGB 565, so deeper colours are reduced to 5 or 6 bits
        // per channel.
        if (source.bitCount != 8) reader.read(present.left, present.top + y, width, pixels.data());
        uint8_t* out = merged->row(y);
        for (int32_t x = 0; x < width; ++x, out += 4) {
            const PaletteColor color = source.bitCount == 8 ? source.palette[row[x]] : Rgb565ToBgr(pixels[x]);
            // Red 200 with opacity 128 becomes 25600 / 255 = 100. Rounding down keeps each colour
            // at or below its opacity, as premultiplied pixels require.
            out[0] = static_cast<uint8_t>(color.red * opacity[x] / 255);
            out[1] = static_cast<uint8_t>(color.green * opacity[x] / 255);
            out[2] = static_cast<uint8_t>(color.blue * opacity[x] / 255);
            out[3] = opacity[x];
        }
    }
    return merged;
}

}  // namespace kx
