#include "engine/sheet/shapes/preset_forms.h"

#include <cmath>

#include "engine/common/maths.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/preset_shape.h"

namespace kx::sheet {

namespace {

constexpr int32_t kTrapezoidShape = 8;
constexpr double kDrawingDegree = 60000, kBinaryDegree = 0x10000;

std::unique_ptr<xlsShapeBase> CopyOf(const xlsShapeBase& object) {
    xlsEditContext sameSheet(object.sheet(), object.sheet());
    return object.clone(sameSheet);
}

// DrawingML's is narrow at the top.
void TurnTrapezoidOver(xlsShapeBase& shape, const SheetRect& frame) {
    constexpr int32_t kUsualInset = 5400, kDrawingUnits = 100000;
    const double inset = 1.0 * shape.adjusts.values[0].value_or(kUsualInset) / kBinarySquare * frame.width;
    shape.adjusts = {{ToInt(inset * kDrawingUnits / std::max(std::min(frame.width, frame.height), 1))}, true};
    shape.flipVertical = !shape.flipVertical;
    shape.text.rotation = (shape.text.rotation + 180) % 360;
}

// ---- Arcs. In DrawingML the frame contains the whole ellipse, and the angles of the ends are those on the
// screen; in the binary format the frame contains only the sector, and the angles are those before the circle
// is stretched to an ellipse.

// The direction of a vector after it has been stretched.
double Stretched(double degrees, double scaleX, double scaleY) {
    const double radians = DegToRad(degrees);
    return RadToDeg(std::atan2(scaleY * std::sin(radians), scaleX * std::cos(radians)));
}

// Moves the shape to a rectangle relative to the corner of its present frame. Returns false where that would
// begin outside the sheet.
bool Reframe(xlsShapeBase& shape, const ShapeRect& part) {
    const AnchorGrid grid(shape.sheet(), shape.anchor);
    const SheetRect frame = swapIfQuarterTurn(anchorToTwips(grid, shape.anchor), shape.rotation);
    VxPoint centre = shape.fromLocal(frame, VxPoint::fromDoubles(frame.x + (part.left + part.right) / 2,
                                                                 frame.y + (part.top + part.bottom) / 2));
    // The part is as seen, and there the sheet begins at the right.
    if (shape.sheet().window.rightToLeft) centre.x = 2 * frame.x + frame.width - centre.x;
    const double width = part.right - part.left, height = part.bottom - part.top;
    const bool isSideways = IsSideways(shape.rotation);
    shape.frameFromRecord({1.0 * centre.x, 1.0 * centre.y, width, height, shape.rotationBeforeFlips(),
                           shape.flipHorizontal, shape.flipVertical},
                          grid);
    return 2.0 * centre.x >= (isSideways ? height : width) && 2.0 * centre.y >= (isSideways ? width : height);
}

bool FrameWholeEllipse(xlsShapeBase& arc, const SheetRect& frame) {
    const ShapeRect whole = ellipseOfArc(arc.adjusts, frame.width, frame.height);
    const auto seen = [&](size_t index, double otherwise) {
        const std::optional<int32_t> angle = arc.adjusts.values[index];
        const double degrees = Stretched(angle ? *angle / kBinaryDegree : otherwise, whole.right - whole.left,
                                         whole.bottom - whole.top);
        return ToInt(std::round(std::fmod(degrees + 360, 360) * kDrawingDegree));
    };
    arc.adjusts = {{seen(0, -90), seen(1, 0)}, true};
    return Reframe(arc, whole);
}

}  // namespace

std::unique_ptr<xlsShapeBase> asDrawingPreset(const xlsShapeBase& object) {
    if (object.adjusts.inDrawingUnits || !dynamic_cast<const xlsShapePreset*>(&object)) return nullptr;
    std::unique_ptr<xlsShapeBase> shape = CopyOf(object);
    const SheetRect frame = object.frameToSave();
    if (object.kind == kArcShape) return FrameWholeEllipse(*shape, frame) ? std::move(shape) : nullptr;
    if (object.kind == kTrapezoidShape) {
        TurnTrapezoidOver(*shape, frame);
        return shape;
    }
    const auto adjusts = NearestDrawingAdjusts(object.kind, frame.width, frame.height, object.adjusts);
    if (!adjusts) return nullptr;
    shape->adjusts = *adjusts;
    return shape;
}

std::unique_ptr<xlsShapeBase> asBinaryArc(const xlsShapeBase& object) {
    if (object.kind != kArcShape || !object.adjusts.inDrawingUnits) return nullptr;
    std::unique_ptr<xlsShapeBase> arc = CopyOf(object);
    const SheetRect frame = object.frameToSave();
    const auto onCircle = [&](size_t index, double otherwise) {
        const std::optional<int32_t> angle = object.adjusts.values[index];
        const double degrees =
            Stretched(angle ? *angle / kDrawingDegree : otherwise, frame.height, frame.width);
        return ToInt(std::round(degrees * kBinaryDegree));
    };
    arc->adjusts = {{onCircle(0, 270), onCircle(1, 0)}};
    Reframe(*arc, sectorOfArc(arc->adjusts, frame.width, frame.height));
    return arc;
}

}  // namespace kx::sheet
