/*
 * Sorts the rows or columns of a range by keys and takes along what belongs to the cells.
 * sortByKeys checks the request, has the order worked out and turns it into a Permutation, from
 * which formulas, notes, links and objects learn their new places. Formulas are prepared while the
 * cells still stand in their old places; only then does the permutation move the cells and pass
 * into the undo record. Hidden flags follow last.
 */
#include "engine/sheet/edit/range_sort.h"

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

// The new position of each line of a range. Applying it turns it into its inverse, which is all that undo
// needs.
class Permutation {
public:
    Permutation(const SortRequest& request, const std::vector<int32_t>& order)
        : m_range(request.range), m_ofRows(request.linesAreRows), m_places(order.size()) {
        // `order` names the old line for each new place, m_places the new place of each old line.
        // For a range from row 5, the order 7, 5, 6 gives the places 6, 7, 5.
        for (int32_t place = first(); int32_t line : order) m_places[line - first()] = place++;
    }

    CellPosition placeOf(CellPosition cell) const {
        int32_t& line = m_ofRows ? cell.row : cell.col;
        // Cells outside the range stay, also those beside it in a sorted row.
        if (m_range.contains(cell)) line = m_places[line - first()];
        return cell;
    }

    void apply(CellStore& store) {
        if (m_ofRows)
            moveRows(store);
        else
            moveColumns(store);
        std::vector<int32_t> back(m_places.size());
        // Swaps places and lines: 6, 7, 5 from row 5 on becomes 7, 5, 6, with which the next call
        // moves each line back.
        for (int32_t line = first(); int32_t place : m_places) back[place - first()] = line++;
        m_places = std::move(back);
    }

private:
    int32_t first() const { return m_ofRows ? m_range.firstRow : m_range.firstCol; }
    xlsRow take(CellStore& store, int32_t row) const {
        // Takes only the columns of the range out of the row. A missing row is created, so the
        // later getRow finds one.
        return store.getOrCreateRow(row).extract(m_range.firstCol, m_range.lastCol);
    }

    void moveRows(CellStore& store) const {
        std::vector<xlsRow> rows(m_places.size());
        // All rows are taken out before the first is put back, or a row would land on one that has
        // not been moved yet.
        for (int32_t row = first(); int32_t place : m_places) rows[place - first()] = take(store, row++);
        for (int32_t row = first(); xlsRow & cells : rows) store.getRow(row++)->splice(std::move(cells), 0);
    }
    void moveColumns(CellStore& store) const {
        for (int32_t row = m_range.firstRow; row <= m_range.lastRow; ++row) {
            xlsRow taken = take(store, row), sorted;
            // Builds the row anew, with each existing cell at its new column. Columns without a
            // cell in this row leave a gap at their new place.
            for (xlsCell& cell : taken.cells())
                sorted.createCell(m_places[cell.column() - first()]) = std::move(cell);
            store.getRow(row)->splice(std::move(sorted), 0);
        }
    }

    xlsCellRange m_range;
    bool m_ofRows;
    std::vector<int32_t> m_places;
};

// Most formulas can stand in any place. The others are prepared for their new one.
void PrepareBoundFormulas(xlsSheet& sheet, const xlsCellRange& range, const Permutation& moves,
                          xlsSSUndoableEdit& edit) {
    xlsEditContext context(sheet, sheet);
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, xlsCell& cell) {
        if (!cell.storedFormula() && !cell.hasFormula()) return;
        const xlsCell moved = context.copyCell(cell, {row, col}, moves.placeOf({row, col}));
        // The copy for the new place has the same formula, so the cell can be moved as it is and
        // needs no entry for undo.
        if (cell.hasFormula() && moved.formula() == cell.formula()) return;
        edit.cellWillChange(sheet, row, col, cell.formula());
        // Written at the old place, from where the permutation carries it to the one that it was
        // made for.
        cell = moved;
    });
}

void MoveNotes(xlsSheet& sheet, const Permutation& moves, xlsSSUndoableEdit& edit) {
    // Taken before the loops below overwrite the positions.
    edit.rememberRanges(sheet);
    for (CellCommentRecord& comment : sheet.comments.comments) comment.cell = moves.placeOf(comment.cell);
    for (xlsHyperlink& link : sheet.hyperlinks) {
        // A link over several cells stays, as its cells may part in the sort.
        if (link.range.isSingleCell()) link.range = xlsCellRange(moves.placeOf(link.range.topLeft()));
    }
}

// The row on which most of an object lies, such as the photo of an article; nothing for one on several.
std::optional<int32_t> RowOf(const xlsSheet& sheet, const ShapeAnchor& anchor, const SheetRect& box) {
    const xlsCellRange cells = cornersOf(sheet, anchor);
    if (cells.firstRow == cells.lastRow || sheet.isRowHidden(cells.firstRow)) return cells.firstRow;
    const xlsSegmentList& rows = sheet.rowRuns;
    // A row with more than half of the box must contain its centre, so no other row needs
    // measuring.
    const int32_t row = rows.indexAt(box.centerY());
    const int64_t top = std::max<int64_t>(rows.offsetOf(row), box.y),
                  bottom = std::min<int64_t>(rows.offsetOf(row + 1), box.y + box.height);
    // Exactly half is not enough. A box from 100 to 300 on a row from 90 to 240 shares 140 with
    // it, and 280 is more than 200, so it belongs to that row.
    return 2 * (bottom - top) > box.height ? std::optional(row) : std::nullopt;
}

