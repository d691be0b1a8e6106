/*
 * Turns keys into moves of the active cell, ends of entries and deletions. Before a key moves
 * anything, the controller commits the open entry, or keeps it while pointing; a refusal returns
 * kEntryStaysOpen and leaves the move out. onNavigationKey() gets its target from TargetOf(),
 * shifts it to a shown row and column, and moveActiveCell() selects it, scrolls there and passes
 * its reference to the controller. Enter and Tab step through moveAfterEnter() instead, which
 * respects a selection of several cells.
 */
#include "engine/sheet/input/key_input.h"

#include "engine/sheet/edit/custom_lists.h"
#include "engine/sheet/edit/filtered_rows.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/data_edge.h"

namespace kx::sheet {

namespace {

// The next visible index after, or before, a block from `first` to `last`.
int32_t Step(const xlsScrollAxis& axis, int32_t first, int32_t last, int32_t amount) {
    const int32_t way = amount < 0 ? -1 : 1;
    // Counts from the block's edge on the side of the move, so one step leaves a merged block:
    // from rows 2 to 4, an amount of 1 gives 5 and -1 gives 1. Hidden indices are then passed in
    // the same direction.
    int32_t index = std::clamp((amount < 0 ? first : last) + amount, 0, axis.limitIndex());
    while (index >= 0 && index <= axis.limitIndex() && !axis.isShown(index)) index += way;
    // If only hidden indices follow up to the edge of the sheet, the result is the start of the
    // block, so callers stay where they are.
    return index >= 0 && index <= axis.limitIndex() ? index : first;
}

CellPosition Neighbour(const xlsSheetLayout& layout, CellPosition from, Direction way, int32_t count = 1) {
    const xlsCellRange block = layout.sheet().merged.enclose(xlsCellRange(from));
    // Step() takes the direction from the sign.
    if (way == Direction::up || way == Direction::left) count = -count;
    if (way == Direction::up || way == Direction::down)
        return {Step(layout.rows, block.firstRow, block.lastRow, count), from.col};
    return {from.row, Step(layout.columns, block.firstCol, block.lastCol, count)};
}

// Scrolls by one page, and returns the number of rows.
int32_t ScrollPage(SheetView& view, Direction way) {
    const xlsSheetLayout& layout = view.getLayout();
    const CellPosition first = view.getActiveSheet().window.firstVisible;
    // Going down, the last visible row becomes the first: with rows 10 to 30 in view, 30 moves to
    // the top. If a single row fills the view, `first.row + 1` still makes progress.
    if (way == Direction::down)
        view.setScrollPosition({std::max(layout.rows.lastVisible(), first.row + 1), first.col});
    else
        view.scrollByPixels({0, layout.rows.contentStart() - view.size().y});
    view.setScrollPosition(view.getActiveSheet().window.firstVisible);
    // Measured after scrolling, so near the edge of the sheet it is less than a page, or 0.
    return std::abs(view.getActiveSheet().window.firstVisible.row - first.row);
}

CellPosition EndOfRow(const xlsSheet& sheet, int32_t row) {
    const xlsRow* cells = sheet.cells.getRow(row);
    // A row without cells gives its first column.
    return {row, cells && !cells->isEmpty() ? cells->cells().back().column() : 0};
}

CellPosition TargetOf(SheetView& view, EventCode key, CellPosition from, bool jumps) {
    const xlsSheetLayout& layout = view.getLayout();
    const auto go = [&](Direction way) {
        return jumps ? findDataEdge(layout.sheet(), way, from) : Neighbour(layout, from, way);
    };
    const auto page = [&](Direction way) {
        const int32_t rows = ScrollPage(view, way);
        // With a count of 0, Neighbour() would go to the last row of a merged block, so a page
        // that did not scroll returns `from` unchanged.
        return rows > 0 ? Neighbour(layout, from, way, rows) : from;
    };
    switch (key) {
        case EventCode::caretUp:
            return go(Direction::up);
        case EventCode::caretDown:
            return go(Direction::down);
        case EventCode::caretLeft:
            // Left and right are directions on the screen, while columns run the other way in a
            // right-to-left sheet.
            return go(layout.isRightToLeft() ? Direction::right : Direction::left);
        case EventCode::caretRight:
            return go(layout.isRightToLeft() ? Direction::left : Direction::right);
        case EventCode::caretPageUp:
            return page(Direction::up);
        case EventCode::caretPageDown:
            return page(Direction::down);
        case EventCode::caretHome:
            return {jumps ? 0 : from.row, 0};
        default:
            // Any key not listed above goes to the end: of the row's cells, or with `jumps` to the
            // last corner of the used range.
            if (!jumps) return EndOfRow(layout.sheet(), from.row);
            const xlsCellRange used = layout.sheet().cells.getUsedRange();
            return used.isInvalid() ? CellPosition() : used.bottomRight();
    }
}

// Plain enter and values outside the enumeration step down, like enterDown.
xlsSelection::Step StepOf(FieldAction action) {
    using enum xlsSelection::Step;
    return action == FieldAction::enterUp      ? up
           : action == FieldAction::enterRight ? right
           : action == FieldAction::enterLeft  ? left
                                               : down;
}

Direction DirectionOf(xlsSelection::Step step) {
    using enum xlsSelection::Step;
    return step == up      ? Direction::up
           : step == right ? Direction::right
           : step == left  ? Direction::left
                           : Direction::down;
}

// Behind the last cell that is shown, a single one stays selected, because the step would wrap around.
void moveAfterEnter(xlsFrame& frame, xlsSelection::Step step) {
    xlsSelection& selection = frame.selection();
    const xlsCellRange active = frame.getActiveSheet().merged.enclose(xlsCellRange(selection.activeCell()));
    const bool isAlone = selection.ranges().size() <= 1 && active.containsRange(selection.activeRange());
    const CellPosition next = Neighbour(frame.view().getLayout(), selection.activeCell(), DirectionOf(step));
    // Neighbour() stays inside the block if no shown cell follows, so a `next` within `active`
    // means that the edge is reached.
    if (!isAlone || !active.contains(next)) selection.moveWithinSelection(step);
}

void moveActiveCell(xlsFrame& frame, CellPosition target, bool extends) {
    if (extends)
        frame.selection().extendTo(target);
    else
        selectBlockAt(frame.getActiveSheet(), target);
    frame.view().ensureCellVisible(target);
    // Of a merged block, the whole, or at least its beginning.
    if (!extends) frame.view().ensureCellVisible(frame.selection().activeCell());
    // Must come last, as it reads the selection made above.
    frame.controller.insertSelectionReference();
}

// The cells keep their formats, which say that they are not locked.
int32_t clearUnlockedCells(xlsFrame& frame) {
    const std::vector<xlsCellRange> ranges = frame.selectedRanges();
    // Checks all ranges on all sheets of the group before anything is recorded, so a locked cell
    // stops the whole command.
    if (ranges.empty() || !checkSelection(frame.getSheetGroup(), ranges)) return kSheetIsProtected;
    return frame.record([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* sheet : frame.getSheetGroup()) {
            for (const xlsCellRange& range : ranges) clearSeenCells(*sheet, range, ClearMode::contents, edit);
        }
        return kDone;
    });
}

void continueListEntry(xlsFrame& frame, CellPosition typed) {
    xlsSheet& sheet = frame.getActiveSheet();
    const CellPosition now = frame.selection().activeCell();
    const bool isNext =
        now == CellPosition{typed.row + 1, typed.col} || now == CellPosition{typed.row, typed.col + 1};
    // Proposes only after a single step down or right, and not over a value that is already there.
    if (!isNext || sheet.hasValue(now.row, now.col)) return;
    // The item before it tells whether "May" is a short name or a long one.
    const RefString run[] = {getValueText(sheet, 2 * typed.row - now.row, 2 * typed.col - now.col),
                             getValueText(sheet, typed.row, typed.col)};
    // The first item of the pair mirrors the new cell across the typed one: typed at (5, 2) and
    // now at (6, 2), it is read from (4, 2). If the pair forms no run, the typed item alone is
    // tried.
    std::optional<ListSeries> series = ListSeries::findListRun(run);
    if (!series) series = ListSeries::findListRun(std::span(run).last(1));
    if (series) frame.controller.propose(series->next().view());
}

}  // namespace

