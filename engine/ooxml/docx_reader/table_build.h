// Converts a table from table_reader.h to the source for the model's table: calculates the edges of its
// cells, and combines their formats with those of the table and row.
#pragma once

#include "engine/office/word/table_build.h"

namespace kx::docx {

class DocxTable;

// Moves the texts of the cells to the result. `available` is the width of the surrounding story. With
// `alignsByText` the indent is that of the text in the table, not of its edge.
word::TableSource ConvertTable(DocxTable& table, int32_t available, bool alignsByText);

}  // namespace kx::docx
