// The sheet of a workbook as it is drawn in the viewer.
#pragma once

#include <optional>

#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;

// The cells from view.grid on, with all that is over them, as large as the bitmap.
void PaintSheetView(const PageView& view, EngineBitmap& bitmap);

// The paper that the page setup of the current sheet asks for. Nothing when it has none.
std::optional<PageSize> GetSheetPaper(const PageView& view);

}  // namespace kx
