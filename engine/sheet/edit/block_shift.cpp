/*
 * Inserts and deletes cells in a fixed order of steps. Whatever could forbid the change is checked
 * first, then object sizes are noted and the state that the shift would lose is recorded for undo,
 * and only then are the cells moved. After an insertion the new cells get the formats of a
 * neighbouring line, read into a CellBlock, and whole new lines join the outline around them. A
 * deletion that would leave a table without data is turned into a clearing of cells and a smaller
 * deletion.
 */
#include "engine/sheet/edit/block_shift.h"

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/edit/column_formulas.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/edit/filtered_rows.h"
#include "engine/sheet/edit/inserted_lines.h"
#include "engine/sheet/edit/kept_object_sizes.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/shift_cells.h"
#include "engine/sheet/model/range_services.h"

namespace kx::sheet {

namespace {

// The cells, and all those that would be shifted with them.
xlsCellRange WithAllBehind(xlsCellRange cells, ShiftAxis axis) {
    if (axis == ShiftAxis::Vertical)
        cells.lastRow = kLastRow;
    else
        cells.lastCol = kLastColumn;
    return cells;
}

// What an insertion pushes off the sheet.
xlsCellRange AtFarEnd(const xlsCellRange& cells, ShiftAxis axis) {
    // For three new rows these are the rows from kRowCount - 3 to kLastRow, in the columns of the
    // insertion alone.
    if (axis == ShiftAxis::Vertical)
        return {kRowCount - cells.getRowCount(), cells.firstCol, kLastRow, cells.lastCol};
    return {cells.firstRow, kColumnCount - cells.getColCount(), cells.lastRow, kLastColumn};
}

// The line whose formats new cells get: that before them, but below the headings of a table the next one.
xlsCellRange ModelOf(const xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis) {
    // The sheet is looked at after the insertion, so the headings lie directly above the new
    // cells.
    const auto isHeadedBy = [&](const xlsTable& table) {
        return table.hasHeadings && table.range.firstRow == cells.firstRow - 1 &&
               table.range.intersects(cells);
    };
    if (axis == ShiftAxis::Horizontal)
        return {cells.firstRow, cells.firstCol - 1, cells.lastRow, cells.firstCol - 1};
    const bool isFirst = std::ranges::any_of(sheet.tables, isHeadedBy);
    // With headings in row 0 and new rows 1 and 2 the model is row 3, which was the first row of
    // data before. At the top of the sheet the row becomes -1, and insertBlock skips such an
    // invalid range.
    const int32_t row = isFirst ? cells.lastRow + 1 : cells.firstRow - 1;
    return {row, cells.firstCol, row, cells.lastCol};
}

// Whole rows and columns may be inserted inside a merged block; a smaller range would split it.
bool CanShift(const xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis) {
    const xlsCellRange moving = WithAllBehind(cells, axis);
    // Only cells level with the range move. If B3:C3 is inserted above a merged B10:D10, column D
    // of that block would stay behind, so the shift is refused.
    const auto isTorn = [&](const xlsCellRange& block) {
        return axis == ShiftAxis::Vertical ? block.firstCol < cells.firstCol || block.lastCol > cells.lastCol
                                           : block.firstRow < cells.firstRow || block.lastRow > cells.lastRow;
    };
    return std::ranges::none_of(sheet.merged.intersecting(moving), isTorn) &&
           checkRange(sheet, moving, kCheckArrays) == RangeVerdict::allowed;
}

// The first row of data of a table that would lose them all, but not its headings or totals.
std::optional<xlsCellRange> LastDataRow(const xlsSheet& sheet, std::span<const xlsCellRange> blocks) {
    const auto isDeleted = [&](const xlsCellRange& cells) {
        return std::ranges::any_of(blocks,
                                   [&](const xlsCellRange& block) { return block.containsRange(cells); });
    };
    const xlsCellRange& columns = blocks.front();
    for (const xlsTable& table : sheet.tables) {
        const xlsCellRange data = table.dataRows();
        // A table with headings is judged by them, and one without by its totals. If there is no
        // such row, or it is deleted as well, the table may go as a whole.
        const std::optional<xlsCellRange> edge =
            table.rows(table.hasHeadings ? TableRows::headings : TableRows::totals);
        if (edge && !isDeleted(*edge) && isDeleted(data))
            return xlsCellRange(data.firstRow, columns.firstCol, data.firstRow, columns.lastCol);
    }
    return std::nullopt;
}

// The blocks without this one row, each split around it where it contains it: rows 2 to 6 without
// row 3 leave row 2 and rows 4 to 6. At the edge of a block one of the parts is invalid and is
// dropped.
std::vector<xlsCellRange> Without(const xlsCellRange& row, std::span<const xlsCellRange> blocks) {
    std::vector<xlsCellRange> rest;
    for (const xlsCellRange& block : blocks) {
        if (!block.containsRange(row)) {
            rest.push_back(block);
            continue;
        }
        const xlsCellRange above(block.firstRow, block.firstCol, row.firstRow - 1, block.lastCol),
            below(row.firstRow + 1, block.firstCol, block.lastRow, block.lastCol);
        for (const xlsCellRange& part : {above, below})
            if (!part.isInvalid()) rest.push_back(part);
    }
    return rest;
}

// Has to run before anything shifts. `lost` are the cells that the shift destroys; those that
// merely move are not recorded here.
void RememberAllButMovingCells(xlsSheet& sheet, const xlsCellRange& lost, ShiftAxis axis,
                               xlsSSUndoableEdit& edit) {
    const bool isVertical = axis == ShiftAxis::Vertical;
    edit.rememberCells(sheet, lost);
    edit.rememberRanges(sheet);
    edit.rememberValue(sheet, isVertical ? sheet.rowRuns : sheet.colRuns);
    edit.rememberValue(sheet, isVertical ? sheet.rowLabels : sheet.colLabels);
    edit.rememberValue(sheet, sheet.autoFilterInfo);
    edit.rememberValue(sheet, sheet.pageSetup);
}

// New lines within a group belong to it.
void JoinOutline(xlsSegmentList& runs, int32_t first, int32_t last) {
    // The lower level of the two neighbours counts: between levels 2 and 1 new lines get 1, and at
    // the border of a group, beside level 0, they stay outside. There must be a line before
    // `first`.
    const uint8_t level = last < runs.lastIndex()
                              ? std::min(runs.seek(first - 1).level, runs.seek(last + 1).level)
                              : uint8_t{0};
    if (level > 0) runs.change(first, last, [level](RunFormat& run) { run.level = level; });
}

}  // namespace

bool insertBlock(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, xlsSSUndoableEdit& edit) {
    if (!CanShift(sheet, cells, axis)) return false;
    const KeptObjectSizes objects(sheet);
    RememberAllButMovingCells(sheet, AtFarEnd(cells, axis), axis, edit);
    // This may still refuse after CanShift has agreed, so the formats wait for its result.
    if (!insertCells(sheet, cells, axis, &edit, listsTakingIn(sheet, cells, axis))) return false;
    if (const xlsCellRange line = ModelOf(sheet, cells, axis); !line.isInvalid()) {
        // The model is a single line, which pasteOver repeats until the new cells are full.
        const CellBlock model(sheet, line);
        if (model.fits(sheet, cells)) model.pasteOver(sheet, cells, cells.topLeft(), CopyMode::formats, edit);
        // pasteOver puts back the levels that the rows had before it, so the outline is joined
        // afterwards.
        if (cells.spansAllColumns() && axis == ShiftAxis::Vertical)
            JoinOutline(sheet.rowRuns, cells.firstRow, cells.lastRow);
        if (cells.spansAllRows() && axis == ShiftAxis::Horizontal)
            JoinOutline(sheet.colRuns, cells.firstCol, cells.lastCol);
    }
    continueFormulas(sheet, cells, edit);
    objects.restore(edit);
    return true;
}

bool deleteBlocks(xlsSheet& sheet, std::span<const xlsCellRange> blocks, ShiftAxis axis,
                  xlsSSUndoableEdit& edit) {
    // There must be at least one block, and the first and last must enclose the others. Cells
    // between them count as lost too, and are recorded.
    const xlsCellRange all = blocks.front().united(blocks.back());
    const auto canDelete = [&](const xlsCellRange& block) {
        return checkRange(sheet, block, kCheckArrays) == RangeVerdict::allowed &&
               (axis == ShiftAxis::Vertical || CanShift(sheet, block, axis));
    };
    if (!std::ranges::all_of(blocks, canDelete) || !CanShift(sheet, all, axis)) return false;
    for (const xlsCellRange& lines : blocks)
        for (xlsShapeBase* object :
             lines.isWholeLines() ? ObjectsOn(sheet, lines) : std::vector<xlsShapeBase*>())
            removeObject(*object, edit, ObjectRole::companion);
    // A table keeps an empty row for data: without any it would be none, and its totals #REF!.
    if (const std::optional<xlsCellRange> row =
            axis == ShiftAxis::Vertical ? LastDataRow(sheet, blocks) : std::nullopt) {
        // The row that stays is emptied with the others, and a second call deletes the rest. With
        // headings in row 1 and rows 2 to 5 to be deleted, row 2 stays and rows 3 to 5 go. Each
        // call takes out one row, so this ends even with several such tables.
        for (const xlsCellRange& block : blocks) clearSeenCells(sheet, block, ClearMode::contents, edit);
        removeComments(sheet, *row);
        const std::vector<xlsCellRange> rest = Without(*row, blocks);
        return rest.empty() || deleteBlocks(sheet, rest, axis, edit);
    }
    const KeptObjectSizes objects(sheet);
    RememberAllButMovingCells(sheet, all, axis, edit);
    // Needs the blocks where they still are, so it comes before deleteCells.
    releaseFilteredRows(sheet, blocks, edit);
    deleteCells(sheet, blocks, axis, &edit);
    objects.restore(edit);
    return true;
}

}  // namespace kx::sheet
