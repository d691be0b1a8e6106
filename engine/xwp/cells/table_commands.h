// Commands that change which cells a table has, and their texts as a whole. They mean the selected cells, or
// else the one with the caret. Each is one step of the history. False, and nothing changed, outside of tables
// and in a document that may not be edited.
#pragma once

#include <cstdint>
#include <memory>

namespace kx {

class CClipContent;
class CWpDocument;

// At the caret, in a paragraph of its own; without text to hold it, and on slides, it floats on the current
// page. Its first cell gets the caret.
bool insertTable(CWpDocument& document, int32_t rows, int32_t columns, int32_t styleId);

// ---- Rows and columns. The numbers are the app's.

enum class InsertSide : uint8_t { left, right, above, below };
// As many as are selected, and they are selected afterwards. The table keeps its width.
bool insertRowsOrColumns(CWpDocument& document, InsertSide side);

enum class Deletable : uint8_t { nothing = 0, both = 1, rows = 2, columns = 3, wholeTable = 4 };
Deletable classifySelection(CWpDocument& document);
enum class Band : uint8_t { rows = 0, columns = 1 };
// A cell that reaches beyond them only shrinks. All of them are not deleted: the table is selected instead.
bool deleteRowsOrColumns(CWpDocument& document, Band band);

// ---- Cells

bool canMergeCells(CWpDocument& document);
// The first takes the texts of all, and the caret.
bool mergeCells(CWpDocument& document);
// Each into so many, which are selected afterwards; 50 in all at most.
bool splitCells(CWpDocument& document, int32_t rows, int32_t columns);

// Of the selected cells, which stay selected.
bool clearCellTexts(CWpDocument& document);
// As one table without holes.
std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document);
// They get the texts of a clip's cells, which are repeated as often as it takes.
bool pasteCellTexts(CWpDocument& document, const CClipContent& clip);

}  // namespace kx
