/*
 * Holds a copy of a range and writes it elsewhere, once, repeated as tiles, or as the move that
 * completes a cut. Each held cell has two positions: `at` is its place in the block, which closes
 * up when filtered rows are left out, and `from` is where it was read, by which its formula is
 * adjusted. A paste records the target, clears it, and then writes cells and ranges tile by tile.
 * Before that, formulas are brought up to date with the shifts that the source sheet has had
 * since, which are followed through m_origin.
 */
#include "engine/sheet/edit/cell_block.h"

#include <unordered_map>

#include "engine/sheet/edit/copied_result.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/edited_rows.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/within_file.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Limits the work of repeated pastes, and also the size of a range that is visited position by
// position for its formats.
constexpr int64_t kMostPastedCells = 1 << 22;

// `shift` is a distance and not a place, so its parts may be negative.
CellPosition Shifted(CellPosition cell, CellPosition shift) {
    return {cell.row + shift.row, cell.col + shift.col};
}
xlsCellRange Shifted(const xlsCellRange& range, CellPosition shift) {
    return {Shifted(range.topLeft(), shift), Shifted(range.bottomRight(), shift)};
}

// Goes from run to run and not from line to line, so its time depends on the number of different
// runs.
bool HasRunFormats(const xlsSegmentList& runs, int32_t first, int32_t last) {
    for (int32_t index = first; index <= last; index = runs.seek(index).lastIndex + 1) {
        if (runs.seek(index).xf != kDefaultXF) return true;
    }
    return false;
}

// Whether positions without a cell may have a format from their row or column. For whole rows and columns,
// these formats are copied with their runs.
bool HasRunFormats(const xlsSheet& sheet, const xlsCellRange& range) {
    return !range.isWholeLines() && range.cellCount() <= kMostPastedCells &&
           (HasRunFormats(sheet.rowRuns, range.firstRow, range.lastRow) ||
            HasRunFormats(sheet.colRuns, range.firstCol, range.lastCol));
}

// Where the first of the side-by-side copies that reach `first` begins.
int32_t FirstTile(int32_t first, int32_t origin, int32_t size) {
    // The remainder is made positive, since % keeps the sign of a negative difference. With first
    // 5, origin 7 and size 3, -2 becomes 1 and the tile begins at 4, from which the next one
    // begins at 7.
    return first - ((first - origin) % size + size) % size;
}

// Blocks that reach into the range only in part are removed whole.
void RemoveMerged(xlsSheet& sheet, const xlsCellRange& range) {
    for (const xlsCellRange& block : sheet.merged.intersecting(range)) sheet.merged.remove(block);
}

void RemoveNotes(xlsSheet& sheet, const xlsCellRange& range) {
    removeComments(sheet, range);
    removeLinks(sheet, range);
}

// The modes are ordered: those below `cells` leave merged blocks, comments and links alone, so
// they need no record of the ranges. Must be called before the target is cleared.
void RememberTarget(xlsSheet& sheet, const xlsCellRange& target, CopyMode mode, xlsSSUndoableEdit& edit) {
    edit.rememberCells(sheet, target);
    if (mode >= CopyMode::cells) edit.rememberRanges(sheet);
}

// Takes the runs by value, so the lines of the sheet itself stay hidden.
xlsSegmentList WithoutHidden(xlsSegmentList runs, int32_t first, int32_t last) {
    runs.setHidden(first, last, false);
    return runs;
}

// Hidden lines and the outline stay as they are at the target. Takes time only for these lines, of which
// there may be thousands of separate ones.
void PasteLines(xlsSegmentList& runs, int32_t first, int32_t count, const xlsSegmentList& source,
                int32_t sourceFirst, int32_t sourceCount) {
    // copyRuns overwrites everything about the lines, so the old runs are read first and their
    // hidden, collapsed and level values put back afterwards. The first and last old run may reach
    // beyond the lines and are cut to them.
    const int32_t last = first + count - 1;
    std::vector<xlsSegment> before;
    for (int32_t index = first; index <= last; index = before.back().lastIndex + 1)
        before.push_back(runs.seek(index));
    runs.copyRuns(first, count, source, sourceFirst, sourceCount);
    for (const xlsSegment& old : before) {
        runs.change(std::max(old.firstIndex, first), std::min(old.lastIndex, last), [&](RunFormat& run) {
            run.hidden = old.hidden;
            run.collapsed = old.collapsed;
            run.level = old.level;
        });
    }
}

}  // namespace

