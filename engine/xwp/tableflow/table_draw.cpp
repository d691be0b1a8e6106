/*
 * Draws the rows of a table in layers, so that nothing in a cell hides a border. drawTable first
 * paints the heading rows of the first part above a later part that has left room for them, then
 * the part's own rows. For both, TablePainter picks the cells that reach into the visible height,
 * draws their content and diagonals, and then takes the segments from getBorderSegments, which it
 * converts from twips to pixels before drawing them.
 */
#include "engine/xwp/tableflow/table_draw.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/xwp/drawing/stroke.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/border_segments.h"

namespace kx {

namespace {

class TablePainter {
public:
    TablePainter(const FrameDrawing& drawing, const VxRect& visible, bool withGuides)
        : m_drawing(drawing), m_visible(visible), m_withGuides(withGuides) {}

    // The borders are drawn last, because the shading of a cell would cover half of its neighbour's border.
    void drawRows(const CTable& table, int32_t count) const {
        // A thick border reaches outside its cell, so a cell just beyond the visible area may
        // still have to be drawn.
        constexpr int32_t kBorderReach = 60;
        std::vector<const CTableCell*> cells;
        for (const CTableRow* row = table.getFirst(); row && count-- > 0; row = row->getNextInList()) {
            for (const CTableCell& cell : *row) {
                VxRect reach = cell.getRect();
                reach.inflate(kBorderReach, kBorderReach);
                // The content of a cell may extend beyond its sides.
                const VxRect pixels = m_drawing.view.toView(reach);
                // Tested by height alone. The check for a frame is needed as well, since
                // drawContent uses the frame without asking.
                if (cell.getFrame() && pixels.top < m_visible.bottom && pixels.bottom > m_visible.top)
                    cells.push_back(&cell);
            }
        }
        for (const CTableCell* cell : cells) {
            drawContent(*cell);
            const VxRect& rect = cell->getRect();
            const CDrawParams& view = m_drawing.view;
            if (const auto& down = cell->m_Diagonals.down)
                drawDiagonal({view.toView(rect.topLeft()), view.toView({rect.right, rect.bottom}), *down});
            if (const auto& up = cell->m_Diagonals.up)
                drawDiagonal(
                    {view.toView({rect.right, rect.top}), view.toView({rect.left, rect.bottom}), *up});
        }

        // Joins of borders up to two pixels wide would not show, so getBorderSegments gets this
        // width at the present zoom as its limit.
        const int32_t twoPixels = PixelsToTwips(2, m_drawing.view.dpiX, m_drawing.view.zoom);
        std::vector<BorderSegment> borders;
        for (const CTableCell* cell : cells) {
            for (BorderSegment segment : getBorderSegments(*cell, twoPixels)) {
                // From here on the ends are in pixels, although BorderSegment holds twips
                // elsewhere.
                for (VxPoint* end : {&segment.from, &segment.to}) *end = endInView(cell->getRect(), *end);
                if (isGuide(segment.line)) {
                    // Guides are drawn at once and real borders are collected, so that no guide of
                    // a later cell lies over a border.
                    drawGuide(segment);
                } else {
                    borders.push_back(segment);
                }
            }
        }
        for (const BorderSegment& segment : borders) drawBorderLine(segment);
    }

private:
    // A row of exact height cuts what is higher, such as a picture in the text.
    void drawContent(const CTableCell& cell) const {
        if (!cell.m_bExactHeight) return cell.getFrame()->draw(m_drawing);
        // Only the height is cut. The sides come from the paint area, because content may extend
        // beyond them.
        const VxRect row = m_drawing.view.toView(cell.getRect()), area = m_drawing.getPaintArea();
        if (const ClipScope cut(m_drawing, {area.left, row.top, area.right, row.bottom}); cut.isOpen())
            cell.getFrame()->draw(m_drawing);
    }

    // Unlike IsDrawn this ignores the width: a border with a style but no width is not off, and
    // gets no guide for that reason.
    static bool isOff(const CBorderLine& line) { return line.dashStyle == 0 && line.compoundKind == 0; }
    static bool isGuide(const CBorderLine& line) { return isOff(line) || line.color == kNoColor; }

