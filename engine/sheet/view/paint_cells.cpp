/*
 * Paints the cells of a sheet pane by pane, and the space beyond its last row and column. Within a
 * pane the layers go from grid and fills to texts, borders, comment marks and section lines, each
 * over the ones before. Texts have to be painted before borders, because painting them records the
 * edges they run over, and the borders then leave those edges out. Merged blocks are looked up
 * once per pane, and are filled and written after the single cells.
 */
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/view/cell_text_painter.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

using Entry = xlsSheetLayout::Entry;

constexpr ColorValue kGridColor = ExplicitColor(0xC6C6C6);
constexpr ColorValue kSectionColor = kAutomaticForeground;
constexpr ColorValue kCommentColor = ExplicitColor(0xFF0000);
constexpr ColorValue kOutsideColor = ExplicitColor(0x808080);
constexpr int32_t kCommentMarkSize = 15, kCommentMarkTop = 2;  // pixels

// The entries, and the visible ones before and after them, whose wide borders extend into the pane.
std::vector<Entry> WithNeighbours(const xlsScrollAxis& axis, std::span<const Entry> entries) {
    // The neighbours go at the end, not in order of index. The entries must not be empty, since
    // front() and back() are read.
    std::vector<Entry> all(entries.begin(), entries.end());
    for (const std::optional<int32_t> index : {axis.previousShown(entries.front().index - 1, 0),
                                               axis.nextShown(entries.back().index + 1, axis.limitIndex())}) {
        if (index) all.push_back({axis.spanFrom(entries.front(), *index, *index), *index});
    }
    return all;
}

class PanePainter {
public:
    PanePainter(Painter& painter, const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane)
        : m_painter(painter),
          m_layout(layout),
          m_pane(pane),
          m_sheet(layout.sheet()),
          m_workbook(painter.workbook),
          m_blocks(m_sheet.merged.intersecting(pane.range())),
          m_texts(painter, layout, pane) {}

    void paintPane() {
        // The clip holds until the method returns, so wide strokes and whole gradients are cut off
        // at the edge of the pane.
        const Painter::Clip clip(m_painter, m_pane.area.corners());
        if (clip.isEmpty()) return;
        const xlsSheetLayout::Medium medium = m_layout.options().medium;
        const bool hasGrid = m_sheet.window.showGridLines && medium != xlsSheetLayout::Medium::paper;
        if (hasGrid) paintGrid();
        paintFills();
        for (const Entry& row : m_pane.rows) m_texts.paintRowCells(row.index);
        for (const xlsCellRange& block : m_blocks) m_texts.paintBlock(block);
        paintBorders();
        if (medium != xlsSheetLayout::Medium::window) return;
        paintCommentMarks();
        if (hasGrid) paintSectionLines();
    }

private:
    void lineAcross(int32_t y, ColorValue color) {
        m_painter.fillSolidRect({m_pane.area.x, y, m_pane.area.width, 1}, color);
    }
    void lineDown(int32_t x, ColorValue color) {
        m_painter.fillSolidRect({x, m_pane.area.y, 1, m_pane.area.height}, color);
    }

    void paintGrid() {
        for (const Entry& row : m_pane.rows) lineAcross(row.end, kGridColor);
        for (const Entry& column : m_pane.columns)
            lineDown(m_layout.rectOf({}, column).right() - 1, kGridColor);
    }

    void paintSectionLines() {
        for (const Entry& row : m_pane.rows) {
            if (row.endsSection) lineAcross(row.end, kSectionColor);
        }
        for (const Entry& column : m_pane.columns) {
            if (column.endsSection)
                lineDown(m_layout.rectOf(PixelSpan{}, {column.end, column.end}).x, kSectionColor);
        }
    }

    const xlsFill& fillAt(int32_t row, int32_t col) const {
        return m_workbook.getFillOfXF(m_sheet.getCellOrEmptyXF(row, col));
    }
    // A fill covers the grid lines on all four sides. On paper there are none, and the cell beside it may be
    // the last that is printed.
    void fillCellBackground(const SheetRect& box, const xlsFill& fill) {
        // With a line of 1, a box at 64, 20 of 64 by 20 pixels grows to 65 by 21 at 63, 19. That
        // takes in the grid lines of the cells before it, at 63 and 19, and its own at 127 and 39.
        const int32_t line = m_layout.options().medium == xlsSheetLayout::Medium::paper ? 0 : 1;
        SheetRect area{box.x - line, box.y - line, box.width + line, box.height + line};
        // A gradient is spread over the rectangle it is given, so its area is not trimmed to the
        // pane: the colours would shift as the cell scrolls out.
        const bool isGradient = fill.kind > xlsFill::kLastPattern;
        if (isGradient || area.intersectWith(m_pane.area)) m_painter.fillCellRect(area, fill);
    }

