// Paints the whole visible part of a sheet, as its layout has it, onto a white canvas. The painter has the
// layout's zoom and resolution.
#pragma once

#include <array>

#include "engine/sheet/style/color.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

class Painter;

// The empty area beyond the last row and column.
void paintOutside(Painter& painter, const xlsSheetLayout& layout);
// Pane by pane: grid lines, fills, texts, borders; in a window also the marks of comments, and with the grid
// the lines of page breaks and frozen panes.
void paintCells(Painter& painter, const xlsSheetLayout& layout);
// Highlights those of the selected rows and columns.
void paintHeaders(Painter& painter, const xlsSheetLayout& layout);
// Paints the frame around the selected cells; nothing while objects are selected.
void paintSelection(Painter& painter, const xlsSheetLayout& layout);

constexpr ColorValue kSelectionFrameColor = ExplicitColor(0x3172BB);
// The selected range, extended to the merged blocks that it touches, unless it is whole rows or columns.
xlsCellRange shownRangeOf(const xlsSheet& sheet, const xlsCellRange& selected);
// Whether a pane shows any of the cells, and whether one shows the last, at which a range has its handle.
bool isRangeVisible(const xlsSheetLayout& layout, const xlsCellRange& cells);
bool isEndVisible(const xlsSheetLayout& layout, xlsCellRange cells);
// Four bands, whose middle lies on the grid lines around the box.
std::array<VxRect, 4> frameAround(const SheetRect& box);
// Paints such a frame in each pane that shows some of the cells.
void paintRangeFrame(Painter& painter, const xlsSheetLayout& layout, const xlsCellRange& cells,
                     ColorValue color);

}  // namespace kx::sheet
