#include "engine/sheet/edit/undo_history.h"

#include "engine/sheet/model/shift_cells.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// All of a sheet that lies on its rows and columns but is no cell.
class SheetFrameCopy {
public:
    explicit SheetFrameCopy(xlsSheet& sheet) : m_parts(partsOf(sheet)) {}
    void swapWith(xlsSheet& sheet) {
        Parts now = partsOf(sheet);
        partsOf(sheet) = std::exchange(m_parts, std::move(now));
    }

private:
    using Parts =
        std::tuple<xlsSegmentList, xlsSegmentList, MergedRanges, std::vector<xlsHyperlink>, CellCommentList,
                   std::optional<xlsAutoFilter>, xlsPageSetup, xlsLabelVector, xlsLabelVector>;
    static auto partsOf(xlsSheet& s)
        -> decltype(std::tie(s.rowRuns, s.colRuns, s.merged, s.hyperlinks, s.comments, s.autoFilterInfo,
                             s.pageSetup, s.rowLabels, s.colLabels)) {
        return std::tie(s.rowRuns, s.colRuns, s.merged, s.hyperlinks, s.comments, s.autoFilterInfo,
                        s.pageSetup, s.rowLabels, s.colLabels);
    }

    Parts m_parts;
};

class CellsCopy {
public:
    CellsCopy(xlsSheet& sheet, const xlsCellRange& range) : m_range(range) {
        for (int32_t row = range.firstRow; row <= range.lastRow && row < sheet.cells.rowCount(); ++row)
            m_rows.push_back(xlsRow(*sheet.cells.getRow(row)).extract(range.firstCol, range.lastCol));
    }
    void swapWith(xlsSheet& sheet) {
        const int32_t inSheet = std::min(m_range.lastRow + 1, sheet.cells.rowCount()) - m_range.firstRow;
        if (inSheet > std::ssize(m_rows)) m_rows.resize(inSheet);
        for (int32_t i = 0; i < std::ssize(m_rows); ++i) {
            xlsRow& row = sheet.cells.getOrCreateRow(m_range.firstRow + i);
            xlsRow now = row.extract(m_range.firstCol, m_range.lastCol);
            row.splice(std::move(m_rows[i]), 0);
            m_rows[i] = std::move(now);
        }
    }

private:
    xlsCellRange m_range;
    std::vector<xlsRow> m_rows;
};

class CellsEdit final : public UndoableEdit {
public:
    CellsEdit(xlsSheet& changed, std::span<const xlsCellRange> ranges)
        : UndoableEdit(changed), m_frame(changed) {
        if (ranges.empty()) return;
        xlsCellRange all = ranges.front();
        for (const xlsCellRange& range : ranges) all = all.united(range);
        all = {all.firstRow - 1, all.firstCol - 1, all.lastRow + 1, all.lastCol + 1};
        all.clamp();
        m_cells.emplace(sheet, all);
    }
    void undo() override {
        m_frame.swapWith(sheet);
        if (m_cells) m_cells->swapWith(sheet);
        sheet.workbook().markChanged();
    }
    void redo() override { undo(); }

private:
    SheetFrameCopy m_frame;
    std::optional<CellsCopy> m_cells;
};

// The opposite shift brings the cells back, but not the references that had become #REF! or had shrunk: so
// all formulas are kept, which they share with their cells.
class ShiftEdit final : public UndoableEdit {
public:
    ShiftEdit(xlsSheet& changed, const xlsCellRange& cells, ShiftAxis axis, bool inserts)
        : UndoableEdit(changed),
          m_range(cells),
          m_axis(axis),
          m_inserts(inserts),
          m_frame(changed),
          m_cells(changed, cells) {
        const xlsWorkbook& workbook = sheet.workbook();
        for (const auto& each : workbook.sheets()) {
            each->cells.forEachCell(xlsCellRange::wholeSheet(),
                                    [&](int32_t row, int32_t col, const xlsCell& cell) {
                                        if (cell.hasFormula() || cell.storedFormula())
                                            m_formulas.push_back({each.get(), {row, col}, cell});
                                    });
        }
        for (int32_t i = 0; i < workbook.getNameCount(); ++i)
            m_names.push_back(workbook.getName(i)->getFormula());
    }
    void undo() override {
        shift(!m_inserts);
        SheetFrameCopy(m_frame).swapWith(sheet);
        CellsCopy(m_cells).swapWith(sheet);
        for (const auto& [owner, at, cell] : m_formulas) owner->cells.getOrCreateCell(at.row, at.col) = cell;
        for (int32_t i = 0; i < std::ssize(m_names); ++i) sheet.workbook().getName(i)->setFormula(m_names[i]);
        sheet.workbook().markChanged();
    }
    void redo() override { shift(m_inserts); }

private:
    struct FormulaCell {
        xlsSheet* sheet;
        CellPosition at;
        xlsCell cell;
    };

    void shift(bool inserts) {
        if (inserts)
            insertCells(sheet, m_range, m_axis);
        else
            deleteCells(sheet, m_range, m_axis);
    }

    xlsCellRange m_range;
    ShiftAxis m_axis;
    bool m_inserts;
    SheetFrameCopy m_frame;
    CellsCopy m_cells;
    std::vector<FormulaCell> m_formulas;
    std::vector<FormulaPtr> m_names;
};

}  // namespace

std::unique_ptr<UndoableEdit> recordCells(xlsSheet& sheet, std::span<const xlsCellRange> ranges) {
    return std::make_unique<CellsEdit>(sheet, ranges);
}

std::unique_ptr<UndoableEdit> recordShift(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                                          bool inserts) {
    return std::make_unique<ShiftEdit>(sheet, cells, axis, inserts);
}

void UndoHistory::add(std::unique_ptr<UndoableEdit> edit) {
    dropRedo();
    m_edits.push_back(std::move(edit));
    if (m_edits.size() > kLimit) m_edits.pop_front();
    m_done = m_edits.size();
}

}  // namespace kx::sheet
