/*
 * Reads, clears and checks rectangles of cells, and works out which of their rows a filter hides.
 * The functions keep no state of their own: they use the sheet's cells, its row and column runs,
 * its filter and, for pivot tables, the workbook's source. Runs stand in for positions without a
 * stored cell, so long empty stretches are handled in one step. The filter functions build on each
 * other, from hidden rows to shown rows to a fixed number of shown rows. clearRange does not call
 * checkRange, so a caller that must respect locks and arrays has to ask first.
 */
#include "engine/sheet/model/range_services.h"

#include "engine/common/text/tabbed_text.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

// Whole rows and columns end with their last cell. Invalid where nothing is left.
xlsCellRange Narrowed(const CellStore& cells, xlsCellRange range) {
    if (range.spansAllRows() && range.spansAllColumns()) return cells.getUsedRange();
    CellPosition last = range.topLeft();
    cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell&) {
        // The row is overwritten while the column is a maximum, so this relies on a visit from top
        // to bottom. A whole column with cells in rows 0 to 9 ends at row 9; one without cells
        // keeps its first row.
        last = {row, std::max(last.col, col)};
    });
    if (range.spansAllColumns()) range.lastCol = last.col;
    if (range.spansAllRows()) range.lastRow = last.row;
    // With a rowCount() of 0 the last row becomes -1, ahead of the first row.
    range.lastRow = std::min(range.lastRow, cells.rowCount() - 1);
    return range;
}

// Checks each stretch of empty positions with the same format only once.
bool HasLockedPosition(const xlsSheet& sheet, const xlsCellRange& range) {
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
        for (int32_t col = range.firstCol; col <= range.lastCol; ++col) {
            if (sheet.getCellOrEmptyXF(row, col).locked) return true;
            if (sheet.getCell(row, col)) continue;
            // Within a row, the format of empty positions changes only with the column run. With a
            // run that ends at column 9 and the next cell at 6, col becomes 5, and the loop's
            // increment lands on that cell.
            int32_t last = sheet.colRuns.seek(col).lastIndex;
            xlsCellIterator next(sheet.cells, {row, col, row, last});
            col = next.next() ? next.column() - 1 : last;
        }
        // Behind the stored rows there are no cells, so one row speaks for its entire row run.
        if (row >= sheet.cells.rowCount()) row = sheet.rowRuns.seek(row).lastIndex;
    }
    return false;
}

std::vector<xlsCellRange> PivotTablesIn(const xlsSheet& sheet, const xlsCellRange& range) {
    const auto* file = dynamic_cast<const PartialWorkbookSource*>(sheet.workbook().source());
    if (!file) return {};
    std::vector<xlsCellRange> tables = file->cells.pivotTablesOn(sheet);
    std::erase_if(tables, [&](const xlsCellRange& table) { return !table.intersects(range); });
    return tables;
}

// Whether `test` holds for the block of an array formula that has a cell in the range.
template <typename Test>
bool HasArray(const xlsSheet& sheet, const xlsCellRange& range, Test test) {
    // With stored arrays, only the first cell of a block knows its range, and that cell may lie
    // above or left of the searched range. For B2 and a block A1:C3, the search has to start at A1
    // to find the block.
    const xlsCellRange searched =
        sheet.workbook().hasStoredArrays ? xlsCellRange({0, 0}, range.bottomRight()) : range;
    for (xlsCellIterator cells(sheet.cells, searched); cells.next();) {
        const std::optional<xlsCellRange> block = arrayBlockOf(cells.cell());
        if (block && block->intersects(range) && test(*block)) return true;
    }
    return false;
}

}  // namespace

xlsStringBuffer getRangeText(xlsSheet& sheet, xlsCellRange range, const RangeTextOptions& options) {
    xlsStringBuffer text;
    range = Narrowed(sheet.cells, range);
    if (range.isInvalid()) return text;
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
        // Merged blocks take several rows of the range as one line, unless other cells are beside them.
        int32_t lastRow = range.lastRow;
        for (int32_t col = range.firstCol; col <= range.lastCol; ++col) {
            if (col > range.firstCol) text += '\t';
            const RefString field =
                options.raw ? getValueText(sheet, row, col) : getDisplayText(sheet, row, col);
            text += options.quotes ? AsField(field.view()) : xlsStringBuffer(field.view());
            const xlsCellRange* block = sheet.findMergedRange(row, col);
            // The line covers only as many rows as all its columns share. With A1:A2 and B1:B2
            // merged, one line stands for both rows; if B1 is a single cell, row 2 gets its own
            // line.
            lastRow = std::min(lastRow, block ? block->lastRow : row);
            if (block) col = block->lastCol;
        }
        text += options.lineEnd;
        row = lastRow;
    }
    return text;
}