    // A segment that ends before or behind a corner leaves no gap to the border that crosses it there, of
    // which the odd pixel is on the left or above.
    VxPoint endInView(const VxRect& cell, VxPoint end) const {
        const auto nearer = [](int32_t at, int32_t first, int32_t last) {
            return std::abs(at - first) <= std::abs(at - last) ? first : last;
        };
        const auto pixelsPast = [&](int32_t distance) {
            // The distance is half the width of the crossing border, so it is doubled before it is
            // rounded to pixels. A crossing of 5 pixels gives -3 on one side and 2 on the other,
            // which together cover it without a gap.
            const int32_t crossing =
                TwipsToPixels(2 * std::abs(distance), m_drawing.view.dpiX, m_drawing.view.zoom);
            return distance < 0 ? -(crossing + 1) / 2 : crossing / 2;
        };
        // Finds again the corner from which getBorderSegments moved the end. The corner is
        // converted on its own and the offset added in pixels, so segments that meet there start
        // from the same pixel.
        const VxPoint corner(nearer(end.x, cell.left, cell.right), nearer(end.y, cell.top, cell.bottom));
        const VxPoint inView = m_drawing.view.toView(corner);
        return {inView.x + pixelsPast(end.x - corner.x), inView.y + pixelsPast(end.y - corner.y)};
    }

    // The ends of a segment are given in pixels, here and below.
    void drawBorderLine(const BorderSegment& segment) const {
        if (segment.line.width <= 0) return;
        CStrokeAttr stroke;
        stroke.color = segment.line.color;
        stroke.width = segment.line.width;
        // Either value may be 0 for a visible border, but the stroke gets at least 1 for both:
        // dash style 0 with compound kind 3 becomes 1 and 3.
        stroke.style = std::max<uint8_t>(segment.line.dashStyle, 1);
        stroke.kind = std::max<uint8_t>(segment.line.compoundKind, 1);
        stroke.drawLine(m_drawing, segment.from, segment.to);
    }

    void drawGuide(BorderSegment segment) const {
        constexpr CBorderLine kForNoBorder{.color = 0xCCCCCC, .dashStyle = 4}, kForNoColor{.color = 0xE6E6E6};
        if (!m_withGuides) return;
        // Replaces the whole line, its width included, so a guide does not show how wide the
        // hidden border is. A border without style and one without colour get different greys.
        segment.line = isOff(segment.line) ? kForNoBorder : kForNoColor;
        drawBorderLine(segment);
    }

    void drawDiagonal(const BorderSegment& segment) const {
        // A diagonal that is off gets no guide, unlike a border, or cells would be crossed by
        // lines that mark no edge.
        if (isOff(segment.line)) return;
        if (isGuide(segment.line))
            drawGuide(segment);
        else
            drawBorderLine(segment);
    }

    // Held by reference, so the drawing must outlive the painter.
    const FrameDrawing& m_drawing;
    VxRect m_visible;
    bool m_withGuides;
};

}  // namespace

bool drawTable(const FrameDrawing& drawing, const CTable& table, const VxRect& visible, bool withGuides) {
    const CTableCell* firstCell = table.getFirstCell();
    if (!firstCell) return false;
    // A first cell below the top of the table shows that fitTable left room for the headings;
    // where they were too high, there is no such gap and nothing is repeated.
    const CTable* previous = firstCell->getTop() > table.getRect().top ? GetPrevTablePart(table) : nullptr;
    if (previous && table.m_nHeaderRows > 0) {
        const CTable& first = GetFirstTablePart(*previous->getFrame().getTable());
        FrameDrawing moved = drawing;
        // Moves the origin so that the first part's corner falls on this one's. If they are at
        // (100, 700) and (100, 50) in pixels, it moves by (0, -650). Both steps read the unchanged
        // view of `drawing`.
        moved.view.pageOrigin += drawing.view.toView(table.getRect().topLeft());
        moved.view.pageOrigin -= drawing.view.toView(first.getRect().topLeft());
        // `visible` is in pixels of the output and so is not moved along.
        TablePainter(moved, visible, withGuides).drawRows(first, table.m_nHeaderRows);
    }
    TablePainter(drawing, visible, withGuides).drawRows(table, table.getRowCount());
    return true;
}

}  // namespace kx
