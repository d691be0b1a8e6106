// Scrolls to a cell of a sheet that is shown as a page.
#pragma once

#include "engine/viewer/view/page_view.h"

namespace kx {

// Scrolls the cell into view: its column begins at the left side, its row is near the middle. For a cell
// larger than the screen, shows the part with its text, or with the current match.
void ShowCell(PageView& view, GridPosition::Cell cell);

}  // namespace kx
