/*
 * Shifts part of a sheet to make room for inserted cells or to close up after deleted ones, and
 * adjusts what depends on positions. insertCells and deleteCells express the change twice: as
 * moves of cell rectangles, and as a ReferenceChange that gives the new place of a range.
 * shiftBlock applies the moves to the cells and, for whole rows or columns, to their formats; the
 * ReferenceChange serves for merged cells, links, comments, filters and formulas. Exchange turns
 * the moves into their reverse, which becomes the undo action.
 */
#include "engine/sheet/model/cells/shift_cells.h"

#include <utility>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// The distances are signed, negative for up or left, and one of the two is 0.
struct CellMove {
    xlsCellRange cells;
    int32_t rows;
    int32_t columns;
};
using CellMoves = std::vector<CellMove>;

// Everything from the first inserted cell to the edge of the sheet moves, by as many lines as are
// inserted.
CellMoves MovesOfInsertion(const xlsCellRange& cells, ShiftAxis axis) {
    if (axis == ShiftAxis::Vertical)
        return {{{cells.firstRow, cells.firstCol, kLastRow, cells.lastCol}, cells.getRowCount(), 0}};
    return {{{cells.firstRow, cells.firstCol, cells.lastRow, kLastColumn}, 0, cells.getColCount()}};
}

// Vertical blocks must come from top to bottom, as each ends the stretch moved for the one before,
// and the distances add up: deleting rows 3 to 4 and row 8 moves rows 5 to 7 by -2 and the rows
// from 9 on by -3. Horizontal blocks each move what is to their right, without regard to the
// others, so they must lie in different rows.
CellMoves MovesOfDeletion(std::span<const xlsCellRange> blocks, ShiftAxis axis) {
    CellMoves moves;
    for (int32_t rows = 0; const xlsCellRange& block : blocks) {
        if (axis == ShiftAxis::Horizontal) {
            moves.push_back(
                {{block.firstRow, block.lastCol + 1, block.lastRow, kLastColumn}, 0, -block.getColCount()});
            continue;
        }
        if (!moves.empty()) moves.back().cells.lastRow = block.firstRow - 1;
        rows += block.getRowCount();
        moves.push_back({{block.lastRow + 1, block.firstCol, kLastRow, block.lastCol}, -rows, 0});
    }
    return moves;
}

// Leaves the moves that lead back.
void Exchange(CellStore& store, CellMoves& moves) {
    for (auto& [cells, rows, columns] : moves) {
        store.moveCells(cells, rows, columns);
        // The entry now describes the way back: rows 5 to 7 moved by -2 become rows 3 to 5 moved
        // by 2.
        cells = {cells.firstRow + rows, cells.firstCol + columns, cells.lastRow + rows,
                 cells.lastCol + columns};
        rows = -rows;
        columns = -columns;
    }
    // The way back must start with the last move. If rows 9 and below went up to 6, they have to
    // leave before rows 3 to 5 return to 5 to 7, or the two would collide.
    std::ranges::reverse(moves);
}

// The lines that a deletion adds at the end of the sheet are hidden where those before them are.
void HideNewLines(xlsSegmentList& runs, bool isEndHidden, int32_t distance) {
    if (isEndHidden && distance < 0) runs.setHidden(runs.lastIndex() + distance + 1, runs.lastIndex(), true);
}

void MoveRows(xlsSegmentList& runs, const CellMoves& moves) {
    // The moves read from this copy, so that none picks up what an earlier one wrote.
    const xlsSegmentList before = runs;
    const CellMove& first = moves.front();
    // Starts at the first inserted row, or at the first deleted one: for rows 3 to 4 deleted, the
    // move begins at 5 with -2, which gives 3. Rows that no move fills afterwards, such as the
    // inserted ones, keep the default format.
    runs.setRange(first.cells.firstRow + std::min(first.rows, 0), runs.lastIndex(), runs.defaultFormat());
    for (const auto& [cells, rows, columns] : moves)
        runs.copyRuns(cells.firstRow + rows, cells.getRowCount(), before, cells.firstRow,
                      cells.getRowCount());
    HideNewLines(runs, before.seek(before.lastIndex()).hidden, moves.back().rows);
}

void MoveColumns(xlsSegmentList& runs, const CellMove& move) {
    const bool isEndHidden = runs.seek(runs.lastIndex()).hidden;
    const int32_t first = move.cells.firstCol, to = first + move.columns;
    // Clears the deleted columns, which a short remainder would not fill: with 10 to 19 deleted
    // and 20 to 24 left, 15 to 19 would keep their old format. For an insertion this range is
    // empty.
    runs.setRange(to, first - 1, runs.defaultFormat());
    runs.moveRuns(to, first, move.cells.getColCount());
    HideNewLines(runs, isEndHidden, move.columns);
}

