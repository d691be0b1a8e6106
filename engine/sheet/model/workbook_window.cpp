/*
 * Each selection edit here builds a new set and passes it to select(), which stores it and
 * notifies the listener only if it differs.
 */
#include "engine/sheet/model/workbook_window.h"

#include "engine/sheet/model/workbook_listener.h"

namespace kx::sheet {

void xlsWorkbookWindow::setSheetSelected(int32_t index, bool on) {
    std::set<int32_t> sheets = m_selected;
    if (on)
        sheets.insert(index);
    else
        sheets.erase(index);
    select(std::move(sheets));
}

void xlsWorkbookWindow::sheetsRemoved(int32_t sheetCount) {
    // With no sheets left `last` is 0, so the ranges for clamp() stay valid and index 0 is kept.
    int32_t last = std::max(sheetCount - 1, 0);
    activeSheet = std::clamp(activeSheet, 0, last);
    firstVisibleTab = std::clamp(firstVisibleTab, 0, last);
    std::set<int32_t> sheets(m_selected.begin(), m_selected.upper_bound(last));
    sheets.insert(activeSheet);
    select(std::move(sheets));
}

void xlsWorkbookWindow::select(std::set<int32_t> sheets) {
    if (sheets == m_selected) return;
    m_selected = std::move(sheets);
    if (m_listener) m_listener->onChanged(kWorkbookWindowChanged, 0);
}

}  // namespace kx::sheet
