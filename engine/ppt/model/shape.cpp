#include "engine/ppt/model/shape.h"

namespace kx::ppt {

namespace {

void Resolve(std::vector<SlideShape>& shapes, const GroupTransform* outer) {
    for (SlideShape& shape : shapes) {
        if (shape.isGroup() && shape.memberSpace) {
            const GroupTransform transform(shape.pose, *shape.memberSpace, outer);
            Resolve(shape.members, &transform);
            shape.memberSpace.reset();
        } else {
            Resolve(shape.members, outer);
        }
        if (!outer) continue;
        shape.pose = outer->apply(shape.pose);
        if (shape.textBox) shape.textBox = outer->apply(*shape.textBox);
    }
}

}  // namespace

ShapeItem SlideShape::toShapeItem() const {
    ShapeItem item(type);
    item.geometry.setDrawingUnits(adjusts.inDrawingUnits);
    for (size_t i = 0; i < adjusts.values.size(); ++i) {
        if (adjusts.values[i]) item.geometry.setAdjust(i, *adjusts.values[i]);
    }
    if (const auto* custom = std::get_if<std::shared_ptr<const CustomGeometry>>(&geometry))
        item.geometry.setCustom(*custom);
    if (const auto* custom = std::get_if<std::shared_ptr<const ShapeDefinition>>(&geometry))
        item.geometry.setCustom(*custom);
    item.setBox(pose.rect());
    item.rotation = pose.degrees;
    item.flipHorizontal = pose.flipH;
    item.flipVertical = pose.flipV;
    item.line = line;
    item.fill = fill;
    item.shadow = shadow;
    item.textEffect = textEffect;
    if (picture) item.framePicture = *picture;
    return item;
}

void ResolveGroups(std::vector<SlideShape>& shapes) { Resolve(shapes, nullptr); }

}  // namespace kx::ppt
