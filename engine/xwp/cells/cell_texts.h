// The texts of cells for commands that change several. Cells are named by the lasting ids of their frames,
// which stay valid when the table is laid out between the edits of a command.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;

// Null for none.
CTableCell* FindCell(const CWpDocument& document, int32_t id);
// It must exist.
CTableCell& CellOf(CWpDocument& document, int32_t id);
// Without the last paragraph mark.
CRange TextOf(CWpDocument& document, int32_t id);
bool HasText(const CRange& text);
void placeCaretAtCellStart(CWpDocument& document, int32_t id);

std::vector<int32_t> IdsOf(const std::vector<GridCell>& cells);
// Row by row.
using CellRows = std::vector<std::vector<int32_t>>;
CellRows RowsOf(const std::vector<GridCell>& cells);

// The selected cells, or the one with the caret. Empty outside of tables and in a read-only document.
CellBlock CurrentBlock(CWpDocument& document);
void SelectCells(CWpDocument& document, int32_t anchor, int32_t focus);

}  // namespace kx
