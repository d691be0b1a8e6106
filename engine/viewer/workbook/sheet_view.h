// The sheet of a workbook as it is drawn in the viewer. The viewer says which sheet is shown, how large and
// at what zoom; the frame's view says from which cell on.
#pragma once

#include <optional>

#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
struct EngineContext;
namespace sheet {
class SheetView;
class xlsFrame;
}  // namespace sheet

// A sheet that is yet to be read is not shown: the one before stays.
sheet::SheetView& PushViewToSheetFrame(const PageView& view, sheet::xlsFrame& frame);
// Also reports what is selected, and where.
void PullViewFromSheetFrame(EngineContext& context, sheet::xlsFrame& frame);

// For the screen, the frame's view; else the cells from view.grid on. As large as the bitmap.
void PaintSheetView(const PageView& view, EngineBitmap& bitmap);

// Gives the view a page of its sheet as that is printed; nothing happens for another document.
void LayOutSheetForPaper(PageView& view);
// Whether anything is to be seen from one cell to the other, on the view's sheet.
bool HasSheetContent(const PageView& view, GridPosition::Cell first, GridPosition::Cell last);
// The paper that the page setup of the current sheet asks for. Nothing when it has none.
std::optional<PageSize> GetSheetPaper(const PageView& view);

}  // namespace kx
