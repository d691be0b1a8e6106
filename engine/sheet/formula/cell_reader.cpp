#include "engine/sheet/formula/cell_reader.h"

namespace kx::sheet {

xlsEvaluator CellReader::array(SheetArea area) {
    xlsCellRange& range = area.range;
    if (!FitsInArray(range.getRowCount(), range.getColCount())) {
        const xlsCellRange used = area.sheet->cells.getUsedRange();
        range.lastRow = std::clamp(used.lastRow, range.firstRow, range.lastRow);
        range.lastCol = std::clamp(used.lastCol, range.firstCol, range.lastCol);
        if (!FitsInArray(range.getRowCount(), range.getColCount()))
            return xlsOperandMatrix(1, 1, CellError::Num);
    }
    const int32_t rows = range.getRowCount();
    const int32_t usedRows = std::clamp(area.sheet->cells.rowCount() - range.firstRow, 0, rows);
    xlsOperandMatrix values(std::min(usedRows + 1, rows), range.getColCount());
    forEachCell(area, [&](int32_t row, int32_t column, const xlsCell& cell) {
        values.element(row - range.firstRow, column - range.firstCol) = cell.value();
    });
    return {std::move(values), rows};
}

}  // namespace kx::sheet