// Reads all that a later paste may need, whatever its mode. Merged blocks, tables and links are
// held only if they lie wholly in the range.
CellBlock::CellBlock(const xlsSheet& sheet, const xlsCellRange& range)
    : m_range(range), m_parts{{range, range.topLeft()}} {
    xlsWorkbook& workbook = sheet.workbook();
    // Through this record later shifts on the sheet are followed. A sheet with a negative index
    // gets none, and its formulas are then pasted as they were copied.
    if (sheet.index() >= 0) m_origin = std::make_shared<const Origin>(*workbook.getSheet(sheet.index()));
    // Both positions are the same at first; ofSeenRows changes `at` alone.
    const auto hold = [&](CellPosition at, xlsCell cell) { m_cells.push_back({at, at, std::move(cell)}); };
    // A position without a cell can still show the format of its row or column. It is held as an
    // empty cell with that format, or the format would be missing at the target. Otherwise
    // visiting the existing cells is enough.
    if (HasRunFormats(sheet, range)) {
        for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
            for (int32_t col = range.firstCol; col <= range.lastCol; ++col) {
                const xlsCell* cell = sheet.getCell(row, col);
                const XFIndex xf = sheet.getXFIndexAt(row, col);
                if (cell || xf != kDefaultXF) hold({row, col}, cell ? *cell : xlsCell(xf));
            }
        }
    } else {
        sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
            hold({row, col}, cell);
        });
    }
    const bool isWholeSheet = range.spansAllColumns() && range.spansAllRows();
    // Only a whole sheet keeps its hidden lines, because pasteRuns can then replace the runs of
    // the target outright.
    if (isWholeSheet) {
        m_rows = sheet.rowRuns;
        m_columns = sheet.colRuns;
    } else if (range.spansAllColumns()) {
        m_rows = WithoutHidden(sheet.rowRuns, range.firstRow, range.lastRow);
    } else if (range.spansAllRows()) {
        m_columns = WithoutHidden(sheet.colRuns, range.firstCol, range.lastCol);
    }
    for (const xlsCellRange& block : sheet.merged.intersecting(range)) {
        if (range.containsRange(block)) m_merged.push_back(block);
    }
    for (const xlsTable& table : sheet.tables) {
        if (range.containsRange(table.range) && findTable(sheet, table.id)) m_tables.push_back(table);
    }
    for (const CellCommentRecord& comment : sheet.comments.comments) {
        if (range.contains(comment.cell)) m_comments.push_back(comment);
    }
    for (const xlsHyperlink& link : sheet.hyperlinks) {
        if (range.containsRange(link.range)) m_links.push_back(link);
    }
}