int32_t endFieldEntry(xlsFrame& frame, FieldAction action) {
    xlsSheetController& controller = frame.controller;
    const bool isLocked = frame.isAnySelectedSheetProtected() || controller.isActiveCellLocked();
    // Only stops a new entry; one that is already open can still be ended or cancelled.
    if (isLocked && !controller.isEditing()) return kSheetIsProtected;
    if (!controller.isEditing() && frame.selectedRanges().empty()) return kNothingDone;  // no cell takes it
    // These keys accept a proposal, so endEditWithEnter() writes it instead of dropping it.
    controller.acceptProposal();
    if (action == FieldAction::cancel)
        controller.cancelEdit();
    else if (!controller.endEditWithEnter())
        return kEntryStaysOpen;
    else if (frame.getActiveSheet().window.stepAfterEntry)
        moveAfterEnter(frame, StepOf(action));
    // Runs after a cancel too, because the entry's sheet and selection may just have been brought
    // back.
    frame.view().ensureCellVisible(frame.selection().activeCell());
    return kDone;
}

int32_t onTabKey(xlsFrame& frame, bool backwards) {
    if (!frame.getActiveSheet().window.moveByTab) return kNothingDone;
    frame.controller.acceptProposal();
    // Unlike Enter, this does not fill a multiple selection with the value.
    if (!frame.controller.endEdit()) return kEntryStaysOpen;
    if (frame.getActiveSheet().window.stepAfterEntry)
        moveAfterEnter(frame, backwards ? xlsSelection::Step::left : xlsSelection::Step::right);
    frame.view().ensureCellVisible(frame.selection().activeCell());
    return kDone;
}

