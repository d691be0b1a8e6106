// What all commands on a table share: it is joined, recorded, changed as one, and laid out.
//
// A table has no columns but the rectangles of its cells, so the commands work on those, along one axis or
// the other, and the rows are made anew from them afterwards.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/xwp/cells/table_grid.h"

namespace kx {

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
    CellBlock block;  // those that the command means, as they were

    VxRect& rectOf(const CTableCell* cell);
    // An empty one that looks like another.
    CTableCell* addCell(const CTableCell& model, const VxRect& rect);
    // Moves every edge along an axis. A cell that is left without a size goes.
    void moveEdges(Axis axis, const std::function<int32_t(int32_t edge, bool isStart)>& move);
    void removeCell(const CTableCell* cell);

    // Gives the table these cells.
    void commit();

private:
    CWpDocument& m_document;
    std::vector<std::unique_ptr<CTableCell>> m_added;
    int32_t m_nHeadingBottom = 0;
};

// Undo leaves the cells selected that are now, or the caret where it is. For a command that does more than
// editTable, before all else.
void recordSelection(CWpDocument& document, UndoType type);
// Null in a document that may not be edited, and outside of tables.
CTable* GetEditedTable(CWpDocument& document);
// Changes the table with the selected cells or the caret. False without one.
bool editTable(CWpDocument& document, UndoType type, const std::function<void(TableEdit&)>& change);

}  // namespace kx
