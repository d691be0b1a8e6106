// Drawing objects that are not sized with their cells keep their size when rows or columns change theirs.
#pragma once

#include <vector>

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

// To be made before the change.
class KeptObjectSizes {
public:
    explicit KeptObjectSizes(xlsSheet& sheet);
    void restore(xlsSSUndoableEdit& edit) const;

private:
    struct Place {
        xlsShapeBase* object;
        SheetRect twips;
        VxPoint cell;
    };

    VxPoint cornerOf(const ShapeAnchor& anchor) const;

    xlsSheet& m_sheet;
    std::vector<Place> m_places;
};

// AutoFit::refitRows, after an edit of cells in these rows.
void refitEditedRows(xlsSheet& sheet, int32_t first, int32_t last, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
