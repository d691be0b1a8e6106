// The view state of a sheet: display switches, panes, zoom, scroll position, selection. The sheet has one,
// which is stored in files; a view works on a copy, with itself as the listener.
#pragma once

#include "engine/sheet/model/selection.h"

namespace kx::sheet {

class xlsSheet;
class xlsWorkbookListener;

struct SheetWindowSettings {
    enum class Shown : uint8_t { never, always, whileActive };

    bool showGridLines = true;
    bool showRowHeadings = true;
    bool showColumnHeadings = true;
    bool showZeros = true;
    bool showFormulas = false;
    bool showOutlineSymbols = true;
    bool defaultGridColor = true;
    bool rightToLeft = false;
    Shown showCursor = Shown::always;
    Shown showHorizontalScrollBar = Shown::always;
    Shown showVerticalScrollBar = Shown::always;

    // What the user may do.
    bool continueLists = true;
    bool allowDelete = true;
    bool allowFillHandle = true;
    bool allowFormulas = true;
    bool editInCell = false;
    bool allowObjectSelection = true;
    bool stepAfterEntry = true;
    bool moveByTab = true;
    bool wholeRowMode = false;  // a cell selects its row

    // The frozen panes begin at `frozenFirst`, the scrolled one at `firstVisible`.
    CellPosition frozenFirst;
    int32_t frozenRowCount = 0;
    int32_t frozenColumnCount = 0;
    CellPosition firstVisible;
    xlsCellRange usable = xlsCellRange::wholeSheet();
    int32_t zoom = 100;  // percent

    friend bool operator==(const SheetWindowSettings&, const SheetWindowSettings&) = default;
};

// Writing a member notifies nobody; the setters and `change` do.
class xlsSheetWindow : public SheetWindowSettings {
public:
    explicit xlsSheetWindow(xlsSheet& owner, xlsWorkbookListener* listener = nullptr)
        : m_owner(owner), m_listener(listener), m_selection(*this) {}
    void copyFrom(const xlsSheetWindow& other);
    // Nothing is selected afterwards.
    void reset();

    xlsSheet& sheet() const { return m_owner; }
    xlsWorkbookListener* listener() const { return m_listener; }
    xlsSelection& selection() { return m_selection; }
    const xlsSelection& selection() const { return m_selection; }

    template <typename T>
    void change(T SheetWindowSettings::*member, const T& value) {
        if (this->*member == value) return;
        this->*member = value;
        notifyChanged();
    }
    int32_t getZoom() const { return zoom; }
    void setZoom(int32_t percent) { change(&SheetWindowSettings::zoom, percent); }
    // Without rows and columns the panes are unfrozen.
    void setFrozen(CellPosition first, int32_t rowCount, int32_t columnCount);
    // For readers: the frozen panes begin at the present scroll position, the scrolling pane at `scrolled`.
    // All values are limited to the sheet.
    void freezeAtScrollPosition(int32_t rowCount, int32_t columnCount, CellPosition scrolled);
    void notifyChanged() const;

private:
    xlsSheet& m_owner;
    xlsWorkbookListener* m_listener;
    xlsSelection m_selection;
};

}  // namespace kx::sheet
