// The selected cells of a table.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CTable;
class CTableCell;
enum class CaretKeyMode : uint8_t;
enum class Key : uint8_t;

class CTableSelection {
public:
    CTableCell* getCurrentCell() const;  // null without a selection

    CTable* getTable() const;                                   // null without one
    VxRect getRect() const;                                     // of the selected block, on the page
    std::vector<std::vector<CFrame*>> getSelectedRows() const;  // the frames of its cells, row by row

    bool hasCells() const;  // a block is selected, in place of the caret
    void clear();
    // The caret stands in this cell now; null for none.
    void setCaretCell(CTableCell* cell);
    // 0 the table, 1 the row, 2 the column, 3 the cell, 4 the range.
    void selectByOperation(int32_t operation);
    void selectAllCells();
    // False for a key that is the caret's.
    bool handleKey(Key key, CaretKeyMode mode, bool extend);
    // One step of the history.
    bool clearCellTexts();
};

}  // namespace kx
