// Paints what a layout shows of its sheet, always the whole of it, onto a white canvas. The painter has the
// layout's zoom and resolution.
#pragma once

#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

class Painter;

// Pane by pane: grid lines, fills, texts, borders; in a window also the marks of comments, and the lines of
// page breaks and frozen panes. On paper the grid lines follow the page setup.
void paintCells(Painter& painter, const SheetLayout& layout);
// Those of the selected rows and columns stand out.
void paintHeadings(Painter& painter, const SheetLayout& layout);
void paintSelection(Painter& painter, const SheetLayout& layout);

}  // namespace kx::sheet