    void paintFills() {
        for (const Entry& row : m_pane.rows) {
            for (const Entry& column : m_pane.columns) {
                const xlsFill& fill = fillAt(row.index, column.index);
                if (fill.kind != xlsFill::kNone && !m_sheet.findMergedRange(row.index, column.index))
                    fillCellBackground(m_layout.rectOf(row, column), fill);
            }
        }
        for (const xlsCellRange& block : m_blocks) {
            const SheetRect box = m_layout.cellRect(m_pane, block);
            // A block without a fill must still wipe out the grid lines that cross it. Its last
            // column and row of pixels hold the lines on its far sides and are kept: of 128 by 40
            // pixels, 127 by 39 are painted.
            SheetRect inside{box.x, box.y, box.width - 1, box.height - 1};
            if (const xlsFill& fill = fillAt(block.firstRow, block.firstCol); fill.kind != xlsFill::kNone)
                fillCellBackground(box, fill);
            else if (inside.intersectWith(m_pane.area))
                m_painter.fillSolidRect(inside, kAutomaticBackground);
        }
    }

    void paintBorders() {
        std::vector<BorderStroke> strokes;
        const std::vector<Entry> columns = WithNeighbours(m_layout.columns, m_pane.columns);
        for (const Entry& row : WithNeighbours(m_layout.rows, m_pane.rows)) {
            for (const Entry& column : columns) addBorder(strokes, row, column);
        }
        for (const BorderStroke& stroke : strokes) paintStroke(stroke);
    }

    const xlsBorder& linesAt(int32_t row, int32_t col) const {
        return m_workbook.getBorderOfXF(m_sheet.getCellOrEmptyXF(row, col));
    }

    // A merged block has lines only around it. Where its outer rows or columns are hidden, those beside them
    // have their lines.
    xlsBorder borderOf(CellPosition cell) const {
        const auto [row, col] = cell;
        xlsBorder border = linesAt(row, col);
        const xlsCellRange* block = m_sheet.findMergedRange(row, col);
        if (!block) return border;
        // The first visible row of the block counts as its first. If a block has rows 3 to 6 and
        // row 3 is hidden, nextShown(3, 4) is 4, so row 4 gets the top line, read from row 3,
        // while rows 5 and 6 get none. The other three sides work alike.
        const bool isFirstRow = m_layout.rows.nextShown(block->firstRow, row) == row;
        const bool isFirstColumn = m_layout.columns.nextShown(block->firstCol, col) == col;
        const bool isLastRow = m_layout.rows.previousShown(block->lastRow, row) == row;
        const bool isLastColumn = m_layout.columns.previousShown(block->lastCol, col) == col;
        const xlsBorder none;
        border.top = (isFirstRow ? linesAt(block->firstRow, col) : none).top;
        border.left = (isFirstColumn ? linesAt(row, block->firstCol) : none).left;
        border.bottom = (isLastRow ? linesAt(block->lastRow, col) : none).bottom;
        border.right = (isLastColumn ? linesAt(row, block->lastCol) : none).right;
        // Only the first visible cell of a block keeps the diagonal, or addBorder would draw it
        // over the block again for the others.
        const xlsBorder& first =
            isFirstRow && isFirstColumn ? linesAt(block->firstRow, block->firstCol) : none;
        border.diagonal = first.diagonal;
        border.diagonalKind = first.diagonalKind;
        return border;
    }

    // An edge that a text runs over has no line.
    void addBorder(std::vector<BorderStroke>& strokes, const Entry& row, const Entry& column) {
        const CellPosition cell{row.index, column.index};
        xlsBorder border = borderOf(cell);
        if (!border.hasAny()) return;
        // The cells on both sides of an edge can have a line there, so both must drop it. If a
        // text runs from column 1 into column 2, cell 1 loses its right line, and cell 2 asks
        // about column 1 and loses its left one.
        if (m_texts.coversEdgeBehind({cell.row, cell.col - 1})) border.left = {};
        if (m_texts.coversEdgeBehind(cell)) border.right = {};
        if (const xlsCellRange* block =
                border.diagonal ? m_sheet.findMergedRange(cell.row, cell.col) : nullptr) {
            // In a merged block the diagonal runs across the whole block, so it is drawn alone in
            // that box, then cleared before the cell's own lines are added.
            addLines(strokes, {.diagonal = border.diagonal, .diagonalKind = border.diagonalKind},
                     m_layout.cellRect(m_pane, *block));
            border.diagonal = {};
        }
        addLines(strokes, border, m_layout.rectOf(row, column));
    }

