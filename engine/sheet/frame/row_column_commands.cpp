#include "engine/sheet/frame/commands.h"
#include "engine/sheet/model/shift_cells.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

namespace {

// What would have to move with the cells.
xlsCellRange Behind(xlsCellRange cells, ShiftAxis axis) {
    if (axis == ShiftAxis::Vertical)
        cells.lastRow = kLastRow;
    else
        cells.lastCol = kLastColumn;
    return cells;
}

// Whole rows and columns may go through a merged block; fewer cells would tear it.
bool TearsBlock(const xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis) {
    return std::ranges::any_of(
        sheet.merged.intersecting(Behind(cells, axis)), [&](const xlsCellRange& block) {
            return axis == ShiftAxis::Vertical
                       ? block.firstCol < cells.firstCol || block.lastCol > cells.lastCol
                       : block.firstRow < cells.firstRow || block.lastRow > cells.lastRow;
        });
}

int32_t Shift(xlsFrame& frame, const xlsCellRange& cells, ShiftAxis axis, bool inserts) {
    xlsSheet& sheet = frame.sheet();
    if (sheet.protectedFlag) return kSheetIsProtected;
    if (!frame.isComplete()) return kStillReading;
    if (frame.selection().ranges().size() != 1 || TearsBlock(sheet, cells, axis) ||
        checkRange(sheet, Behind(cells, axis), kCheckArrays) != RangeVerdict::allowed ||
        (!inserts && checkRange(sheet, cells, kCheckArrays) != RangeVerdict::allowed))
        return kNothingDone;
    auto edit = recordShift(sheet, cells, axis, inserts);
    if (!inserts)
        deleteCells(sheet, cells, axis);
    else if (!insertCells(sheet, cells, axis))
        return kNothingDone;
    frame.record(std::move(edit));
    return kDone;
}

// Calls change(runs, first, last) for each selected range.
template <typename Change>
int32_t ChangeLines(xlsFrame& frame, Lines lines, Change change) {
    xlsSheet& sheet = frame.sheet();
    if (sheet.protectedFlag) return kSheetIsProtected;
    frame.record(recordCells(sheet, {}));
    for (const xlsCellRange& range : frame.selection().ranges()) {
        if (lines == Lines::rows)
            change(sheet.rowRuns, range.firstRow, range.lastRow);
        else
            change(sheet.colRuns, range.firstCol, range.lastCol);
    }
    // SUBTOTAL leaves hidden rows out.
    sheet.workbook().markForRecalculation();
    return kDone;
}

}  // namespace

int32_t insertDeleteLines(xlsFrame& frame, Lines lines, int32_t count, bool inserts) {
    const xlsCellRange range = frame.selection().activeRange();
    const int32_t more = std::max(count - 1, 0);
    xlsCellRange cells = lines == Lines::rows
                             ? xlsCellRange::wholeRows(range.firstRow, range.lastRow + more)
                             : xlsCellRange::wholeColumns(range.firstCol, range.lastCol + more);
    cells.clamp();
    return Shift(frame, cells, lines == Lines::rows ? ShiftAxis::Vertical : ShiftAxis::Horizontal, inserts);
}

int32_t insertDeleteCells(xlsFrame& frame, ShiftAxis axis, bool inserts) {
    return Shift(frame, frame.selection().activeRange(), axis, inserts);
}

int32_t showLines(xlsFrame& frame, Lines lines, bool shown) {
    return ChangeLines(frame, lines, [&](xlsSegmentList& runs, int32_t first, int32_t last) {
        runs.setHidden(first, last, !shown);
    });
}

int32_t setLineSize(xlsFrame& frame, Lines lines, int32_t points) {
    constexpr int32_t kLargest = 1440, kTwipsPerPoint = 20, kNoSuchSize = -1;
    if (points < 1 || points > kLargest) return kNoSuchSize;
    return ChangeLines(frame, lines, [&](xlsSegmentList& runs, int32_t first, int32_t last) {
        runs.setSize(first, last, points * kTwipsPerPoint);
    });
}

int32_t fitLines(xlsFrame& frame, Lines lines) {
    AutoFit fit(frame.sheet());
    return ChangeLines(frame, lines, [&](xlsSegmentList&, int32_t first, int32_t last) {
        lines == Lines::rows ? fit.fitRows(first, last, true) : fit.fitColumns(first, last);
    });
}

}  // namespace kx::sheet