void clearRange(xlsSheet& sheet, const xlsCellRange& range, ClearMode mode, bool resetRuns) {
    if (range.isInvalid()) return;
    if (mode != ClearMode::contents) {
        if (range.spansAllRows()) sheet.colRuns.setXF(range.firstCol, range.lastCol, kDefaultXF);
        if (range.spansAllColumns()) sheet.rowRuns.setXF(range.firstRow, range.lastRow, kDefaultXF);
    }
    if (mode == ClearMode::everything) sheet.cells.removeCells(range);
    sheet.cells.forEachCell(range, [&](int32_t, int32_t, xlsCell& cell) {
        // Clearing contents keeps the cell and its format. Clearing formats keeps the value, but
        // rich text has to be written again without its runs.
        if (mode != ClearMode::formats) return cell.clearValue();
        cell.setXFIndex(kDefaultXF);
        if (cell.sharedRichRuns()) cell.setRichText(cell.value().getText(), nullptr);
    });
    // An emptied cell whose format equals that of its row or column run adds nothing and is
    // dropped. Those with another format stay, as they alone hold it.
    for (int32_t row = range.firstRow;
         mode == ClearMode::contents && row <= range.lastRow && row < sheet.cells.rowCount(); ++row) {
        sheet.cells.getRow(row)->eraseIf([&](const xlsCell& cell) {
            return range.contains(row, cell.column()) &&
                   cell.getXFIndex() == sheet.getRunXF(row, cell.column());
        });
    }
    // Without this, a position in a formatted column would fall back to the column's format once
    // its cell is removed or reset.
    if (resetRuns && mode != ClearMode::contents)
        sheet.changeFormats(range, [&](xlsXF& xf) { xf = sheet.workbook().getXF(kDefaultXF); });
    if (mode != ClearMode::formats && sheet.index() >= 0) sheet.workbook().markChanged();
    sheet.markRowsChanged(range.firstRow, range.lastRow);
}

// A link over A1:B1 survives when only A1 is in the range.
void removeLinks(xlsSheet& sheet, const xlsCellRange& range) {
    std::erase_if(sheet.hyperlinks,
                  [&](const xlsHyperlink& link) { return range.containsRange(link.range); });
}

void removeComments(xlsSheet& sheet, const xlsCellRange& range) {
    std::erase_if(sheet.comments.comments, [&](const auto& comment) { return range.contains(comment.cell); });
}

RangeVerdict checkRange(const xlsSheet& sheet, const xlsCellRange& range, uint8_t checks) {
    if ((checks & kCheckLocked) && sheet.protectedFlag && HasLockedPosition(sheet, range))
        return RangeVerdict::locked;
    const auto isCut = [&](const xlsCellRange& block) { return !range.containsRange(block); };
    // Pivot tables are tested whatever `checks` says. One over A1:C5 refuses the range A1:B9, but
    // not A1:D9.
    if (std::ranges::any_of(PivotTablesIn(sheet, range), isCut)) return RangeVerdict::locked;
    return (checks & kCheckArrays) && HasArray(sheet, range, isCut) ? RangeVerdict::partOfArray
                                                                    : RangeVerdict::allowed;
}

std::optional<xlsCellRange> arrayBlockOf(const xlsCell& cell) {
    // A compiled formula takes precedence over one kept as text. Cells with neither give nothing.
    if (cell.hasFormula()) return cell.formula()->arrayBlock();
    return cell.storedFormula() ? cell.storedFormula()->arrayBlock : std::nullopt;
}

bool hasPivotTable(const xlsSheet& sheet, const xlsCellRange& range) {
    return !PivotTablesIn(sheet, range).empty();
}

bool hasArrayBlock(const xlsSheet& sheet, const xlsCellRange& range) {
    return hasPivotTable(sheet, range) ||
           HasArray(sheet, range, [](const xlsCellRange& block) { return !block.isSingleCell(); });
}