// Starts from the full block and treats the rows that the filter hides as deleted, in the block
// alone; the sheet is not changed. If rows 4 to 6 of rows 2 to 9 are hidden, rows 7 to 9 close up
// to 4 to 6, and the range becomes rows 2 to 6.
CellBlock CellBlock::ofSeenRows(xlsSheet& sheet, const xlsCellRange& range) {
    CellBlock block(sheet, range);
    const std::vector<xlsCellRange> hidden = rowsHiddenByFilter(sheet, range);
    if (hidden.empty()) return block;
    const ReferenceChange joining = ReferenceChange::deletion(sheet, hidden, ShiftAxis::Vertical);
    // Returns whether it is still there.
    const auto join = [&](xlsCellRange& cells) {
        const std::optional<ReferenceChange::Place> place = joining.adjustRange(sheet, cells);
        if (place) cells = place->range;
        return place.has_value();
    };
    const auto joinCell = [&](CellPosition& cell) {
        xlsCellRange range(cell);
        const bool isThere = join(range);
        cell = range.topLeft();
        return isThere;
    };
    join(block.m_range);
    block.m_parts.clear();
    // Each run of shown rows is noted with its place in the joined block, since copyRules later
    // needs both. In the example above, rows 2 and 3 stay at 2, and rows 7 to 9 get place 4.
    for (int32_t to = range.firstRow; const xlsCellRange& rows : rowsShownByFilter(sheet, range)) {
        block.m_parts.push_back({rows, {to, range.firstCol}});
        to += rows.getRowCount();
    }
    // Cells of an array formula are reduced to their values, as the array could lose rows. `from`
    // stays as it was, so other formulas are still adjusted from where they really stood.
    std::erase_if(block.m_cells, [&](HeldCell& held) {
        if (arrayBlockOf(held.cell)) held.cell.setValue(xlsOperand(held.cell.value()));
        return !joinCell(held.at);
    });
    // A block over rows 4 and 5 of one column shrinks to a single cell if row 5 is hidden, and is
    // then no merged block any more.
    std::erase_if(block.m_merged, [&](xlsCellRange& cells) { return !join(cells) || cells.isSingleCell(); });
    std::erase_if(block.m_tables,
                  [&](xlsTable& table) { return !join(table.range) || table.dataRows().isInvalid(); });
    std::erase_if(block.m_comments, [&](CellCommentRecord& comment) { return !joinCell(comment.cell); });
    std::erase_if(block.m_links, [&](xlsHyperlink& link) { return !join(link.range); });
    if (block.m_rows) {
        // The runs are packed in place, so they are read from a copy that the writing does not
        // change.
        const xlsSegmentList all = *block.m_rows;
        int32_t to = range.firstRow;
        for (const xlsCellRange& rows : rowsShownByFilter(sheet, range)) {
            block.m_rows->copyRuns(to, rows.getRowCount(), all, rows.firstRow, rows.getRowCount());
            to += rows.getRowCount();
        }
    }
    return block;
}

// Gives a block whose formulas, formats and names fit the target's workbook. It has no origin any
// more, so later shifts on the home sheet do not affect it and copyRules does nothing for it.
CellBlock CellBlock::convertedFor(xlsSheet& target, const xlsSheet& home) const {
    CellBlock converted = *this;
    converted.m_origin = nullptr;
    xlsEditContext context(home, target);
    std::vector<CopiedTable> tables;
    // These pointers go to the tables of this block, not of the converted one, whose list is
    // emptied below.
    for (const xlsTable& table : m_tables) tables.push_back({&table, table});
    for (HeldCell& held : converted.m_cells) {
        if (held.cell.hasFormula())
            held.cell.setFormula(ReferringToCopies(held.cell.formula(), held.from, tables));
        // Source and destination are the same position here: the cell is only converted, and its
        // move to the final place is left to pasteCells.
        held.cell = context.copyCell(held.cell, held.from, held.from);
    }
    converted.m_tables.clear();
    const auto mapXF = [&](XFIndex xf) { return xf == kDefaultXF ? xf : context.mapXF(xf); };
    if (m_rows) converted.m_rows->mapXF(0, kLastRow, mapXF);
    if (m_columns) converted.m_columns->mapXF(0, kLastColumn, mapXF);
    // Taken last, when all cells have been converted and their new names collected. They get their
    // definitions only in defineNames, once the place of the paste is known.
    converted.m_names = std::move(context.newNames);
    return converted;
}

xlsCellRange CellBlock::placedAt(CellPosition first) const {
    return Shifted(m_range, {first.row - m_range.firstRow, first.col - m_range.firstCol});
}

