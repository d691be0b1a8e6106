// The one way in which a formula reads cells. While a calculation runs, it reports each formula cell that is
// read to the chain, which knows whether that cell has its result yet.
#pragma once

#include "engine/sheet/formula/calc_chain.h"
#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

// An array may take 64 MB.
constexpr bool FitsInArray(int64_t rows, int64_t columns) { return rows * columns <= 4 * 1024 * 1024; }

class CellReader {
public:
    // Without a chain, every result counts as it stands.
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

    // The values of an area. One that is too large loses its empty rows and columns at the end, and is #NUM!
    // if that does not help.
    xlsOperandMatrix matrix(SheetArea area);

    // A result that was read is out of date, and so is everything that follows from it.
    bool hasReadStale() const { return m_chain && m_chain->hasStaleReads(); }

private:
    void noteRead(const xlsCell& cell) {
        if (m_chain && cell.hasFormula()) m_chain->noteRead(cell.calcMark());
    }

    CalcChain* m_chain;
};

}  // namespace kx::sheet
