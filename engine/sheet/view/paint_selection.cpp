/*
 * Draws the look of a cell selection over cells that are already painted: a half transparent
 * highlight and, for a single range, a frame. A selected range is first widened to its merged
 * blocks, then cut to each pane and turned into pixel rectangles by the layout, so frozen and
 * scrolled cells are handled by the same loop. The visibility tests use the same panes.
 */
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

constexpr ColorValue kHighlightColor = ExplicitColor(0xD2E6FA);
constexpr uint8_t kHighlightOpacity = 128;
constexpr int32_t kFrameWidth = 3;

}  // namespace

// The bands share their corners, so they have to be filled by a call that accepts overlaps. With
// box.x = 10 the left band runs from 8 to 11, and its middle pixel 9 is the grid line of the cell
// before.
std::array<VxRect, 4> frameAround(const SheetRect& box) {
    const int32_t left = box.x - 2, top = box.y - 2, right = box.right() + 1, bottom = box.bottom() + 1;
    return {{{left, top, right, top + kFrameWidth},
             {left, bottom - kFrameWidth, right, bottom},
             {left, top, left + kFrameWidth, bottom},
             {right - kFrameWidth, top, right, bottom}}};
}

xlsCellRange shownRangeOf(const xlsSheet& sheet, const xlsCellRange& selected) {
    return selected.isWholeLines() ? selected : sheet.merged.enclose(selected);
}

bool isRangeVisible(const xlsSheetLayout& layout, const xlsCellRange& cells) {
    return std::ranges::any_of(
        layout.panes(), [&](const xlsSheetLayout::Pane& pane) { return pane.range().intersects(cells); });
}

bool isEndVisible(const xlsSheetLayout& layout, xlsCellRange cells) {
    // Narrows the range to its last cell, B2:D5 to D5 for example. Whole columns keep all their
    // rows, so they count as visible wherever their last column is.
    if (!cells.spansAllRows()) cells.firstRow = cells.lastRow;
    if (!cells.spansAllColumns()) cells.firstCol = cells.lastCol;
    return isRangeVisible(layout, cells);
}

void paintRangeFrame(Painter& painter, const xlsSheetLayout& layout, const xlsCellRange& cells,
                     ColorValue color) {
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        if (cells.intersects(pane.range()))
            painter.fillListOverlaps(frameAround(layout.cellRect(pane, cells)), pane.area, color);
    }
}

void paintSelection(Painter& painter, const xlsSheetLayout& layout) {
    const xlsSheet& sheet = layout.sheet();
    const xlsSelection& selection = sheet.window.selection();
    if (!selection.shapes().empty()) return;
    const xlsCellRange active = sheet.merged.enclose(xlsCellRange(selection.activeCell()));
    const bool isOnlyOne = selection.ranges().size() == 1;
    for (const xlsCellRange& selected : selection.ranges()) {
        const xlsCellRange range = shownRangeOf(sheet, selected);
        for (const xlsSheetLayout::Pane& pane : layout.panes()) {
            const std::optional<xlsCellRange> seen = range.intersect(pane.range());
            if (!seen) continue;
            std::vector<VxRect> lit;
            // A single range leaves out the active cell with its whole merged block, which so
            // keeps its own colours. With several ranges nothing is left out, and no frame is
            // drawn either.
            for (const xlsCellRange& part : isOnlyOne ? seen->subtract(active) : std::vector{*seen})
                lit.push_back(layout.cellRect(pane, part).corners());
            painter.fillListOverlaps(lit, pane.area, kHighlightColor, kHighlightOpacity);
        }
        if (isOnlyOne) paintRangeFrame(painter, layout, range, kSelectionFrameColor);
    }
}

}  // namespace kx::sheet
