// The selected cells of a table: the block between two of them, which replaces the caret. It stores the ids
// of these two, so it remains valid after a layout. Without a block, commands apply to the cell with the
// caret.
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

// What a command selects, beginning with the current cell. The numbers are the app's.
enum class CellOperation : int32_t { table = 0, rows = 1, columns = 2, cell = 3, block = 4 };

class CTableSelection {
public:
    enum class Shape : uint8_t { block, rows, columns, table };

    explicit CTableSelection(CWpDocument& document) : m_document(document) {}

    bool hasCells() const;
    // The first corner of the block, or else the cell with the caret. Null outside of tables.
    CTableCell* getCurrentCell() const;
    CTableCell* getFocusCell() const;  // the opposite corner
    // The cells to which commands apply, and the rows and columns that they mean: those of the two cells
    // between which was selected. Whole rows and columns leave out merged cells that reach beyond them. The
    // grid must be that of the current cell's table.
    CellBlock getBlock(const TableGrid& grid) const;
    // The frames of the block, row by row, with every piece of a cell that a page break cuts.
    std::vector<std::vector<CFrame*>> collectSelectedCells() const;

    // Both cells must be in the same table.
    void select(CTableCell& anchor, CTableCell& focus, Shape shape = Shape::block);
    // The cells that a command has changed, for the next one. The user did not choose them, so what is typed
    // replaces none of their texts.
    void selectChanged(CTableCell& anchor, CTableCell& focus);
    bool keepsTexts() const { return m_keepsTexts; }
    void selectAllCells();
    void selectByOperation(CellOperation operation);
    void clear();
    // The caret goes to the end of the first cell's text.
    void leaveCellSelection();

    // The present selection, for undo.
    struct Snapshot {
        int32_t anchorId = 0;  // 0 without a block
        int32_t focusId = 0;
        int32_t page = 0;
        Shape shape = Shape::block;
        std::optional<CDocPosition> caret;
    };
    Snapshot takeSnapshot() const;
    // False when its cells no longer exist. If only the first cell of a block exists, the caret is put there.
    bool restoreSelection(const Snapshot& snapshot);

    // The arrow keys move or extend the block; in the key mode for tables they move its edge. False for a key
    // that must be handled by the caret.
    bool handleKey(Key key, CaretKeyMode mode, bool extend);

    // By its lasting id: in a header, the one in the copy where cells are selected, or else edited.
    CTableCell* findCell(int32_t id) const;

private:
    void invalidate() const;

    CWpDocument& m_document;
    int32_t m_nAnchorId = 0;  // 0 without a block
    int32_t m_nFocusId = 0;
    int32_t m_nPage = 0;
    Shape m_shape = Shape::block;
    bool m_keepsTexts = false;
};

}  // namespace kx
