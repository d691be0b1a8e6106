// What was copied in a workbook that has been closed since (sheet/edit/kept_clipboard.h), as a table for a
// text or slide.
#pragma once

#include <string>

namespace kx {

class CWpDocument;

// In HTML: the cells as they were seen, with their fonts, colours and merged blocks, but plain ones with the
// font at the target's caret. Empty for a single cell, whose text is pasted as words, for more cells than
// a table can have, and for text files, which have no tables.
std::string MarkupOfKeptCells(const CWpDocument& target);

}  // namespace kx