int32_t onNavigationKey(xlsFrame& frame, EventCode key, bool extends, bool jumps) {
    // Has to be read first, since beforeSelecting() may close the entry.
    const bool wasTyping = frame.controller.isEditing() && !frame.controller.isFormulaMode();
    // Does not accept a proposal first, so moving away with an arrow key leaves the proposed text
    // out of the cell.
    if (!frame.controller.beforeSelecting()) return kEntryStaysOpen;
    // Read after the commit, which restores the selection of the entry. Extending goes on from the
    // moving end, not from the active cell.
    const CellPosition from = extends ? frame.selection().cursor() : frame.selection().activeCell();
    const CellPosition end = TargetOf(frame.view(), key, from, jumps);
    // The edge of the data may be hidden.
    const xlsSheetLayout& layout = frame.view().getLayout();
    const CellPosition target{layout.rows.nearestShown(end.row, from.row),
                              layout.columns.nearestShown(end.col, from.col)};
    moveActiveCell(frame, target, extends);
    if (wasTyping && frame.getActiveSheet().window.continueLists) continueListEntry(frame, from);
    return kDone;
}

int32_t onDeleteKey(xlsFrame& frame) {
    if (frame.controller.isEditing() || !frame.getActiveSheet().window.allowDelete) return kNothingDone;
    // On a protected sheet only contents are cleared, and only if the selection passes the check.
    if (frame.isAnySelectedSheetProtected()) return clearUnlockedCells(frame);
    return frame.selection().shapes().empty() ? clearCells(frame, ClearMode::contents)
                                              : deleteSelectedObjects(frame);
}

}  // namespace kx::sheet