bool isHiddenByFilter(const xlsSheet& sheet, int32_t row) {
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    // The first row of the filter range holds the headings and is never counted. Any hidden row
    // below it counts, since only the run's flag is looked at.
    return filter && filter->filterMode && row > filter->filterRange.firstRow &&
           row <= filter->filterRange.lastRow && sheet.rowRuns.seek(row).hidden;
}

std::vector<xlsCellRange> rowsHiddenByFilter(const xlsSheet& sheet, const xlsCellRange& range) {
    std::vector<xlsCellRange> parts;
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    if (!filter || !filter->filterMode) return parts;
    const int32_t last = std::min(range.lastRow, filter->filterRange.lastRow);
    for (int32_t row = std::max(range.firstRow, filter->filterRange.firstRow + 1); row <= last;) {
        const xlsSegment& run = sheet.rowRuns.seek(row);
        const int32_t end = std::min(run.lastIndex, last);
        // Neighbouring hidden runs can differ in other properties, such as their size. Runs over
        // rows 3 to 5 and 6 to 8 are joined into one part, which keeps the parts from being
        // adjacent.
        if (run.hidden && !parts.empty() && parts.back().lastRow == row - 1)
            parts.back().lastRow = end;
        else if (run.hidden)
            parts.emplace_back(row, range.firstCol, end, range.lastCol);
        row = end + 1;
    }
    // After joining, a fully hidden range is exactly one part equal to the range, so comparing the
    // first is enough.
    if (!parts.empty() && parts.front() == range) parts.clear();
    return parts;
}

std::vector<xlsCellRange> rowsShownByFilter(const xlsSheet& sheet, xlsCellRange range) {
    std::vector<xlsCellRange> parts;
    for (const xlsCellRange& hidden : rowsHiddenByFilter(sheet, range)) {
        if (hidden.firstRow > range.firstRow)
            parts.emplace_back(range.firstRow, range.firstCol, hidden.firstRow - 1, range.lastCol);
        // The range shrinks to what is still to be split. Rows 0 to 9 with 3 to 5 hidden give 0 to
        // 2, and then 6 to 9 after the loop.
        range.firstRow = hidden.lastRow + 1;
    }
    if (range.firstRow <= range.lastRow) parts.push_back(range);
    return parts;
}

std::vector<xlsCellRange> rowsShownFrom(const xlsSheet& sheet, xlsCellRange range) {
    for (const int32_t rows = range.getRowCount();;) {
        std::vector<xlsCellRange> parts = rowsShownByFilter(sheet, range);
        const int32_t missing = rows - countRows(parts);
        if (missing == 0 || range.lastRow >= kLastRow) return parts;
        // The added rows may be hidden as well, hence the loop. It cannot overshoot, because at
        // most as many shown rows are added as are missing. Ten rows with three hidden grow by
        // three; if one of those is hidden, by one more.
        range.lastRow = std::min(range.lastRow + missing, kLastRow);
    }
}

int32_t countRows(std::span<const xlsCellRange> parts) {
    int32_t rows = 0;
    for (const xlsCellRange& part : parts) rows += part.getRowCount();
    return rows;
}

int32_t columnsOfFile(const xlsWorkbook& workbook) {
    constexpr int32_t kXlsColumns = 256;
    return workbook.origin() == xlsWorkbook::Origin::xlsx ? kLargeGridColumns : kXlsColumns;
}

xlsOperandMatrix loadRangeMatrix(const xlsSheet& sheet, const xlsCellRange& range) {
    xlsOperandMatrix matrix(range.getRowCount(), range.getColCount());
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
        // Indexes count from the range's top left cell, so C3 in B2:D4 goes to element (1, 1).
        // Positions without a cell keep the matrix's initial value.
        matrix.element(row - range.firstRow, col - range.firstCol) = cell.value();
    });
    return matrix;
}

bool xlsRangeCellCursor::next() {
    // The constructor places the cursor one column before the range, so the first call arrives at
    // the first cell.
    if (++m_at.col > m_range.lastCol) m_at = {m_at.row + 1, m_range.firstCol};
    if (m_at.row > m_range.lastRow) return false;
    m_sheet.createCellAt(m_at.row, m_at.col);
    return true;
}

// Valid only after next() has returned true: before the first call, the position is still left of
// the range.
xlsCell& xlsRangeCellCursor::cell() const { return m_sheet.createCellAt(m_at.row, m_at.col); }

}  // namespace kx::sheet
