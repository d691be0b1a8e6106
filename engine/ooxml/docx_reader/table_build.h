// From a table that is read (table_reader.h) to what the model's is built from: the edges of its cells, and
// the formats that they have from their table and row.
#pragma once

#include "engine/office/word/table_build.h"

namespace kx::docx {

class DocxTable;

// Takes the texts of its cells. `available` is the width of the story that it is in. With `alignsByText`
// its indent is that of the text in it, not of its edge.
word::TableSource ConvertTable(DocxTable& table, int32_t available, bool alignsByText);

}  // namespace kx::docx
