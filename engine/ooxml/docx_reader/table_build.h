// Converts a table from table_reader.h to the source for the model's table: calculates the edges of its
// cells, and combines their formats with those of the table and row.
#pragma once

#include "engine/office/word/table_build.h"

namespace kx::docx {

class DocxTable;

struct TablePlace {
    int32_t width = 0;          // of the surrounding story
    bool isBesideText = false;  // in one of several columns
    bool alignsByText = false;  // the indent is that of the text in the table, not of its edge
};
// Moves the texts of the cells to the result.
word::TableSource ConvertTable(DocxTable& table, const TablePlace& place);

}  // namespace kx::docx
