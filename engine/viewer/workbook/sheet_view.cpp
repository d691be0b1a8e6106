/*
 * Connects a page view of the viewer with the frame that holds the open workbook. For the screen,
 * the view's parameters are pushed into the frame, which then lays out and paints; the scroll
 * position and extents are pulled back into the context. Other painting bypasses the frame's view
 * and draws cells straight from the view's grid. The queries about paper read the page setup of
 * the view's sheet, and return defaults while it is not loaded.
 */
#include "engine/viewer/workbook/sheet_view.h"

#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/frame/sheet_page.h"
#include "engine/sheet/input/overlay.h"
#include "engine/sheet/layout/paper.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

using namespace sheet;

namespace {

// Null while the sheet is not loaded.
xlsSheet* SheetOf(const PageView& view) {
    // Pages count from 1 and tabs from 0, so page 3 is tab 2.
    const xlsFrame* frame = GetSheetFrame();
    xlsSheet* sheet = frame ? frame->getSheetOfTab(view.currentPage - 1) : nullptr;
    return sheet && sheet->isLoaded ? sheet : nullptr;
}

// Sums of 64 bits are capped before the cast so that they cannot overflow: 3,000,000,000 becomes
// 1,073,741,824.
int32_t Twips(int64_t offset) { return static_cast<int32_t>(std::min<int64_t>(offset, 1 << 30)); }

}  // namespace

SheetView& PushViewToSheetFrame(const PageView& view, xlsFrame& frame) {
    frame.resizeView(ScreenSizeOf(view), view.dpi);
    frame.applyZoom(view.zoom);
    if (xlsSheet* sheet = SheetOf(view)) frame.showSheet(*sheet);
    return frame.view();
}

void PullViewFromSheetFrame(EngineContext& context, xlsFrame& frame) {
    // In twips. Columns that are 3000 wide in total still give a page width of 5953.
    constexpr PageSize kLeastExtent{5953, 8419};
    const xlsSheetLayout& layout = frame.view().getLayout();
    const xlsSheet& sheet = frame.getActiveSheet();
    GridPosition& grid = context.grid;
    // Cells are given as row and column but offsets as x and y, so the two axes change places
    // between these lines.
    grid.first = {layout.rows.firstVisible(), layout.columns.firstVisible()};
    grid.offset = {layout.columns.offset(), layout.rows.offset()};
    // `count` is only read here, so it must already fit the active sheet.
    grid.pageSize = {std::max(Twips(sheet.colRuns.offsetOf(grid.count.column)), kLeastExtent.width),
                     std::max(Twips(sheet.rowRuns.offsetOf(grid.count.row)), kLeastExtent.height)};
    const auto pixels = [&](int64_t twips) { return TwipsToPixels(Twips(twips), context.dpi, context.zoom); };
    // The distance of the first visible cell from the sheet's origin, plus the offset, which is
    // already in pixels.
    context.scroll = {pixels(sheet.colRuns.offsetOf(grid.first.column)) + grid.offset.x,
                      pixels(sheet.rowRuns.offsetOf(grid.first.row)) + grid.offset.y};
    publishOverlay(frame);
}

void PrepareSheetPictures(const PageView& view) {
    // The view is pushed first, so that the pictures prepared are those of the layout that is
    // painted for the same view.
    if (xlsFrame* frame = GetSheetFrame()) preparePictures(PushViewToSheetFrame(view, *frame).getLayout());
}

// Also pushes the view, so asking can change the frame's active sheet and zoom.
bool IsSheetPictureUnprepared(const PageView& view) {
    xlsFrame* frame = GetSheetFrame();
    return frame && isPictureUnprepared(PushViewToSheetFrame(view, *frame).getLayout());
}

