/*
 * Keeps the scroll position, size and zoom of a window onto a sheet and paints it, or paints a
 * piece of a sheet without any window. Scrolling and zooming change the axes in m_layout, and a
 * new layout must follow before their positions are used. Each layout copies the first visible
 * cell back into the sheet's window settings. The axes are shared by all sheets shown in turn, so
 * a change of sheet has to load its position before anything is laid out.
 */
#include "engine/sheet/view/sheet_view.h"

#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/sheet/view/auto_fit.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

constexpr uint32_t kPaper = 0xFFFFFF;

// The point of the sheet at a pixel of the window, to find it again at another zoom.
class ZoomFocus {
public:
    // A pixel in the headings or the frozen cells does not scroll, so the first scrolled pixel is
    // remembered in its place and the scrolled cells keep their beginning.
    ZoomFocus(const xlsScrollAxis& axis, int32_t pixel)
        : m_pixel(pixel), m_isInCells(pixel > axis.contentStart()) {
        m_hit = axis.hitTest(m_isInCells ? pixel : axis.contentStart() + 1, kFractions);
    }
    // The axis must already be laid out at the new zoom, as the size of the cell is taken from it.
    // The remembered point is first put at the start of the scrolled cells: fraction 1024 of 4096
    // in a row of 40 pixels is an offset of 10. Then it is moved out to its old pixel: with
    // contentStart 50 and pixel 251 by -200. If the frozen part has grown past the pixel, the
    // point stays at the start.
    void restore(xlsScrollAxis& axis) const {
        axis.setFirstVisible(m_hit.index);
        axis.setOffset(MulDivRound(m_hit.fraction, axis.sizeInPixels(m_hit.index), kFractions));
        if (m_isInCells) axis.scrollBy(std::min(axis.contentStart() + 1 - m_pixel, 0));
    }

private:
    static constexpr int32_t kFractions = 4096;
    int32_t m_pixel;
    bool m_isInCells;
    xlsScrollAxis::Hit m_hit;
};

}  // namespace

void SheetView::setActiveSheet(xlsSheet& sheet) {
    // The same sheet again changes nothing, so its scroll offset survives. On the first call
    // m_sheet is still null and the rest always runs.
    if (std::exchange(m_sheet, &sheet) == &sheet) return;
    xlsWorkbookWindow& tabs = sheet.workbook().window;
    tabs.activeSheet = sheet.index();
    tabs.selectOnly(sheet.index());
    if (sheet.window.selection().ranges().empty()) sheet.window.selection().selectCell({});
    // This must happen before any other layout: layOut writes the axes' position into the sheet,
    // and they still hold that of the sheet shown before.
    setScrollPosition(sheet.window.firstVisible);
}

void SheetView::layOut() {
    m_layout.layOut(*m_sheet, m_options);
    // Only the cell is stored, not the pixel offset within it, so a sheet that is shown again
    // starts at a cell's edge.
    m_sheet->window.firstVisible = {m_layout.rows.firstVisible(), m_layout.columns.firstVisible()};
}

const xlsSheetLayout& SheetView::getLayout() {
    layOut();
    AutoFit fit(*m_sheet);
    bool hasGrown = false;
    // The operator |= does not short-circuit, so each laid out row is fitted even after one has
    // changed. The second layout then uses the new heights.
    for (const xlsSheetLayout::Entry& row : m_layout.rows.entries()) hasGrown |= fit.fitNewRow(row.index);
    if (hasGrown) layOut();
    return m_layout;
}

void SheetView::resize(VxPoint size, int32_t dpi) {
    m_options.size = size;
    m_options.dpi = dpi;
}

void SheetView::setZoom(int32_t zoom, VxPoint focus) {
    if (zoom == m_options.zoom || zoom < 1) return;
    // The focus has to be found in the layout of the old zoom, and restored in that of the new
    // one. The last layout applies the restored positions.
    layOut();
    const ZoomFocus down(m_layout.rows, focus.y);
    const ZoomFocus across(m_layout.columns,
                           m_layout.isRightToLeft() ? m_options.size.x - 1 - focus.x : focus.x);
    m_options.zoom = zoom;
    layOut();
    down.restore(m_layout.rows);
    across.restore(m_layout.columns);
    layOut();
}

VxPoint SheetView::scrollByPixels(VxPoint pixels) {
    layOut();
    const int32_t mirror = m_layout.isRightToLeft() ? -1 : 1;
    const auto scroll = [](xlsScrollAxis& axis, int32_t amount) {
        if (amount == 0 || !axis.scrollBy(amount)) return 0;
        // The delta has the opposite sign to the scrolling, hence the minus.
        const std::optional<xlsScrollAxis::Scrolled> scrolled = axis.relayout();
        return scrolled ? -scrolled->delta : 0;
    };
    // The smallest int32_t has no positive counterpart, so mirroring it would overflow; it is
    // raised by one.
    const int32_t x = std::max(pixels.x, -std::numeric_limits<int32_t>::max());
    const VxPoint moved(mirror * scroll(m_layout.columns, mirror * x), scroll(m_layout.rows, pixels.y));
    layOut();
    return moved;
}

