// Commands that compute or rearrange the contents of cells.
#include "engine/sheet/edit/auto_fill.h"
#include "engine/sheet/edit/auto_sum.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/edit/filtered_rows.h"
#include "engine/sheet/edit/new_lines.h"
#include "engine/sheet/edit/range_sort.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/within_file.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

void Select(xlsFrame& frame, const xlsCellRange& range) {
    frame.selection().select(range.topLeft(), range.bottomRight(), range.topLeft());
}

// Only begins an entry in the cell, which the user still has to finish, so no step is recorded
// here. The field gets the function with empty parentheses, and a proposed range is then selected
// so that its reference lands between them.
int32_t runForCell(xlsFrame& frame, std::u16string_view function) {
    xlsSheetController& controller = frame.controller;
    if (!controller.beginEdit()) return kNothingDone;
    const std::optional<xlsCellRange> range =
        proposeSumRange(frame.getActiveSheet(), controller.editState()->cell);
    const xlsStringBuffer placeholder = u'=' + xlsStringBuffer(function) + u"()";
    controller.replaceText({0, controller.field().getText().size()}, placeholder);
    // Puts the caret before the closing parenthesis: "=SUM()" has 6 characters, so the caret goes
    // to 5. The reference inserted below depends on this.
    controller.setCaret(placeholder.size() - 1);
    if (range) {
        Select(frame, *range);
        controller.insertSelectionReference();
    }
    return kEntryHasBegun;
}

// The text has no equals sign, because ReplacesTotals compares it with a formula text that has
// none, and writeSum adds it. Parts are joined by commas, as in SUM(A1:A3,A5:A7).
xlsStringBuffer FormulaOf(const AutoSumPlan::Total& total, std::u16string_view function) {
    xlsStringBuffer text = xlsStringBuffer(function) + u'(';
    for (const xlsCellRange& part : total.of) {
        if (&part != &total.of.front()) text += ',';
        AppendRangeRefA1(text, part);
    }
    return text += ')';
}

// The tests run from left to right, so nothing is entered in a cell that lies outside the file's
// limits or may not be changed. False makes the caller give up the whole change.
bool writeSum(xlsSheet& sheet, const AutoSumPlan::Total& total, std::u16string_view function,
              xlsSSUndoableEdit& edit) {
    return isWithinFile(sheet, xlsCellRange(total.cell)) &&
           checkRange(sheet, xlsCellRange(total.cell)) == RangeVerdict::allowed &&
           enterCellText(sheet, total.cell, u'=' + FormulaOf(total, function), edit);
}

// Whether the selection still has the totals of the last time, and they are to become those of another
// function.
bool ReplacesTotals(xlsFrame& frame, std::u16string_view function) {
    const auto& [sheet, plan] = frame.lastTotals;
    // The totals must all read as if written with one and the same earlier function. If one of
    // three was edited by hand, no function matches and a new plan is made.
    const auto areThere = [&](std::u16string_view before) {
        return before != function && std::ranges::all_of(plan.totals, [&](const AutoSumPlan::Total& total) {
                   return getFormulaText(frame.getActiveSheet(), total.cell.row, total.cell.col) ==
                          RefString(FormulaOf(total, before));
               });
    };
    // The sheet and the selection are compared first, so formula texts are read only when both
    // still match. The remembered sheet pointer is compared but not followed.
    return sheet == &frame.getActiveSheet() && plan.selection == frame.selection().activeRange() &&
           std::ranges::any_of(kAutoSumFunctions, areThere);
}

// One plan, made for the active sheet, is written to each sheet of the group. When the totals of
// the last call are still there, their plan is used again, so that the new function replaces them
// in the same cells.
int32_t runForSelection(xlsFrame& frame, std::u16string_view function) {
    const AutoSumPlan plan = ReplacesTotals(frame, function)
                                 ? frame.lastTotals.plan
                                 : planAutoSum(frame.getActiveSheet(), frame.selection().activeRange());
    if (plan.totals.empty()) return kNothingDone;
    const int32_t status = frame.change([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            // Must come before the first total is written, since the edit needs the cells as they
            // were.
            edit.rememberCells(*sheet, plan.selection);
            for (const AutoSumPlan::Total& total : plan.totals) {
                if (!writeSum(*sheet, total, function, edit)) return kNothingDone;
            }
            // Needs a loop of its own: a circle may run through several totals, so it can be
            // judged only when all of them are in the sheet.
            for (const AutoSumPlan::Total& total : plan.totals) {
                if (closesCircle(*sheet, total.cell)) return kNothingDone;
            }
        }
        Select(frame, plan.selection);
        frame.lastTotals = {&frame.getActiveSheet(), plan};
        return kDone;
    });
    frame.getWorkbook().recalculateIfAutomatic();  // other cells may have read a total that was taken back
    return status;
}

