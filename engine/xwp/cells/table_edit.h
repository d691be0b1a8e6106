// The common procedure of all commands on a table: its parts are joined, the change is recorded, and the
// table is laid out.
//
// A table has no column objects, so the commands change the rectangles of the cells along one axis, and the
// rows are rebuilt from these.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/xwp/cells/row_looks.h"
#include "engine/xwp/cells/table_grid.h"

namespace kx {

class CTableRow;
class CWpDocument;
enum class UndoType : int32_t;

struct Axis {
    int32_t VxRect::*start;
    int32_t VxRect::*end;

    int32_t sizeOf(const VxRect& rect) const { return rect.*end - rect.*start; }
    bool isVertical() const { return start == &VxRect::top; }
};
constexpr Axis kAcross{&VxRect::left, &VxRect::right};
constexpr Axis kDown{&VxRect::top, &VxRect::bottom};

// The cells of a whole table while a command changes them. Their rectangles are those of its grid.
class TableEdit {
public:
    TableEdit(CWpDocument& document, CTable& table);
    ~TableEdit();

    CTable& table;
    std::vector<GridCell> cells;
    CellBlock block;  // the affected cells before the change

    VxRect& rectOf(const CTableCell* cell);
    // Adds an empty cell with the format of another, or a gap beside a gap.
    CTableCell* addCell(const CTableCell& model, const VxRect& rect);
    // Moves all edges along an axis. Cells without a remaining size are removed.
    void moveEdges(Axis axis, const std::function<int32_t(int32_t edge, bool isStart)>& move);
    void removeCell(const CTableCell* cell);
    // The rows down to this edge are repeated on each page.
    void addHeading(int32_t bottom) { m_nHeadingBottom = std::max(m_nHeadingBottom, bottom); }
    // The cells go elsewhere, so none gets the look of its present row.
    void keepLooks() { m_rowLooks = {}; }

    // Rebuilds the table from these cells. Until then it is as it was.
    void commit();

private:
    CWpDocument& m_document;
    std::unique_ptr<CTableRow> m_added;  // owns the new cells until then
    int32_t m_nHeadingBottom = 0;
    RowLooks m_rowLooks;
};

// Records the selected cells, or the caret, so that undo restores them. To be called first in commands that
// do more than editTable.
void recordSelection(CWpDocument& document, UndoType type);
// Null in a document that may not be edited, and outside of tables.
CTable* GetEditedTable(CWpDocument& document);
// Changes the table with the selected cells or the caret. False without one.
bool editTable(CWpDocument& document, UndoType type, const std::function<void(TableEdit&)>& change);

}  // namespace kx
