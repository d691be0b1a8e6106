// The selected cells of a table: the block between two of them, which replaces the caret. It keeps
// the ids of the two, so no layout changes it. Without a block, the commands mean the cell with the caret.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/model/doc_position.h"

namespace kx {

class CFrame;
class CWpDocument;
enum class CaretKeyMode : uint8_t;
enum class Key : uint8_t;

class CTableSelection {
public:
    enum class Shape : uint8_t { block, rows, columns, table };

    explicit CTableSelection(CWpDocument& document) : m_document(document) {}

    bool hasCells() const;
    // Where the block started, or else the caret's. Null outside of tables.
    CTableCell* getCurrentCell() const;
    CTableCell* getFocusCell() const;  // where it ends now
    Shape getShape() const { return m_shape; }
    // Those that the commands mean. The grid is that of the current cell's table.
    CellBlock getBlock(const TableGrid& grid) const;
    // The frames of the block, row by row, with every piece of a cell that a page break cuts.
    std::vector<std::vector<CFrame*>> collectSelectedCells() const;

    // Both of one table.
    void select(CTableCell& anchor, CTableCell& focus, Shape shape = Shape::block);
    void selectAllCells();
    // 0 the table, 1 the row, 2 the column, 3 the cell, 4 the range.
    void selectByOperation(int32_t operation);
    void clear();
    // The caret goes to the end of the first cell's text.
    void leaveCellSelection();

    // What the commands mean now, for their undo.
    struct Snapshot {
        int32_t anchorId = 0;  // 0 without a block
        int32_t focusId = 0;
        Shape shape = Shape::block;
        std::optional<CDocPosition> caret;
    };
    Snapshot takeSnapshot() const;
    // False when its cells are gone. Of a block that has lost its end, the caret goes into the first cell.
    bool restoreSelection(const Snapshot& snapshot);

    // The arrow keys move or extend the block; in the key mode for tables they move its edge. False for a key
    // that is the caret's.
    bool handleKey(Key key, CaretKeyMode mode, bool extend);

private:
    CTableCell* findCell(int32_t id) const;
    void invalidate() const;

    CWpDocument& m_document;
    int32_t m_nAnchorId = 0;  // 0 without a block
    int32_t m_nFocusId = 0;
    Shape m_shape = Shape::block;
};

}  // namespace kx
