// Copies and cuts cells. Commands as in table_commands.h.
#pragma once

#include <memory>

namespace kx {

class CClipContent;
class CTable;
class CWpDocument;

// A clip with a table, in which gaps are filled with empty cells.
std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document);
// The same of all its cells, in a document that nobody edits.
std::unique_ptr<CClipContent> copyTable(CWpDocument& document, CTable& table);
// What a cut takes away, after the copy: whole rows and tables, of other cells their texts.
bool deleteCutCells(CWpDocument& document);

}  // namespace kx
