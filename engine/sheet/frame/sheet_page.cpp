/*
 * Measures a sheet for the viewer and for printing, and packs its row and column sizes, margins
 * and header texts into a page item. fitForPaper is the one function here that changes the sheet:
 * it fits row heights while it looks for the end of the visible content. Print areas and print
 * titles are both read from built-in names through RangesOfName. What counts as visible in a cell
 * is decided in IsVisible, for the extent and for the test of a single range alike.
 */
#include "engine/sheet/frame/sheet_page.h"

#include <ranges>

#include "engine/common/numbers.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/sheet/view/auto_fit.h"
#include "engine/sheet/view/cell_text_painter.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx::sheet {

namespace {

void AddBands(MemoItem& table, MemoAxis axis, const xlsSegmentList& runs, int32_t last) {
    for (const xlsSegment& run : runs.segments()) {
        // Relies on the runs being in ascending order. A run that starts in time is taken whole,
        // so with `last` at 20 a run from 15 to 1000 gives a band up to 1000.
        if (run.firstIndex > last) break;
        table.m_Bands.push_back({.m_nAxis = axis,
                                 .m_nFirst = run.firstIndex,
                                 .m_nLast = run.lastIndex,
                                 .m_bHidden = run.hidden,
                                 .m_nSize = run.size});
    }
}

// The last value of the row, if it is a text that may overflow to the right.
const xlsCell* LastOverflowingText(const xlsSheet& sheet, int32_t row) {
    // Goes from the end, so that cells behind the last value that have only a format are passed
    // over. The row has to exist, which holds for callers that stay below rowCount.
    const auto cells = sheet.cells.getRow(row)->cells() | std::views::reverse;
    const auto last = std::ranges::find_if(cells, &xlsCell::hasValue);
    if (last == cells.end() || !last->value().isText() || sheet.findMergedRange(row, last->column()))
        return nullptr;
    const xlsXF& xf = sheet.workbook().getXF(last->getXFIndex());
    // Compares by the order of the alignments: `left` and those declared before it may overflow,
    // those declared after it may not. Wrapped and shrunk texts stay within their cell.
    return wrapsText(xf) || xf.shrinkToFit || xf.horizontalAlign > HorizontalAlign::left ? nullptr : &*last;
}

bool IsVisible(const xlsWorkbook& workbook, const xlsCell& cell) {
    const xlsXF& xf = workbook.getXF(cell.getXFIndex());
    return cell.hasValue() || workbook.getFillOfXF(xf).kind != xlsFill::kNone ||
           workbook.getBorderOfXF(xf).hasAny();
}

// The last visible cell of the row, or -1. In rows that are formatted to the end of a small grid, only values
// count.
int32_t LastVisibleColumn(const xlsSheet& sheet, int32_t row) {
    constexpr int32_t kLastColumnOfSmallGrid = 255;
    const std::span<const xlsCell> cells = sheet.cells.getRow(row)->cells();
    // Relies on cells being ordered by column. A row with borders in columns 0 to 255 and its last
    // value in column 3 gives 3, where the borders would give 255 and stretch the printed range.
    const bool isFormattedWhole = !cells.empty() && cells.back().column() >= kLastColumnOfSmallGrid;
    const auto last = std::ranges::find_if(cells | std::views::reverse, [&](const xlsCell& cell) {
        return isFormattedWhole ? cell.hasValue() : IsVisible(sheet.workbook(), cell);
    });
    return last == cells.rend() ? -1 : last->column();
}

// The references of the sheet's own built-in name, such as its print area.
std::vector<xlsCellRange> RangesOfName(const xlsSheet& sheet, BuiltInName wanted) {
    std::vector<xlsCellRange> ranges;
    const xlsWorkbook& workbook = sheet.workbook();
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        if (!name.is(wanted) || !name.isLocalTo(sheet.index()) || !name.getFormula()) continue;
        for (const xlsFormulaToken& token : name.getFormula()->tokens()) {
            const TokenReference* area = token.reference();
            // Operators between the references have no reference and are skipped, so a print area
            // made of two blocks gives two ranges. References to other sheets are left out;
            // relative ones are resolved from A1.
            if (area && namedSheet(*area) == &sheet) ranges.push_back(area->rangeFrom(0, 0));
        }
    }
    return ranges;
}

int32_t MarginOnPage(double inches) {
    constexpr double kTwipsPerInch = 1440, kShare = 0.8, kWidest = 4;
    // Limits the margin to 0 to 4 inches, then takes four fifths of it in twips: 1 inch gives
    // 1152, and 5 inches count as 4 and give 4608.
    return ToInt(std::clamp(inches, 0.0, kWidest) * kTwipsPerInch * kShare);
}

}  // namespace

xlsCellRange getUsedExtent(const xlsSheet& sheet) {
    const xlsCellRange used = sheet.cells.getUsedRange();
    // An empty sheet has no last row or column, and the extent is then A1 alone.
    xlsCellRange extent(0, 0, std::max(used.lastRow, 0), std::max(used.lastCol, 0));
    for (const xlsCellRange& block : sheet.merged.ranges()) {
        // Merged whole rows or columns would stretch the extent to the end of the grid.
        if (!block.spansAllRows() && !block.spansAllColumns()) extent = extent.united(block);
    }
    return extent.united(getDrawingsExtent(sheet).value_or(extent));
}