// `placeOf` has nothing for a line that is gone.
template <typename PlaceOf>
void MoveLabelsAndBreaks(xlsLabelVector& labels, BreakList& breaks, PlaceOf placeOf) {
    // The old entries are taken out before the first is put back, so that a moved line cannot
    // overwrite one still to be moved.
    for (const auto& [line, text] : std::exchange(labels, {})) {
        if (const std::optional<int32_t> now = placeOf(line)) labels[*now] = text;
    }
    for (int32_t line : std::exchange(breaks, {})) {
        if (const int32_t now = placeOf(line).value_or(0); now > 0) breaks.insert(now);
    }
}

struct FrozenLines {
    int32_t first, count;
    friend bool operator==(const FrozenLines&, const FrozenLines&) = default;
};

// New lines before or among the frozen ones are frozen, too, so that a heading stays in sight.
template <typename PlaceOf>
void MoveFrozenLines(int32_t& first, int32_t& count, PlaceOf placeOf, xlsSheet& sheet,
                     AdjustRecorder* recorder) {
    const auto endOf = [&](int32_t lines) {
        while (lines > 0 && !placeOf(lines - 1)) --lines;
        return lines > 0 ? *placeOf(lines - 1) + 1 : 0;
    };
    if (count <= 0) return;
    const FrozenLines before{first, count};
    first = endOf(before.first);
    // Subtracts the new `first`, so that one must be set before.
    count = endOf(before.first + before.count) - first;
    if (!recorder || before == FrozenLines{first, count}) return;
    // What was frozen or released since stays so.
    recorder->willChange(sheet, [&first, &count, left = FrozenLines{first, count}, other = before]() mutable {
        // The swap happens even if nothing was restored, so the next call goes in the opposite
        // direction. The references point into the window of the sheet, which must outlive this
        // action.
        if (FrozenLines{first, count} == left) first = other.first, count = other.count;
        std::swap(left, other);
    });
}

void AdjustFilter(xlsAutoFilter& filter, const std::function<xlsCellRange(const xlsCellRange&)>& adjusted) {
    xlsCellRange old = std::exchange(filter.filterRange, adjusted(filter.filterRange));
    for (xlsFilterColumn& column : filter.columns) {
        // columnId counts from the first column of the filter, so it is made absolute with the old
        // range and relative again with the new one. In C1:F9, id 2 is column E; a column inserted
        // at D moves it to F, and the id becomes 3.
        int32_t col = old.firstCol + column.columnId;
        xlsCellRange now = adjusted({old.firstRow, col, old.lastRow, col});
        column.columnId = now.isInvalid() ? -1 : now.firstCol - filter.filterRange.firstCol;
    }
    std::erase_if(filter.columns, [](const xlsFilterColumn& column) { return column.columnId < 0; });
    if (std::optional<xlsSortState>& sort = filter.sortState) {
        sort->range = adjusted(sort->range);
        if (sort->condition) sort->condition->range = adjusted(sort->condition->range);
        if (sort->range.isInvalid() || (sort->condition && sort->condition->range.isInvalid())) sort.reset();
    }
}

void AdjustRanges(xlsSheet& sheet, const ReferenceChange& change) {
    auto adjusted = [&](const xlsCellRange& range) {
        std::optional<ReferenceChange::Place> place =
            range.isInvalid() ? std::nullopt : change.adjustRange(sheet, range);
        // An unset range stands for one that is gone; the lists below drop their entries by it.
        return place ? place->range : xlsCellRange::unset();
    };
    std::vector<xlsCellRange> merged;
    for (const xlsCellRange& range : sheet.merged.ranges()) {
        // A block reduced to a single cell is no longer merged. One that is gone passes this test,
        // but assign removes it as invalid.
        if (xlsCellRange now = adjusted(range); !now.isSingleCell()) merged.push_back(now);
    }
    sheet.merged.assign(std::move(merged));

    adjustTables(sheet, sheet, change);

    for (xlsHyperlink& link : sheet.hyperlinks) link.range = adjusted(link.range);
    std::erase_if(sheet.hyperlinks, [](const xlsHyperlink& link) { return link.range.isInvalid(); });

    std::vector<CellCommentRecord>& comments = sheet.comments.comments;
    for (CellCommentRecord& comment : comments) comment.cell = adjusted(xlsCellRange(comment.cell)).topLeft();
    std::erase_if(comments, [](const CellCommentRecord& comment) { return !comment.cell.isValid(); });

    // Whole columns begin in the first row whatever moves, but a filter goes along with its headings.
    const auto adjustedBelowHeadings = [&](xlsCellRange range) {
        if (!range.spansAllRows()) return adjusted(range);
        // Without its last row the range no longer counts as whole columns, so its first row can
        // move; the end is put back afterwards.
        --range.lastRow;
        range = adjusted(range);
        if (!range.isInvalid()) range.lastRow = kLastRow;
        return range;
    };
    if (sheet.autoFilterInfo) AdjustFilter(*sheet.autoFilterInfo, adjustedBelowHeadings);
    if (sheet.autoFilterInfo && !sheet.autoFilterInfo->hasFilterRange()) sheet.autoFilterInfo.reset();
}