bool SheetView::canScroll(VxPoint way) {
    layOut();
    // Takes the axis by value: the scrolling is tried on a copy and the view stays where it is.
    const auto canMove = [](xlsScrollAxis axis, int32_t amount) {
        return amount != 0 && axis.scrollBy(amount);
    };
    return canMove(m_layout.rows, way.y) ||
           canMove(m_layout.columns, m_layout.isRightToLeft() ? -way.x : way.x);
}

void SheetView::setScrollPosition(CellPosition first) {
    m_layout.rows.setFirstVisible(first.row);
    m_layout.rows.setOffset(0);
    m_layout.columns.setFirstVisible(first.col);
    m_layout.columns.setOffset(0);
    layOut();
}

void SheetView::ensureCellVisible(CellPosition cell) {
    // A second time in case fitting changed the heights of rows that came into view.
    for (int32_t pass = 0; pass < 2; ++pass) {
        getLayout();
        // This only moves the scroll position; the next pass, or the layout after the loop,
        // applies it.
        m_layout.rows.ensureVisible(cell.row);
        m_layout.columns.ensureVisible(cell.col);
    }
    layOut();
}

void SheetView::toggleFreezePanes() {
    xlsSheetWindow& window = m_sheet->window;
    layOut();
    const xlsCellRange seen(m_layout.rows.firstLaidOut(), m_layout.columns.firstLaidOut(),
                            m_layout.rows.lastVisible(), m_layout.columns.lastVisible());
    if (window.frozenRowCount > 0 || window.frozenColumnCount > 0) {
        // The view goes on from the first frozen cell. A direction that was not frozen keeps the
        // first cell seen.
        const CellPosition first{window.frozenRowCount > 0 ? window.frozenFirst.row : seen.firstRow,
                                 window.frozenColumnCount > 0 ? window.frozenFirst.col : seen.firstCol};
        window.setFrozen({}, 0, 0);
        return setScrollPosition(first);
    }
    CellPosition split = window.selection().activeCell();
    // Splitting at the top left cell would freeze nothing, and at the bottom right one would leave
    // only a single row and column to scroll, so both use the middle. With rows 0 to 19 in view
    // the split is at row 9, which freezes 9 rows.
    if (!seen.contains(split) || split == seen.topLeft() || split == seen.bottomRight())
        split = {(seen.firstRow + seen.lastRow) / 2, (seen.firstCol + seen.lastCol) / 2};
    window.setFrozen(seen.topLeft(), split.row - seen.firstRow, split.col - seen.firstCol);
    // In a direction without frozen cells this is where the window is.
    setScrollPosition(split);
}

void SheetView::paint(EngineBitmap& bitmap) {
    RasterPainter canvas;
    if (!canvas.attachBitmap(&bitmap)) return;
    bitmap.fill(kPaper);
    Painter painter(canvas, m_sheet->workbook(), m_options.dpi, m_options.zoom);
    // Later steps paint over earlier ones. getLayout comes first because it fits the rows and
    // refreshes m_layout, which the steps after it read directly.
    paintOutside(painter, getLayout());
    paintCells(painter, m_layout);
    paintHeaders(painter, m_layout);
    paintSelection(painter, m_layout);
    paintDrawingObjects(painter, m_layout);
}

void paintSheetPiece(const xlsSheet& sheet, const SheetPiece& piece, EngineBitmap& bitmap) {
    RasterPainter canvas;
    if (!canvas.attachBitmap(&bitmap)) return;
    bitmap.fill(kPaper);
    xlsSheetLayout layout;
    // The position must be set before layOut, which starts from it. The layout is a local one, so
    // no view of the sheet is moved.
    layout.rows.setFirstVisible(piece.cells.firstRow);
    layout.rows.setOffset(piece.offset.y);
    layout.columns.setFirstVisible(piece.cells.firstCol);
    layout.columns.setOffset(piece.offset.x);
    layout.layOut(sheet, {{bitmap.width(), bitmap.height()},
                          piece.dpi,
                          piece.zoom,
                          piece.medium,
                          piece.titleRows,
                          piece.titleColumns});
    Painter painter(canvas, sheet.workbook(), piece.dpi, piece.zoom);
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        // A title pane shows cells that need not belong to the piece, so its range is replaced in
        // that direction. With title rows 0 and 1 and cells from row 40, the upper pane is clipped
        // to rows 0 to 1 and the lower one to the rows of the piece.
        xlsCellRange cells = piece.cells;
        if (piece.titleRows.contains(pane.rows.front().index))
            cells.firstRow = piece.titleRows.first, cells.lastRow = pane.rows.back().index;
        if (piece.titleColumns.contains(pane.columns.front().index))
            cells.firstCol = piece.titleColumns.first, cells.lastCol = pane.columns.back().index;
        // paintCells goes through all panes each time; this clip, which lasts until the end of the
        // iteration, limits it to the present one.
        const Painter::Clip clip(painter, layout.cellRect(pane, cells).corners());
        if (clip.isEmpty()) continue;
        paintCells(painter, layout);
        paintDrawingObjects(painter, layout, pane);
    }
}

}  // namespace kx::sheet
