// Straight lines and connectors. A line runs from the top left corner of its frame to the bottom right one,
// so its direction is given by its flips.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsShapeLine final : public xlsShapeBase {
public:
    xlsShapeLine(xlsSheet& sheet, int32_t shapeType);

    ObjectType getObjType() const override;
    xlsAnchorRect getAnchorPosition() const override;
    bool setAnchorPosition(const xlsAnchorRect& position) override;
    bool hitTest(const SheetRect& frame, VxPoint point) const override;
    std::span<const FrameHandle> handles() const override;

private:
    std::unique_ptr<xlsShapeBase> copy(xlsEditContext&) const override {
        return std::make_unique<xlsShapeLine>(*this);
    }
};

}  // namespace kx::sheet
