/*
 * Yields a sheet when the reference's extern sheet entry belongs to an open workbook and its first
 * and last index agree; a reference without such an entry gives null.
 */
#include "engine/sheet/formula/referenced_sheet.h"

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

xlsSheet* namedSheet(const TokenReference& reference) {
    const xlsExternSheet* sheets = reference.externSheet;
    const xlsWorkbook* workbook = sheets ? sheets->book->workbook() : nullptr;
    return workbook && sheets->firstSheet == sheets->lastSheet ? workbook->getSheet(sheets->firstSheet)
                                                               : nullptr;
}

}  // namespace kx::sheet
