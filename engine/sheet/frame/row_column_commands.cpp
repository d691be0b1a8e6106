/*
 * Carries out the commands that insert, delete, hide, show and resize rows and columns, or shift
 * blocks of cells. Insertions and deletions work out their ranges and meet in Shift, which runs
 * them as one change on the sheets of the group. Commands on the selected lines go through
 * ChangeLines, which remembers the list of runs before its callback touches it; SizeLines builds
 * on that for changes of size. Where a command walks the sheet group itself, it keeps the same
 * order: remember the runs, note the object sizes, change, restore the objects.
 */
#include <iterator>

#include "engine/common/lengths.h"
#include "engine/sheet/edit/block_shift.h"
#include "engine/sheet/edit/kept_object_sizes.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

namespace {

bool HaveCommonCells(std::span<const xlsCellRange> ranges) {
    return std::ranges::any_of(ranges, [&](const xlsCellRange& cells) {
        // A range also meets itself, so a count of one is normal and two means a real overlap.
        // A1:B2 and B2:C3 each count two, as does a range that is selected twice.
        return std::ranges::count_if(ranges,
                                     [&](const xlsCellRange& other) { return other.intersects(cells); }) > 1;
    });
}

// Deleted cells are those that are seen. Starts with the last range, so that the positions of the others stay
// valid.
int32_t Shift(xlsFrame& frame, std::vector<xlsCellRange> ranges, ShiftAxis axis, bool inserts) {
    // Overlapping ranges are refused before anything changes, since shifting one of them would
    // move cells of the other. The protection is looked at here only to choose the status that is
    // returned.
    if (ranges.empty() || HaveCommonCells(ranges))
        return frame.isAnySelectedSheetProtected() ? kSheetIsProtected : kNothingDone;
    // Ranges that start at the same line may come in either order: as they do not overlap, they
    // lie beside each other across the direction of the shift, and moving one leaves the other in
    // place.
    std::ranges::sort(ranges, std::greater(),
                      axis == ShiftAxis::Vertical ? &xlsCellRange::firstRow : &xlsCellRange::firstCol);
    return frame.change([&](xlsSSUndoableEdit& edit) {
        if (!frame.isComplete()) return kStillReading;
        for (const xlsCellRange& cells : ranges) {
            // A filter hides rows, so whole columns are taken as one block, with their hidden
            // cells. Other ranges may fall apart into several blocks, one for each stretch of rows
            // that is shown.
            const bool areColumns = axis == ShiftAxis::Horizontal && cells.spansAllRows();
            const std::vector<xlsCellRange> seen =
                areColumns ? std::vector{cells} : rowsShownByFilter(frame.getActiveSheet(), cells);
            const auto shift = [&](xlsSheet* sheet) {
                return inserts ? insertBlock(*sheet, cells, axis, edit)
                               : deleteBlocks(*sheet, seen, axis, edit);
            };
            // Stops at the first sheet whose shift reports failure; the sheets and ranges after it
            // are not tried.
            if (!std::ranges::all_of(frame.getSheetGroup(), shift)) return kNothingDone;
        }
        return kDone;
    });
}

void Fit(xlsSheet& sheet, Lines lines, int32_t first, int32_t last) {
    AutoFit fit(sheet);
    if (lines == Lines::rows)
        fit.autoFitRows(first, last, AutoFit::Rows::all);
    else
        fit.autoFitColumns(first, last);
}

// Calls change(sheet, runs, first, last, edit) for each selected range.
template <typename Change>
int32_t ChangeLines(xlsFrame& frame, Lines lines, Change change) {
    return frame.changeSelection([&](xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit) {
        xlsSegmentList& runs = lines == Lines::rows ? sheet.rowRuns : sheet.colRuns;
        // Has to come before the callback, so that the step holds the runs as they were. The
        // callback also gets the edit, to add what it changes besides the runs.
        edit.rememberValue(sheet, runs);
        if (lines == Lines::rows)
            change(sheet, runs, range.firstRow, range.lastRow, edit);
        else
            change(sheet, runs, range.firstCol, range.lastCol, edit);
        // SUBTOTAL ignores hidden rows, so its results may change.
        sheet.workbook().markForRecalculation();
    });
}

// While the filter has a condition, hides those of the rows again that were hidden before.
void HideFiltered(xlsSheet& sheet, const xlsSegmentList& before, int32_t first, int32_t last) {
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    if (!filter || !filter->filterMode) return;
    // Rows outside the filter's range are not its concern and stay shown.
    last = std::min(last, filter->filterRange.lastRow);
    for (int32_t row = std::max(first, filter->filterRange.firstRow); row <= last;) {
        // Goes from run to run instead of row by row. If rows 5 to 9 were hidden and rows 3 to 7
        // are changed, the run before row 5 is skipped, then rows 5 to 7 are hidden, and row 10
        // ends the loop.
        const xlsSegment& run = before.seek(row);
        if (run.hidden) sheet.rowRuns.setHidden(row, std::min(run.lastIndex, last), true);
        row = run.lastIndex + 1;
    }
}

// Calls change(sheet, runs, first, last) for a change of the size. Also shows hidden lines, except rows that
// are hidden by the filter.
template <typename Change>
int32_t SizeLines(xlsFrame& frame, Lines lines, Change change) {
    return ChangeLines(
        frame, lines,
        [&](xlsSheet& sheet, xlsSegmentList& runs, int32_t first, int32_t last, xlsSSUndoableEdit& edit) {
            // A copy, because `change` alters the runs in place and HideFiltered needs to know
            // what was hidden earlier.
            const xlsSegmentList before = runs;
            const KeptObjectSizes objects(sheet);
            change(sheet, runs, first, last);
            if (lines == Lines::rows) HideFiltered(sheet, before, first, last);
            // Comes after the rows are hidden again, so that the objects are adjusted to the final
            // heights.
            objects.restore(edit);
        });
}

}  // namespace

