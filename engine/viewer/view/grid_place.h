// Converts positions on a page of cells to cells.
#pragma once

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

// The grid position at the start of a page of cells.
GridPosition GridOfPage(const MemoPage& page);

// Scrolls the view to this pixel of its page: sets view.grid.first and view.grid.offset. Does nothing for a
// page without a table.
void PlaceGridAt(PageView& view, VxPoint pixel);

}  // namespace kx