std::vector<xlsCellRange> fitForPaper(xlsSheet& sheet) {
    xlsCellRange extent(0, 0);
    if (const auto drawings =
            getDrawingsExtent(sheet, xlsCellRange::wholeSheet(), xlsSheetLayout::Medium::paper))
        extent = extent.united(*drawings);
    AutoFit fit(sheet);
    for (int32_t row = 0; row < sheet.cells.rowCount(); ++row) {
        // Comes first in the loop, so that the row has its height before the rest of the row is
        // looked at.
        fit.fitNewRow(row);
        if (const int32_t last = LastVisibleColumn(sheet, row); last >= 0)
            extent = extent.united(sheet.merged.enclose(xlsCellRange(row, last)));
        if (const xlsCell* last = LastOverflowingText(sheet, row)) {
            // Where the text ends, counted from the left edge of the sheet: a text 5000 twips wide
            // in a column that begins at 2000 ends at 7000, and the column at that offset becomes
            // the last one if it is further right.
            const int64_t end = sheet.colRuns.offsetOf(last->column()) + fit.textWidth({row, last->column()});
            extent.lastCol = std::max(extent.lastCol, sheet.colRuns.indexAt(end));
        }
    }
    // Looked up after the rows are measured, because print areas of whole rows or columns need the
    // extent as their end.
    std::vector<xlsCellRange> areas = RangesOfName(sheet, BuiltInName::printArea);
    if (areas.empty()) return {extent};
    for (xlsCellRange& area : areas) {
        // With content down to row 40, the print area B:D becomes B1:D40 instead of running to the
        // end of the grid.
        if (area.spansAllRows()) area.lastRow = std::max(extent.lastRow, area.firstRow);
        if (area.spansAllColumns()) area.lastCol = std::max(extent.lastCol, area.firstCol);
    }
    return areas;
}

PrintTitles getPrintTitles(const xlsSheet& sheet, int32_t zoom) {
    constexpr int64_t kLargest = 3 * 1440;  // twips on the paper
    const auto fits = [zoom](const xlsSegmentList& runs, int32_t first, int32_t last) {
        // The offset of the line after the last one gives the end of the range. Titles 6000 twips
        // high do not fit at a zoom of 100, but at 50 they take 3000 and stay below the limit of
        // 4320.
        return (runs.offsetOf(last + 1) - runs.offsetOf(first)) * zoom / 100 <= kLargest;
    };
    PrintTitles titles;
    // The name may hold one range of rows and one of columns. If several of a kind fit, the last
    // replaces the others; if none fits, that part keeps its initial value.
    for (const xlsCellRange& range : RangesOfName(sheet, BuiltInName::printTitles)) {
        if (range.spansAllColumns() && fits(sheet.rowRuns, range.firstRow, range.lastRow))
            titles.rows = {range.firstRow, range.getRowCount()};
        if (range.spansAllRows() && fits(sheet.colRuns, range.firstCol, range.lastCol))
            titles.columns = {range.firstCol, range.getColCount()};
    }
    return titles;
}

bool hasVisibleContent(const xlsSheet& sheet, const xlsCellRange& cells) {
    const xlsWorkbook& workbook = sheet.workbook();
    for (xlsCellIterator at(sheet.cells, cells); at.next();) {
        // Cells in hidden rows or columns do not print, so they cannot make a range worth a page.
        if (sheet.isRowHidden(at.row()) || sheet.isColumnHidden(at.column())) continue;
        if (IsVisible(workbook, at.cell())) return true;
    }
    return getDrawingsExtent(sheet, cells, xlsSheetLayout::Medium::paper).has_value();
}

std::unique_ptr<MemoPage> ConvertSheetToPageObjects(const xlsSheet& sheet, const xlsCellRange& extent,
                                                    int32_t number) {
    auto page = std::make_unique<MemoPage>();
    page->m_Header.m_nExtentX = std::min(extent.getColCount() + 1, kColumnCount);
    page->m_Header.m_nExtentY = std::min(extent.getRowCount() + 1, kRowCount);

    const xlsPageSetup& setup = sheet.pageSetup;
    auto& table = page->addItem<MemoItem>();
    table.m_nSheetNumber = number;
    // Asks about the whole sheet and not just `extent`.
    table.m_bEmpty = sheet.cells.getLastUsedRow() < 0 && !getDrawingsExtent(sheet);
    table.m_bShowsGridLines = sheet.window.showGridLines;
    table.m_bPrintsGridLines = setup.printGridlines;
    table.m_nMargin = {MarginOnPage(setup.leftMargin),   MarginOnPage(setup.topMargin),
                       MarginOnPage(setup.rightMargin),  MarginOnPage(setup.bottomMargin),
                       MarginOnPage(setup.headerMargin), MarginOnPage(setup.footerMargin)};
    table.m_HeaderText = setup.headerText;
    table.m_FooterText = setup.footerText;
    // The bound is a count while runs are numbered from 0. For A1:C3 it is 4, so runs that begin
    // as far as index 4 are included, and the bands cover the page to its end.
    AddBands(table, MemoAxis::columns, sheet.colRuns, page->m_Header.m_nExtentX);
    AddBands(table, MemoAxis::rows, sheet.rowRuns, page->m_Header.m_nExtentY);
    return page;
}

}  // namespace kx::sheet
