// A table: rows of cells, each with a frame that holds its text. Where the columns are, only the cells'
// frames tell.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/xwp/model/part_ptr.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CFrame;

class CTable {
public:
    // All parts of a divided table have the same.
    int32_t getId() const;
    // In the order of reading, and the same row by row.
    std::vector<CFrame*> getCellFrames() const;
    std::vector<std::vector<CFrame*>> getRowFrames() const;
};

// The content of a new table frame, and that of a copy.
PartPtr<CTable> NewTable(CFrame& frame);
PartPtr<CTable> CopyTable(const CTable& source, CFrame& frame);

class CTableCell {
public:
    CFrame* getFrame() const;
    // Hands the one before over.
    std::unique_ptr<CFrame> setFrame(std::unique_ptr<CFrame> frame);
    CFrame* getTableFrame() const;  // of the table that holds it; null when unlinked
    CTableCell* getNextCell(bool crossRows) const;
    // A page break divides a cell into pieces, whose text runs on from one to the next. Null at the ends.
    CTableCell* getNextPiece() const;
    CTableCell* getPrevPiece() const;

    const CCellBorders& getBorders() const;
    const CCellDiagonals& getDiagonals() const;
    int32_t getMinHeight() const;  // as its document asks for; 0 for none
};

}  // namespace kx
