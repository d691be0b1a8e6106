/*
 * Draws one object into bitmaps and works out from the pixels how much of it shows through. For
 * dragging, the object is drawn opaque over the painter's surface, which is then averaged with a
 * copy taken beforehand. For a PNG it is drawn twice, on black and on white, and the difference
 * between the two gives each pixel its opacity. Both ways fail quietly: the first draws nothing,
 * the second returns empty bytes.
 */
#include "engine/sheet/shapes/shape_image.h"

#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/paint/raster_painter.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/picture.h"

namespace kx::sheet {

namespace {

constexpr int32_t kDpi = 2 * xlsCharMetrics::kStandardDpi;
constexpr int32_t kLongestSide = 4096;  // pixels

// Each side is limited by itself, so a part with one side beyond the limit changes its
// proportions. A side of 0 becomes 1 pixel.
int32_t SideInPixels(int32_t twips) { return std::clamp(TwipsToPixels(twips, kDpi, 100), 1, kLongestSide); }

// The average of two 5-6-5 pixels.
uint16_t Average(uint16_t a, uint16_t b) {
    constexpr uint16_t kWithoutLowestBits = 0xF7DE;
    // Bits that both share stay, and bits that differ count half. The mask drops the lowest bit of
    // each colour, which the shift would push into its neighbour: 0xFFFF and 0 give 0xF7DE >> 1 =
    // 0x7BEF, which is 15, 31 and 15.
    return static_cast<uint16_t>((a & b) + (((a ^ b) & kWithoutLowestBits) >> 1));
}

bool DrawOn(uint32_t ground, const xlsShapeBase& shape, const SheetRect& seen, PixelSize size,
            EngineBitmap& bitmap) {
    const NoYield noYield;
    RasterPainter canvas;
    if (!bitmap.createWithMask(size.width, size.height) || !canvas.attachBitmap(&bitmap)) return false;
    bitmap.fill(ground);
    // Below 100 once the longest side has been limited: 8192 pixels cut to 4096 give a zoom of 50,
    // so that what scales with the zoom shrinks like the frame.
    const int32_t zoom = MulDivRound(std::max(size.width, size.height), 100,
                                     TwipsToPixels(std::max({seen.width, seen.height, 1}), kDpi, 100));
    const auto toPixels = [&](VxPoint twips) {
        // Maps the far edge to the last pixel and not behind it: in a bitmap 200 pixels wide, the
        // right end of the seen part falls on 199.
        return VxPoint(MulDivRound(twips.x - seen.x, size.width - 1, std::max(seen.width, 1)),
                       MulDivRound(twips.y - seen.y, size.height - 1, std::max(seen.height, 1)));
    };
    const VxRect frame = shape.frameInTwips().corners();
    Painter painter(canvas, shape.sheet().workbook(), kDpi, zoom);
    shape.draw(painter,
               SheetRect::fromCorners({toPixels(frame.topLeft()), toPixels({frame.right, frame.bottom})}));
    return true;
}

// The more a pixel differs between a black and a white ground, the less of it is covered. Leaves the colours
// and opacities in `dark`.
bool MakeClear(EngineBitmap& dark, const EngineBitmap& light) {
    if (!dark.mask()) return false;
    for (int32_t y = 0; y < dark.height(); ++y) {
        uint16_t* colors = dark.pixels()->row16(y);
        const uint16_t* onWhite = light.pixels()->row16(y);
        uint8_t* opacities = dark.mask()->row(y);
        for (int32_t x = 0; x < dark.width(); ++x) {
            const PaletteColor color = FullRgb565ToBgr(colors[x]);
            // Green has six bits in these pixels and the others five, so it gives the finest
            // measure.
            const int32_t ground = FullRgb565ToBgr(onWhite[x]).green - color.green;
            const int32_t opacity = std::clamp(UINT8_MAX - ground, 0, UINT8_MAX);
            const auto full = [&](uint8_t part) {
                // On black a colour is already weakened by its opacity, and this undoes it. Green
                // 64 on black and 191 on white differ by 127, so the opacity is 128 and the full
                // green 64 * 255 / 128 = 127. A wholly clear pixel divides by 1 instead of 0.
                return static_cast<uint8_t>(std::min(part * UINT8_MAX / std::max(opacity, 1), UINT8_MAX));
            };
            opacities[x] = static_cast<uint8_t>(opacity);
            colors[x] = NearestRgb565(full(color.red), full(color.green), full(color.blue));
        }
    }
    return true;
}

}  // namespace

// Drawn opaque and blended afterwards, so that its own parts do not show through each other.
void drawTranslucentImage(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame) {
    EngineBitmap* surface = painter.canvas.bitmap();
    EngineBitmap behind;
    // The copy has to be taken before the shape is drawn, as it holds what will show through.
    if (!surface || !behind.assignPixels(*surface)) return;
    VxRect sides = frame.corners();
    SortCorners(sides.left, sides.top, sides.right, sides.bottom);
    shape.draw(painter, SheetRect::fromCorners(sides));
    for (int32_t y = 0; y < surface->height(); ++y) {
        uint16_t* row = surface->pixels()->row16(y);
        // The whole surface can be averaged, because a pixel that the shape left alone equals its
        // copy and comes out unchanged.
        std::transform(row, row + surface->width(), behind.pixels()->row16(y), row, Average);
    }
}

SharedBytes drawShapeAsPng(const xlsShapeBase& shape, const SheetRect& seen) {
    constexpr uint32_t kBlack = 0, kWhite = 0xFFFFFF;
    const PixelSize size{SideInPixels(seen.width), SideInPixels(seen.height)};
    EngineBitmap dark, light;
    if (!DrawOn(kBlack, shape, seen, size, dark) || !DrawOn(kWhite, shape, seen, size, light) ||
        !MakeClear(dark, light))
        return {};
    return SharedBytes(dark.encodeToBuffer(kFormatPng));
}

}  // namespace kx::sheet
