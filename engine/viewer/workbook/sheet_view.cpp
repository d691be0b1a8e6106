#include "engine/viewer/workbook/sheet_view.h"

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/frame/sheet_page.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

using namespace sheet;

namespace {

// Null while it is not read.
xlsSheet* SheetOf(const PageView& view) {
    const xlsFrame* frame = GetSheetFrame();
    xlsSheet* sheet = frame ? frame->sheetOfTab(view.currentPage - 1) : nullptr;
    return sheet && sheet->isLoaded ? sheet : nullptr;
}

int32_t Twips(int64_t offset) { return static_cast<int32_t>(std::min<int64_t>(offset, 1 << 30)); }

// Tells the app where to draw its handles.
SelectionReport ReportSelection(const SheetLayout& layout) {
    enum Kind : int32_t { kCells = 1, kWholeRows = 11, kWholeColumns = 12 };
    enum Handle : int32_t { kHeading = 1, kCorner = 5, kFill = 6, kHeadingWithHidden = 7 };
    constexpr int32_t kTenthsOfMillimetre = 254, kTenInches = 14400;

    const xlsSheet& sheet = layout.sheet();
    const xlsCellRange range = sheet.window.selection().activeRange();
    const bool isRows = range.spansAllColumns(), isColumns = range.spansAllRows();
    const SheetRect box = layout.rectOf(range), area = layout.cellArea();
    const auto millimetres = [&](int32_t pixels) {
        const int32_t twips = PixelsToTwips(pixels, layout.options().dpi, layout.options().zoom);
        return MulDivRound(twips, kTenthsOfMillimetre, kTenInches);
    };

    SelectionReport report;
    report.visibleArea = area.corners();
    if (!(isRows && isColumns) && box.intersects(area)) {
        report.kind = isRows ? kWholeRows : isColumns ? kWholeColumns : kCells;
        report.rectangle = box.corners();
        report.width = millimetres(box.width);
        report.height = millimetres(box.height);
    }
    if (const std::optional<VxPoint> handle = getSelectionHandle(layout); handle && report.kind != 0) {
        const bool hasHidden = isRows ? sheet.rowRuns.hasHidden(range.firstRow, range.lastRow)
                                      : sheet.colRuns.hasHidden(range.firstCol, range.lastCol);
        const Handle kind = report.kind == kCells ? kFill : hasHidden ? kHeadingWithHidden : kHeading;
        report.handles[report.handleCount++] = {handle->x, handle->y, kind};
    }
    report.handles[report.handleCount++] = {area.x, area.y, kCorner};
    return report;
}

}  // namespace

SheetView& PushViewToSheetFrame(const PageView& view, xlsFrame& frame) {
    SheetView& shown = frame.view();
    shown.resize(ScreenSizeOf(view), view.dpi);
    shown.setZoom(view.zoom);
    if (xlsSheet* sheet = SheetOf(view)) shown.show(*sheet);
    return shown;
}

void PullViewFromSheetFrame(EngineContext& context, xlsFrame& frame) {
    constexpr PageSize kLeastExtent{5953, 8419};
    const SheetLayout& layout = frame.view().layout();
    const xlsSheet& sheet = frame.sheet();
    GridPosition& grid = context.grid;
    grid.first = {layout.rows.firstVisible(), layout.columns.firstVisible()};
    grid.offset = {layout.columns.offset(), layout.rows.offset()};
    grid.pageSize = {std::max(Twips(sheet.colRuns.offsetOf(grid.count.column)), kLeastExtent.width),
                     std::max(Twips(sheet.rowRuns.offsetOf(grid.count.row)), kLeastExtent.height)};
    const auto pixels = [&](int64_t twips) { return TwipsToPixels(Twips(twips), context.dpi, context.zoom); };
    context.scroll = {pixels(sheet.colRuns.offsetOf(grid.first.column)) + grid.offset.x,
                      pixels(sheet.rowRuns.offsetOf(grid.first.row)) + grid.offset.y};
    Globals().notifications.selection = ReportSelection(layout);
}

void PaintSheetView(const PageView& view, EngineBitmap& bitmap) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    if (view.showsMarks && view.kind == DocumentKind::sheet) {
        PushViewToSheetFrame(view, *frame).paint(bitmap);
    } else if (const xlsSheet* sheet = SheetOf(view)) {
        const auto& [first, count, offset, size] = view.grid;
        SheetPiece piece{.offset = offset, .dpi = view.dpi, .zoom = view.zoom};
        piece.cells = {first.row, first.column, view.isPrinting ? count.row - 1 : kLastRow,
                       view.isPrinting ? count.column - 1 : kLastColumn};
        paintSheetPiece(*sheet, piece, bitmap);
    }
}

bool HasSheetContent(const PageView& view, GridPosition::Cell first, GridPosition::Cell last) {
    const xlsSheet* sheet = SheetOf(view);
    return sheet && hasVisibleContent(*sheet, {first.row, first.column, last.row, last.column});
}

std::optional<PageSize> GetSheetPaper(const PageView& view) {
    // By their numbers in [MS-XLS] 2.4.257: letter, legal, A3, A4, A5, B4, B5.
    static constexpr std::pair<uint16_t, PageSize> kPapers[] = {
        {1, {12240, 15840}}, {5, {12240, 20160}},  {8, {16838, 23811}},  {9, {11906, 16838}},
        {11, {8391, 11906}}, {12, {14570, 20636}}, {13, {10318, 14570}},
    };
    const xlsSheet* sheet = SheetOf(view);
    if (!sheet) return {};
    for (const auto& [number, size] : kPapers) {
        if (number == sheet->pageSetup.paperSize)
            return sheet->pageSetup.landscape ? PageSize{size.height, size.width} : size;
    }
    return {};
}

}  // namespace kx
