/*
 * Keeps a block of cells as the ids of two corners and turns it into cells, frames, caret places
 * and undo snapshots. The ids are looked up at each use, and getBlock works out the block from the
 * grid it is given, so no cell pointers have to be updated after a layout. Every new block is set
 * through select, and clear ends it; without one, the cell with the caret stands for both corners.
 * handleKey decides whether a key acts on cells or is left to the caret.
 */
#include "engine/xwp/cells/table_selection.h"

#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

CTableCell* CTableSelection::findCell(int32_t id) const {
    const CFrame* frame = findLastingFrame(m_document, id, m_nPage);
    return frame ? frame->m_pCell : nullptr;
}

// Both cells are looked up each time, so the block ends by itself as soon as one of them can no
// longer be found.
bool CTableSelection::hasCells() const { return findCell(m_nAnchorId) && findCell(m_nFocusId); }

CTableCell* CTableSelection::getCurrentCell() const {
    if (hasCells()) return findCell(m_nAnchorId);
    const CCaret& caret = *m_document.m_Caret;
    return caret.isInText() ? caret.getFrame()->m_pCell : nullptr;
}

CTableCell* CTableSelection::getFocusCell() const {
    return hasCells() ? findCell(m_nFocusId) : getCurrentCell();
}

CellBlock CTableSelection::getBlock(const TableGrid& grid) const {
    CTableCell* current = getCurrentCell();
    const GridCell* anchor = current ? grid.find(GetCellId(*current)) : nullptr;
    const GridCell* focus = anchor ? grid.find(GetCellId(*getFocusCell())) : nullptr;
    if (!focus) return {};
    // The union makes the order of the two corners irrelevant: the focus may lie above or before
    // the anchor.
    VxRect rect = anchor->rect;
    rect.unite(focus->rect);
    const VxRect& all = grid.getBounds();
    // The stored shape outlasts clear, so it only counts while there is a block.
    const Shape shape = hasCells() ? m_shape : Shape::block;
    if (shape == Shape::rows || shape == Shape::table) {
        rect.left = all.left;
        rect.right = all.right;
    }
    if (shape == Shape::columns || shape == Shape::table) {
        rect.top = all.top;
        rect.bottom = all.bottom;
    }
    CellBlock block(grid, rect);
    // With whole rows from 300 to 600, a merged cell from 300 to 900 is dropped here. In a plain
    // block it would stay.
    if (shape != Shape::block) block.keepWithinLines();
    return block;
}

std::vector<std::vector<CFrame*>> CTableSelection::collectSelectedCells() const {
    std::vector<std::vector<CFrame*>> rows;
    if (!hasCells()) return rows;
    const CTableRow* row = nullptr;
    for (const GridCell& at : getBlock(TableGrid(*getCurrentCell()->getTable())).cells) {
        // The grid's order keeps the cells of a row together, so a change of row begins a new
        // list. Later pieces are listed with the row of their first piece.
        if (std::exchange(row, at.cell->getRow()) != row) rows.emplace_back();
        for (const CTableCell* piece = at.cell; piece; piece = piece->getNextPiece())
            rows.back().push_back(piece->getFrame());
    }
    return rows;
}

void CTableSelection::invalidate() const {
    if (hasCells()) invalidateView(m_document);
}

void CTableSelection::select(CTableCell& anchor, CTableCell& focus, Shape shape) {
    m_document.m_ObjectSelection.clear();
    leaveCaretMode(m_document);
    m_nAnchorId = GetCellId(anchor);
    m_nFocusId = GetCellId(focus);
    // A header has a copy on each page, and the id alone does not tell which one is meant.
    // findCell needs the page for that.
    m_nPage = anchor.getTable()->getPage()->m_nPageNumber;
    m_shape = shape;
    // Each new selection resets this, which is why selectChanged sets it only after its call of
    // select.
    m_keepsTexts = false;
    invalidate();
}

