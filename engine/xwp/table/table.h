// A table: rows of cells, each with a frame that holds its text. Where the columns are, only the cells'
// frames tell.
#pragma once

#include <vector>

#include "engine/xwp/model/part_ptr.h"

namespace kx {

class CFrame;

class CTable {
public:
    // In the order of reading.
    std::vector<CFrame*> getCellFrames() const;
};

// The content of a new table frame.
PartPtr<CTable> NewTable(CFrame& frame);

class CTableCell {
public:
    CFrame* getFrame() const;
    CFrame* getTableFrame() const;  // of the table that holds it; null when unlinked
    CTableCell* getNextCell(bool crossRows) const;
    // A page break divides a cell into pieces, whose text runs on from one to the next. Null at the ends.
    CTableCell* getNextPiece() const;
    CTableCell* getPrevPiece() const;
};

}  // namespace kx
