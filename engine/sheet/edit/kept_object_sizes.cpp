#include "engine/sheet/edit/kept_object_sizes.h"

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

KeptObjectSizes::KeptObjectSizes(xlsSheet& sheet) : m_sheet(sheet) {
    for (const auto& object : xlsDrawingList::objectsOf(sheet)) {
        const ShapeAnchor& anchor = object->anchor;
        // An object that is partly hidden gets its size back with its cells.
        if (anchor.placement == Placement::moveAndSize ||
            sheet.rowRuns.hasHidden(anchor.firstRow, anchor.lastRow) ||
            sheet.colRuns.hasHidden(anchor.firstCol, anchor.lastCol))
            continue;
        m_places.push_back({object.get(), anchorToTwips(sheet, anchor), cornerOf(anchor)});
    }
}

void KeptObjectSizes::restore(xlsSSUndoableEdit& edit) const {
    for (const auto& [object, before, cell] : m_places) {
        SheetRect place = before;
        if (object->anchor.placement == Placement::move) {
            const VxPoint moved = cornerOf(object->anchor);
            place.x += moved.x - cell.x;
            place.y += moved.y - cell.y;
        }
        if (anchorToTwips(m_sheet, object->anchor) == place) continue;
        edit.shapeWillMove(*object);
        object->anchor.setCorners(twipsToAnchor(m_sheet, place));
    }
}

VxPoint KeptObjectSizes::cornerOf(const ShapeAnchor& anchor) const {
    return {static_cast<int32_t>(m_sheet.colRuns.offsetOf(anchor.firstCol)),
            static_cast<int32_t>(m_sheet.rowRuns.offsetOf(anchor.firstRow))};
}

void refitEditedRows(xlsSheet& sheet, int32_t first, int32_t last, xlsSSUndoableEdit& edit) {
    const KeptObjectSizes objects(sheet);
    AutoFit(sheet).refitRows(first, last);
    objects.restore(edit);
}

}  // namespace kx::sheet
