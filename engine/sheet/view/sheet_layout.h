// The positions of the rows and columns of one sheet in a window or on a page, in pixels from its top left
// corner. The axes always count from left to right; the rectangles and points here are those on the screen,
// so mirrored on a right-to-left sheet. The last pixel of a cell, in both directions, is its grid line.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/layout/scroll_axis.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/paint/sheet_rect.h"

namespace kx::sheet {

class xlsSheetLayout {
public:
    using Entry = xlsScrollAxis::xlsAxisEntry;

    // Only a window has headings and frozen panes, and paper has no grid lines either.
    enum class Medium : uint8_t { window, thumbnail, paper };
    struct Lines {
        int32_t first = 0;
        int32_t count = 0;

        bool contains(int32_t index) const { return index >= first && index < first + count; }
    };
    struct Options {
        VxPoint size;
        int32_t dpi = xlsCharMetrics::kStandardDpi;
        int32_t zoom = 100;
        Medium medium = Medium::window;
        // Only on paper: the headings above and left of the other cells, which may follow anywhere behind.
        Lines titleRows = {};
        Lines titleColumns = {};
    };
    // An area of cells that scroll together; frozen rows and columns have panes of their own. It has at least
    // one cell.
    struct Pane {
        std::span<const Entry> rows;
        std::span<const Entry> columns;
        SheetRect area;

        xlsCellRange range() const {
            return {rows.front().index, columns.front().index, rows.back().index, columns.back().index};
        }
    };

    xlsScrollAxis rows;
    xlsScrollAxis columns;

    // Lays the axes out from their present scroll position. The sheet must outlive the layout, or exist until
    // the next call.
    void layOut(const xlsSheet& sheet, const Options& options);

    const xlsSheet& sheet() const { return *m_sheet; }
    const Options& options() const { return m_options; }
    bool isRightToLeft() const;
    std::vector<Pane> panes() const;

    SheetRect rectOf(PixelSpan down, PixelSpan across) const;
    // In the coordinates of the pane, even where they lie outside it.
    SheetRect cellRect(const Pane& pane, const xlsCellRange& cells) const;
    // With each corner in the coordinates of the pane that it belongs to.
    SheetRect cellRect(const xlsCellRange& cells) const;
    SheetRect cellArea() const;
    SheetRect getRowHeaderRect() const;
    SheetRect getColumnHeaderRect() const;
    SheetRect getCornerRect() const;

    // An index of -1 means the headings. Nothing beyond the last cell.
    std::optional<CellPosition> hitTest(VxPoint point) const;
    // Also for a point outside the window.
    CellPosition nearestCell(VxPoint point) const;

private:
    int32_t alongColumns(int32_t x) const { return isRightToLeft() ? m_options.size.x - 1 - x : x; }

    const xlsSheet* m_sheet = nullptr;
    Options m_options;
};

}  // namespace kx::sheet
