/*
 * Compares only the last column with the limit for this workbook's files; rows are not checked.
 */
#include "engine/sheet/model/within_file.h"

#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

bool isWithinFile(const xlsSheet& sheet, const xlsCellRange& range) {
    return range.spansAllColumns() || range.lastCol < columnsOfFile(sheet.workbook());
}

}  // namespace kx::sheet
