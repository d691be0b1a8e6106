/*
 * Shields filtered-out rows by copy and restore. The constructor copies their cells, row formats
 * and merged blocks, the command then runs over the full range, and putBack overwrites its effect
 * on those rows. putBack moves the copies out, so it restores cells only once. clearSeenCells
 * shows the order: copy, remember for undo, clear, put back, refit.
 */
#include "engine/sheet/edit/filtered_rows.h"

#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

// The merged blocks that can be seen nowhere else.
std::vector<xlsCellRange> MergedWithin(const xlsSheet& sheet, std::span<const xlsCellRange> parts) {
    std::vector<xlsCellRange> blocks;
    for (const xlsCellRange& part : parts) {
        std::ranges::copy_if(sheet.merged.intersecting(part), std::back_inserter(blocks),
                             [&](const xlsCellRange& block) { return part.containsRange(block); });
    }
    return blocks;
}

}  // namespace

FilteredRows::FilteredRows(const xlsSheet& sheet, const xlsCellRange& range)
    : m_range(range), m_parts(rowsHiddenByFilter(sheet, range)), m_merged(MergedWithin(sheet, m_parts)) {
    for (const xlsCellRange& part : m_parts) {
        for (int32_t index = part.firstRow; index <= part.lastRow; ++index) {
            Row& row = m_rows.emplace_back(index, sheet.rowRuns.seek(index).xf);
            if (const xlsRow* cells = sheet.cells.getRow(index))
                for (const xlsCell& cell : cells->cells(range.firstCol, range.lastCol))
                    row.cells.createCell(cell.column()) = cell;
        }
    }
}

void FilteredRows::putBack(xlsSheet& sheet) {
    for (Row& row : m_rows) {
        // The format of a row can only have changed if the command covered whole rows.
        if (m_range.spansAllColumns() && sheet.rowRuns.seek(row.index).xf != row.runFormat)
            sheet.rowRuns.setXF(row.index, row.index, row.runFormat);
        // Cells that the command created in the row must go too, even if the row was empty before.
        if (xlsRow* cells = sheet.cells.getRow(row.index)) cells->erase(m_range.firstCol, m_range.lastCol);
        if (!row.cells.isEmpty()) sheet.cells.getOrCreateRow(row.index).splice(std::move(row.cells), 0);
    }
    m_rows.clear();
    putBackMerged(sheet);
}

void FilteredRows::putBackMerged(xlsSheet& sheet) const {
    const std::vector<xlsCellRange> present = MergedWithin(sheet, m_parts);
    if (present == m_merged) return;
    for (const xlsCellRange& block : present) sheet.merged.remove(block);
    for (const xlsCellRange& block : m_merged) {
        // A block that would now overlap another one is dropped.
        if (sheet.merged.intersecting(block).empty()) sheet.merged.add(block);
    }
}

void clearSeenCells(xlsSheet& sheet, const xlsCellRange& range, ClearMode mode, xlsSSUndoableEdit& edit) {
    FilteredRows hidden(sheet, range);
    const EditedRows rows(sheet, range.firstRow, range.lastRow);
    edit.rememberCells(sheet, range);
    if (mode != ClearMode::formats) edit.rememberRanges(sheet);
    // FilteredRows copies neither links nor comments, so these are removed only from the shown
    // parts, while clearRange may run over the hidden rows as well.
    for (const xlsCellRange& part : rowsShownByFilter(sheet, range)) {
        if (mode != ClearMode::formats) removeLinks(sheet, part);
        if (mode == ClearMode::everything) removeComments(sheet, part);
    }
    clearRange(sheet, range, mode, true);
    hidden.putBack(sheet);
    rows.refit(edit);
}

}  // namespace kx::sheet
