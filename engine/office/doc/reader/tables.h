// Tables. In the text a table consists of paragraphs with a table depth: a mark ends each cell, and a
// separate paragraph with the row's properties ends each row ([MS-DOC] 2.4.3).
#pragma once

#include "engine/office/doc/reader/story.h"

namespace kx::doc {

// The end of the text from here on that says it is in a table, but is in none of its rows: some programs
// leave the end of a row out. The start of the range when a row begins there.
Cp FindEndOfLooseText(const DocFile& file, CpRange range, int32_t depth);

// Reads the table at the start of a range, and removes it from the range. A row with another alignment or
// position begins a new table. May yield.
word::TableSource collectTable(DocToXwpConverter& converter, const StoryContext& context, CpRange& range);

}  // namespace kx::doc
