// Draws the sheets of a workbook in the viewer. PageView has the sheet number, size and zoom; the scroll
// position is in the frame's SheetView.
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

// Copies the view parameters to the frame's view. If the sheet is not loaded yet, the previous one stays
// active.
sheet::SheetView& PushViewToSheetFrame(const PageView& view, sheet::xlsFrame& frame);
// Copies them back, and reports the selection to the app.
void PullViewFromSheetFrame(EngineContext& context, sheet::xlsFrame& frame);

// Paints the frame's view for the screen, or else the cells from view.grid on, in the size of the bitmap.
void PaintSheetView(const PageView& view, EngineBitmap& bitmap);

// Sets the view's page to the print layout of its sheet. Does nothing for other documents.
void LayOutSheetForPaper(PageView& view);
// Whether the range between two cells of the view's sheet has any visible content.
bool HasSheetContent(const PageView& view, GridPosition::Cell first, GridPosition::Cell last);
// The paper size in the page setup of the current sheet, if any.
std::optional<PageSize> GetSheetPaper(const PageView& view);

}  // namespace kx
