// The selected cells of a table.
#pragma once

namespace kx {

class CTableCell;

class CTableSelection {
public:
    CTableCell* getCurrentCell() const;  // null without a selection
};

}  // namespace kx