// Columns move with their headings, which the range leaves out.
void TakeHeadingsAlong(xlsSheet& sheet, SortRequest& request) {
    xlsCellRange table = request.range;
    // A range that starts in row 0 has no row above it that could hold headings, and the request
    // stays as it is.
    if (--table.firstRow < 0 || !hasHeading(sheet, table)) return;
    request.range = table;
    // The offsets count from the first row of the range, which now begins one row higher, so a key
    // of 0 becomes 1.
    for (SortKey& key : request.sortKeys) ++key.offset;
}

}  // namespace

// The choice is an index into kAutoSumFunctions. One cell begins an entry, a larger selection gets
// its totals at once. Protection is tested here because the entry for one cell does not go through
// frame.change, which would test it.
int32_t autoSum(xlsFrame& frame, int32_t choice) {
    constexpr int32_t kNoSuchFunction = -3;
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    if (choice < 0 || choice >= std::ssize(kAutoSumFunctions)) return kNoSuchFunction;
    const std::u16string_view function = kAutoSumFunctions[choice];
    if (frame.selectedRanges().empty()) return kNothingDone;
    return isOneCell(frame.getActiveSheet(), frame.selection().activeRange())
               ? runForCell(frame, function)
               : runForSelection(frame, function);
}

int32_t fillCells(xlsFrame& frame, const xlsCellRange& seed, const xlsCellRange& target, bool inverted) {
    // Decided once from the active sheet and before anything is written, so that the sheets of a
    // group are filled in the same way.
    const FillMode mode = fillMode(frame.getActiveSheet(), seed, target, inverted);
    return frame.change([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            // This object and the next one are made before the fill because they have to see the
            // sheet as it was. The hidden rows get their contents back first, and then the lines
            // are joined.
            const NewLines lines(*sheet, target);
            FilteredRows hidden(*sheet, target);
            if (!autoFill(*sheet, seed, target, mode, edit)) return kNothingDone;
            hidden.putBack(*sheet);
            lines.join(*sheet, edit);
        }
        Select(frame, seed.united(target));
        return kDone;
    });
}

int32_t moveCells(xlsFrame& frame, const xlsCellRange& source, CellPosition to, bool copies) {
    // A move takes cells away and may have to adjust formulas anywhere, so it waits for the whole
    // workbook. A copy need not wait.
    if (!copies && !frame.isComplete()) return kStillReading;
    return frame.change([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            // Must be taken before the cut, which empties the source. It also lets the target
            // overlap the source.
            const CellBlock block(*sheet, source);
            const xlsCellRange target = block.placedAt(to);
            const NewLines lines(*sheet, target);
            const CutFrom from{*sheet, {{source, source}}, {}, {}};
            if (!copies && checkRange(*sheet, source) != RangeVerdict::allowed) return kNothingDone;
            if (!copies) cutBlock(*sheet, source, edit);
            // This test follows the cut, so a refusal here depends on the change being rolled back
            // to return the source cells.
            if (!block.fitsWhole(from, *sheet, target)) return kNothingDone;
            if (copies)
                block.pasteOver(*sheet, target, to, CopyMode::everything, edit);
            else
                block.moveTo(from, *sheet, to, edit);
            lines.join(*sheet, edit);
            Select(frame, target);
        }
        return kDone;
    });
}

// ---- Sorting

std::optional<xlsCellRange> findSortRange(const xlsFrame& frame, bool extend) {
    // Only the first selected range counts. One cell grows to the list around it, several cells
    // grow only if extend is set, and otherwise the range stays within the selection.
    xlsSheet& sheet = frame.getActiveSheet();
    if (frame.selectedRanges().empty()) return {};
    const xlsCellRange seed = frame.selectedRanges().front();
    std::optional<xlsCellRange> content = trimToContent(sheet, seed);
    const bool isCell = isOneCell(sheet, seed);
    // The headings and totals of a table stay where they are.
    const xlsTable* table = content ? findTableAround(sheet, *content) : nullptr;
    if (table && (isCell || extend)) return table->dataRows();
    // May leave nothing, for instance when only the headings of the table are selected.
    if (table) content = content->intersect(table->dataRows());
    if (!isCell && (!extend || !content)) {
        if (!content) return {};
        const DataList list = listWithin(sheet, *content);
        return seed.spansAllRows() ? list.lines() : list.cells;
    }
    // Several cells get here only with content, because the branch above has returned otherwise,
    // so content can be dereferenced. One cell needs no content of its own, as the list may lie
    // beside it.
    const std::optional<DataList> list = findGroup(sheet, isCell ? seed : *content);
    return list && !isOneCell(sheet, list->cells) ? std::optional(list->lines()) : std::nullopt;
}

