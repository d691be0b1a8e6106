// The sheets whose tabs are selected together: an edit applies to the same cells of each.
#pragma once

#include <vector>

#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

// In the order of their indexes. The tab of a chart has no cells, so it is only in a group while it is shown.
using xlsSheetGroup = std::vector<xlsSheet*>;

inline xlsSheetGroup selectedSheetsOf(const xlsWorkbook& workbook) {
    xlsSheetGroup group;
    for (int32_t index : workbook.window.selectedSheets()) {
        xlsSheet* sheet = workbook.getSheet(index);
        if (sheet && (sheet->sheetKind == SheetKind::worksheet || index == workbook.window.activeSheet))
            group.push_back(sheet);
    }
    return group;
}

// Returns false where a cell is locked, or a range covers only a part of an array formula.
inline bool checkSelection(const xlsSheetGroup& group, std::span<const xlsCellRange> ranges) {
    for (const xlsSheet* sheet : group) {
        for (const xlsCellRange& range : ranges) {
            if (checkRange(*sheet, range) != RangeVerdict::allowed) return false;
        }
    }
    return true;
}

}  // namespace kx::sheet