// Objects go along with their row, also in columns beside the range that are empty.
void MoveObjects(xlsSheet& sheet, const xlsCellRange& range, const Permutation& moves,
                 xlsSSUndoableEdit& edit) {
    const bool hasHiddenRows = sheet.rowRuns.hasHidden(range.firstRow, range.lastRow);
    for (const auto& object : xlsDrawingList::objectsOf(sheet)) {
        ShapeAnchor& anchor = object->anchor;
        // Objects that are tied to no cell stay, and so do members of groups.
        if (anchor.placement == Placement::free || object->groupId != 0) continue;
        SheetRect box = anchorToTwips(sheet, anchor);
        const std::optional<int32_t> row = RowOf(sheet, anchor, box);
        if (!row || *row < range.firstRow || *row > range.lastRow) continue;
        const xlsCellRange cells = cornersOf(sheet, anchor);
        // The object's columns, over all rows of the range. What they cover beside the range must
        // be blank, or the object may belong to data that is not sorted.
        const xlsCellRange columns(range.firstRow, cells.firstCol, range.lastRow, cells.lastCol);
        const auto isBlank = [&](const xlsCellRange& beside) { return isRangeBlank(sheet, beside); };
        if (!std::ranges::all_of(columns.subtract(range), isBlank)) continue;

        // Any column of the range would do here, because placeOf only looks whether the cell is
        // inside.
        const int32_t to = moves.placeOf({*row, range.firstCol}).row;
        if (to == *row) continue;
        edit.shapeWillMove(*object);
        // Shifts both ends by the same number of rows: from row 4 to row 9 adds 5 to each.
        anchor.firstRow += to - *row;
        anchor.lastRow += to - *row;
        if (hasHiddenRows) continue;  // they have no places to measure
        // Rows may differ in height, so the measured box is moved by the distance between the two
        // rows and the anchor made from it anew. This keeps the object's size and replaces the
        // shift by whole rows.
        box.offset(0, static_cast<int32_t>(sheet.rowRuns.offsetOf(to) - sheet.rowRuns.offsetOf(*row)));
        anchor.setCorners(twipsToAnchor(sheet, box));
    }
}

void MoveHiddenFlags(xlsSheet& sheet, int32_t firstRow, const std::vector<int32_t>& order) {
    // A copy, because the flags are cleared next and still have to be looked up by their old rows.
    // With the order 7, 5, 6 from row 5 on, a hidden row 7 makes row 5 hidden.
    const xlsSegmentList before = sheet.rowRuns;
    sheet.rowRuns.setHidden(firstRow, firstRow + static_cast<int32_t>(order.size()) - 1, false);
    for (int32_t row = firstRow; int32_t old : order) {
        if (before.seek(old).hidden) sheet.rowRuns.setHidden(row, row, true);
        ++row;
    }
}

}  // namespace

SortOutcome sortByKeys(xlsSheet& sheet, SortRequest request, xlsSSUndoableEdit& edit) {
    // A reference into the request, so that trimming it below also holds for sortLines and
    // Permutation. The caller's request is a separate copy.
    xlsCellRange& range = request.range;
    // Keys count across the lines: for sorted rows an offset is a column of the range, from 0.
    const int32_t keyLines = request.linesAreRows ? range.getColCount() : range.getRowCount();
    const auto isOutside = [&](const SortKey& key) { return key.offset < 0 || key.offset >= keyLines; };
    if (range.isInvalid() || request.sortKeys.empty() || std::ranges::any_of(request.sortKeys, isOutside))
        return SortOutcome::refused;
    if (!sheet.merged.intersecting(range).empty()) return SortOutcome::hasMergedCells;
    if (hasArrayBlock(sheet, range)) return SortOutcome::refused;

    // Lines after the last used cell are empty, and stay at the end.
    range.lastRow = std::min(range.lastRow, sheet.cells.getLastUsedRow());
    if (!request.linesAreRows) range.lastCol = std::min(range.lastCol, sheet.cells.getLastUsedColumn());
    // Trimming can leave nothing: rows 10 to 20 with row 6 as the last used one end before they
    // begin, and there is nothing to sort.
    if (range.isInvalid()) return SortOutcome::sorted;

    // Formula results may be keys, so they are brought up to date before lines are compared.
    sheet.workbook().recalculateIfAutomatic();
    const std::vector<int32_t> order = sortLines(sheet, request);
    // Ascending old line numbers mean that no line moves. This returns before anything is
    // recorded.
    if (std::ranges::is_sorted(order)) return SortOutcome::sorted;
    const EditedRows rows(sheet, range.firstRow, range.lastRow);
    Permutation moves(request, order);
    PrepareBoundFormulas(sheet, range, moves, edit);
    MoveNotes(sheet, moves, edit);
    if (request.linesAreRows) MoveObjects(sheet, range, moves, edit);
    {
        const BoundsLifted lifted;
        moves.apply(sheet.cells);
        // By now the permutation has turned into its inverse, so what is recorded is already the
        // way back. Recording it before the call above would make the first undo repeat the sort.
        edit.willChange(sheet,
                        [&store = sheet.cells, moves = std::move(moves)]() mutable { moves.apply(store); });
    }
    // The row runs are remembered before MoveHiddenFlags changes them.
    edit.rememberValue(sheet, sheet.rowRuns);
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    // Where a filter meets the range, hidden flags go along with their rows, so that the same
    // records stay hidden. Otherwise they stay at their positions.
    if (request.linesAreRows && filter && filter->filterRange.intersects(range))
        MoveHiddenFlags(sheet, range.firstRow, order);
    rows.refit(edit);
    sheet.workbook().markChanged();
    return SortOutcome::sorted;
}

}  // namespace kx::sheet
