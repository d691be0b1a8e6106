// The layout of a sheet in the form that both file formats store.
#pragma once

#include <algorithm>

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

// Files store a default, and the rows or columns that differ from it. This takes size and visibility of the
// longest run as the default.
inline RunFormat UsualRunOf(const xlsSegmentList& runs) {
    const xlsSegment& longest = *std::ranges::max_element(runs.segments(), {}, &xlsSegment::count);
    return {.size = longest.size, .autoFlag = longest.autoFlag, .hidden = longest.shownSize() <= 0};
}

// Equal but for usesDefault.
inline bool LooksAlike(RunFormat a, const RunFormat& b) {
    a.usesDefault = b.usesDefault;
    return a == b;
}

inline int32_t OutlineDepthOf(const xlsSegmentList& runs) {
    return std::ranges::max_element(runs.segments(), {}, &xlsSegment::level)->level;
}

inline bool HasValuesBeyond(const xlsSheet& sheet, int32_t lastColumn) {
    for (xlsCellIterator at(sheet.cells, xlsCellRange::wholeColumns(lastColumn + 1, kLastColumn));
         at.next();) {
        if (at.cell().hasValue()) return true;
    }
    return false;
}

struct SavedPanes {
    explicit SavedPanes(const SheetWindowSettings& window)
        : rows(std::max(window.frozenRowCount, 0)),
          columns(std::max(window.frozenColumnCount, 0)),
          corner{rows ? window.frozenFirst.row : window.firstVisible.row,
                 columns ? window.frozenFirst.col : window.firstVisible.col},
          scrolled{std::max(window.firstVisible.row, corner.row + rows),
                   std::max(window.firstVisible.col, corner.col + columns)} {}
    bool isFrozen() const { return rows > 0 || columns > 0; }

    int32_t rows;  // that are frozen
    int32_t columns;
    CellPosition corner;    // of the window
    CellPosition scrolled;  // the first cell of the pane that scrolls both ways
};

}  // namespace kx::sheet
