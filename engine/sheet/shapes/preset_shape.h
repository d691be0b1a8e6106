// The drawing objects whose outline is that of their shape type: all but lines, freeforms, pictures and text
// effects.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsShapePreset final : public xlsShapeBase {
public:
    xlsShapePreset(xlsSheet& sheet, int32_t shapeType) : xlsShapeBase(sheet, shapeType) {}

    ObjectType getObjType() const override;
    void draw(Painter& painter, const SheetRect& frame) const override;
    bool hitTest(const SheetRect& frame, VxPoint point) const override;

private:
    std::unique_ptr<xlsShapeBase> copy(xlsEditContext&) const override {
        return std::make_unique<xlsShapePreset>(*this);
    }
};

}  // namespace kx::sheet
