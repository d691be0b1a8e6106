// Rows whose cells are about to change. Afterwards a row has another height only if it needs another one than
// before: else it keeps that of its file, whose program may have measured otherwise.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

class EditedRows {
public:
    EditedRows(xlsSheet& sheet, int32_t first, int32_t last);
    // Those whose heights were set by hand keep them. Drawing objects keep their size.
    void refit(xlsSSUndoableEdit& edit) const;

private:
    // Nothing for many rows, which would take too long: all of them are fitted.
    std::optional<std::vector<int32_t>> neededHeights() const;

    xlsSheet& m_sheet;
    int32_t m_first;
    int32_t m_last;
    std::optional<std::vector<int32_t>> m_needed;  // before
};

}  // namespace kx::sheet