int32_t insertDeleteLines(xlsFrame& frame, Lines lines, int32_t count, bool inserts) {
    const std::vector<xlsCellRange> selected = frame.selectedRanges();
    if (selected.size() != 1) return frame.isAnySelectedSheetProtected() ? kSheetIsProtected : kNothingDone;
    const xlsCellRange& range = selected.front();
    // The selected lines count as the first of `count`. With rows 3 to 4 selected and a count of
    // 3, two rows are added and rows 3 to 6 are used; a count of 1 or less leaves the selection as
    // it is.
    const int32_t more = std::max(count - 1, 0);
    xlsCellRange cells = lines == Lines::rows
                             ? xlsCellRange::wholeRows(range.firstRow, range.lastRow + more)
                             : xlsCellRange::wholeColumns(range.firstCol, range.lastCol + more);
    // The added lines may reach beyond the end of the grid.
    cells.clamp();
    return Shift(frame, {cells}, lines == Lines::rows ? ShiftAxis::Vertical : ShiftAxis::Horizontal, inserts);
}

int32_t insertDeleteCells(xlsFrame& frame, CellShift shift, bool inserts) {
    std::vector<xlsCellRange> ranges = frame.selectedRanges();
    for (xlsCellRange& cells : ranges) {
        // Ranges side by side, such as A2 and C2, both become row 2 here, and Shift then refuses
        // them as overlapping.
        if (shift == CellShift::wholeRows) cells = xlsCellRange::wholeRows(cells.firstRow, cells.lastRow);
        if (shift == CellShift::wholeColumns)
            cells = xlsCellRange::wholeColumns(cells.firstCol, cells.lastCol);
    }
    const bool isVertical = shift == CellShift::downwards || shift == CellShift::wholeRows;
    return Shift(frame, std::move(ranges), isVertical ? ShiftAxis::Vertical : ShiftAxis::Horizontal, inserts);
}

