// Scrolling a page of cells (PageView::grid): it always begins with a whole cell at the top left corner of
// the screen. Only a cell that is larger than the screen is moved through pixel by pixel.
//
// PageView::scroll is updated with it: it is the position of that corner on the page.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

enum class MemoAxis : uint8_t;

// The size of a cell in pixels; hidden cells have size 0.
VxPoint GetCellPixelSize(const PageView& view, GridPosition::Cell cell);
// The same for the first `count` rows or columns, much faster than one by one.
std::vector<int32_t> GetCellPixelSizes(const PageView& view, MemoAxis axis, int32_t count);
// The position of the first visible cell on the page.
VxPoint GetGridOrigin(const PageView& view);

// Scrolls to the cell at this pixel of the page, limited to the scroll range.
void ScrollGridTo(PageView& view, VxPoint pixel);
// Scrolls by at least one cell in each direction with a non-zero delta. 0, 0 only ensures that the first cell
// is not hidden.
void ScrollGridBy(PageView& view, VxPoint delta);

// The possible scroll directions, as ScrollBits (scroll.h).
uint32_t GetGridScrollBits(const PageView& view);

}  // namespace kx
