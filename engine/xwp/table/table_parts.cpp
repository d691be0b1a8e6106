/*
 * Treats the parts of a divided table as one table, and the pieces of a cut cell as one cell.
 * Parts hold no links to each other: a neighbour is found by looking at the character before or
 * after the anchor in the text, and the functions on parts and rows build on that step. Row
 * numbers are thus counted anew at each call, and anchors must be in place in the text before
 * parts can be walked.
 */
#include "engine/xwp/table/table_parts.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

// ---- Parts

static CTable* findAdjacentTablePart(const CTable& table, Side side) {
    const CFrame& frame = table.getFrame();
    CLine* line = frame.isInline() ? frame.m_pAnchorLine : nullptr;
    const CTextChar* own = line ? line->getChar(frame.m_nAnchorIndex) : nullptr;
    // The stored position counts only if the character there carries this frame's id. Otherwise
    // the search would start at some other place in the text, so the table is taken to have no
    // neighbour.
    if (!own || own->code != frame.getId()) return nullptr;

    const bool forward = side == Side::after;
    int32_t index = frame.m_nAnchorIndex + (forward ? 1 : -1);
    // Past the end of a line, goes on with the first character of the next one, or backwards with
    // the last of the previous one. Lines without characters are passed over, and the loop ends
    // when the lines do.
    while (line && !line->getChar(index)) {
        line = forward ? line->getNextLine() : line->getPrevLine();
        index = forward || !line ? 0 : line->getCharCount() - 1;
    }
    // All frames that are anchored in the text are in one list.
    const CTextChar* anchor = line ? line->getChar(index) : nullptr;
    const bool isAnchor = anchor && anchor->getKind() == CharKind::anchor && frame.getOwnerList();
    CFrame* other = isAnchor ? frame.getOwnerList()->findById(anchor->code) : nullptr;
    CTable* part = other && other != &frame && other->isInline() ? other->getTable() : nullptr;
    // Two different tables may stand next to each other in the text; the id keeps them apart.
    if (!part || part->getId() != table.getId()) return nullptr;
    // Noting where the anchor was found lets a further step from this neighbour pass the check of
    // its own position.
    other->m_pAnchorLine = line;
    other->m_nAnchorIndex = index;
    return part;
}

CTable* GetNextTablePart(const CTable& table) { return findAdjacentTablePart(table, Side::after); }
CTable* GetPrevTablePart(const CTable& table) { return findAdjacentTablePart(table, Side::before); }

CTable& GetFirstTablePart(CTable& table) {
    CTable* part = &table;
    while (CTable* previous = GetPrevTablePart(*part)) part = previous;
    return *part;
}

CTable& GetLastTablePart(CTable& table) {
    CTable* part = &table;
    while (CTable* next = GetNextTablePart(*part)) part = next;
    return *part;
}

// Without the room for the repeated heading rows.
static int32_t HeightOfRows(const CTable& part) {
    return part.getFirstCell() ? WrapSub(part.getRect().bottom, part.getFirstCell()->getTop()) : 0;
}

// Keeps the left and right edges of the first part and stacks the heights of the rows. If the
// first part starts at 100 with rows of 300 in all, a second part with rows of 200 gets the range
// from 400 to 600.
VxRect getPartRectInFirstPart(const CTable& table) {
    const CTable* first = &table;
    int32_t above = 0;
    while (const CTable* previous = GetPrevTablePart(*first)) {
        first = previous;
        above = WrapAdd(above, HeightOfRows(*first));
    }
    VxRect rect = first->getRect();
    rect.top = WrapAdd(rect.top, above);
    rect.bottom = WrapAdd(rect.top, HeightOfRows(table));
    return rect;
}

int32_t getHeadingRowsHeight(const CTable& table) {
    if (table.m_nHeaderRows <= 0) return 0;
    const CTable* first = &table;
    while (const CTable* previous = GetPrevTablePart(*first)) first = previous;
    // Heading rows are measured in the first part, and this check also ensures that the loop below
    // does not run out of rows.
    if (first->getRowCount() < table.m_nHeaderRows || !first->getFirstCell()) return 0;

    const int32_t top = first->getFirstCell()->getTop();
    int32_t bottom = top;
    const CTableRow* row = first->getFirst();
    for (int32_t i = 0; i < table.m_nHeaderRows; ++i, row = row->getNextInList()) {
        // The lowest cell edge counts, as cells of a row may end at different heights: from a top
        // of 100, bottoms of 130 and 160 give 60.
        for (const CTableCell& cell : *row) bottom = std::max(bottom, cell.getBottom());
    }
    return WrapSub(bottom, top);
}

