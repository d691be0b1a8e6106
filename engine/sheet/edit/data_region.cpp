#include "engine/sheet/edit/data_region.h"

#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range) {
    std::optional<xlsCellRange> content;
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
        const xlsCellRange own(row, col);
        if (cell.hasValue() || cell.hasFormula()) content = content.value_or(own).united(own);
    });
    return content ? std::optional(sheet.merged.enclose(*content)) : std::nullopt;
}

std::optional<xlsCellRange> expandToDataRegion(xlsSheet& sheet, xlsCellRange range) {
    const auto hasContent = [&](const xlsCellRange& line) {
        return !line.isInvalid() && !isRangeBlank(sheet, line);
    };
    const auto hasRow = [&](int32_t row) { return hasContent({row, range.firstCol, row, range.lastCol}); };
    const auto hasColumn = [&](int32_t col) { return hasContent({range.firstRow, col, range.lastRow, col}); };
    for (xlsCellRange before = xlsCellRange::unset(); range != before;) {
        before = range;
        while (hasColumn(range.firstCol - 1)) --range.firstCol;
        while (hasColumn(range.lastCol + 1)) ++range.lastCol;
        while (hasRow(range.firstRow - 1)) --range.firstRow;
        while (hasRow(range.lastRow + 1)) ++range.lastRow;
        range = sheet.merged.enclose(range);
    }
    return trimToContent(sheet, range);
}

}  // namespace kx::sheet