// The result is kept in the frame, where sortCells takes it from. Finding nothing also clears the
// range of an earlier call.
std::optional<CellRange> getSortRange(bool extend) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const std::optional<xlsCellRange>& range = frame->sortRange = findSortRange(*frame, extend);
    if (!range) return {};
    return CellRange{range->firstRow, range->firstCol, range->lastRow, range->lastCol};
}

// Replaces the range that getSortRange has found. An invalid one is refused and leaves the earlier
// range in force.
bool setSortRange(const CellRange& given) {
    xlsFrame* frame = GetSheetFrame();
    const xlsCellRange range(given.row1, given.column1, given.row2, given.column2);
    if (!frame || range.isInvalid()) return false;
    frame->sortRange = range;
    return true;
}

// Looks for the list in the same way as findSortRange but stores nothing. One cell gives false,
// since it is extended without being asked.
bool canExtendSortRange() {
    xlsFrame* frame = GetSheetFrame();
    if (!frame || frame->selectedRanges().empty()) return false;
    xlsSheet& sheet = frame->getActiveSheet();
    const xlsCellRange seed = frame->selectedRanges().front();
    const std::optional<xlsCellRange> content = trimToContent(sheet, seed);
    if (!content || isOneCell(sheet, seed)) return false;
    if (const xlsTable* table = findTableAround(sheet, *content))
        return content->intersect(table->dataRows()) != table->dataRows();
    const std::optional<DataList> list = findGroup(sheet, *content);
    return list && !content->containsRange(list->cells);
}

// Needs a range from getSortRange or setSortRange. The keys count lines from 1, with the sign for
// the direction, and a 0 ends them early.
int32_t sortCells(xlsFrame& frame, bool ofRows, std::span<const int32_t> keys) {
    constexpr int32_t kHasMergedCells = -3;
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        if (!frame.sortRange) return kNothingDone;
        if (hasPivotTable(frame.getActiveSheet(), *frame.sortRange)) return kSheetIsProtected;
        // Formulas name the columns of a table, and would mean others.
        if (!ofRows && findTableAround(frame.getActiveSheet(), *frame.sortRange)) return kNothingDone;
        SortRequest request{.range = *frame.sortRange, .linesAreRows = ofRows};
        for (int32_t key : keys) {
            if (key == 0) break;
            // Both 3 and -3 mean offset 2, and the second field is set for -3. Adding 1 before the
            // negation keeps the lowest int32_t from overflowing.
            request.sortKeys.push_back({key < 0 ? -(key + 1) : key - 1, key < 0});
        }
        if (!ofRows) TakeHeadingsAlong(frame.getActiveSheet(), request);
        // Only the active sheet is sorted, even in a group, because the range belongs to it.
        // showSheet drops the range when another sheet is shown.
        const SortOutcome outcome = sortByKeys(frame.getActiveSheet(), request, edit);
        if (outcome == SortOutcome::hasMergedCells) return kHasMergedCells;
        return outcome == SortOutcome::sorted ? kDone : kNothingDone;
    });
}

// ---- Filtering

int32_t toggleAutoFilter(xlsFrame& frame) {
    // Without a filter and without selected cells nothing happens, yet the status is kDone. The
    // edit is then empty, and the frame adds no step for it.
    return frame.change([&](xlsSSUndoableEdit& edit) {
        const std::vector<xlsCellRange> selected = frame.selectedRanges();
        if (isAutoFilterRunning(frame.getActiveSheet()))
            clearFilter(frame.getActiveSheet(), edit);
        else if (!selected.empty())
            buildFilter(frame.getActiveSheet(), selected.front(), edit);
        return kDone;
    });
}

int32_t sendFilterCommand(xlsFrame& frame, const FilterCommandEvent& command) {
    const int32_t status = frame.change([&](xlsSSUndoableEdit& edit) {
        return runFilterItem(frame.getActiveSheet(), command.menu, command.fixedItem, command.text, edit)
                   ? kDone
                   : kNothingDone;
    });
    // The filtered rows below frozen headings must be visible, so scrolls to the first one.
    const int32_t firstRow = filterHeaderOf(frame.getActiveSheet()).firstRow + 1;
    const CellPosition seen = frame.getActiveSheet().window.firstVisible;
    // With the first filtered row at 3 and the view starting at row 40, the view goes back to row
    // 3 and keeps its column. A view that starts at or above that row stays where it is.
    if (status == kDone && seen.row > firstRow) frame.view().setScrollPosition({firstRow, seen.col});
    return status;
}

}  // namespace kx::sheet