// ---- Rows and cells

CTableRow* GetNextRowAcrossParts(const CTableRow& row) {
    CTableRow* next = row.getNextInList();
    // Looks further as long as parts follow, so a part without rows does not end the walk.
    for (const CTable* part = row.getTable(); !next && part && (part = GetNextTablePart(*part));) {
        next = part->getFirst();
    }
    return next;
}

CTableRow* GetPrevRowAcrossParts(const CTableRow& row) {
    CTableRow* previous = row.getPrevInList();
    for (const CTable* part = row.getTable(); !previous && part && (part = GetPrevTablePart(*part));) {
        previous = part->getLast();
    }
    return previous;
}

CTableRow* GetRowAtIndex(CTable& table, int32_t index) {
    for (const CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        if (index < part->getRowCount()) return part->getRow(index);
        // What is left is the index within the next part: with parts of 3 and 2 rows, index 4
        // becomes 1 in the second part. Past the last row the result is null.
        index -= part->getRowCount();
    }
    return nullptr;
}

int32_t GetRowIndexAcrossParts(const CTableRow& row) {
    int32_t index = 0;
    for (const CTableRow* at = &row; (at = GetPrevRowAcrossParts(*at));) ++index;
    return index;
}

int32_t GetRowCountAcrossParts(CTable& table) {
    int32_t count = 0;
    for (const CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        count += part->getRowCount();
    }
    return count;
}

// A null cell, or one outside a row, gets the address -1, -1.
CellAddress GetCellAddress(const CTableCell* cell) {
    const CTableRow* row = cell ? cell->getRow() : nullptr;
    return row ? CellAddress{GetRowIndexAcrossParts(*row), row->getCellIndex(cell)} : CellAddress();
}

CTableCell* GetCellAtIndex(CTable& table, CellAddress address) {
    const CTableRow* row = GetRowAtIndex(table, address.row);
    return row ? row->getCell(address.cell) : nullptr;
}

// The given row is searched too, so a caller that wants another row must pass the next one. Rows
// with no cell at that place are skipped.
CTableCell* FindCellBelowAcross(CTableRow* row, const CTableCell& cell) {
    while (row && !row->findCellAtX(cell)) row = GetNextRowAcrossParts(*row);
    return row ? row->findCellAtX(cell) : nullptr;
}

CTableCell* FindCellAboveAcross(CTableRow* row, const CTableCell& cell) {
    while (row && !row->findCellAtX(cell)) row = GetPrevRowAcrossParts(*row);
    return row ? row->findCellAtX(cell) : nullptr;
}

// ---- Pieces

CTableCell* FindFirstPiece(CTableCell& piece) {
    CTableCell* cell = piece.isPiece() ? &piece : nullptr;
    while (cell && cell->hasPrevPiece()) cell = cell->getPrevPiece();
    return cell;
}

// Goes back to the first piece, then forward to the first one that has a line, since a piece may
// be without text.
CLine* getCellFirstLine(const CTableCell& cell) {
    const CTableCell* first = &cell;
    while (const CTableCell* previous = first->getPrevPiece()) first = previous;
    while (first && !first->getFrame()->getFirstLine()) first = first->getNextPiece();
    return first ? first->getFrame()->getFirstLine() : nullptr;
}

CLine* getCellLastLine(const CTableCell& cell) {
    CLine* first = getCellFirstLine(cell);
    return first ? first->getLastLineOfFlow() : nullptr;
}

bool isSameTable(const CTableCell& a, const CTableCell& b) {
    // Parts are separate objects, so the ids are compared and not the pointers.
    return a.getTable() && b.getTable() && a.getTable()->getId() == b.getTable()->getId();
}

bool takesNoHeight(const CTableCell& cell) {
    const auto isMark = [](const CTextChar& each) {
        return each.getKind() == CharKind::bookmark || IsLineBreakChar(each);
    };
    const CLine* first = cell.m_bHidesMark ? getCellFirstLine(cell) : nullptr;
    // Besides gaps, this holds for a cell that hides its mark and has one line with nothing but
    // bookmarks and line breaks. A single letter, or a second line, gives the cell its height
    // back.
    return isGap(cell) || (first && !first->getNextLine() && std::ranges::all_of(first->m_Chars, isMark));
}

bool isGap(const CTableCell& cell) {
    const CLine* first = cell.m_bFiller ? getCellFirstLine(cell) : nullptr;
    return cell.m_bFiller && (!first || (first->getCharCount() <= 1 && !first->getNextLine()));
}

}  // namespace kx
