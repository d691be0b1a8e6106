// Tables. In the text a table is a run of paragraphs that say how deep in tables they lie: a mark ends each
// cell, and a paragraph of its own each row, with the row's properties ([MS-DOC] 2.4.3).
#pragma once

#include "engine/office/doc/reader/story.h"

namespace kx::doc {

// Reads the table that a range begins with, and takes it off that. A row that is aligned or floats
// differently begins another table. May yield.
word::TableSource collectTable(DocToXwpConverter& converter, const StoryContext& context, CpRange& range);

}  // namespace kx::doc
