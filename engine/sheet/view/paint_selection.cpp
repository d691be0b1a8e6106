#include "engine/sheet/model/sheet.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

constexpr ColorValue kHighlightColor = ExplicitColor(0xD2E6FA);
constexpr uint8_t kHighlightOpacity = 128;
constexpr ColorValue kFrameColor = ExplicitColor(0x3172BB);
constexpr int32_t kFrameWidth = 3;

// Its middle lies on the grid lines around the box.
std::array<VxRect, 4> FrameAround(const SheetRect& box) {
    const int32_t left = box.x - 2, top = box.y - 2, right = box.right() + 1, bottom = box.bottom() + 1;
    return {{{left, top, right, top + kFrameWidth},
             {left, bottom - kFrameWidth, right, bottom},
             {left, top, left + kFrameWidth, bottom},
             {right - kFrameWidth, top, right, bottom}}};
}

}  // namespace

void paintSelection(Painter& painter, const SheetLayout& layout) {
    const xlsSheet& sheet = layout.sheet();
    const xlsSelection& selection = sheet.window.selection();
    const xlsCellRange active = sheet.merged.enclose(xlsCellRange(selection.activeCell()));
    for (const xlsCellRange& selected : selection.ranges()) {
        const bool isWholeLines = selected.spansAllRows() || selected.spansAllColumns();
        const xlsCellRange range = isWholeLines ? selected : sheet.merged.enclose(selected);
        const bool isOnlyOne = selection.ranges().size() == 1;
        for (const SheetLayout::Pane& pane : layout.panes()) {
            const std::optional<xlsCellRange> seen = range.intersect(pane.range());
            if (!seen) continue;
            std::vector<VxRect> lit;
            for (const xlsCellRange& part : isOnlyOne ? seen->subtract(active) : std::vector{*seen})
                lit.push_back(layout.rectOf(pane, part).corners());
            painter.fillListOverlaps(lit, pane.area, kHighlightColor, kHighlightOpacity);
            if (isOnlyOne)
                painter.fillListOverlaps(FrameAround(layout.rectOf(pane, range)), pane.area, kFrameColor);
        }
    }
}

}  // namespace kx::sheet
