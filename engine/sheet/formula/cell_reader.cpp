#include "engine/sheet/formula/cell_reader.h"

namespace kx::sheet {

xlsOperandMatrix CellReader::matrix(SheetArea area) {
    xlsCellRange& range = area.range;
    if (!FitsInArray(range.getRowCount(), range.getColCount())) {
        const xlsCellRange used = area.sheet->cells.getUsedRange();
        range.lastRow = std::clamp(used.lastRow, range.firstRow, range.lastRow);
        range.lastCol = std::clamp(used.lastCol, range.firstCol, range.lastCol);
        if (!FitsInArray(range.getRowCount(), range.getColCount())) return {1, 1, CellError::Num};
    }
    xlsOperandMatrix values(range.getRowCount(), range.getColCount());
    forEachCell(area, [&](int32_t row, int32_t column, const xlsCell& cell) {
        values.element(row - range.firstRow, column - range.firstCol) = cell.value();
    });
    return values;
}

}  // namespace kx::sheet
