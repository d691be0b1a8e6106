// Commands that insert, delete, merge and split cells, or change their whole texts. They apply to the
// selected cells, else to the one with the caret. Each is one undo step. False, and nothing is changed,
// outside of tables and in a read-only document.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CWpDocument;

constexpr int32_t kMostTableColumns = 63;  // in the files of word processors
constexpr int32_t kMostTableCells = 10'000;

// Inserts a table at the caret, in its own paragraph; on slides and in documents without text it floats on
// the current page. The caret is then in its first cell.
bool insertTable(CWpDocument& document, int32_t rows, int32_t columns, int32_t styleId);
// Leaves the caret in a new paragraph that suits a table: empty, without spacing, borders or a list's label.
// Its indent and alignment are the table's place between the margins: those of the format that the table had
// its paragraph from, else those of the text around.
bool makeParagraphForTable(CWpDocument& document, std::optional<int32_t> paraAttr = {});

// ---- Rows and columns. The numbers are the app's.

enum class InsertSide : uint8_t { left, right, above, below };
// Inserts this many, or as many as are selected, and selects the new ones. The table keeps its width.
bool insertRowsOrColumns(CWpDocument& document, InsertSide side, std::optional<int32_t> count = {});

enum class Deletable : uint8_t { nothing = 0, both = 1, rows = 2, columns = 3, wholeTable = 4 };
Deletable classifySelection(CWpDocument& document);
enum class Band : uint8_t { rows = 0, columns = 1 };
// A cell that extends beyond them only shrinks. Columns without text, such as new ones, give their
// width back to the others. When all rows or columns are selected, nothing is deleted, but the table is
// selected.
bool deleteRowsOrColumns(CWpDocument& document, Band band);

// ---- Cells

bool canMergeCells(CWpDocument& document);
// The first cell gets the texts of all, and the caret.
bool mergeCells(CWpDocument& document);
// Divides each cell into this many, and selects them; at most 50 in all.
bool splitCells(CWpDocument& document, int32_t rows, int32_t columns);

// Of the selected cells, which stay selected.
bool clearCellTexts(CWpDocument& document);

}  // namespace kx
