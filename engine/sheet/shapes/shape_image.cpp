#include "engine/sheet/shapes/shape_image.h"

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

constexpr int32_t kDpi = xlsCharMetrics::kStandardDpi;
constexpr int32_t kLongestSide = 4096;  // pixels

int32_t SideInPixels(int32_t twips) { return std::clamp(TwipsToPixels(twips, kDpi, 100), 1, kLongestSide); }

// Null for all that must be drawn.
const xlsShapeImage* UprightPicture(const xlsShapeBase& shape) {
    const bool isUpright = shape.rotation == 0 && !shape.flipHorizontal && !shape.flipVertical;
    return isUpright ? dynamic_cast<const xlsShapeImage*>(&shape) : nullptr;
}

// The average of two 5-6-5 pixels.
uint16_t Average(uint16_t a, uint16_t b) {
    constexpr uint16_t kWithoutLowestBits = 0xF7DE;
    return static_cast<uint16_t>((a & b) + (((a ^ b) & kWithoutLowestBits) >> 1));
}

}  // namespace

// Drawn opaque and blended afterwards, so that its own parts do not show through each other.
void drawTranslucentImage(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame) {
    EngineBitmap* surface = painter.canvas.bitmap();
    EngineBitmap behind;
    if (!surface || !behind.assignPixels(*surface)) return;
    VxRect sides = frame.corners();
    SortCorners(sides.left, sides.top, sides.right, sides.bottom);
    shape.draw(painter, SheetRect::fromCorners(sides));
    for (int32_t y = 0; y < surface->height(); ++y) {
        uint16_t* row = surface->pixels()->row16(y);
        std::transform(row, row + surface->width(), behind.pixels()->row16(y), row, Average);
    }
}

void renderShapeToBitmap(const xlsShapeBase& shape, const SheetRect& seen, EngineBitmap& bitmap) {
    constexpr uint32_t kWhite = 0xFFFFFF;
    RasterPainter canvas;
    if (!canvas.attachBitmap(&bitmap)) return;
    bitmap.fill(kWhite);
    const int32_t zoom = MulDivRound(std::max(bitmap.width(), bitmap.height()), 100,
                                     SideInPixels(std::max(seen.width, seen.height)));
    const auto toPixels = [&](VxPoint twips) {
        return VxPoint(MulDivRound(twips.x - seen.x, bitmap.width() - 1, std::max(seen.width, 1)),
                       MulDivRound(twips.y - seen.y, bitmap.height() - 1, std::max(seen.height, 1)));
    };
    const VxRect frame = shape.frameInTwips().corners();
    Painter painter(canvas, shape.sheet().workbook(), kDpi, zoom);
    shape.draw(painter,
               SheetRect::fromCorners({toPixels(frame.topLeft()), toPixels({frame.right, frame.bottom})}));
}

SheetRect clipImageFrame(const xlsShapeBase& shape) {
    return UprightPicture(shape) ? shape.frameInTwips() : shape.getOuterBounds();
}

std::string exportClipImage(const xlsShapeBase& shape, const std::string& folder) {
    const SheetRect twips = clipImageFrame(shape);
    const PixelSize size{SideInPixels(twips.width), SideInPixels(twips.height)};
    const xlsShapeImage* picture = UprightPicture(shape);
    EngineBitmap shown;
    if (picture) {
        EngineBitmap* source = bitmapOfBlip(shape.sheet().workbook(), picture->pictureIndex);
        if (!source || !preparePictureBitmap(*source, size, picture->look, shown)) return {};
    } else {
        if (!shown.create(size.width, size.height)) return {};
        renderShapeToBitmap(shape, twips, shown);
    }
    const bool isPng = shown.getBitCount() <= 8 || shown.mask();
    const int32_t number = picture ? picture->pictureIndex : shape.objectId;
    const std::string path = folder + (number < 10 ? "/clipimg0" : "/clipimg") + std::to_string(number) +
                             (isPng ? ".png" : ".jpg");
    return shown.saveToFile(path, isPng ? kFormatPng : kFormatJpeg) ? path : std::string();
}

}  // namespace kx::sheet
