// Cells on the clipboard. Commands as in table_commands.h.
#pragma once

#include <memory>
#include <string_view>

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

// Whole rows become new ones above that of the caret, and whole columns new ones before its column. The texts
// of other cells replace those from the caret's cell on, for which the table grows. They replace those of
// selected cells, repeated as necessary, but where they are more than these, they also go on beyond them. The
// text of a single cell comes to the caret.
bool pasteCells(CWpDocument& document, const CClipContent& clip);
// The same with text in the form of common/text/tabbed_text.h, which gets the look of the cells. False for a
// single field, and outside of tables.
bool pasteFields(CWpDocument& document, std::u16string_view text);

}  // namespace kx