void PaintSheetView(const PageView& view, EngineBitmap& bitmap) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    const NoYield noYield;
    if (view.showsMarks && view.kind == DocumentKind::sheet) {
        PushViewToSheetFrame(view, *frame).paint(bitmap);
        paintOverlays(*frame, bitmap);
    } else if (const xlsSheet* sheet = SheetOf(view)) {
        const auto& [first, count, offset, size] = view.grid;
        SheetPiece piece{.offset = offset, .dpi = view.dpi, .zoom = view.zoom};
        // `count` is one past the last cell: 50 rows end at row 49. When not printing, the piece
        // is open-ended and the bitmap limits it.
        piece.cells = {first.row, first.column, view.isPrinting ? count.row - 1 : kLastRow,
                       view.isPrinting ? count.column - 1 : kLastColumn};
        if (view.isPrinting) {
            piece.medium = xlsSheetLayout::Medium::paper;
            const auto [rows, columns] = getPrintTitles(*sheet, view.zoom);
            // Titles are added only to pieces that begin behind them. With titles in rows 0 and 1,
            // a piece from row 2 on gets them, while one from row 0 contains them already.
            if (first.row >= rows.first + rows.count) piece.titleRows = rows;
            if (first.column >= columns.first + columns.count) piece.titleColumns = columns;
        }
        paintSheetPiece(*sheet, piece, bitmap);
    }
}

std::vector<GridPosition> LayOutSheetForPaper(PageView& view) {
    xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {view.grid};
    xlsCellRange all;
    std::vector<GridPosition> areas;
    // Ends at the start of the line after `last`, so that `last` is included: columns 2 to 4 give
    // offsetOf(5) - offsetOf(2).
    const auto lengthOf = [](const xlsSegmentList& runs, int32_t first, int32_t last) {
        return Twips(runs.offsetOf(last + 1) - runs.offsetOf(first));
    };
    for (const xlsCellRange& area : fitForPaper(*sheet)) {
        all = areas.empty() ? area : all.united(area);
        // `count` is again an end and not a length: rows 10 to 19 give 20, as PaintSheetView
        // expects when printing.
        areas.push_back({.first = {area.firstRow, area.firstCol},
                         .count = {area.lastRow + 1, area.lastCol + 1},
                         .pageSize = {lengthOf(sheet->colRuns, area.firstCol, area.lastCol),
                                      lengthOf(sheet->rowRuns, area.firstRow, area.lastRow)}});
    }
    // One page object covers the union of all areas; the areas returned pick their parts of it.
    view.page = ConvertSheetToPageObjects(*sheet, all, view.currentPage);
    return areas;
}

SheetPages GetSheetPaging(const PageView& view) {
    const xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {};
    const auto [rows, columns] = getPrintTitles(*sheet, view.zoom);
    const xlsPageSetup& setup = sheet->pageSetup;
    const BreakList none;
    // A page number of 0 leaves that direction free. Fitting to 1 page in width and 0 in height
    // drops the column breaks but keeps the row breaks.
    const auto fits = [&](uint16_t pages) { return setup.fitToPage && pages > 0; };
    return {{fits(setup.fitHeight) ? none : setup.rowBreaks, rows.first, rows.count},
            {fits(setup.fitWidth) ? none : setup.columnBreaks, columns.first, columns.count},
            setup.leftToRight};
}

bool HasSheetContent(const PageView& view, GridPosition::Cell first, GridPosition::Cell last) {
    const xlsSheet* sheet = SheetOf(view);
    return sheet && hasVisibleContent(*sheet, {first.row, first.column, last.row, last.column});
}

SheetScaling GetSheetScaling(const PageView& view) {
    const xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {};
    const xlsPageSetup& setup = sheet->pageSetup;
    // When fitting, the stored scale is ignored and 100 reported. Otherwise a scale of 80 gives
    // {80, 0, 0}.
    return setup.fitToPage ? SheetScaling{100, setup.fitWidth, setup.fitHeight} : SheetScaling{setup.scale};
}

std::optional<PageSize> GetSheetPaper(const PageView& view) {
    const xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {};
    const VxPoint size = getPaperSize(sheet->pageSetup);
    return PageSize{size.x, size.y};
}

VxRect GetSheetMargins(const PageView& view) {
    constexpr double kTwipsPerInch = 1440, kWidest = 4;
    const xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {};
    // Margins are limited to 0 to 4 inches: 0.75 gives 1080 twips, 5 gives 5760, and -1 gives 0.
    const auto twips = [&](double inches) { return ToInt(std::clamp(inches, 0.0, kWidest) * kTwipsPerInch); };
    const xlsPageSetup& setup = sheet->pageSetup;
    return {twips(setup.leftMargin), twips(setup.topMargin), twips(setup.rightMargin),
            twips(setup.bottomMargin)};
}

}  // namespace kx
