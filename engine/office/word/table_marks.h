// The marks of FileMarks that tell of a table, its rows and its cells. They lie in the first lines of cells.
#pragma once

#include <span>
#include <vector>

#include "engine/office/word/file_marks.h"
#include "engine/xwp/export/table_grid.h"

namespace kx {
class CLineList;
}

namespace kx::word {

// ---- For readers

// Null where the text of a cell begins with a table.
CLine* FindLineForMarks(CLineList& cell);
// Elements end from the inside out: their starts go before the marks that are there, their ends behind.
void AddTableMark(CLine& line, const CTextChar& mark);

// ---- For writers

struct TableMark {
    int32_t id;
    bool isStart;
    const FileMark& mark;
};
// Those in the cells that begin here. `marks` is null for a document without any.
std::vector<TableMark> FindTableMarks(const FileMarks* marks, std::span<const TableGridCell> cells);

}  // namespace kx::word
