/*
 * Paints the bands of row and column headings beside the cells, and the corner where they meet.
 * One font is chosen first, since all the headings share it and it has to fit both bands. The
 * scrolled headings and then the frozen ones follow, in colours that depend on the selection, and
 * the corner comes last, on top of them.
 */
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/paint/text_box.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

using Entry = xlsSheetLayout::Entry;

struct HeadingColors {
    ColorValue text;
    ColorValue lines;
    ColorValue top;
    ColorValue bottom;
};

constexpr HeadingColors Colors(uint32_t text, uint32_t lines, uint32_t top, uint32_t bottom) {
    return {ExplicitColor(text), ExplicitColor(lines), ExplicitColor(top), ExplicitColor(bottom)};
}
constexpr HeadingColors kColumn = Colors(0x676767, 0xC6C6C6, 0xE2E2E2, 0xE2E2E2);
constexpr HeadingColors kRow = Colors(0x676767, 0xC6C6C6, 0xDCDCDC, 0xDCDCDC);
// The only set whose top and bottom differ, and so the only one that drawHeaderCell paints as a
// gradient.
constexpr HeadingColors kSelectedColumn = Colors(0xFFFFFF, 0x3172BB, 0xA3C6FF, 0x87B2F9);
constexpr HeadingColors kSelectedRow = Colors(0xFFFFFF, 0x3172BB, 0x90BAFF, 0x90BAFF);
constexpr HeadingColors kCorner = Colors(0x747474, 0xC6C6C6, 0xC0C0C0, 0xC0C0C0);

class HeadingPainter {
public:
    HeadingPainter(Painter& painter, const xlsSheetLayout& layout)
        : m_painter(painter), m_layout(layout), m_sheet(layout.sheet()) {}

    void paint() {
        if (!m_layout.getRowHeaderRect().hasArea() && !m_layout.getColumnHeaderRect().hasArea()) return;
        chooseFont();
        // The frozen ones last: they may partly cover the first one that scrolls.
        for (const auto part : {&xlsScrollAxis::scrolledEntries, &xlsScrollAxis::frozenEntries}) {
            for (const Entry& row : (m_layout.rows.*part)()) paintRow(row);
            for (const Entry& column : (m_layout.columns.*part)()) paintColumn(column);
        }
        paintCorner();
    }

private:
    xlsStringBuffer rowCaption(int32_t row) const {
        xlsStringBuffer caption(m_sheet.getRowLabel(row).view());
        if (caption.empty()) AppendRowNumber(caption, row);
        return caption;
    }

    // Small enough for both bands.
    void chooseFont() {
        constexpr int32_t kStep = 10;  // twips
        constexpr int32_t kLargest = 400;
        const xlsWorkbook& workbook = m_painter.workbook;
        xlsFont font = workbook.getFontOfXF(workbook.getXF(m_sheet.headingXF[xlsSheet::kColumnHeadings]));
        // Row numbers grow downwards, so the last row laid out stands for the widest caption.
        const xlsStringBuffer widest = rowCaption(m_layout.rows.lastLaidOut());
        const SheetRect corner = m_layout.getCornerRect();
        // Each try sets the painter's font, so the one that fits is already in place after the
        // break. If none fits, the last and smallest one tried stays: from 200 twips the tries go
        // 190, 180 and so on down to 10.
        for (font.height = std::clamp(font.height, kStep, kLargest); font.height >= kStep;
             font.height -= kStep) {
            m_painter.setFont(font);
            // A corner without height or width sets no limit in that direction. The width is one
            // pixel less because drawHeaderCell keeps the last one for the line.
            if ((corner.height == 0 || m_painter.fontHeight() <= corner.height) &&
                (corner.width == 0 || m_painter.measureText(widest) < corner.width - 1))
                break;
        }
    }

