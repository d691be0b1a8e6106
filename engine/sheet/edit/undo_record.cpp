/*
 * Holds one undo step as a list of callable parts, each of which swaps a stored copy with the
 * present state of cells, row formats, names or other values. Because a call leaves the replaced
 * state in the part, the same parts serve undo and redo in turn. A copy is taken when its part is
 * made, so registration must come before the change. After the change, finish saves the selection
 * and measures the memory.
 */
#include "engine/sheet/edit/undo_record.h"

#include <algorithm>
#include <ranges>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

namespace {

// Beyond this, a copy of all runs is cheaper than a slice.
constexpr int32_t kMostSlicedRows = 64;

// Exchanges a block of cells. The present cells are all taken out before the copies go in, so
// cells that exist only now disappear from the block, and cells that were removed return.
class CellsCopy {
public:
    CellsCopy(CellStore& store, const xlsCellRange& range) : m_store(store), m_range(range) {
        store.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
            if (m_rows.empty() || m_rows.back().first != row) {
                m_rows.emplace_back(row, xlsRow());
                m_rows.back().second.reserve(store.getRow(row)->cells(col, range.lastCol).size());
            }
            m_rows.back().second.createCell(col) = cell;
        });
    }
    void operator()() {
        Rows present;
        for (int32_t row = m_range.firstRow; row <= m_range.lastRow && row < m_store.rowCount(); ++row) {
            xlsRow part = m_store.getRow(row)->extract(m_range.firstCol, m_range.lastCol);
            if (!part.isEmpty()) present.emplace_back(row, std::move(part));
        }
        for (auto& [row, part] : m_rows) m_store.getOrCreateRow(row).splice(std::move(part), 0);
        m_rows = std::move(present);
    }

private:
    using Rows = std::vector<std::pair<int32_t, xlsRow>>;

    CellStore& m_store;
    xlsCellRange m_range;
    Rows m_rows;
};

class RunsSlice {
public:
    RunsSlice(xlsSegmentList& runs, int32_t first, int32_t last) : m_runs(runs), m_first(first) {
        for (int32_t index = first; index <= last; ++index) m_formats.push_back(runs.seek(index));
    }
    void operator()() {
        for (int32_t index = m_first; RunFormat & other : m_formats) {
            // Rows with the same format on both sides are passed over, as a swap would alter
            // nothing there.
            if (other != m_runs.seek(index))
                m_runs.change(index, index, [&](RunFormat& run) { std::swap(run, other); });
            ++index;
        }
    }

private:
    xlsSegmentList& m_runs;
    int32_t m_first;
    std::vector<RunFormat> m_formats;
};

// Scattered cells of one sheet, each at most once.
struct FormulaCells {
    CellStore& store;
    std::vector<std::pair<CellPosition, xlsCell>> cells;

    void operator()() {
        for (auto& [at, other] : cells) std::swap(store.getOrCreateCell(at.row, at.col), other);
    }
};

struct NameCopy {
    xlsDefinedName& name;
    FormulaPtr formula;
    // Read from the name when the part is made, so the part must exist before the text changes;
    // the old formula is handed in by the caller.
    RefString text = name.formulaText;

    void operator()() {
        name.setFormula(std::exchange(formula, name.getFormula()));
        std::swap(name.formulaText, text);
    }
};

}  // namespace

xlsSSUndoableEdit::xlsSSUndoableEdit(xlsSheet& shown)
    : m_sheet(&shown),
      m_bytesBefore(g_HeapAccount.used()),
      m_selectionBefore(shown.window.selection()),
      m_selectionAfter(m_selectionBefore) {
    // Ids start at 1, which leaves 0 free to mean that there is no step.
    static uint64_t lastId = 0;
    m_id = ++lastId;
}

xlsSSUndoableEdit::~xlsSSUndoableEdit() = default;

void xlsSSUndoableEdit::rememberCells(xlsSheet& sheet, const xlsCellRange& range) {
    willChange(sheet, CellsCopy(sheet.cells, range));
    if (range.getRowCount() > kMostSlicedRows)
        rememberValue(sheet, sheet.rowRuns);
    else
        willChange(sheet, RunsSlice(sheet.rowRuns, range.firstRow, range.lastRow));
    if (range.spansAllRows()) rememberValue(sheet, sheet.colRuns);
}

void xlsSSUndoableEdit::rememberRanges(xlsSheet& sheet) {
    rememberValue(sheet, sheet.merged);
    rememberValue(sheet, sheet.tables);
    rememberValue(sheet, sheet.hyperlinks);
    rememberValue(sheet, sheet.comments);
}

void xlsSSUndoableEdit::willChange(xlsSheet& sheet, std::function<void()> exchange) {
    // The references of a chart on the clipboard are adjusted too, but it may be destroyed before this
    // record.
    if (sheet.index() >= 0) m_parts.push_back(std::move(exchange));
}

// Copies the whole cell, since the old result of a formula that cannot be calculated would be lost.
void xlsSSUndoableEdit::cellWillChange(xlsSheet& sheet, int32_t row, int32_t column, const FormulaPtr&) {
    const CellPosition at{row, column};
    FormulaCells* batch = isEmpty() ? nullptr : m_parts.back().target<FormulaCells>();
    // A batch is continued only in ascending order, which keeps each cell in it once. If B2 were
    // in one batch twice, undo would go through the batch forwards and leave the newer copy in
    // place. In a part of its own, the newer copy is put back first and the older one last.
    if (!batch || &batch->store != &sheet.cells || batch->cells.back().first >= at) {
        willChange(sheet, FormulaCells{sheet.cells});
        batch = m_parts.back().target<FormulaCells>();
    }
    batch->cells.emplace_back(at, *sheet.getCell(row, column));
}

void xlsSSUndoableEdit::nameWillChange(xlsDefinedName& name, const FormulaPtr& old) {
    m_parts.push_back(NameCopy{name, old});
}

void xlsSSUndoableEdit::shapeWillMove(xlsShapeBase& shape) { rememberValue(shape.sheet(), shape.anchor); }

void xlsSSUndoableEdit::finish() {
    m_selectionAfter = SavedSelection(m_sheet->window.selection());
    // Taking the smaller number keeps the unsigned difference from wrapping when memory was freed
    // meanwhile. With 1000 bytes before, 1400 now and 50 kept, the step counts 450; with 900 now,
    // just the 50.
    m_takenBytes = m_keptBytes + g_HeapAccount.used() - std::min(g_HeapAccount.used(), m_bytesBefore);
}

// The selection is restored first, so that an object that is put back can select itself.
void xlsSSUndoableEdit::undo() {
    if (isEmpty()) return;
    m_selectionBefore.restore(m_sheet->window.selection());
    // A later part may have copied what an earlier change left behind, so the oldest copy must go
    // in last.
    for (const auto& exchange : std::views::reverse(m_parts)) exchange();
    m_sheet->workbook().markChanged();
}

void xlsSSUndoableEdit::redo() {
    m_selectionAfter.restore(m_sheet->window.selection());
    for (const auto& exchange : m_parts) exchange();
    m_sheet->workbook().markChanged();
}

}  // namespace kx::sheet
