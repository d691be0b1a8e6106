/*
 * Moves the members of groups to their places on the slide, finds where the text of a shape
 * stands, and builds the item that is drawn. Groups are resolved in place, from the outside in,
 * and textPose gives a member's place on the slide only after that. Resolving and both text
 * functions take the turn of the text from TextAngle, so a change there moves all of them
 * together.
 */
#include "engine/ppt/model/shape.h"

#include <utility>

#include "engine/xwp/frame/rotation.h"

namespace kx::ppt {

namespace {

// The text of a vertically flipped shape is upside down.
int32_t TextAngle(const ShapePose& pose) {
    // The remainder keeps its sign, so 360 is added before the last one. With 30 degrees, a
    // horizontal flip gives 330 and a vertical one -30 + 180 + 360 = 510, so 150.
    const int32_t degrees = pose.degrees % 360;
    return ((pose.flipH != pose.flipV ? -degrees : degrees) + (pose.flipV ? 180 : 0) + 360) % 360;
}

void Resolve(std::vector<SlideShape>& shapes, const GroupTransform* outer) {
    for (SlideShape& shape : shapes) {
        if (shape.isGroup() && shape.memberSpace) {
            // Built from the pose before `outer` is applied to it below, as `outer` is passed on
            // separately and would otherwise count twice.
            const GroupTransform transform(shape.pose, *shape.memberSpace, outer);
            Resolve(shape.members, &transform);
            // Marks the members as resolved, so that another call does not move them again.
            shape.memberSpace.reset();
        } else {
            Resolve(shape.members, outer);
        }
        if (outer) {
            shape.pose = outer->apply(shape.pose);
            if (shape.textBox) shape.textBox = outer->apply(*shape.textBox);
        }
        // The flag is cleared so that the angle is subtracted only once. For a shape turned by 90,
        // a rotation of 0 becomes -90, and textPose adds both to 0.
        if (shape.text && std::exchange(shape.text->staysUpright, false))
            shape.text->rotation -= TextAngle(shape.textBox ? *shape.textBox : shape.pose);
    }
}

}  // namespace

uint32_t ShapeFillFormat::mainColor() const {
    return type == Type::pattern                           ? backColor
           : type == Type::solid || type == Type::gradient ? color
                                                           : kNoColor;
}

ShapeFillFormat PlainBackground() { return {{.type = ShapeFill::Type::solid, .color = 0xFFFFFF}}; }

VxRect SlideShape::textRect() const {
    if (textBox) {
        // The box has its own place on the slide. Turning its centre back around that of the shape
        // gives its place in the unturned shape.
        ShapePose upright = *textBox;
        const VxPoint centre = VxPoint::fromDoubles(pose.x, pose.y);
        const VxPoint middle =
            RotatePoint(-TextAngle(pose), centre, VxPoint::fromDoubles(upright.x, upright.y));
        upright.x = middle.x;
        upright.y = middle.y;
        return upright.rect();
    }
    const VxRect box = pose.rect();
    if (type == kRectangle || type == kTextBox) return box;
    const ShapeRect inner = toShapeItem().geometry.outline().text;
    if (inner.left >= inner.right || inner.top >= inner.bottom) return box;
    // For text that is upside down the mirror image is reversed.
    const double left = pose.flipH != pose.flipV ? pose.width - inner.right : inner.left;
    // When mirrored, an area from 100 to 700 in a shape 1000 wide starts at 1000 - 700 = 300.
    return ShapePose::fromDrawingMl(box.left + left, box.top + inner.top, inner.right - inner.left,
                                    inner.bottom - inner.top)
        .rect();
}

ShapePose SlideShape::textPose() const {
    ShapePose place = textBox ? *textBox : ShapePose::ofBox(textRect());
    const int32_t degrees = TextAngle(textBox ? *textBox : pose);
    // The rectangle of an outline belongs to the unturned shape, so its centre must follow the
    // turn. A text box is already in place.
    if (!textBox) {
        const VxPoint middle = RotatePoint(degrees, VxPoint::fromDoubles(pose.x, pose.y),
                                           VxPoint::fromDoubles(place.x, place.y));
        place.x = middle.x;
        place.y = middle.y;
    }
    const int32_t own = text ? text->rotation % 360 + 360 : 0;
    // Sideways text has its lines along the height of the rectangle, so the sides change places.
    if (!textBox && IsSideways(own)) std::swap(place.width, place.height);
    return {place.x, place.y, place.width, place.height, (degrees + own) % 360};
}

bool SlideShape::hasTextShadow() const {
    return shadow.type != ShapeShadowFormat::Type::none && shadow.opacity != 0 &&
           fill.type == ShapeFill::Type::none && !hasBackgroundFill && !line.isVisible();
}

int32_t SlideShape::drawnType() const {
    if (hasPresetGeometry(type) || IsTextEffectShapeType(type)) return type;
    return std::holds_alternative<std::monostate>(geometry) ? kRectangle : kFreeform;
}

ShapeItem SlideShape::toShapeItem() const {
    ShapeItem item(drawnType());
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
