// Tables. In the text a table consists of paragraphs with a table depth: a mark ends each cell, and a
// separate paragraph with the row's properties ends each row ([MS-DOC] 2.4.3).
#pragma once

#include "engine/office/doc/reader/story.h"

namespace kx::doc {

// Reads the table at the start of a range, and removes it from the range. A row with another alignment or
// position begins a new table. May yield.
word::TableSource collectTable(DocToXwpConverter& converter, const StoryContext& context, CpRange& range);

}  // namespace kx::doc
