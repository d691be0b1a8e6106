// Finds a text in the cells of a sheet, row by row, and replaces it. "?" and "*" are wildcards, and "~" makes
// the next character literal.
#pragma once

#include <optional>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

struct FindOptions {
    bool matchCase = false;
    bool wholeCell = false;
    bool backwards = false;
    // Looks at what was typed, formulas included, and not at what the cells show.
    bool inEntries = false;
};

class xlsFindContext {
public:
    xlsFindContext(RefString text, const FindOptions& options)
        : m_text(std::move(text)), m_options(options) {}

    bool matchCell(xlsSheet& sheet, CellPosition cell) const;
    // The first match behind `from`, or of the whole sheet without it. May yield.
    std::optional<CellPosition> find(xlsSheet& sheet, std::optional<CellPosition> from) const;

    // Every match in the cell's entry, which is then entered again. False, and the cell stays as it was,
    // where that is refused.
    bool replaceCurrent(xlsSheet& sheet, CellPosition cell, const RefString& replacement,
                        xlsSSUndoableEdit& edit) const;
    // How many cells have changed.
    int32_t replaceAll(xlsSheet& sheet, const RefString& replacement, xlsSSUndoableEdit& edit) const;

private:
    std::optional<WildcardMatch> match(std::u16string_view text, size_t from) const;

    RefString m_text;
    FindOptions m_options;
};

}  // namespace kx::sheet
