// Draws the sheets of a workbook in the viewer. PageView has the sheet number, size and zoom; the scroll
// position is in the frame's SheetView.
#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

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

// For tasks, before PaintSheetView: see preparePictures.
void PrepareSheetPictures(const PageView& view);
bool IsSheetPictureUnprepared(const PageView& view);
// Paints the frame's view for the screen, or else the cells from view.grid on, in the size of the bitmap.
void PaintSheetView(const PageView& view, EngineBitmap& bitmap);

// Sets the view's page to what is printed of its sheet, and returns the areas that begin a page each. For
// other documents it does nothing, and returns the view's grid.
std::vector<GridPosition> LayOutSheetForPaper(PageView& view);
// How the rows, or the columns, of the view's sheet are divided into pages.
struct SheetPaging {
    std::set<int32_t> breaks;  // with which a page begins; none where the sheet is made to fit
    int32_t firstTitle = 0;    // repeated on each page behind them
    int32_t titleCount = 0;
};
struct SheetPages {
    SheetPaging rows;
    SheetPaging columns;
    bool goAcrossFirst = false;  // else down: the pages of all rows come before those further right
};
SheetPages GetSheetPaging(const PageView& view);
// Whether the range between two cells of the view's sheet has any visible content.
bool HasSheetContent(const PageView& view, GridPosition::Cell first, GridPosition::Cell last);
// How large the page setup wants the current sheet on paper.
struct SheetScaling {
    int32_t percent = 100;
    // If either is not 0, the sheet is reduced to so many pages instead.
    int32_t pagesWide = 0;
    int32_t pagesHigh = 0;
};
SheetScaling GetSheetScaling(const PageView& view);
// From the page setup of the current sheet, if any, in twips.
std::optional<PageSize> GetSheetPaper(const PageView& view);
VxRect GetSheetMargins(const PageView& view);

}  // namespace kx
