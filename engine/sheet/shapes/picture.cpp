/*
 * Keeps a picture as an index into the workbook's list, so that the object itself holds no image
 * data. To draw it, the size on the canvas is worked out first, a bitmap is fetched for that size,
 * and ShapeDrawing gets it either as the picture of the frame or as the fill of a preset shape.
 * The look goes along both ways.
 */
#include "engine/sheet/shapes/picture.h"

#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/hit_test.h"
#include "engine/sheet/shapes/shape_draw.h"

namespace kx::sheet {

xlsShapeImage::xlsShapeImage(xlsSheet& sheet) : xlsShapeBase(sheet, kPictureShape) {
    fill.setFillKind(xlsFillAttr::kNone);
    line.setStyle(kPenNone);
    // followCells then moves the object with its cells, but keeps the number of rows and columns
    // that it spans.
    anchor.placement = Placement::move;
}

std::unique_ptr<xlsShapeImage> xlsShapeImage::fromBytes(xlsSheet& sheet, SharedBytes bytes,
                                                        CellPosition cell) {
    ImageInfo info;
    // Checked before addBlip, so that bytes that are not a picture leave the workbook as it was.
    if (!GetImageInfo(bytes.span(), info)) return nullptr;
    auto picture = std::make_unique<xlsShapeImage>(sheet);
    picture->pictureIndex = sheet.workbook().addBlip({.kind = info.type, .data = std::move(bytes)});
    ShapeAnchor& anchor = picture->anchor;
    anchor.setCorners({xlsCellRange(cell)});
    anchor.size = {PixelsToTwips(info.width, xlsCharMetrics::kStandardDpi, 100),
                   PixelsToTwips(info.height, xlsCharMetrics::kStandardDpi, 100)};
    // Comes last, as the far corner is derived from the first cell and the size set above.
    anchor.setCorners(cornersOf(sheet, anchor));
    return picture;
}

ShapeGeometry xlsShapeImage::buildForm(int32_t width, int32_t height) const {
    return presetGeometry(form, width, height);
}

// A transparent colour is found while the picture is decoded.
std::optional<PixelSize> xlsShapeImage::neededPixels(PixelSize shown) const {
    return look.transparentColor == -1 ? std::optional(SizeBeforeCrop(shown, look.crop)) : std::nullopt;
}

void xlsShapeImage::draw(Painter& painter, const SheetRect& frame) const {
    ShapeDrawing drawing(*this, painter, frame);
    const VxRect place = painter.toCanvas(frame);
    // The corners on the canvas may come in either order, while a size must not be negative.
    const PixelSize size{std::abs(place.right - place.left), std::abs(place.bottom - place.top)};
    EngineBitmap* picture = bitmapOfBlip(painter.workbook, pictureIndex, neededPixels(size));
    if (form == kPictureShape) {
        drawing.item.framePicture.attributes = look;
        drawing.pictures.frame = picture;
    } else {
        drawing.item.geometry = buildForm(drawing.item.box.width(), drawing.item.box.height());
        drawing.item.fill = {.type = ShapeFill::Type::picture};
        drawing.item.fill.picture.attributes = look;
        drawing.pictures.fill = picture;
    }
    drawing.draw();
}

bool xlsShapeImage::hitTest(const SheetRect& frame, VxPoint point) const {
    return hitTestFrameEdge(*this, frame, point, true);
}

std::unique_ptr<xlsShapeBase> xlsShapeImage::copy(xlsEditContext& context) const {
    auto picture = std::make_unique<xlsShapeImage>(*this);
    // The copied index belongs to the source's workbook. Without this step, a copy for another
    // workbook would refer to that one's list with a foreign index.
    picture->pictureIndex = mapBlip(context, pictureIndex);
    return picture;
}

}  // namespace kx::sheet
