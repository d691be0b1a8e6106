// Keeps a large sheet from taking the memory that showing it needs. Its reader asks before each cell, and
// goes on without cells once the answer is no; the workbook then counts as cut.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx::sheet {

class xlsWorkbook;

// What one sheet may take of the engine heap as it is now.
size_t ComputeSheetMemoryBudget();

class SheetLoadGuard {
public:
    explicit SheetLoadGuard(xlsWorkbook& workbook);

    bool admitsCell() {
        if (--m_untilCheck == 0) check();
        return !m_isFull;
    }

private:
    void check();

    xlsWorkbook& m_workbook;
    size_t m_reserve;  // of the heap, which must stay free
    uint32_t m_untilCheck = 1;
    bool m_isFull = false;
};

}  // namespace kx::sheet