// Has to be asked before a paste, since the pasting methods do not check the target themselves.
bool CellBlock::fits(const xlsSheet& sheet, const xlsCellRange& target) const {
    if (target.isInvalid() || !isWithinFile(sheet, target)) return false;
    // Whole rows of another file may have cells in columns that this one lacks.
    const auto isLost = [&](const HeldCell& held) {
        return hasContent(&held.cell) && !isWithinFile(sheet, xlsCellRange(held.at));
    };
    if (target.spansAllColumns() && std::ranges::any_of(m_cells, isLost)) return false;
    // A single copy may have any size; the limit is for repeats. A block of 3000 cells may be
    // pasted 1398 times, which makes 4194000, but not 1399 times, which makes 4197000 and exceeds
    // 4194304. An empty block counts as one cell, so its repeats are limited too.
    const int64_t copies = std::max<int64_t>(target.cellCount() / m_range.cellCount(), 1);
    const int64_t cells = std::max<int64_t>(std::ssize(m_cells) + std::ssize(m_merged), 1);
    return (copies == 1 || copies * cells <= kMostPastedCells) &&
           checkRange(sheet, target) == RangeVerdict::allowed;
}

// A move puts the block down in one piece, so the target must have no rows hidden by a filter. The
// exception is a block that is still in one part and moves sideways within its own rows.
bool CellBlock::fitsWhole(const CutFrom& from, const xlsSheet& sheet, const xlsCellRange& target) const {
    const bool staysInItsRows = &from.sheet == &sheet && from.parts.size() == 1 &&
                                target.firstRow == from.parts.front().today.firstRow;
    return fits(sheet, target) && (staysInItsRows || rowsHiddenByFilter(sheet, target).empty());
}

void CellBlock::clearTarget(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin,
                            CopyMode mode) const {
    const ClearMode clears = mode == CopyMode::contents  ? ClearMode::contents
                             : mode == CopyMode::formats ? ClearMode::formats
                                                         : ClearMode::everything;
    // A position without a cell shows the format of its row or column, so clearRange is told
    // whether the target has such formats. This is asked before pasteRuns changes them.
    clearRange(sheet, target, clears, HasRunFormats(sheet, target));
    if (mode != CopyMode::contents) pasteRuns(sheet, target, origin);
    if (mode < CopyMode::cells) return;
    RemoveMerged(sheet, target);
    if (mode == CopyMode::everything) RemoveNotes(sheet, target);
}

void CellBlock::pasteRuns(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin) const {
    // A whole sheet keeps its hidden lines.
    if (m_rows && m_columns && target == m_range) {
        sheet.rowRuns = *m_rows;
        sheet.colRuns = *m_columns;
        return;
    }
    if (m_rows && target.spansAllColumns()) {
        // The first copy may have begun before the target.
        const int32_t rows = m_range.getRowCount();
        // The first tile that begins at or behind the target's first row; the rows before it get
        // the end of the block. With 5 rows, origin 8 and a target from row 10, tiles begin at 8,
        // 13 and 18, so `next` is 13 and rows 10 to 12 get the last three rows of the block.
        const int32_t next = FirstTile(target.firstRow + rows - 1, origin.row, rows);
        const int32_t ofFirst = std::min(next, target.lastRow + 1) - target.firstRow;
        if (ofFirst > 0)
            PasteLines(sheet.rowRuns, target.firstRow, ofFirst, *m_rows,
                       m_range.lastRow + 1 - (next - target.firstRow), ofFirst);
        if (next <= target.lastRow)
            PasteLines(sheet.rowRuns, next, target.lastRow + 1 - next, *m_rows, m_range.firstRow, rows);
    }
    if (m_columns && target.spansAllRows()) {
        PasteLines(sheet.colRuns, target.firstCol, target.getColCount(), *m_columns, m_range.firstCol,
                   m_range.getColCount());
    }
}

