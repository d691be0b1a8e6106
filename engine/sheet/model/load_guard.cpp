/*
 * Measures the free heap when a guard is made, sets part of it aside as a reserve, and admits no
 * more cells once a check finds less than that free.
 */
#include "engine/sheet/model/load_guard.h"

#include "engine/common/screen.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

size_t ComputeSheetMemoryBudget() {
    constexpr size_t kLeastForPainting = 512 * 1024;
    const size_t screen = size_t{2} * GetScreenWidth() * GetScreenHeight();
    const size_t needed = std::max(screen, kLeastForPainting), free = EngineHeapFreeBytes();
    // With 3 MiB free and 512 KiB needed, the budget is 2 MiB, which leaves a reserve of 1 MiB.
    return free > needed ? (free - needed) / 5 * 4 : 0;
}

SheetLoadGuard::SheetLoadGuard(xlsWorkbook& workbook)
    : m_workbook(workbook), m_reserve(EngineHeapFreeBytes() - ComputeSheetMemoryBudget()) {}

void SheetLoadGuard::check() {
    constexpr uint32_t kCellsBetweenChecks = 256;
    // The counter starts at 1, so the first cell is checked, and after it every 256th.
    m_untilCheck = kCellsBetweenChecks;
    if (EngineHeapFreeBytes() < m_reserve) m_isFull = m_workbook.wasCutOnReading = true;
}

}  // namespace kx::sheet
