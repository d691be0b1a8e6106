// Shows a cell of a sheet that is seen as a page.
#pragma once

#include "engine/viewer/view/page_view.h"

namespace kx {

// Puts the cell into the view: its column begins at the left side, its row is near the middle. Of a cell
// that is larger than the screen, the part with its text is shown, or with the current match in that.
void ShowCell(PageView& view, GridPosition::Cell cell);

}  // namespace kx
