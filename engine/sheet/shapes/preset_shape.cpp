#include "engine/sheet/shapes/preset_shape.h"

#include "engine/sheet/shapes/hit_test.h"

namespace kx::sheet {

ObjectType xlsShapePreset::getObjType() const {
    switch (kind) {
        case kRectangleShape:
        case kRoundRectangleShape:
            return ObjectType::rectangle;
        case kEllipseShape:
            return ObjectType::oval;
        case kArcShape:
            return ObjectType::arc;
        case kTextBoxShape:
            return ObjectType::text;
        default:
            return ObjectType::drawing;
    }
}

bool xlsShapePreset::hitTest(const SheetRect& frame, VxPoint point) const {
    if (kind != kEllipseShape && kind != kArcShape) return xlsShapeBase::hitTest(frame, point);
    return hitTestOutline(*this, frame, point, fill.isVisible() || hasText());
}

}  // namespace kx::sheet
