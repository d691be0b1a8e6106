// Divides a sheet that is larger than the paper into pieces for printing, in the order of its page setup.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

// Divides the cells of `view.grid`. `paper` is in pixels. Each piece begins and ends with a whole cell,
// unless the cell is larger than the paper. Empty pieces at the end are omitted, so an empty sheet has no
// pieces.
std::vector<GridPosition> CutSheetIntoPieces(const PageView& view, VxPoint paper);

// The zoom for printing a sheet of this width. One that is wider than the paper is made to fit, unless it
// would have less than half of its size: then it keeps that, and takes several pages.
int32_t GetSheetPrintZoom(int32_t sheetWidth, std::optional<PageSize> paper);
// The same as the user has set it in the page setup; nothing if it is as usual there.
std::optional<int32_t> GetSheetPrintZoom(PageSize sheet, PageSize paper, const SheetScaling& scaling);
// The view's zoom, or as much less as these areas need to fit into the room, in pixels, also when each of
// their rows and columns is rounded to whole pixels. For those that are larger it makes no difference.
int32_t GetZoomForWholePixels(PageView view, std::span<const GridPosition> areas, VxPoint room);

}  // namespace kx