void CTableSelection::selectChanged(CTableCell& anchor, CTableCell& focus) {
    select(anchor, focus);
    m_keepsTexts = true;
}

void CTableSelection::selectAllCells() {
    // The two corners remain as they are and only the shape changes; getBlock does the widening.
    if (CTableCell* cell = getCurrentCell()) select(*cell, *getFocusCell(), Shape::table);
}

void CTableSelection::selectByOperation(CellOperation operation) {
    CTableCell* cell = getCurrentCell();
    if (!cell) return;
    // A number that is none of these cases changes nothing.
    switch (operation) {
        case CellOperation::table:
            return select(*cell, *getFocusCell(), Shape::table);
        case CellOperation::rows:
            return select(*cell, *getFocusCell(), Shape::rows);
        case CellOperation::columns:
            return select(*cell, *getFocusCell(), Shape::columns);
        case CellOperation::cell:
            return select(*cell, *cell);
        case CellOperation::block:
            return select(*cell, *getFocusCell());
    }
}

void CTableSelection::clear() {
    // Must precede the reset, because invalidate does nothing once there is no block.
    invalidate();
    m_nAnchorId = m_nFocusId = m_nPage = 0;
}

void CTableSelection::leaveCellSelection() {
    // The line is fetched before clear, since afterwards the current cell would be the caret's.
    // Without a block the caret is not moved.
    CLine* first = hasCells() ? getCellFirstLine(*getCurrentCell()) : nullptr;
    clear();
    if (first) editTextAt(m_document, getFlowAt({first, 0}).end);
}

CTableSelection::Snapshot CTableSelection::takeSnapshot() const {
    if (hasCells())
        return {.anchorId = m_nAnchorId, .focusId = m_nFocusId, .page = m_nPage, .shape = m_shape};
    return {.caret = PositionOf(m_document, m_document.m_Caret->getLocation())};
}

bool CTableSelection::restoreSelection(const Snapshot& snapshot) {
    // findCell searches with this page, so it has to be set before the lookups.
    m_nPage = snapshot.page;
    CTableCell *anchor = findCell(snapshot.anchorId), *focus = findCell(snapshot.focusId);
    if (anchor && focus) return select(*anchor, *focus, snapshot.shape), true;
    // Reached when a corner is missing or the snapshot has no block. A stored caret takes
    // precedence over the start of the anchor.
    CLocation caret(anchor ? getCellFirstLine(*anchor) : nullptr, 0);
    if (snapshot.caret) caret = LocationOf(m_document, *snapshot.caret);
    if (!caret.isValid()) return false;
    editTextAt(m_document, caret);
    return true;
}

// ---- Keys

// Null at the table's edge, and for a key that moves nothing.
static const GridCell* Neighbour(const TableGrid& grid, const VxRect& from, Key key) {
    const VxRect& all = grid.getBounds();
    // The points rely on findAt excluding right and bottom edges. From a cell that spans 1000 to
    // 2000, Left looks at 999 and Right at 2000. Beside a tall merged cell this finds the
    // neighbour at its top.
    switch (key) {
        case Key::left:
            return grid.findAt({from.left - 1, from.top});
        case Key::right:
            return grid.findAt({from.right, from.top});
        case Key::up:
            return grid.findAt({from.left, from.top - 1});
        case Key::down:
            return grid.findAt({from.left, from.bottom});
        case Key::home:
            return grid.findAt({all.left, from.top});
        case Key::end:
            return grid.findAt({all.right - 1, from.top});
        case Key::pageUp:
            return grid.findAt({from.left, all.top});
        case Key::pageDown:
            return grid.findAt({from.left, all.bottom - 1});
        default:
            return nullptr;
    }
}

// From the end of a row, Left and Right lead to the row before or after it.
static CTableCell* CellInNextRow(CTableCell& from, Key key) {
    if (key != Key::left && key != Key::right) return nullptr;
    // In a table from right to left the keys swap: Right then leads to the cell before.
    const bool isForward = (key == Key::right) != from.getTable()->m_bRightToLeft;
    return getCellBeside(from, isForward ? Side::after : Side::before);
}

