// The widths of a table's columns and the heights of its rows. Commands as in table_commands.h; lengths are
// twips.
#pragma once

#include <cstdint>

namespace kx {

class CTableCell;
class CWpDocument;
enum class Key : uint8_t;

// The line along one side of a cell.
struct ColumnEdge {
    ColumnEdge(CTableCell& of, bool left = false) : cell(of), isLeft(left) {}
    int32_t getX() const;  // from the table's left

    CTableCell& cell;
    bool isLeft;
};

// Limits a move of the edge so that every cell along it keeps its minimum width and the table stays on its
// page.
int32_t clampColumnMove(const ColumnEdge& edge, int32_t delta);
// Adjusts a move to end on an edge of another row, if there is one within `reach`.
int32_t snapColumnEdge(const ColumnEdge& edge, int32_t delta, int32_t reach);
// The edge moves in every row that has it. The cells are of the current table.
bool moveColumnEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta);
// An edge within the table is only moved in the rows of the selected cells. False if a cell at the edge
// extends beyond these.
bool moveBlockEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta);
// Moves the cell's bottom edge and everything below it. Rows keep at least the height of their text. False
// when the row would not fit on a page, or a floating table would extend beyond its page.
bool moveBoundary(CWpDocument& document, CTableCell& cell, int32_t delta);
// Moves the right or bottom edge of the last selected cell by a millimetre.
bool resizeByKey(CWpDocument& document, Key key);

// Whether the selected cells have several rows, and several columns that are the same in every row.
bool canDistributeRows(CWpDocument& document);
bool canDistributeColumns(CWpDocument& document);
bool distributeRowsOrColumns(CWpDocument& document, bool rows, bool columns);

}  // namespace kx