// Writes one tile, moved by `shift`, as far as it lies within the target. clearTarget must have
// run before, for its formats and for the cells that the block does not have.
void CellBlock::pasteCells(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift,
                           CopyMode mode) const {
    xlsEditContext context(sheet, sheet);
    // Where only values and formulas are pasted, their tables stay plain cells.
    const std::vector<CopiedTable> tables =
        copyTables(m_tables, sheet, shift, mode >= CopyMode::cells ? target : xlsCellRange::unset());
    const std::optional<CopiedCells> since = changesSince();
    // The part of this tile that is really written. Its first cell is used to ask, once for all
    // formulas of the tile, which change made room for the paste.
    const xlsCellRange here = Shifted(m_range, shift).intersect(target).value_or(target);
    const size_t madeRoom = since ? since->changeThatMadeRoom({sheet, here.firstRow, here.firstCol}) : 0;
    // The cells are held in ascending order of rows, which this search and the return at the end
    // of the target rely on. Without that order cells would be left out.
    const auto first = std::ranges::lower_bound(m_cells, target.firstRow - shift.row, {},
                                                [](const HeldCell& held) { return held.at.row; });
    for (const HeldCell& held : std::ranges::subrange(first, m_cells.end())) {
        const auto& [at, from, cell] = held;
        const CellPosition to = Shifted(at, shift);
        if (to.row > target.lastRow) return;
        if (!target.contains(to) || (mode == CopyMode::contents && !hasContent(&cell))) continue;
        if (mode == CopyMode::formats) {
            // The runs have been pasted already, so a cell that agrees with its row or column need
            // not be created.
            if (cell.getXFIndex() != sheet.getXFIndexAt(to.row, to.col))
                sheet.createCellAt(to.row, to.col).setXFIndex(cell.getXFIndex());
            continue;
        }
        // If the source has shifted since, the formula is taken as it would be there today,
        // together with its present position.
        const std::optional<HeldCell> today =
            since ? formulaToday(held, *since, madeRoom) : std::optional<HeldCell>();
        xlsCell copy = context.copyCell(today ? today->cell : cell, today ? today->from : from, to);
        // Cells come row by row, so the cell above has already been placed and its formula can be
        // shared.
        if (today && copy.hasFormula()) copy.setFormula(sheet.cells.sharedWithCellAbove(to, copy.formula()));
        if (!tables.empty() && copy.hasFormula())
            copy.setFormula(
                sheet.cells.sharedWithCellAbove(to, ReferringToCopies(copy.formula(), to, tables)));
        if (from != to && LosesResultInCopy(cell, from, m_range)) copy.setResult({});
        if (const std::optional<xlsCellRange> block = arrayBlockOf(cell)) {
            // An array is kept only if it was copied whole and lands whole. If B2:B4 meets a
            // target with room for two of its rows, these get plain values.
            if (!m_range.containsRange(*block) || !target.containsRange(Shifted(*block, shift))) {
                copy.setValue(cell.value());
            } else if (from != block->topLeft()) {
                // The cells of an array share one formula.
                const CellPosition first = Shifted(block->topLeft(), shift);
                // The head comes first in the order of the cells, so it has been placed and
                // already has the adjusted formula.
                if (const xlsCell* head = sheet.getCell(first.row, first.col))
                    copy.setFormula(head->formula());
            }
        }
        xlsCell& placed = sheet.createCellAt(to.row, to.col);
        // Pasting contents leaves the format that the target has, so it is read from the placed
        // cell before that is overwritten.
        if (mode == CopyMode::contents) copy.setXFIndex(placed.getXFIndex());
        placed = std::move(copy);
    }
}

// Nothing if nothing has shifted.
std::optional<CopiedCells> CellBlock::changesSince() const {
    if (!m_origin) return {};
    const SourceSheet& place = m_origin->place;
    CopiedCells copied{*(place.sheet ? place.sheet : place.standIn), m_range, {}};
    m_origin->shifts.forEachChange([&](const ReferenceChange& change) { copied.changes.push_back(change); });
    return copied.changes.empty() ? std::nullopt : std::optional(std::move(copied));
}

