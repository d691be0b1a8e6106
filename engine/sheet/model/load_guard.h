// Keeps the cells of a large sheet from using the memory that is needed to show it. The reader asks before it
// adds a cell, and skips the cells once the limit is reached; the workbook is then marked as incomplete
// (wasCutOnReading).
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx::sheet {

class xlsWorkbook;

// How much of the free engine heap one sheet may use.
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
