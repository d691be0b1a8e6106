/*
 * Finds the lists that should grow when rows or columns are inserted at one of their ends. It
 * first looks for the totals right behind the new lines, then goes through the formulas and charts
 * of all sheets and gathers the spans of the lists they read on this sheet. Columns are handled by
 * transposing each place on the way in, so the rest of the logic knows only rows. All positions
 * are those from before the insertion.
 */
#include "engine/sheet/edit/inserted_lines.h"

#include <set>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

// Inserted rows. Columns are seen as rows, and all places transposed.
class NewRows {
public:
    NewRows(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis)
        : m_sheet(sheet), m_axis(axis), m_cells(turned(cells)) {}

    std::vector<LineSpan> lists() const {
        // The set drops duplicates, as several formulas often read the same list, and returns the
        // spans in order.
        std::set<LineSpan> lists;
        const std::vector<CellPosition> totals = totalsBehind();
        std::set<int32_t> rowsOfTotals;
        for (const CellPosition total : totals) rowsOfTotals.insert(total.row);
        // A list that contains one of the totals is left alone, even if it begins at the new rows
        // below a heading.
        const auto isBelow = [&](const xlsCellRange& list) {
            return beginsBehindHeading(list) &&
                   std::ranges::none_of(totals, [&](CellPosition total) { return list.contains(total); });
        };
        // Formulas and charts on other sheets may read this one too, so all of them must be loaded
        // before the search.
        m_sheet.workbook().loadAllSheets();
        for (const auto& each : m_sheet.workbook().sheets()) {
            forEachFormula(*each, [&](CellPosition at, const xlsCell& cell) {
                const bool isTotal = each.get() == &m_sheet && rowsOfTotals.contains(turned(at).row);
                forEachList(*each, at, cell, [&](const xlsCellRange& list, bool isRelative) {
                    // Any formula in the row of a total counts as one, such as an average beside
                    // the sum. With new rows at 10, its list 2 to 9 ends right before them and
                    // grows. A list below a heading grows unless its formula continues that of a
                    // neighbour with a relative reference, since such a list shifts from cell to
                    // cell.
                    if ((isTotal && endsBefore(list)) ||
                        (isBelow(list) && !(isRelative && goesOnFromNeighbour(*each, at, m_axis))))
                        lists.insert({list.firstRow, list.lastRow});
                });
            });
            forEachCharted(*each, [&](const xlsCellRange& list) {
                if (isBelow(list)) lists.insert({list.firstRow, list.lastRow});
            });
        }
        return {lists.begin(), lists.end()};
    }

private:
    template <typename Place>
    Place turned(const Place& place) const {
        return m_axis == ShiftAxis::Vertical ? place : place.transposed();
    }

    template <typename Visit>
    static void forEachFormula(xlsSheet& sheet, Visit visit) {
        sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
            if (cell.hasFormula()) visit(CellPosition{row, col}, cell);
        });
    }
    // What the formula reads in the columns of the new rows, and whether that moves along when it is copied.
    template <typename Visit>
    void forEachList(const xlsSheet& sheet, CellPosition at, const xlsCell& cell, Visit visit) const {
        for (const xlsFormulaToken& token : cell.formula()->tokens()) {
            const TokenReference* reference = token.reference();
            if (!reference || referencedSheet(*reference, &sheet) != &m_sheet) continue;
            const xlsCellRange list = turned(reference->rangeFrom(at.row, at.col));
            // The list has to lie within the inserted columns entirely, or only part of it would
            // move. The row flag is enough for both axes, because its only use is for lists below
            // a heading, which exist for inserted rows alone.
            if (m_cells.firstCol <= list.firstCol && list.lastCol <= m_cells.lastCol)
                visit(list, reference->first.rowRelative);
        }
    }
    template <typename Visit>
    void forEachCharted(xlsSheet& sheet, Visit visit) const {
        for (const auto& object : xlsDrawingList::objectsOf(sheet))
            if (const auto* chart = chart::xlsChartObject::of(object.get()))
                for (const chart::xlsChartRef& series : chart->refs)
                    for (const SheetArea& area : series[chart::ValueKind::values].areas(sheet))
                        if (area.sheet == &m_sheet) visit(turned(area.range));
    }
    bool endsBefore(const xlsCellRange& list) const { return list.lastRow == m_cells.firstRow - 1; }
    bool beginsBehindHeading(const xlsCellRange& list) const {
        return m_axis == ShiftAxis::Vertical && list.firstRow == m_cells.firstRow &&
               isBelowHeading(m_sheet, list);
    }

    // Those that count the new rows: each is the next filled cell behind them in its column. What reads such
    // a total has the rows in it.
    std::vector<CellPosition> totalsBehind() const {
        std::vector<CellPosition> totals;
        std::set<int32_t> passedColumns;
        m_sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
            const CellPosition at = turned(CellPosition{row, col});
            // The order of these tests matters. Cells before the new rows and empty ones must not
            // use up their column, but the first filled cell does, even if it is a plain number. A
            // formula further down is then no total. This needs the cells of a column to be
            // visited from top to bottom.
            if (at.row < m_cells.firstRow || !hasContent(&cell) || !passedColumns.insert(at.col).second ||
                !cell.hasFormula() || goesOnFromNeighbour(m_sheet, {row, col}, m_axis))
                return;
            forEachList(m_sheet, {row, col}, cell, [&](const xlsCellRange& list, bool) {
                if (endsBefore(list)) totals.push_back(at);
            });
        });
        return totals;
    }

    xlsSheet& m_sheet;
    // Must stay declared before m_cells, whose initialiser calls turned() and so reads the axis.
    ShiftAxis m_axis;
    xlsCellRange m_cells;
};

}  // namespace

// For inserted columns the spans hold column numbers, as they are taken from transposed ranges.
std::vector<LineSpan> listsTakingIn(xlsSheet& sheet, const xlsCellRange& inserted, ShiftAxis axis) {
    return NewRows(sheet, inserted, axis).lists();
}

}  // namespace kx::sheet