// Whether the key would move the end of a text selection out of its cell.
static bool LeavesCell(const CCaret& caret, Key key) {
    const CLocation place = caret.getLocation();
    const CRange text = getFlowAt(place);
    // Keys other than the arrows give false, so they go on extending the text within the cell.
    return (key == Key::left && place.isSamePosition(text.start)) ||
           (key == Key::up && place.line == text.start.line) ||
           (key == Key::right && place.isSamePosition(text.end)) ||
           (key == Key::down && place.line == text.end.line);
}

// When the caret is already at the edge of its text, Home and End move to the ends of the row, and the page
// keys to those of the column.
static bool JumpToCell(CWpDocument& document, CTableCell& current, Key key) {
    const CLocation place = document.m_Caret->getLocation();
    const CRange text = getFlowAt(place);
    const CTextChar* next = place.getChar();
    const bool isAtEdge = (key == Key::home && place.index == 0) ||
                          (key == Key::end && (!next || IsLineEndChar(*next))) ||
                          (key == Key::pageUp && place.isSamePosition(text.start)) ||
                          (key == Key::pageDown && place.isSamePosition(text.end));
    // A first press of Home or End within a line is thus left to the caret, and only the next one
    // changes the cell.
    if (!isAtEdge || document.m_Caret->hasSelection()) return false;
    const TableGrid grid(*current.getTable());
    const GridCell* from = grid.find(GetCellId(current));
    const GridCell* to = from ? Neighbour(grid, from->rect, key) : nullptr;
    if (!to || to == from) return false;
    CTableCell* cell = to->cell;
    // A gap cannot take the caret, so the search turns back from the edge towards the inside of
    // the table.
    if (isGap(*cell))
        cell = getCellBeside(*cell, key == Key::home || key == Key::pageUp ? Side::after : Side::before);
    if (!cell || cell == &current) return false;
    editTextAt(document, {getCellFirstLine(*cell), 0});
    return true;
}

bool CTableSelection::handleKey(Key key, CaretKeyMode mode, bool extend) {
    CTableCell* current = getCurrentCell();
    extend = extend || mode == CaretKeyMode::extend;
    if (!current) return false;
    if (!hasCells() && !extend) return JumpToCell(m_document, *current, key);
    // Past this point there is either a block, or a text selection that is about to leave its cell
    // and becomes a block.
    if (!hasCells() && !LeavesCell(*m_document.m_Caret, key)) return false;
    if (key == Key::tab) {
        leaveCellSelection();
        return true;
    }
    if (mode == CaretKeyMode::table && !extend) {
        // The key counts as handled even if the edge could not be moved.
        resizeByKey(m_document, key);
        return true;
    }
    const TableGrid grid(*current->getTable());
    // Extending moves the focus and keeps the anchor; a plain arrow starts from the anchor and
    // gives up the rest of the block.
    const GridCell* from = grid.find(GetCellId(extend ? *getFocusCell() : *current));
    const GridCell* neighbour = from ? Neighbour(grid, from->rect, key) : nullptr;
    CTableCell* to = neighbour ? neighbour->cell : extend ? nullptr : CellInNextRow(*current, key);
    // At the table's edge the key is used up without effect, so the caret does not get it. When
    // extending, returning to the anchor is allowed and leaves a block of one cell.
    if (!to || (!extend && to == current)) return true;
    // Whole rows or columns keep their shape while they are extended. A block that grows out of a
    // text selection starts plain, whatever shape was stored before.
    select(extend ? *current : *to, *to, extend && hasCells() ? m_shape : Shape::block);
    if (CLine* line = to->getFrame()->getFirstLine()) ensureVisible(m_document, {line, 0});
    return true;
}

}  // namespace kx
