// A drawing object with an outline of its own.
#pragma once

#include <variant>

#include "engine/shape/geometry/shape_geometry.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsShapeScribble final : public xlsShapeBase {
public:
    // The side of the square that the points of setPolygonPoints are in.
    static constexpr int32_t kPolygonBox = 16384;

    // Another type means a preset whose outline was given explicitly in the file.
    explicit xlsShapeScribble(xlsSheet& sheet, int32_t shapeType = kFreeformShape)
        : xlsShapeBase(sheet, shapeType) {}

    // As XLS or as XLSX files define it. Copies share it. Without one nothing is drawn.
    std::variant<std::shared_ptr<const CustomGeometry>, std::shared_ptr<const ShapeDefinition>> geometry;
    // False, and nothing changes, where a point lies outside the box.
    bool setPolygonPoints(std::span<const VxPoint> points, bool closed);

    ObjectType getObjType() const override {
        return kind == kFreeformShape ? ObjectType::polygon : ObjectType::drawing;
    }
    ShapeGeometry buildOutline(int32_t width, int32_t height) const override;
    bool hitTest(const SheetRect& frame, VxPoint point) const override;

private:
    std::unique_ptr<xlsShapeBase> copy(xlsEditContext&) const override {
        return std::make_unique<xlsShapeScribble>(*this);
    }
};

}  // namespace kx::sheet
