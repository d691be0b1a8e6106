// The cell that is at a place of a page of cells.
#pragma once

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

// The beginning of a page of cells.
GridPosition GridOfPage(const MemoPage& page);

// Has the view begin at this pixel of its page: sets view.grid.first and view.grid.offset. A page without a
// table leaves them as they are.
void PlaceGridAt(PageView& view, VxPoint pixel);

}  // namespace kx
