/*
 * Widens columns in a fixed order: the old column runs are remembered for undo and object sizes
 * captured before the fit changes any width.
 */
#include "engine/sheet/edit/room_for_numbers.h"

#include "engine/sheet/edit/kept_object_sizes.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

void makeRoomForNumbers(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit) {
    edit.rememberValue(sheet, sheet.colRuns);
    const KeptObjectSizes objects(sheet);
    AutoFit(sheet).widenForNumbers(cells);
    objects.restore(edit);
}

}  // namespace kx::sheet
