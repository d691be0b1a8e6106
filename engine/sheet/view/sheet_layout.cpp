/*
 * Sets up one scroll axis for the rows and one for the columns, then translates between their
 * pixel spans and the rectangles and points on the screen. layOut has to come first, since it
 * stores the sheet that everything mirrored depends on. The axes know nothing of right-to-left
 * sheets: rectOf mirrors each rectangle on its way out, and hit tests mirror x on its way in.
 */
#include "engine/sheet/view/sheet_layout.h"

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

PixelSpan Headings(const xlsScrollAxis& axis) { return {0, axis.headerEnd()}; }
PixelSpan Cells(const xlsScrollAxis& axis) {
    // Both ends of a span belong to it. The cells stop at the last one laid out or at the last
    // pixel of the view, whichever comes first.
    return {axis.headerEnd() + 1, std::min(axis.endPixel(), axis.viewExtent - 1)};
}

struct AxisPart {
    std::span<const xlsScrollAxis::xlsAxisEntry> entries;
    PixelSpan pixels;
};

// The frozen part ends at contentStart and the scrolled part begins one pixel later, so the two
// never share a pixel.
std::array<AxisPart, 2> PartsOf(const xlsScrollAxis& axis) {
    return {{{axis.frozenEntries(), {axis.headerEnd() + 1, axis.contentStart()}},
             {axis.scrolledEntries(), {axis.contentStart() + 1, Cells(axis).end}}}};
}

}  // namespace

void xlsSheetLayout::layOut(const xlsSheet& sheet, const Options& options) {
    m_sheet = &sheet;
    m_options = options;
    const xlsCharMetrics metrics{
        .horizontalDpi = options.dpi, .verticalDpi = options.dpi, .zoom = options.zoom};
    const xlsSheetWindow& window = sheet.window;
    const bool isWindow = options.medium == Medium::window;
    // Title rows and columns of a page take the place of the frozen ones, so the axes keep them in
    // front of the scrolled cells in the same way.
    const Lines frozenRows =
        isWindow ? Lines{window.frozenFirst.row, window.frozenRowCount} : options.titleRows;
    const Lines frozenColumns =
        isWindow ? Lines{window.frozenFirst.col, window.frozenColumnCount} : options.titleColumns;

    rows.setup(sheet, xlsScrollAxis::Kind::rows, metrics);
    rows.viewExtent = options.size.y;
    // The column headings take up height, so they belong to the rows axis; the row headings
    // likewise belong to the columns axis.
    rows.headerPixels =
        isWindow && window.showColumnHeadings ? metrics.heightInPixels(sheet.rowRuns.headerExtent()) : 0;
    rows.setFrozen(frozenRows.first, frozenRows.count);

    // Showing formulas affects the columns axis alone. The width of the row headings below is
    // still measured with the plain metrics.
    xlsCharMetrics columnMetrics = metrics;
    columnMetrics.doubleSize = window.showFormulas;
    columns.setup(sheet, xlsScrollAxis::Kind::columns, columnMetrics);
    columns.viewExtent = options.size.x;
    columns.headerPixels =
        isWindow && window.showRowHeadings ? metrics.widthInPixels(sheet.colRuns.headerExtent()) : 0;
    columns.setFrozen(frozenColumns.first, frozenColumns.count);

    for (xlsScrollAxis* axis : {&rows, &columns}) {
        axis->ignoreBreaks = !isWindow;
        axis->layout();
    }
}

bool xlsSheetLayout::isRightToLeft() const { return m_sheet->window.rightToLeft; }

std::vector<xlsSheetLayout::Pane> xlsSheetLayout::panes() const {
    std::vector<Pane> panes;
    for (const AxisPart& down : PartsOf(rows)) {
        for (const AxisPart& across : PartsOf(columns)) {
            // A part without entries gives no pane, hence there are at most four and each has a
            // front and a back entry, on which Pane::range and cellRect rely.
            if (!down.entries.empty() && !across.entries.empty())
                panes.push_back({down.entries, across.entries, rectOf(down.pixels, across.pixels)});
        }
    }
    return panes;
}

SheetRect xlsSheetLayout::rectOf(PixelSpan down, PixelSpan across) const {
    // On a right-to-left sheet the end of the span is the left edge. In a window 100 wide, the
    // span 10 to 29 gives x = 100 - 1 - 29 = 70 and a width of 20.
    return {alongColumns(isRightToLeft() ? across.end : across.start), down.start,
            across.end + 1 - across.start, down.end + 1 - down.start};
}

SheetRect xlsSheetLayout::cellRect(const Pane& pane, const xlsCellRange& cells) const {
    return rectOf(rows.spanFrom(pane.rows.front(), cells.firstRow, cells.lastRow),
                  columns.spanFrom(pane.columns.front(), cells.firstCol, cells.lastCol));
}

SheetRect xlsSheetLayout::cellRect(const xlsCellRange& cells) const {
    const auto spanOf = [](const xlsScrollAxis& axis, int32_t first, int32_t last) {
        PixelSpan span = axis.selectionSpan(first, last);
        // An end before the start is raised to it, which leaves a rectangle one pixel wide or high
        // instead of a negative size.
        span.end = std::max(span.end, span.start);
        return span;
    };
    return rectOf(spanOf(rows, cells.firstRow, cells.lastRow),
                  spanOf(columns, cells.firstCol, cells.lastCol));
}

SheetRect xlsSheetLayout::cellArea() const { return rectOf(Cells(rows), Cells(columns)); }
SheetRect xlsSheetLayout::getRowHeaderRect() const { return rectOf(Cells(rows), Headings(columns)); }
SheetRect xlsSheetLayout::getColumnHeaderRect() const { return rectOf(Headings(rows), Cells(columns)); }
SheetRect xlsSheetLayout::getCornerRect() const { return rectOf(Headings(rows), Headings(columns)); }

std::optional<CellPosition> xlsSheetLayout::hitTest(VxPoint point) const {
    if (!SheetRect{0, 0, m_options.size.x, m_options.size.y}.containsPoint(point.x, point.y)) return {};
    const auto indexAt = [](const xlsScrollAxis& axis, int32_t pixel) {
        // Each direction is tested by itself: row -1 with a column of 0 or more is a column
        // heading, and -1 in both is the corner.
        return pixel <= axis.headerEnd() ? -1 : axis.indexAtPixel(pixel);
    };
    const std::optional<int32_t> row = indexAt(rows, point.y);
    const std::optional<int32_t> col = indexAt(columns, alongColumns(point.x));
    if (!row || !col) return {};
    return CellPosition{*row, *col};
}

CellPosition xlsSheetLayout::nearestCell(VxPoint point) const {
    // One pixel beyond either edge is kept, so a drag outside still counts as outside: a width of
    // 500 gives -1 to 500, which mirroring maps onto itself. The inner max keeps the upper bound
    // above the lower one, as std::clamp requires.
    const int32_t x = std::clamp(point.x, -1, std::max(m_options.size.x, 0));
    const int32_t y = std::clamp(point.y, -1, std::max(m_options.size.y, 0));
    return {rows.hitTest(y, 1).index, columns.hitTest(alongColumns(x), 1).index};
}

}  // namespace kx::sheet