int32_t showLines(xlsFrame& frame, Lines lines, bool shown) {
    return ChangeLines(
        frame, lines,
        [&](xlsSheet& sheet, xlsSegmentList& runs, int32_t first, int32_t last, xlsSSUndoableEdit& edit) {
            const KeptObjectSizes objects(sheet);
            // Works on the whole stretch without HideFiltered, so showing rows also shows those
            // that a filter has hidden.
            runs.setHidden(first, last, !shown);
            objects.restore(edit);
        });
}

int32_t setLineSize(xlsFrame& frame, Lines lines, int32_t points) {
    constexpr int32_t kLargest = 1440, kNoSuchSize = -1;
    if (points < 1 || points > kLargest) return kNoSuchSize;
    // Both limits are in twips. For columns it equals the largest size accepted above, so it cuts
    // nothing; for rows, a size in points that passed the check may still be lowered to the
    // highest row.
    const int32_t largest = lines == Lines::rows ? AutoFit::kHighestRow : kLargest * kTwipsPerPoint;
    return SizeLines(frame, lines, [&](xlsSheet&, xlsSegmentList& runs, int32_t first, int32_t last) {
        runs.setSize(first, last, std::min(points * kTwipsPerPoint, largest));
    });
}

int32_t fitLines(xlsFrame& frame, Lines lines) {
    return SizeLines(frame, lines, [&](xlsSheet& sheet, xlsSegmentList&, int32_t first, int32_t last) {
        Fit(sheet, lines, first, last);
    });
}

// Gives one line the size `twips`, or fits it to its contents if there is no size. If the line
// belongs to lines that are selected as a whole, all of those change with it.
int32_t resizeLine(xlsFrame& frame, Lines lines, int32_t index, std::optional<int32_t> twips) {
    const bool ofRows = lines == Lines::rows;
    const xlsCellRange own =
        ofRows ? xlsCellRange::wholeRows(index, index) : xlsCellRange::wholeColumns(index, index);
    std::vector<xlsCellRange> ranges;
    std::ranges::copy_if(frame.selectedRanges(), std::back_inserter(ranges), [&](const xlsCellRange& range) {
        return ofRows ? range.spansAllColumns() : range.spansAllRows();
    });
    // With rows 2 to 4 and row 8 selected as whole rows, index 3 resizes all four, while index 6
    // resizes row 6 alone. Selected blocks that do not span the whole line were left out above.
    if (std::ranges::none_of(ranges, [&](const xlsCellRange& range) { return range.containsRange(own); }))
        ranges = {own};

    return frame.change([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            xlsSegmentList& runs = ofRows ? sheet->rowRuns : sheet->colRuns;
            edit.rememberValue(*sheet, runs);
            // Taken anew for each sheet, since the sheets of a group may have different hidden
            // rows.
            const xlsSegmentList before = runs;
            const KeptObjectSizes objects(*sheet);
            for (const xlsCellRange& range : ranges) {
                const int32_t first = ofRows ? range.firstRow : range.firstCol,
                              last = ofRows ? range.lastRow : range.lastCol;
                if (twips)
                    runs.setSize(first, last, *twips);
                else
                    Fit(*sheet, lines, first, last);
                if (ofRows) HideFiltered(*sheet, before, first, last);
            }
            objects.restore(edit);
        }
        frame.getWorkbook().markForRecalculation();
        return kDone;
    });
}

// Applies to the sheets of the group whatever is selected on them. A size of zero or less ends the
// command before a sheet is touched.
int32_t setDefaultLineSize(xlsFrame& frame, Lines lines, int32_t twips) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        if (twips <= 0) return kNothingDone;
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            edit.rememberValue(*sheet, lines == Lines::rows ? sheet->rowRuns : sheet->colRuns);
            const KeptObjectSizes objects(*sheet);
            if (lines == Lines::rows)
                sheet->setDefaultRowHeight(twips);
            else
                sheet->setDefaultColumnWidth(twips);
            objects.restore(edit);
        }
        return kDone;
    });
}

}  // namespace kx::sheet