    // The lines on the left and at the top belong to the cells before. Where there are none, at the headings
    // or at the edge of the paper, they lie within the first cells.
    void addLines(std::vector<BorderStroke>& strokes, const xlsBorder& border, const SheetRect& box) const {
        const auto widthOf = [](const BorderLine& line) { return line.isWide() || line.isMedium() ? 2 : 1; };
        const SheetRect cells = m_layout.cellArea();
        const BorderLine& atLeft = m_layout.isRightToLeft() ? border.right : border.left;
        // Usually the left line falls on the last pixel of the column before. If the cells start
        // at 30, that would be 29, outside them, so it moves to 30, or to 31 for a medium or wide
        // line.
        VxRect lines{box.x - 1, box.y - 1, box.right() - 2, box.bottom() - 2};
        if (box.x == cells.x) lines.left += widthOf(atLeft);
        if (box.y == cells.y) lines.top += widthOf(border.top);
        border.draw(strokes, lines, {.rightToLeft = m_layout.isRightToLeft()});
    }

    void paintStroke(const BorderStroke& stroke) {
        const auto& [from, to, width, dash, color] = stroke;
        const bool isAcross = from.y == to.y;
        if (dash != BorderStroke::kSolid || (!isAcross && from.x != to.x)) {
            m_painter.lineAttr.set(dash, color, m_painter.pixelToTwip(width));
            return m_painter.line(from, to);
        }
        // Nearly all borders are straight solid lines: drawn as rectangles they are sharp, and much faster.
        const int32_t before = (width - 1) / 2;
        // The pixel at the start is left out and the one at the end is included: 63 to 127 fills
        // 64 to 127. The ends must be in ascending order, or the length is negative. The width is
        // centred on the line: 3 pixels at 19 fill 18 to 20.
        m_painter.fillSolidRect(isAcross ? SheetRect{from.x + 1, from.y - before, to.x - from.x, width}
                                         : SheetRect{from.x - before, from.y + 1, width, to.y - from.y},
                                color);
    }

    void paintCommentMarks() {
        for (const CellCommentRecord& comment : m_sheet.comments.comments) {
            const xlsCellRange cells = m_sheet.merged.enclose(xlsCellRange(comment.cell));
            if (!m_pane.range().intersects(cells)) continue;
            const SheetRect box = m_layout.cellRect(m_pane, cells);
            // A box of 64 by 10 gives min(15, 63, 7), so the rows shrink from 7 pixels to 1. If
            // the box is too small, the size is zero or less and the loop paints nothing.
            const int32_t size =
                std::min({kCommentMarkSize, box.width - 1, box.height - kCommentMarkTop - 1});
            for (int32_t line = 0; line < size; ++line) {
                const int32_t x = m_layout.isRightToLeft() ? box.x : box.right() - 1 - size + line;
                m_painter.fillSolidRect({x, box.y + kCommentMarkTop + line, size - line, 1}, kCommentColor);
            }
        }
    }

    Painter& m_painter;
    const xlsSheetLayout& m_layout;
    const xlsSheetLayout::Pane& m_pane;
    const xlsSheet& m_sheet;
    const xlsWorkbook& m_workbook;
    // Must stay declared after m_sheet, which initialises it, as members are initialised in order
    // of declaration.
    const std::vector<xlsCellRange> m_blocks;
    CellTextPainter m_texts;
};

}  // namespace

void paintOutside(Painter& painter, const xlsSheetLayout& layout) {
    const auto [width, height] = layout.options().size;
    // Spans include both their ends, so these begin one pixel after the last row or column. If the
    // cells fill the view, the areas are empty and are skipped.
    const PixelSpan below{layout.rows.endPixel() + 1, height - 1},
        behind{layout.columns.endPixel() + 1, width - 1};
    for (const SheetRect& area :
         {layout.rectOf(below, {0, width - 1}), layout.rectOf({0, height - 1}, behind)}) {
        if (area.hasArea()) painter.fillSolidRect(area, kOutsideColor);
    }
}

void paintCells(Painter& painter, const xlsSheetLayout& layout) {
    for (const xlsSheetLayout::Pane& pane : layout.panes()) PanePainter(painter, layout, pane).paintPane();
}

}  // namespace kx::sheet
