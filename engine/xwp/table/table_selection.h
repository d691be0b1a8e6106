// The selected cells of a table.
#pragma once

#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CTable;
class CTableCell;

class CTableSelection {
public:
    CTableCell* getCurrentCell() const;  // null without a selection

    CTable* getTable() const;                                   // null without one
    VxRect getRect() const;                                     // of the selected block, on the page
    std::vector<std::vector<CFrame*>> getSelectedRows() const;  // the frames of its cells, row by row
};

}  // namespace kx
