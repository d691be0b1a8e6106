// Where the shapes, pictures and charts of a sheet hang in: their list, on the floor above, derives from
// this. They follow inserted and deleted cells by being a ReferenceHolder of the formula engine.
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

    // For a copy of the sheet, which may lie in another workbook.
    virtual std::unique_ptr<SheetDrawings> cloneFor(xlsSheet& target, xlsEditContext& context) const = 0;
    // After a recalculation.
    virtual void valuesChanged() = 0;
    // Those that are marked as selected.
    virtual std::vector<xlsShapeBase*> selectedObjects() const = 0;
};

}  // namespace kx::sheet
