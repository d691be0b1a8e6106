// The marks of FileMarks for a table, its rows and its cells. They are in the first lines of cells.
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

// Null if the text of the cell begins with a table.
CLine* FindLineForMarks(CLineList& cell);
// Marks are added from the inside out: start marks before the present ones, end marks after them.
void AddTableMark(CLine& line, const CTextChar& mark);

// ---- For writers

struct TableMark {
    int32_t id;
    bool isStart;
    const FileMark& mark;
    std::span<const CTextChar> behind;  // of its line
};
// The marks in the cells that begin here. `marks` is null for a document without any.
std::vector<TableMark> FindTableMarks(const FileMarks* marks, std::span<const TableGridCell> cells);

}  // namespace kx::word