// Returns nothing for a cell without a formula, or for a stored formula whose cell has been
// deleted since; pasteCells then uses the cell as it was copied.
std::optional<CellBlock::HeldCell> CellBlock::formulaToday(const HeldCell& copied, const CopiedCells& since,
                                                           size_t madeRoom) {
    const StoredFormula* stored = copied.cell.storedFormula();
    if (!copied.cell.hasFormula() && !stored) return {};
    HeldCell today = copied;
    if (!stored) {
        const auto [formula, from] = since.formulaOf(copied.cell.formula(), copied.from, madeRoom);
        today.cell.setFormula(formula);
        today.from = from;
        return today;
    }
    // No cells of its own are given as moved, so references only follow the changes since the
    // copy. An array block goes the same distance as its cell.
    const MovedCells others{since.from, xlsCellRange::unset(), since.from, {}, since.changes};
    const auto place = others.placeOf(since.from, xlsCellRange(copied.from));
    if (!place) return {};
    today.from = place->range.topLeft();
    std::optional<xlsCellRange> block = stored->arrayBlock;
    if (block) block->offset(today.from.row - copied.from.row, today.from.col - copied.from.col);
    today.cell.setStoredFormula({MovedFormulaText(stored->text.view(), others), block});
    return today;
}

void CellBlock::pasteRanges(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift,
                            CopyMode mode) const {
    if (mode < CopyMode::cells) return;
    for (const xlsCellRange& block : m_merged) {
        // At the edge of the target a tile may be cut off; merged blocks and links that do not fit
        // whole are then left out.
        if (target.containsRange(Shifted(block, shift))) sheet.merged.add(Shifted(block, shift));
    }
    if (mode != CopyMode::everything) return;
    for (CellCommentRecord comment : m_comments) {
        comment.cell = Shifted(comment.cell, shift);
        // The new comment must not claim the object of the one it was copied from.
        comment.objectId = 0;
        if (target.contains(comment.cell)) sheet.comments.comments.push_back(std::move(comment));
    }
    for (xlsHyperlink link : m_links) {
        link.range = Shifted(link.range, shift);
        if (target.containsRange(link.range)) sheet.hyperlinks.push_back(std::move(link));
    }
}

void CellBlock::pasteCopies(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin,
                            CopyMode mode) const {
    // Cleared once for the whole target and not for each tile, which would wipe out its
    // neighbours' work.
    clearTarget(sheet, target, origin, mode);
    const int32_t rows = m_range.getRowCount(), columns = m_range.getColCount();
    // The first tile may begin before the target. For a block of 2 rows, origin 4 and target rows
    // 5 to 8, tiles begin at 4, 6 and 8, and pasteCells skips what lies outside.
    for (int32_t row = FirstTile(target.firstRow, origin.row, rows); row <= target.lastRow; row += rows) {
        for (int32_t col = FirstTile(target.firstCol, origin.col, columns); col <= target.lastCol;
             col += columns) {
            const CellPosition shift{row - m_range.firstRow, col - m_range.firstCol};
            pasteCells(sheet, target, shift, mode);
            pasteRanges(sheet, target, shift, mode);
        }
    }
}

void CellBlock::pasteOver(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin, CopyMode mode,
                          xlsSSUndoableEdit& edit) const {
    // Made before the first change and used after the last one; a paste of formats alone does not
    // refit rows.
    const EditedRows rows(sheet, target.firstRow, target.lastRow);
    RememberTarget(sheet, target, mode, edit);
    pasteCopies(sheet, target, origin, mode);
    if (mode >= CopyMode::cells) copyRules(sheet, target, origin, edit);
    if (mode != CopyMode::formats) rows.refit(edit);
    sheet.workbook().markChanged();
}

// For a target in several parts, which must be in order and not empty. They are filled as if they
// were joined, while everything from the first to the last is recorded for undo.
void CellBlock::pasteInto(xlsSheet& sheet, std::span<const xlsCellRange> parts, CopyMode mode,
                          xlsSSUndoableEdit& edit) const {
    const xlsCellRange target = parts.front().united(parts.back());
    const EditedRows rows(sheet, target.firstRow, target.lastRow);
    RememberTarget(sheet, target, mode, edit);
    if (mode != CopyMode::formats) defineNames(sheet, target.topLeft(), edit);
    for (int32_t rowsBefore = 0; const xlsCellRange& part : parts) {
        // The origin is moved back by the rows already filled, so the block continues from part to
        // part. With parts of rows 3 to 4 and 8 to 10, the second has origin 6, and row 8 gets the
        // third row of the block.
        const CellPosition origin{part.firstRow - rowsBefore, part.firstCol};
        pasteCopies(sheet, part, origin, mode);
        if (mode >= CopyMode::cells) copyRules(sheet, part, origin, edit);
        rowsBefore += part.getRowCount();
    }
    if (mode != CopyMode::formats) rows.refit(edit);
    sheet.workbook().markChanged();
}

