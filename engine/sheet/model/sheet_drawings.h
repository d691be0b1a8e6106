// The interface through which a sheet owns its shapes, pictures and charts. Their list (sheet/shapes)
// implements it, and is also a ReferenceHolder of the formula engine, so that they move with inserted and
// deleted cells.
#pragma once

#include <memory>
#include <vector>

namespace kx::sheet {

class xlsEditContext;
class xlsShapeBase;
class xlsSheet;

class SheetDrawings {
public:
    virtual ~SheetDrawings() = default;

    // For a copy of the sheet, which may be in another workbook.
    virtual std::unique_ptr<SheetDrawings> cloneFor(xlsSheet& target, xlsEditContext& context) const = 0;
    // Whether they move with the cells of the workbook, as they do from the start. Not while their sheet is
    // taken out of it, and may be put back.
    virtual void setFollowing(bool on) = 0;
    // After a recalculation.
    virtual void valuesChanged() = 0;
    // Those that are marked as selected.
    virtual std::vector<xlsShapeBase*> selectedObjects() const = 0;
};

}  // namespace kx::sheet
