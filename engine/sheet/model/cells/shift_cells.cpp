#include "engine/sheet/model/cells/shift_cells.h"

#include <ranges>
#include <utility>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// The lines from `first` on move by `distance`, over the lines before them if this is negative.
struct LineShift {
    int32_t first;
    int32_t distance;
    int32_t lastLine;

    std::optional<int32_t> apply(int32_t line) const {
        if (line < first) return line < first + distance ? std::optional(line) : std::nullopt;
        return line + distance <= lastLine ? std::optional(line + distance) : std::nullopt;
    }
};

void ShiftLines(xlsSegmentList& runs, xlsLabelVector& labels, BreakList& breaks, const LineShift& shift) {
    runs.setRange(shift.first + std::min(shift.distance, 0), shift.first - 1, runs.defaultFormat());
    runs.moveRuns(shift.first + shift.distance, shift.first, shift.lastLine + 1 - shift.first);
    for (const auto& [line, text] : std::exchange(labels, {})) {
        if (std::optional<int32_t> now = shift.apply(line)) labels[*now] = text;
    }
    for (int32_t line : std::exchange(breaks, {})) {
        if (const int32_t now = shift.apply(line).value_or(0); now > 0) breaks.insert(now);
    }
}

void AdjustFilter(xlsAutoFilter& filter, const std::function<xlsCellRange(const xlsCellRange&)>& adjusted) {
    xlsCellRange old = std::exchange(filter.filterRange, adjusted(filter.filterRange));
    for (xlsFilterColumn& column : filter.columns) {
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
        return place ? place->range : xlsCellRange::unset();
    };
    std::vector<xlsCellRange> merged;
    for (const xlsCellRange& range : sheet.merged.ranges()) {
        if (xlsCellRange now = adjusted(range); !now.isSingleCell()) merged.push_back(now);
    }
    sheet.merged.assign(std::move(merged));

    for (xlsHyperlink& link : sheet.hyperlinks) link.range = adjusted(link.range);
    std::erase_if(sheet.hyperlinks, [](const xlsHyperlink& link) { return link.range.isInvalid(); });

    std::vector<CellCommentRecord>& comments = sheet.comments.comments;
    for (CellCommentRecord& comment : comments) comment.cell = adjusted(xlsCellRange(comment.cell)).topLeft();
    std::erase_if(comments, [](const CellCommentRecord& comment) { return !comment.cell.isValid(); });

    if (sheet.autoFilterInfo) AdjustFilter(*sheet.autoFilterInfo, adjusted);
    if (sheet.autoFilterInfo && !sheet.autoFilterInfo->hasFilterRange()) sheet.autoFilterInfo.reset();
}

// From this line to the end of the sheet, as wide as `cells`.
xlsCellRange BlockFrom(const xlsCellRange& cells, ShiftAxis axis, int32_t line) {
    if (axis == ShiftAxis::Vertical) return {line, cells.firstCol, kLastRow, cells.lastCol};
    return {cells.firstRow, line, cells.lastRow, kLastColumn};
}

void MoveLines(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, const LineShift& shift,
               AdjustRecorder* recorder) {
    bool isVertical = axis == ShiftAxis::Vertical;
    auto move = [&sheet, cells, axis, isVertical, first = shift.first, distance = shift.distance]() mutable {
        sheet.cells.moveCells(BlockFrom(cells, axis, first), isVertical ? distance : 0,
                              isVertical ? 0 : distance);
        first += distance;
        distance = -distance;
    };
    move();
    if (recorder) recorder->willChange(sheet, move);
    if (isVertical && cells.spansAllColumns())
        ShiftLines(sheet.rowRuns, sheet.rowLabels, sheet.pageSetup.rowBreaks, shift);
    if (!isVertical && cells.spansAllRows())
        ShiftLines(sheet.colRuns, sheet.colLabels, sheet.pageSetup.columnBreaks, shift);
}

void RemoveCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, AdjustRecorder* recorder) {
    const LineShift shift = axis == ShiftAxis::Vertical
                                ? LineShift{cells.lastRow + 1, -cells.getRowCount(), kLastRow}
                                : LineShift{cells.lastCol + 1, -cells.getColCount(), kLastColumn};
    sheet.cells.removeCells(cells);
    MoveLines(sheet, cells, axis, shift, recorder);
}

void Follow(xlsSheet& sheet, const ReferenceChange& change, AdjustRecorder* recorder) {
    AdjustRanges(sheet, change);
    xlsWorkbook& workbook = sheet.workbook();
    workbook.getFormulaEngine().adjustReferences(change, recorder);
    AdjustStoredFormulas(workbook, change, recorder);
    workbook.markChanged();
    sheet.invalidateAll();
}

}  // namespace

bool insertCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, AdjustRecorder* recorder) {
    if (cells.isInvalid()) return false;
    LineShift shift = axis == ShiftAxis::Vertical
                          ? LineShift{cells.firstRow, cells.getRowCount(), kLastRow}
                          : LineShift{cells.firstCol, cells.getColCount(), kLastColumn};
    for (xlsCellIterator lost(sheet.cells, BlockFrom(cells, axis, shift.lastLine + 1 - shift.distance));
         lost.next();) {
        if (lost.cell().hasValue() || lost.cell().hasFormula() || lost.cell().storedFormula()) return false;
    }
    sheet.workbook().loadAllSheets();
    MoveLines(sheet, cells, axis, shift, recorder);
    Follow(sheet, ReferenceChange::insertion(sheet, cells, axis), recorder);
    return true;
}

void deleteCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, AdjustRecorder* recorder) {
    if (cells.isInvalid()) return;
    sheet.workbook().loadAllSheets();
    RemoveCells(sheet, cells, axis, recorder);
    Follow(sheet, ReferenceChange::deletion(sheet, cells, axis), recorder);
}

void deleteRows(xlsSheet& sheet, std::span<const xlsCellRange> rows, AdjustRecorder* recorder) {
    if (rows.empty()) return;
    sheet.workbook().loadAllSheets();
    for (const xlsCellRange& block : std::views::reverse(rows))
        RemoveCells(sheet, block, ShiftAxis::Vertical, recorder);
    Follow(sheet, ReferenceChange::deletionOfRows(sheet, rows), recorder);
}

}  // namespace kx::sheet