void CellBlock::copyRules(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin,
                          xlsSSUndoableEdit& edit) const {
    auto* file = dynamic_cast<PartialWorkbookSource*>(sheet.workbook().source());
    xlsSheet* const from = m_origin && file ? m_origin->place.sheet : nullptr;
    if (!from) return;  // it has been deleted
    std::vector<ReferenceChange::MovedPart> copied;
    // Each held part may have been split or moved since, so it is noted piece by piece with its
    // present place. With the block from row 2, a part from row 7 placed at 4 and origin 20, the
    // piece that was at row 8 goes to 20 + 4 - 2 + 1 = 23.
    for (const auto& [cells, to] : m_parts)
        for (const auto& [before, today] : m_origin->shifts.partsOf(m_origin->place, cells, *from))
            copied.push_back({today,
                              {origin.row + to.row - m_range.firstRow + before.firstRow - cells.firstRow,
                               origin.col + to.col - m_range.firstCol + before.firstCol - cells.firstCol}});
    if (copied.empty()) return;
    // The height and width of the block, at which its copies repeat in the target.
    const CellPosition distance{m_range.getRowCount(), m_range.getColCount()};
    file->cells.noteCopy(ReferenceChange::copy(*from, std::move(copied), sheet, target, distance), edit);
}

void CellBlock::defineNames(const xlsSheet& sheet, CellPosition first, xlsSSUndoableEdit& edit) const {
    const CellPosition shift{first.row - m_range.firstRow, first.col - m_range.firstCol};
    for (const xlsEditContext::NewName& added : m_names) {
        // A name that has a definition by now keeps it, so pasting the same block again does not
        // redefine it.
        if (added.definition.isEmpty() || !added.name->getFormulaText().isEmpty()) continue;
        edit.nameWillChange(*added.name, nullptr);
        added.name->setDefinition(added.definitionOn(sheet, shift).view());
    }
}

void CellBlock::putDown(const MovedCells& move) const {
    // Cells with a common formula also get a common new one.
    std::unordered_map<FormulaPtr, FormulaPtr> successors;
    for (const auto& [at, from, cell] : m_cells) {
        const CellPosition to = move.placeInTarget(xlsCellRange(at)).topLeft();
        xlsCell& placed = move.to.createCellAt(to.row, to.col) = cell;
        if (cell.hasFormula()) {
            FormulaPtr moved = move.formulaOf(cell.formula(), from);
            FormulaPtr& successor = successors[cell.formula()];
            // Only the latest new formula is remembered for each old one. It is shared as long as
            // the next cell gives an equal one, and replaced when a cell gives another.
            if (!successor || !successor->equals(*moved)) successor = std::move(moved);
            placed.setFormula(successor);
        } else if (const StoredFormula* stored = cell.storedFormula()) {
            std::optional<xlsCellRange> block = stored->arrayBlock;
            if (block) block = move.placeInTarget(*block);
            placed.setStoredFormula({MovedFormulaText(stored->text.view(), move), block});
        }
    }
}

// Formulas that read the cut cells are reckoned twice from their state at the cut. Without the cut
// cells as moved, the result shows whether the cell still has its old formula; with them, it is
// what the cell gets. moveTo must have adjusted all references before, since the cells are
// compared in that state.
void CellBlock::reconnectReaders(const CutFrom& from, const MovedCells& move, xlsSSUndoableEdit& edit) {
    MovedCells others = move;
    others.cells = xlsCellRange::unset();
    for (const auto& [before, formula] : from.readers) {
        const auto place = others.placeOf(*before.sheet, {before.row, before.column});
        // The cell of the reader has itself been deleted.
        if (!place) continue;
        const auto [row, col] = place->range.topLeft();
        const FormulaSite now(*place->sheet, row, col);
        xlsCell* cell = now.sheet->getCell(row, col);
        // Unless the user has written another one since.
        if (!cell || !cell->hasFormula() || !others.formulaOf(formula, before, now)->equals(*cell->formula()))
            continue;
        FormulaPtr whole = move.formulaOf(formula, before, now);
        if (whole->equals(*cell->formula())) continue;
        edit.cellWillChange(*now.sheet, row, col, cell->formula());
        cell->setFormula(std::move(whole));
    }
}

