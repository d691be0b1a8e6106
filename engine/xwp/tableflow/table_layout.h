// Lays out tables after edits. Rows get the height of their text, and an inline table is divided again at
// page ends.
//
// To change the rows or cells of a table: joinTableParts, change it as one table, relayoutTable.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/table/table.h"

namespace kx {

class CLineList;
class CLocation;
class CWpDocument;

// Joins all parts into one with undivided cells, and returns this. It may extend beyond its page until it is
// laid out.
CTable& joinTableParts(CWpDocument& document, CTable& table);
// Lays out all parts, the tables around it, and the following text.
void relayoutTable(CWpDocument& document, CTable& table);
// After the text or the width of these cells changed.
void updateCellHeights(CWpDocument& document, std::span<CTableCell* const> cells);

// The height of a cell's text at its present width, with the cell's margins; at least 20.
int32_t measureCellContentHeight(CWpDocument& document, CTableCell& cell);
// The width of its longest paragraph, with the margins. When that is more than a target, the width of the
// longest word instead.
int32_t measureCellContentWidth(const CWpDocument& document, const CTableCell& cell, int32_t target = 0);

// Where the columns end in a table of this width: in proportion to what they want, but none cuts a word.
std::vector<int32_t> edgesAtWidth(std::span<const ColumnShare::Column> columns, int32_t width);

// Stretches the cells to a new rectangle; their new heights become their minimum. Lays the table out.
void scaleTable(CWpDocument& document, CTable& table, const VxRect& rect);
// The same for the width alone, of all parts.
void fitTableWidth(CWpDocument& document, CTable& table, int32_t width);

// How much of a cell's width its margins and lines take.
int32_t getRoomAroundText(const CTableCell& cell);
// Gives the tables and pictures of a text that follow its column, and those in cells, the width for a column
// of this width. False when they have it; else the text must be laid out afterwards.
bool fitObjectsToColumn(const CWpDocument& document, const CLineList& text, int32_t columnWidth);

// ---- A new table in the text

struct NewTableRequest {
    int32_t rows = 1;
    int32_t columns = 1;
    int32_t width = 0;    // 0 for all between the paragraph's indents
    int32_t height = 0;   // only used when it is more than the rows need
    int32_t styleId = 0;  // table_style.h; 0 for plain lines
    int32_t charAttr = 0;
    // Adds a paragraph mark after a table before a paragraph's end, so that text can follow it.
    bool paragraphAfter = true;
};
// Inserts a table at a place; its cells get the text attributes there. `paragraphAfter` is set to whether a
// mark was added. The caller must make the undo record and lay out the text (reflowRange). Null for an
// invalid place and for a count below 1.
CTable* insertTableAt(CWpDocument& document, const CLocation& place, NewTableRequest& request);

}  // namespace kx
