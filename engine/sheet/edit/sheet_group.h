// The sheets whose tabs are selected together: an edit applies to the same cells of each.
#pragma once

#include <vector>

#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

// In the order of their indexes.
using xlsSheetGroup = std::vector<xlsSheet*>;

inline xlsSheetGroup selectedSheetsOf(const xlsWorkbook& workbook) {
    xlsSheetGroup group;
    for (int32_t index : workbook.window.selectedSheets()) {
        if (xlsSheet* sheet = workbook.getSheet(index)) group.push_back(sheet);
    }
    return group;
}

// False where a cell is locked, or the range cuts through an array formula.
inline bool mayChange(const xlsSheetGroup& group, const xlsCellRange& range) {
    return std::ranges::all_of(
        group, [&](const xlsSheet* sheet) { return checkRange(*sheet, range) == RangeVerdict::allowed; });
}

}  // namespace kx::sheet