    // One shared cell is enough: with a single cell selected, the headings of its row and of its
    // column are both highlighted.
    bool isInSelection(const xlsCellRange& line) const {
        return std::ranges::any_of(m_sheet.window.selection().ranges(),
                                   [&](const xlsCellRange& range) { return range.intersects(line); });
    }

    void paintRow(const Entry& row) {
        const SheetRect box = m_layout.rectOf(row, {0, m_layout.columns.headerEnd()});
        if (!box.hasArea()) return;
        const HeadingColors& colors =
            isInSelection(xlsCellRange::wholeRows(row.index, row.index)) ? kSelectedRow : kRow;
        drawHeaderCell(box, rowCaption(row.index), colors);
        // Hidden rows before this one show as a double line, this one next to the line that ends
        // the heading above. It has to follow drawHeaderCell, which fills the whole box.
        if (row.index > 0 && m_sheet.isRowHidden(row.index - 1))
            m_painter.fillSolidRect({box.x, box.y, box.width, 1}, colors.lines);
    }

    void paintColumn(const Entry& column) {
        const SheetRect box = m_layout.rectOf({0, m_layout.rows.headerEnd()}, column);
        if (!box.hasArea()) return;
        const HeadingColors& colors =
            isInSelection(xlsCellRange::wholeColumns(column.index, column.index)) ? kSelectedColumn : kColumn;
        xlsStringBuffer caption(m_sheet.getColumnLabel(column.index).view());
        if (caption.empty()) AppendColumnLetters(caption, column.index);
        drawHeaderCell(box, caption, colors);
        if (column.index > 0 && m_sheet.isColumnHidden(column.index - 1)) {
            // The heading's own line is in its last pixel on the right, so from right to left the
            // second line goes just inside it: for a box from 64 to 127, at 126 instead of 64.
            const int32_t x = m_layout.isRightToLeft() ? box.right() - 2 : box.x;
            m_painter.fillSolidRect({x, box.y, 1, box.height}, colors.lines);
        }
    }

    void paintCorner() {
        constexpr int32_t kTriangle = 7, kInset = 4;
        const SheetRect box = m_layout.getCornerRect();
        if (!box.hasArea()) return;
        drawHeaderCell(box, m_sheet.cornerText.view(), kCorner);
        // Rows of 1 to 7 pixels form a triangle with its right angle at the bottom. If the box
        // ends at 40 and 20, they lie at y 9 to 15, and all end at x 35.
        for (int32_t width = 1; width <= kTriangle; ++width) {
            const int32_t x = m_layout.isRightToLeft() ? box.x + kInset : box.right() - kInset - width;
            m_painter.fillSolidRect({x, box.bottom() - kInset - 1 - kTriangle + width, width, 1},
                                    kCorner.text);
        }
    }

    void drawHeaderCell(const SheetRect& box, std::u16string_view caption, const HeadingColors& colors) {
        const Painter::Clip clip(m_painter, box.corners());
        if (clip.isEmpty()) return;
        // The line colour fills the whole box first, and the smaller inside then leaves it visible
        // as one pixel on the right and at the bottom. A box one pixel wide or high is all line.
        m_painter.fillSolidRect(box, colors.lines);
        const SheetRect inside{box.x, box.y, box.width - 1, box.height - 1};
        if (!inside.hasArea()) return;
        if (colors.top == colors.bottom)
            m_painter.fillSolidRect(inside, colors.top);
        else
            m_painter.fillGradientRect(inside, colors.top, colors.bottom, false);
        m_painter.textColor = colors.text;
        drawTextInRect(m_painter, caption, inside,
                       {.horizontal = TextAlignX::centre, .vertical = TextAlignY::centre, .fullLines = true});
    }

    Painter& m_painter;
    const xlsSheetLayout& m_layout;
    const xlsSheet& m_sheet;
};

}  // namespace

void paintHeaders(Painter& painter, const xlsSheetLayout& layout) { HeadingPainter(painter, layout).paint(); }

}  // namespace kx::sheet
