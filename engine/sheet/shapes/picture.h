// A drawing object that shows one of the workbook's pictures.
#pragma once

#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsShapeImage final : public xlsShapeBase {
public:
    explicit xlsShapeImage(xlsSheet& sheet);
    // For a picture that the user inserts: adds the encoded bytes to the workbook, and places the object at
    // the corner of the cell in the picture's own size. It is not in a list yet. Null for bytes that are not
    // a picture.
    static std::unique_ptr<xlsShapeImage> fromBytes(xlsSheet& sheet, SharedBytes bytes, CellPosition cell);

    int32_t pictureIndex = -1;  // among the workbook's
    RefString pictureName;
    ImageAttributes look;  // cropping, the transparent colour, brightness
    // The preset shape that it is cut to, with the adjust values of the object; kPictureShape for none.
    int32_t form = kPictureShape;

    // For blip_list.h: what a drawing of this size needs of the picture.
    std::optional<PixelSize> neededPixels(PixelSize shown) const;
    // For a picture that is cut to a shape.
    ShapeGeometry buildForm(int32_t width, int32_t height) const;

    ObjectType getObjType() const override { return ObjectType::picture; }
    void draw(Painter& painter, const SheetRect& frame) const override;
    bool hitTest(const SheetRect& frame, VxPoint point) const override;

private:
    std::unique_ptr<xlsShapeBase> copy(xlsEditContext& context) const override;
};

}  // namespace kx::sheet
