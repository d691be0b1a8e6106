/*
 * Lets the shape type in `kind` decide how an object is reported, drawn and hit. Several types
 * share one object type, and those not named here count as general drawings.
 */
#include "engine/sheet/shapes/preset_shape.h"

#include "engine/sheet/shapes/hit_test.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/shape_draw.h"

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

void xlsShapePreset::draw(Painter& painter, const SheetRect& frame) const {
    ShapeDrawing drawing(*this, painter, frame);
    drawing.draw();
    if (isCalloutWithoutBorder(kind)) drawing.drawDashedFrame();
}

bool xlsShapePreset::hitTest(const SheetRect& frame, VxPoint point) const {
    // The corners of the frame lie outside an ellipse or arc, so these are tested by their
    // outline, with regard to whether a fill or text occupies the inside.
    if (kind != kEllipseShape && kind != kArcShape) return xlsShapeBase::hitTest(frame, point);
    return hitTestOutline(*this, frame, point, fill.isVisible() || hasText());
}

}  // namespace kx::sheet
