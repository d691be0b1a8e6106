// The active and selected sheets, and the properties of the window as stored in files. The workbook has one;
// a view works on a copy.
#pragma once

#include <cstdint>
#include <set>

#include "engine/common/geometry.h"

namespace kx::sheet {

class xlsWorkbookListener;

class xlsWorkbookWindow {
public:
    VxRect rect{0, 0, 0, 0};  // twips
    bool hidden = false;
    bool showSheetTabs = true;
    bool displayFlag = true;  // the name box may be shown
    bool nameBoxActive = true;
    bool showStatusBar = false;
    int32_t activeSheet = 0;
    int32_t firstVisibleTab = 0;
    int32_t tabRatio = 600;  // thousandths of the width

    explicit xlsWorkbookWindow(xlsWorkbookListener* listener = nullptr) : m_listener(listener) {}

    const std::set<int32_t>& selectedSheets() const { return m_selected; }
    bool isSheetSelected(int32_t index) const { return m_selected.contains(index); }
    int32_t countSelected() const { return static_cast<int32_t>(m_selected.size()); }
    // The listener is notified of a change with kWorkbookWindowChanged.
    void setSheetSelected(int32_t index, bool on);
    void selectOnly(int32_t index) { select({index}); }
    void clearSelection() { select({}); }

    // Updates the indexes after a change of the list of sheets. newIndexOf(old) is -1 for a deleted one. When
    // the active sheet was deleted, the one now at its index becomes active.
    template <typename NewIndexOf>
    void followSheets(int32_t sheetCount, NewIndexOf newIndexOf) {
        std::set<int32_t> selected;
        for (int32_t index : m_selected) selected.insert(newIndexOf(index));
        selected.erase(-1);
        if (newIndexOf(activeSheet) >= 0) activeSheet = newIndexOf(activeSheet);
        m_selected = std::move(selected);
        sheetsRemoved(sheetCount);
    }
    // Keeps all indexes below the count, and the active sheet selected.
    void sheetsRemoved(int32_t sheetCount);

private:
    void select(std::set<int32_t> sheets);

    xlsWorkbookListener* m_listener;
    std::set<int32_t> m_selected{0};
};

}  // namespace kx::sheet
