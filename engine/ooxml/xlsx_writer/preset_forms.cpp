/*
 * Turns a preset shape whose adjustments are not yet in drawing units into a clone that measures
 * as DrawingML does, and leaves the original untouched. A trapezoid is turned over with its inset
 * worked out anew, while other kinds take the adjustments that are found nearest to their own. An
 * arc also gets a larger frame, which depends on its old adjustments, so these are replaced last.
 */
#include "engine/ooxml/xlsx_writer/preset_forms.h"

#include "engine/shape/geometry/group_transform.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/preset_shape.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

constexpr int32_t kTrapezoidShape = 8;

// DrawingML's is narrow at the top.
void TurnTrapezoidOver(xlsShapeBase& shape, const SheetRect& frame) {
    constexpr int32_t kUsualInset = 5400, kDrawingUnits = 100000;
    const double inset = 1.0 * shape.adjusts.values[0].value_or(kUsualInset) / kBinarySquare * frame.width;
    // The inset is measured against the shorter side here, not the width: 500 in a frame of 2000
    // by 1000 gives 500 * 100000 / 1000 = 50000. The 1 keeps an empty frame from dividing by zero.
    shape.adjusts = {{ToInt(inset * kDrawingUnits / std::max(std::min(frame.width, frame.height), 1))}, true};
    shape.flipVertical = !shape.flipVertical;
    // The text makes a half turn along with the flip; 270 becomes 450 % 360 = 90.
    shape.text.rotation = (shape.text.rotation + 180) % 360;
}

// DrawingML's has the whole ellipse in its frame. False where that would begin before the sheet does.
bool FrameWholeEllipse(xlsShapeBase& shape, const SheetRect& frame) {
    const ShapeRect whole = ellipseOfArc(shape.adjusts, frame.width, frame.height);
    const VxPoint centre =
        shape.fromLocal(frame, VxPoint::fromDoubles(frame.x + (whole.left + whole.right) / 2,
                                                    frame.y + (whole.top + whole.bottom) / 2));
    const double width = whole.right - whole.left, height = whole.bottom - whole.top;
    const bool isSideways = IsSideways(shape.rotation);
    // Twice the centre against the full extent tells whether an edge falls below zero: a centre at
    // 300 with a width of 800 would begin at -100. A sideways shape covers its height across the
    // sheet. Nothing has been changed yet when this fails.
    if (2.0 * centre.x < (isSideways ? height : width) || 2.0 * centre.y < (isSideways ? width : height))
        return false;
    shape.frameFromRecord({1.0 * centre.x, 1.0 * centre.y, width, height, shape.rotationBeforeFlips(),
                           shape.flipHorizontal, shape.flipVertical});
    return true;
}

}  // namespace

std::unique_ptr<xlsShapeBase> InDrawingUnits(const xlsShapeBase& object) {
    if (object.adjusts.inDrawingUnits || !dynamic_cast<const xlsShapePreset*>(&object)) return nullptr;
    xlsEditContext sameSheet(object.sheet(), object.sheet());
    std::unique_ptr<xlsShapeBase> shape = object.clone(sameSheet);
    const SheetRect frame = object.frameInTwips();
    if (object.kind == kTrapezoidShape) {
        TurnTrapezoidOver(*shape, frame);
        return shape;
    }
    const auto adjusts = NearestDrawingAdjusts(object.kind, frame.width, frame.height, object.adjusts);
    if (!adjusts || (object.kind == kArcShape && !FrameWholeEllipse(*shape, frame))) return nullptr;
    shape->adjusts = *adjusts;
    return shape;
}

}  // namespace kx::xlsx::writer