void CellBlock::moveTo(const CutFrom& from, xlsSheet& sheet, CellPosition first,
                       xlsSSUndoableEdit& edit) const {
    const xlsCellRange target = placedAt(first);
    const EditedRows rows(sheet, target.firstRow, target.lastRow);
    RememberTarget(sheet, target, CopyMode::everything, edit);
    clearTarget(sheet, target, first, CopyMode::everything);

    xlsWorkbook& workbook = sheet.workbook();
    // Starts with the changes since the cut; the move itself is added to them below, so that
    // putDown and reconnectReaders take it into account.
    MovedCells move{from.sheet, m_range, sheet, first, from.since};
    std::vector<ReferenceChange::MovedPart> parts;
    // The pieces of the cut range that still exist, with their present places. If all have been
    // deleted, there are no references to redirect, but the held cells are still put down.
    for (const auto& [before, today] : from.parts)
        parts.push_back({today, move.placeInTarget(before).topLeft()});
    if (!parts.empty()) {
        const ReferenceChange& change =
            move.changes.emplace_back(ReferenceChange::move(from.sheet, parts, sheet));
        // Recorded before adjustTables changes the tables. RememberTarget has covered only the
        // sheet of the target, which may be another one.
        edit.rememberValue(from.sheet, from.sheet.tables);
        adjustTables(from.sheet, sheet, change);
        workbook.getFormulaEngine().adjustReferences(change, &edit);
        AdjustStoredFormulas(workbook, change, &edit);
        // A filter can follow only a range that is still in one piece.
        if (parts.size() == 1) moveFilter(from.sheet, parts[0].cells, sheet, parts[0].to, edit);
    }
    reconnectReaders(from, move, edit);
    putDown(move);
    pasteRanges(sheet, target, {first.row - m_range.firstRow, first.col - m_range.firstCol},
                CopyMode::everything);
    rows.refit(edit);
    workbook.markChanged();
}

// Returns one entry for each table, even if no copy is added, in which case its id stays 0. The
// entries point into `tables`, which must outlive them.
std::vector<CopiedTable> copyTables(std::span<const xlsTable> tables, xlsSheet& sheet, CellPosition shift,
                                    const xlsCellRange& target) {
    std::vector<CopiedTable> copies;
    for (const xlsTable& table : tables) {
        xlsTable copy = table;
        copy.range = Shifted(table.range, shift);
        copy.id = 0;
        copy.isCopy = true;
        const auto there = std::ranges::find(sheet.tables, copy.range, &xlsTable::range);
        // A table that already covers exactly this range is used again instead of adding a second
        // one.
        if (there != sheet.tables.end()) {
            copy.id = there->id;
        } else if (target.containsRange(copy.range)) {
            copy.name = freeTableName(sheet.workbook(), table.name);
            if (addTable(sheet, copy)) copy.id = sheet.tables.back().id;
        }
        copies.push_back(
            {&table, std::move(copy), &sheet.workbook().getFormulaEngine().findOrAddExternSheet(sheet)});
    }
    return copies;
}

// Empties the range and keeps nothing of it, so the CellBlock that moveTo will put down must have
// been made before.
void cutBlock(xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit) {
    const EditedRows rows(sheet, range.firstRow, range.lastRow);
    edit.rememberCells(sheet, range);
    edit.rememberRanges(sheet);
    clearRange(sheet, range, ClearMode::everything);
    RemoveMerged(sheet, range);
    RemoveNotes(sheet, range);
    rows.refit(edit);
}

}  // namespace kx::sheet
