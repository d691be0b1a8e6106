// New tables, formats for a whole table, and finding one.
//
// A reader builds its own:
//
//   auto frame = createTableFrame(document, page);
//   CTableRow* row = frame->getTable()->append(std::make_unique<CTableRow>());
//   row->appendCell(std::make_unique<CTableCell>(createCellFrame(document, page, rect)));
//   ...
//   frame->getTable()->fitFrameToCells();
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CLocation;

constexpr FrameInsets kDefaultCellMargins{60, 60, 60, 60};

// A floating table with new ids and no rows. The caller must add it to the document's frames.
std::unique_ptr<CFrame> createTableFrame(CWpDocument& document, CPage* page);
// With equal cells, each with an empty paragraph. The rectangle is moved onto the page and rounded down to
// the grid. Null for a count below 1, and when a cell would have no size.
std::unique_ptr<CFrame> createTableFrame(CWpDocument& document, CPage* page, VxRect rect, int32_t rows,
                                         int32_t columns);
// Adds rows of equal cells to a table, with their height as minimum height. Returns the rectangle of these
// rows.
VxRect buildTableGrid(CWpDocument& document, CTable& table, const VxRect& rect, int32_t rows,
                      int32_t columns);
// A cell frame with the default margins and no lines.
std::unique_ptr<CFrame> createCellFrame(CWpDocument& document, CPage* page, const VxRect& rect);

// ---- Formats

struct TableLines : CCellBorders {
    CBorderLine insideVertical;
    CBorderLine insideHorizontal;
};
// The outer lines go to the cells at the edges, the inner ones between the cells. Over all parts.
void applyFormatToTable(CTable& table, const TableLines& lines);
void setCellMargins(CTable& table, const FrameInsets& margins);
// kNoColor removes the shading.
void setCellShading(CFrame& cell, uint32_t color);
uint32_t getCellShading(const CFrame& cell);

// ---- Finding. Null when there is none.

// The frame of its first part, which may be in a cell or a group.
CFrame* findTableById(const CWpDocument& document, int32_t tableId);
// The text frame with the anchor of the table, or that of the outermost table around it: never a cell.
CFrame* findEnclosingTextFrame(const CTable& table);

}  // namespace kx
