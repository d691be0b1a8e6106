/*
 * Stores the direction of a line in its flips. Reading the anchor swaps the ends by the flips, and
 * setting it derives the flips from the order of the ends.
 */
#include "engine/sheet/shapes/line_shape.h"

#include "engine/sheet/shapes/hit_test.h"

namespace kx::sheet {

xlsShapeLine::xlsShapeLine(xlsSheet& sheet, int32_t shapeType) : xlsShapeBase(sheet, shapeType) {
    fill.setFillKind(xlsFillAttr::kNone);
}

ObjectType xlsShapeLine::getObjType() const {
    return kind == kLineShape || kind == kStraightConnectorShape ? ObjectType::line : ObjectType::drawing;
}

xlsShapeBase::xlsAnchorRect xlsShapeLine::getAnchorPosition() const {
    xlsAnchorRect ends = xlsShapeBase::getAnchorPosition();
    if (flipHorizontal) std::swap(ends.x1, ends.x2);
    if (flipVertical) std::swap(ends.y1, ends.y2);
    return ends;
}

bool xlsShapeLine::setAnchorPosition(const xlsAnchorRect& ends) {
    // If the base class refuses the position, the flips must stay as they are.
    if (!xlsShapeBase::setAnchorPosition(ends)) return false;
    // Ends from 90 to 10 set the flip; equal ends clear it.
    flipHorizontal = ends.x1 > ends.x2;
    flipVertical = ends.y1 > ends.y2;
    return true;
}

bool xlsShapeLine::hitTest(const SheetRect& frame, VxPoint point) const {
    // A line has no inside, whatever its fill.
    return hitTestOutline(*this, frame, point, false);
}

std::span<const FrameHandle> xlsShapeLine::handles() const {
    static constexpr FrameHandle kEnds[] = {FrameHandle::topLeft, FrameHandle::bottomRight};
    return kEnds;
}

}  // namespace kx::sheet