void shiftBlock(xlsSheet& sheet, CellMoves moves, const ReferenceChange& change, AdjustRecorder* recorder) {
    // A copy, since Exchange rewrites the moves below.
    const xlsCellRange first = moves.front().cells;
    xlsSheetWindow& window = sheet.window;
    // Sizes, labels, breaks and frozen lines belong to whole lines, so a shift of just some
    // columns leaves them alone. This part must come before Exchange, while the moves still lead
    // forward.
    if (change.axis() == ShiftAxis::Vertical && first.spansAllColumns()) {
        const auto placeOf = [&](int32_t row) {
            const auto place = change.adjustRange(sheet, xlsCellRange::wholeRows(row, row));
            return place ? std::optional(place->range.firstRow) : std::nullopt;
        };
        MoveRows(sheet.rowRuns, moves);
        MoveLabelsAndBreaks(sheet.rowLabels, sheet.pageSetup.rowBreaks, placeOf);
        MoveFrozenLines(window.frozenFirst.row, window.frozenRowCount, placeOf, sheet, recorder);
    }
    if (change.axis() == ShiftAxis::Horizontal && first.spansAllRows()) {
        const auto placeOf = [&](int32_t column) {
            const auto place = change.adjustRange(sheet, xlsCellRange::wholeColumns(column, column));
            return place ? std::optional(place->range.firstCol) : std::nullopt;
        };
        MoveColumns(sheet.colRuns, moves.front());
        MoveLabelsAndBreaks(sheet.colLabels, sheet.pageSetup.columnBreaks, placeOf);
        MoveFrozenLines(window.frozenFirst.col, window.frozenColumnCount, placeOf, sheet, recorder);
    }
    {
        // The target of an insertion extends past the sheet: rows 5 to the last, moved by 2, end 2
        // rows beyond it. The guard is held for this exchange and released before the ranges are
        // adjusted.
        const BoundsLifted lifted;
        Exchange(sheet.cells, moves);
        // The moves now lead back, and each call reverses them again, so the same action can undo
        // and redo. Sizes, labels, breaks and the ranges of AdjustRanges are changed without the
        // recorder.
        if (recorder)
            recorder->willChange(
                sheet, [&sheet, moves = std::move(moves)]() mutable { Exchange(sheet.cells, moves); });
    }
    AdjustRanges(sheet, change);
    xlsWorkbook& workbook = sheet.workbook();
    workbook.getFormulaEngine().adjustReferences(change, recorder);
    AdjustStoredFormulas(workbook, change, recorder);
    workbook.markChanged();
    sheet.invalidateAll();
}

// A cell that has just a format does not count, so formatted but empty cells do not prevent an
// insertion.
bool HasContent(const xlsSheet& sheet, const xlsCellRange& range) {
    if (range.isInvalid()) return false;
    if (sheet.comments.find(range)) return true;
    for (xlsCellIterator at(sheet.cells, range); at.next();) {
        if (at.cell().hasValue() || at.cell().hasFormula() || at.cell().storedFormula()) return true;
    }
    return false;
}

}  // namespace

bool insertCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, AdjustRecorder* recorder,
                 std::vector<LineSpan> lists) {
    if (cells.isInvalid()) return false;
    if (axis == ShiftAxis::Vertical) {
        // The last rows, as many as are inserted, would be pushed off the sheet, so they must be
        // empty. A refusal comes before anything is changed.
        if (HasContent(sheet, {kRowCount - cells.getRowCount(), cells.firstCol, kLastRow, cells.lastCol}))
            return false;
    } else {
        // Content must be lost neither at the width of the file nor at that of the sheet. For a
        // width of 100 and 2 columns inserted at 10, columns 98 and 99 must be empty; inserted at
        // 99, just column 99 is tested, as what lies before does not move.
        for (const int32_t columns : {columnsOfFile(sheet.workbook()), kColumnCount}) {
            const int32_t firstLost = std::max(columns - cells.getColCount(), cells.firstCol);
            if (HasContent(sheet, {cells.firstRow, firstLost, cells.lastRow, columns - 1})) return false;
        }
    }
    // Formulas on other sheets may refer to the shifted cells, so those sheets must be there when
    // references are adjusted.
    sheet.workbook().loadAllSheets();
    shiftBlock(sheet, MovesOfInsertion(cells, axis),
               ReferenceChange::insertion(sheet, cells, axis, std::move(lists)), recorder);
    return true;
}

void deleteCells(xlsSheet& sheet, std::span<const xlsCellRange> blocks, ShiftAxis axis,
                 AdjustRecorder* recorder) {
    // Just the first block is tested; the others must be valid, too.
    if (blocks.empty() || blocks.front().isInvalid()) return;
    sheet.workbook().loadAllSheets();
    // The blocks are emptied before the first move, while their coordinates still name the cells
    // to delete.
    for (const xlsCellRange& block : blocks) sheet.cells.removeCells(block);
    shiftBlock(sheet, MovesOfDeletion(blocks, axis), ReferenceChange::deletion(sheet, blocks, axis),
               recorder);
}

}  // namespace kx::sheet
