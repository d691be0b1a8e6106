// Finds a text in the cells of a sheet, row by row, and replaces it. "?" and "*" are wildcards, and "~" makes
// the next character literal.
#pragma once

#include <optional>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsCell;
class xlsSheet;
class xlsWorkbook;
class xlsSSUndoableEdit;

struct FindOptions {
    bool matchCase = false;
    bool wholeCell = false;
    bool backwards = false;
    // Searches formulas, and not their results. Numbers are found as they were typed and as they are shown.
    bool inEntries = false;
};

class xlsFindContext {
public:
    xlsFindContext(RefString text, const FindOptions& options)
        : m_text(std::move(text)), m_options(options) {}

    bool matchCell(xlsSheet& sheet, CellPosition cell) const;
    // The first match after `from`, or in the whole sheet without it. May yield.
    std::optional<CellPosition> find(xlsSheet& sheet, std::optional<CellPosition> from) const;

    // Replaces every match in the cell's entry text, which is then entered again. Returns false, and leaves
    // the cell unchanged, where that is refused, and in rows that a filter hides.
    bool replaceCurrent(xlsSheet& sheet, CellPosition cell, const RefString& replacement,
                        xlsSSUndoableEdit& edit) const;
    // How many cells have changed.
    int32_t replaceAll(xlsSheet& sheet, const RefString& replacement, xlsSSUndoableEdit& edit) const;

private:
    std::optional<WildcardMatch> match(std::u16string_view text, size_t from) const;
    // Whether it finds the whole of a number that was typed otherwise: "1,234.50".
    bool isShownAsWhole(const xlsWorkbook& workbook, const xlsCell& cell) const;

    RefString m_text;
    FindOptions m_options;
};

}  // namespace kx::sheet
