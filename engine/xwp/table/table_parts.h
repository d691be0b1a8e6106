// A table that runs over several pages.
//
// Each page has a part of it: a table frame of its own with the same table id. The anchors of the parts
// follow each other directly in the text, each in a line of its own. Only inline tables are divided. A later
// part keeps the height of the heading rows free above its first row; they are drawn there, and exist only
// once.
//
// A cell that a page break cuts has a piece in each part, whose frames share a link id (CFrame::m_nLinkId).
// Every layout may destroy and create parts and pieces: keep a cell's address across a layout, not a pointer.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CTable;
class CTableCell;
class CTableRow;

// ---- Parts. Null beyond the ends.

CTable* GetNextTablePart(const CTable& table);
CTable* GetPrevTablePart(const CTable& table);
CTable& GetFirstTablePart(CTable& table);
CTable& GetLastTablePart(CTable& table);
// Where a part would be if it followed those before it on the page of the first.
VxRect getPartRectInFirstPart(const CTable& table);
// Of the whole table; 0 when it has none, or fewer rows.
int32_t getHeadingRowsHeight(const CTable& table);

// ---- Rows and cells, counted from 0 over all parts. A row that is cut counts on both pages.

CTableRow* GetNextRowAcrossParts(const CTableRow& row);
CTableRow* GetPrevRowAcrossParts(const CTableRow& row);
CTableRow* GetRowAtIndex(CTable& table, int32_t index);
int32_t GetRowIndexAcrossParts(const CTableRow& row);
int32_t GetRowCountAcrossParts(CTable& table);

struct CellAddress {
    int32_t row = -1;
    int32_t cell = -1;

    friend bool operator==(const CellAddress&, const CellAddress&) = default;
};
CellAddress GetCellAddress(const CTableCell* cell);
CTableCell* GetCellAtIndex(CTable& table, CellAddress address);

// From a row on down, or up: the first cell that holds the left edge of another.
CTableCell* FindCellBelowAcross(CTableRow* row, const CTableCell& cell);
CTableCell* FindCellAboveAcross(CTableRow* row, const CTableCell& cell);

// ---- Pieces

// Null for a whole cell.
CTableCell* FindFirstPiece(CTableCell& piece);
// Of the text of all its pieces.
CLine* getCellFirstLine(const CTableCell& cell);
CLine* getCellLastLine(const CTableCell& cell);
// Whether two cells lie in parts of one table.
bool isSameTable(const CTableCell& a, const CTableCell& b);
// Whether it makes its row no higher, as it has no text.
bool takesNoHeight(const CTableCell& cell);
// Whether it only fills up its row, and nobody has written into it.
bool isGap(const CTableCell& cell);

}  // namespace kx
