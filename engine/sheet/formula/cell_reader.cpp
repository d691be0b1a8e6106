/*
 * Reads whole areas for formulas, as an array or through shortcuts that spare repeated reads.
 * findIndex and findColumnSum keep one entry per sheet and column in the reader, so formulas that
 * share a reader profit from each other. Both give null for short or wide areas and once the chain
 * has found a circular reference; the caller then reads the cells itself.
 */
#include "engine/sheet/formula/cell_reader.h"

namespace kx::sheet {

namespace {

constexpr int32_t kFewRows = 32;
// Together the indexes take up to 12 MB.
constexpr size_t kMostIndexedValues = 1 << 19;

}  // namespace

const ColumnIndex* CellReader::findIndex(const SheetArea& area) {
    const auto& [sheet, range, rowsBelow] = area;
    const int32_t lastRow = std::min(range.lastRow, sheet->cells.rowCount() - 1);
    if (range.getColCount() > 1 || lastRow - range.firstRow < kFewRows) return nullptr;
    // In a circular reference the results change as long as it is iterated.
    if (m_chain && m_chain->circularFound()) return nullptr;
    SearchedColumn& column = m_searchedColumns[{sheet, range.firstCol}];
    // The whole column is checked at the 4th search and, if no index comes of it, at the 8th, 16th
    // and so on, so that failed checks stay rare.
    if (!column.index && ++column.searches >= column.searchesBeforeIndex) {
        column.searchesBeforeIndex *= 2;
        if (m_indexedValues < kMostIndexedValues && isCalculated(*sheet, range.firstCol)) {
            // The index covers the whole column, so rows outside the area must be left out by the
            // caller.
            column.index.emplace(*sheet, range.firstCol);
            m_indexedValues += column.index->values().size();
        }
    }
    return column.index ? &*column.index : nullptr;
}

CellReader::ColumnSum* CellReader::findColumnSum(const SheetArea& area) {
    const xlsCellRange& range = area.range;
    if (range.getColCount() > 1 || range.getRowCount() < kFewRows) return nullptr;
    if (m_chain && m_chain->circularFound()) return nullptr;
    const ColumnSum none{range.firstRow, range.firstRow - 1, {}};
    ColumnSum& known = m_columnSums.try_emplace({area.sheet, range.firstCol}, none).first->second;
    // Only a sum that starts at the same row and ends within the area can be extended: after
    // A1:A40, A1:A41 lacks one row, but A1:A39 starts over.
    if (known.firstRow != range.firstRow || known.lastRow > range.lastRow) known = none;
    return &known;
}

// Starts with the last rows, which are calculated last.
bool CellReader::isCalculated(const xlsSheet& sheet, int32_t column) const {
    for (int32_t row = sheet.cells.rowCount() - 1; m_chain && row >= 0; --row) {
        const xlsCell* cell = sheet.getCell(row, column);
        if (cell && cell->hasFormula() && !m_chain->isCalculated(cell->calcMark())) return false;
    }
    return true;
}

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
    // One row after the used ones stands for all the rest: 1000 rows with 10 used take 11 rows
    // here.
    xlsOperandMatrix values(std::min(usedRows + 1, rows), range.getColCount());
    forEachCell(area, [&](int32_t row, int32_t column, const xlsCell& cell) {
        values.element(row - range.firstRow, column - range.firstCol) = cell.value();
    });
    return {std::move(values), rows};
}

}  // namespace kx::sheet
