// All cells that formulas read are read through this class. During a calculation it reports each formula cell
// that is read to the chain, which checks whether the cell is already calculated.
#pragma once

#include <map>

#include "engine/sheet/formula/calc_chain.h"
#include "engine/sheet/formula/column_index.h"
#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/formula/summation.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

// An array may take 64 MB.
constexpr bool FitsInArray(int64_t rows, int64_t columns) { return rows * columns <= 4 * 1024 * 1024; }

class CellReader {
public:
    // Without a chain, all present results are used.
    explicit CellReader(CalcChain* chain = nullptr) : m_chain(chain) {}

    const xlsOperand& value(const xlsSheet& sheet, int32_t row, int32_t column) {
        static const xlsOperand empty;
        const xlsCell* cell = sheet.getCell(row, column);
        if (!cell) return empty;
        noteRead(*cell);
        return cell->value();
    }

    // visit(row, column, cell) for the cells that exist, so a whole column costs no more than its used rows.
    template <typename Visit>
    void forEachCell(const SheetArea& area, Visit visit) {
        area.sheet->cells.forEachCell(area.range, [&](int32_t row, int32_t column, const xlsCell& cell) {
            noteRead(cell);
            visit(row, column, cell);
        });
    }

    // The values of an area as an array. If it is too large it is reduced to the used rows and columns; #NUM!
    // if this is still too large.
    xlsEvaluator array(SheetArea area);

    // For functions that look for values in one column: after some searches it has an index, which spares
    // them from reading the cells. Null until then, for other areas, and while results in the column are
    // missing.
    const ColumnIndex* findIndex(const SheetArea& area);

    // The numbers of a column from one row to another, both included. Running totals add one row after the
    // other, so each goes on from the sum before it.
    struct ColumnSum {
        int32_t firstRow;
        int32_t lastRow;
        Summation sum;
    };
    // The sum of as many of the area's first rows as is known, which the caller may extend when all that it
    // has read is calculated. Null for areas that are short or no column, and in circular references.
    ColumnSum* findColumnSum(const SheetArea& area);

    // A stale result was read, so that the formula must be calculated again.
    bool hasReadStale() const { return m_chain && m_chain->hasStaleReads(); }
    // The running formula depends on itself.
    bool isInCircle() const { return m_chain && m_chain->isRunningInCircle(); }

private:
    struct SearchedColumn {
        int32_t searches = 0;
        int32_t searchesBeforeIndex = 4;
        std::optional<ColumnIndex> index;
    };

    bool isCalculated(const xlsSheet& sheet, int32_t column) const;
    void noteRead(const xlsCell& cell) {
        if (m_chain && cell.hasFormula()) m_chain->noteRead(cell.calcMark());
    }

    CalcChain* m_chain;
    std::map<std::pair<const xlsSheet*, int32_t>, SearchedColumn> m_searchedColumns;
    size_t m_indexedValues = 0;
    std::map<std::pair<const xlsSheet*, int32_t>, ColumnSum> m_columnSums;
};

}  // namespace kx::sheet
