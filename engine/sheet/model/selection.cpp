/*
 * Keeps what is selected in one sheet window and tells the window's listener about it. Selecting
 * cells runs from select through addSelection and setCorners to updateActiveRange, which derives
 * the active range from the anchor and cursor corners and notifies. extendTo moves only the cursor
 * and rewrites that same range. The active cell is kept apart from the corners, so it can travel
 * through the ranges without changing them. Code that changes the active range index must bring
 * the corners along, or a later extension would start from the wrong range.
 */
#include "engine/sheet/model/selection.h"

#include <set>
#include <utility>

#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/workbook_listener.h"

namespace kx::sheet {

namespace {

// The first line from this one on that is not hidden; outside the sheet if there is none.
int32_t ShownFrom(const xlsSegmentList& lines, int32_t index, bool backwards) {
    // Jumps over a whole run at a time. The result can be -1 or one past the last line, so callers
    // have to test it against their area.
    while (index >= 0 && index <= lines.lastIndex() && lines.getSize(index) <= 0)
        index = backwards ? lines.seek(index).firstIndex - 1 : lines.seek(index).lastIndex + 1;
    return index;
}

// Where a walk through the area begins.
CellPosition FirstIn(const xlsSheet& sheet, const xlsCellRange& area, bool backwards) {
    const CellPosition corner = backwards ? area.bottomRight() : area.topLeft();
    const CellPosition shown{ShownFrom(sheet.rowRuns, corner.row, backwards),
                             ShownFrom(sheet.colRuns, corner.col, backwards)};
    // If the lines from the corner on are hidden up to the area's edge, the corner itself is used,
    // so there is always a cell to return.
    return area.contains(shown) ? shown : corner;
}

// One step down or up from the cell's merged block, continuing in the next column. Hidden lines are left out.
// Nothing at the end of the area.
std::optional<CellPosition> StepInColumns(const xlsSegmentList& rows, const xlsSegmentList& columns,
                                          const xlsCellRange& area, CellPosition cell,
                                          const xlsCellRange& block, bool backwards) {
    const int32_t step = backwards ? -1 : 1;
    // Starts from the edge of the merged block, so the block is left in one step. In A1:B3, a step
    // down from A3 leaves the area and continues at B1; from B3 there is no next column, and the
    // result is empty.
    cell.row = ShownFrom(rows, (backwards ? block.firstRow : block.lastRow) + step, backwards);
    if (!area.contains(cell)) {
        cell.row = ShownFrom(rows, backwards ? area.lastRow : area.firstRow, backwards);
        cell.col = ShownFrom(columns, cell.col + step, backwards);
    }
    return area.contains(cell) ? std::optional(cell) : std::nullopt;
}

int32_t CountLines(std::span<const xlsCellRange> ranges, int32_t xlsCellRange::*first,
                   int32_t xlsCellRange::*last) {
    std::set<std::pair<int32_t, int32_t>> seen;
    int32_t count = 0;
    for (const xlsCellRange& range : ranges) {
        // The pair of first and last line is the key: A1:A3 and C1:C3 count as 3 rows, not 6.
        if (seen.emplace(range.*first, range.*last).second) count += range.*last + 1 - range.*first;
    }
    return count;
}

}  // namespace

void xlsSelection::copyFrom(const xlsSelection& other) {
    m_ranges = other.m_ranges;
    m_activeRange = other.m_activeRange;
    m_activeCell = other.m_activeCell;
    m_anchor = other.m_anchor;
    m_cursor = other.m_cursor;
    m_modes = other.m_modes;
    const xlsSheet& sheet = m_window.sheet();
    // Objects belong to their sheet, so pointers taken from a selection on another sheet would be
    // of no use here.
    if (&sheet == &other.m_window.sheet())
        m_shapes = other.m_shapes;
    else
        m_shapes = sheet.drawings ? sheet.drawings->selectedObjects() : std::vector<xlsShapeBase*>();
    // Either way the listener hears of the copy once, as selectCell notifies by itself.
    if (hasSelection())
        notify();
    else
        selectCell({});
}

// The active cell and the corners stay, so activeRange() and extendTo() still have a cell to start
// from.
void xlsSelection::clear() {
    m_ranges.clear();
    m_shapes.clear();
    m_modes = {};
    m_activeRange = 0;
    notify();
}

xlsCellRange xlsSelection::activeRange() const {
    return m_ranges.empty() ? xlsCellRange(m_activeCell) : m_ranges[m_activeRange];
}

int32_t xlsSelection::countRows() const {
    return CountLines(m_ranges, &xlsCellRange::firstRow, &xlsCellRange::lastRow);
}

int32_t xlsSelection::countColumns() const {
    return CountLines(m_ranges, &xlsCellRange::firstCol, &xlsCellRange::lastCol);
}

void xlsSelection::select(CellPosition anchor, CellPosition cursor, CellPosition active) {
    // Selecting the same again is dropped here, so that the listener is not called for nothing.
    bool isSame = m_ranges.size() == 1 && m_shapes.empty() && !m_modes.any() && anchor == m_anchor &&
                  cursor == m_cursor && active == m_activeCell;
    if (isSame) return;
    m_ranges.clear();
    addSelection(anchor, cursor, active);
}

void xlsSelection::addSelection(CellPosition anchor, CellPosition cursor, CellPosition active) {
    m_shapes.clear();
    m_modes = {};
    m_activeCell = active;
    setCorners(anchor, cursor);
    // Taken before the range is added, the size is the new range's index. updateActiveRange needs
    // that range to exist.
    m_activeRange = static_cast<int32_t>(m_ranges.size());
    m_ranges.emplace_back();
    updateActiveRange();
}

void xlsSelection::restore(std::span<const xlsCellRange> ranges, CellPosition active, int32_t activeRange) {
    clear();
    for (const xlsCellRange& range : ranges) selectRange(range);
    // An index that does not fit the cell is replaced by -1, which makes setActiveCell search for
    // a range. If none has the cell, the restored ranges give way to the cell alone.
    bool holdsCell =
        activeRange >= 0 && activeRange < std::ssize(m_ranges) && m_ranges[activeRange].contains(active);
    setActiveCell(active, holdsCell ? activeRange : -1);
}

void xlsSelection::setCorners(CellPosition anchor, CellPosition cursor) {
    // Only a selection within one row is widened to the full row; corners in different rows are
    // kept as they are.
    if (m_window.wholeRowMode && anchor.row == cursor.row) {
        anchor.col = 0;
        cursor.col = kLastColumn;
    }
    m_anchor = anchor;
    m_cursor = cursor;
}

void xlsSelection::updateActiveRange() {
    xlsCellRange& range = m_ranges[m_activeRange];
    // The corners keep their direction and only the range is put in order: anchor D5 and cursor B2
    // give B2:D5.
    range = {m_anchor, m_cursor};
    range.normalize();
    range.clamp();
    notify();
}

void xlsSelection::extendTo(CellPosition cell) {
    if (m_ranges.empty()) return select(m_activeCell, cell, m_activeCell);
    // Corners in the first and last column mean whole rows. Extending row 3 to C6 thus selects
    // rows 3 to 6 in full width.
    if (m_anchor.col == 0 && m_cursor.col == kLastColumn) cell.col = kLastColumn;
    if (m_anchor.row == 0 && m_cursor.row == kLastRow) cell.row = kLastRow;
    if (std::exchange(m_cursor, cell) != cell) updateActiveRange();
}

// A valid index is used without testing that its range holds the cell. Any other index starts a
// search.
void xlsSelection::setActiveCell(CellPosition cell, int32_t rangeIndex) {
    if (rangeIndex < 0 || rangeIndex >= std::ssize(m_ranges)) {
        auto found =
            std::ranges::find_if(m_ranges, [&](const xlsCellRange& range) { return range.contains(cell); });
        if (found == m_ranges.end()) return selectCell(cell);
        rangeIndex = static_cast<int32_t>(found - m_ranges.begin());
    }
    // The corners have to follow to the new range, as extendTo builds the active range from them.
    if (std::exchange(m_activeRange, rangeIndex) != rangeIndex) {
        m_anchor = activeRange().topLeft();
        m_cursor = activeRange().bottomRight();
    }
    if (std::exchange(m_activeCell, cell) != cell) notify();
}

// Whole rows and columns are cut to the window's usable area, so that a walk turns around there
// and not at the end of the grid.
xlsCellRange xlsSelection::walkableRange(xlsCellRange range) const {
    const xlsCellRange& usable = m_window.usable;
    if (range.spansAllRows()) {
        range.firstRow = usable.firstRow;
        range.lastRow = usable.lastRow;
    }
    if (range.spansAllColumns()) {
        range.firstCol = usable.firstCol;
        range.lastCol = usable.lastCol;
    }
    return range;
}

void xlsSelection::moveWithinSelection(Step step) {
    const xlsSheet& sheet = m_window.sheet();
    if (sheet.protectedFlag) return;
    auto blockAt = [&](CellPosition cell) {
        const xlsCellRange* merged = sheet.findMergedRange(cell.row, cell.col);
        return merged ? *merged : xlsCellRange(cell);
    };
    bool backwards = step == Step::up || step == Step::left;
    bool alongRows = step == Step::right || step == Step::left;
    // A single merged block counts as one cell. Without ranges this also holds, since
    // activeRange() is then the active cell; the code for several ranges below can therefore rely
    // on at least one.
    bool isOneCell = m_ranges.size() <= 1 && blockAt(m_activeCell).containsRange(activeRange());
    xlsCellRange area = walkableRange(isOneCell ? xlsCellRange::wholeSheet() : activeRange());

    // The active cell may lie outside the usable area, and the walk has to begin inside.
    std::optional<CellPosition> next =
        CellPosition{std::clamp(m_activeCell.row, area.firstRow, area.lastRow),
                     std::clamp(m_activeCell.col, area.firstCol, area.lastCol)};
    // Within a selection, a merged block counts only at its first cell.
    do {
        // Moves along rows use the same step function with rows and columns swapped, and swap the
        // result back. Going down through A1:B3 with A2:B2 merged visits A1, A2, A3, B1 and B3: B2
        // is passed over because its block begins in column A.
        xlsCellRange block = blockAt(*next);
        next = alongRows ? StepInColumns(sheet.colRuns, sheet.rowRuns, area.transposed(), next->transposed(),
                                         block.transposed(), backwards)
                         : StepInColumns(sheet.rowRuns, sheet.colRuns, area, *next, block, backwards);
        if (next && alongRows) next = next->transposed();
    } while (next && !isOneCell &&
             (alongRows ? blockAt(*next).firstRow != next->row : blockAt(*next).firstCol != next->col));

    if (isOneCell) return selectCell(blockAt(next.value_or(FirstIn(sheet, area, backwards))).topLeft());
    int32_t index = m_activeRange;
    if (!next) {
        auto count = static_cast<int32_t>(m_ranges.size());
        // Adding count - 1 steps back without going negative: with three ranges, index 0 goes to
        // 2. A single range follows itself.
        index = (index + (backwards ? count - 1 : 1)) % count;
        area = walkableRange(m_ranges[index]);
        next = FirstIn(sheet, area, backwards);
    }
    // Going backwards enters a block at its far edge, so its top left cell is taken.
    setActiveCell(blockAt(*next).topLeft(), index);
}

// Switching the modes off does not bring the ranges back; the active cell remains.
void xlsSelection::setHeaderModes(const HeaderModes& modes) {
    if (std::exchange(m_modes, modes) == modes) return;
    if (modes.any()) {
        m_ranges.clear();
        m_activeRange = 0;
    }
    notify();
}

bool xlsSelection::containsShape(const xlsShapeBase& shape) const {
    return std::ranges::count(m_shapes, &shape) > 0;
}

void xlsSelection::addShape(xlsShapeBase& shape) {
    if (containsShape(shape)) return;
    m_shapes.insert(m_shapes.begin(), &shape);
    notify();
}

// As the list is emptied first, addShape does not find the object in it and always notifies.
void xlsSelection::selectShape(xlsShapeBase& shape) {
    m_shapes.clear();
    addShape(shape);
}

void xlsSelection::removeShape(const xlsShapeBase& shape) {
    if (std::erase(m_shapes, &shape) > 0) notify();
}

bool xlsSelection::clearShapes() {
    if (m_shapes.empty()) return false;
    m_shapes.clear();
    notify();
    return true;
}

void xlsSelection::notify() const {
    if (xlsWorkbookListener* listener = m_window.listener()) listener->onChanged(kSelectionChanged, 0);
}

}  // namespace kx::sheet
