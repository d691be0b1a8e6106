// Scrolling a page of cells (PageView::grid): it always begins with a whole cell at the top left corner of
// the screen. Only a cell that is larger than the screen is moved through pixel by pixel.
//
// PageView::scroll follows: it is the place of that corner on the page.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

// In pixels; hidden cells have no size.
VxPoint GetCellPixelSize(const PageView& view, GridPosition::Cell cell);
// Where the first visible cell is on the page.
VxPoint GetGridOrigin(const PageView& view);

// To the cell at this pixel of the page, or the last that may be the first.
void ScrollGridTo(PageView& view, VxPoint pixel);
// By at least one cell in each direction that is asked for. 0, 0 only sees to it that the first cell is one
// that can be seen.
void ScrollGridBy(PageView& view, VxPoint delta);

// The directions in which there is more: bits of scroll.h.
uint32_t GetGridScrollBits(const PageView& view);

}  // namespace kx
