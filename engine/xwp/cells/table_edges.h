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

// As much of a move of the edge as leaves every cell along it wide enough, and the table on its page.
int32_t clampColumnMove(const ColumnEdge& edge, int32_t delta);
// The move that ends on an edge of another row, where one lies that near.
int32_t snapColumnEdge(const ColumnEdge& edge, int32_t delta, int32_t reach);
// The edge moves in every row that has it. The cells are of the current table.
bool moveColumnEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta);
// Within the table only in the rows of the selected cells. False where a cell at the edge reaches beyond
// those.
bool moveBlockEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta);
// The cell's bottom edge, and all below it. No row gets lower than its text. False when it would not fit on a
// page, or would push a floating table off its own.
bool moveBoundary(CWpDocument& document, CTableCell& cell, int32_t delta);
// The right or bottom edge of the cell where the block ends, by a millimetre.
bool resizeByKey(CWpDocument& document, Key key);

// Whether the selected cells have several rows, and several columns that are the same in every row.
bool canDistributeRows(CWpDocument& document);
bool canDistributeColumns(CWpDocument& document);
bool distributeRowsOrColumns(CWpDocument& document, bool rows, bool columns);

}  // namespace kx
