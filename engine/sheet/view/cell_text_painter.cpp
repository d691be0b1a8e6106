/*
 * Draws the texts of cells into one pane of a sheet. paintRowCells and paintBlock choose the
 * cells, and drawCellText puts the text into m_text, works out format and box in a Job, and hands
 * it to one of four ways of drawing: on one line, wrapped, turned or stacked. m_text, m_font and
 * m_runScale belong to the cell being drawn; later steps change them, so measuring and drawing
 * must follow the fitting in that order. A single line may run over empty neighbours, in which
 * case the grid lines below it are covered and recorded in m_coveredEdges.
 */
#include "engine/sheet/view/cell_text_painter.h"

#include <cmath>
#include <limits>
#include <numbers>
#include <ranges>

#include "engine/common/numbers.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/composed_letters.h"
#include "engine/image/font/bidi_text.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/paint/painter.h"

namespace kx::sheet {

namespace {

constexpr XFIndex kNormalStyle = 0;
constexpr int32_t kQuarterTurn = 90;
constexpr size_t kLongestLine = 1024, kLongestText = 32767;  // characters
constexpr int32_t kLongestFill = 255;
constexpr int32_t kUnbounded = std::numeric_limits<int32_t>::max();

double Radians(int32_t degrees) { return degrees * std::numbers::pi / 180; }

// The next visible column in this direction. It may be outside the sheet.
int32_t NextColumn(const xlsSheet& sheet, int32_t col, int32_t step) {
    const xlsSegment& run = sheet.colRuns.seek(col + step);
    if (run.shownSize() > 0) return col + step;
    // Jumps over the whole hidden run: with columns 3 to 5 hidden, the way from 2 to the right
    // leads to 6, and from 6 to the left to 2.
    return (step > 0 ? run.lastIndex : run.firstIndex) + step;
}

void ComposeParts(xlsStringBuffer& text) {
    if (std::ranges::none_of(text, IsLetterPart)) return;
    RefString composed(text);
    ComposeLetters(composed);
    text = composed.view();
}

// The size may exceed the area; the result then sticks out on the side away from the alignment, or
// on both when centred. A width of 80 centred in 50 starts 15 before the area. Justified text
// starts at the left.
SheetRect Aligned(VxPoint size, const SheetRect& area, const TextBoxFormat& format) {
    SheetRect rect{area.x, area.y, size.x, size.y};
    if (format.horizontal == TextAlignX::centre) rect.x += (area.width - size.x) / 2;
    if (format.horizontal == TextAlignX::right) rect.x += area.width - size.x;
    if (format.vertical == TextAlignY::centre) rect.y += (area.height - size.y) / 2;
    if (format.vertical == TextAlignY::bottom) rect.y += area.height - size.y;
    return rect;
}

}  // namespace

// Justified and distributed cells wrap even without the wrap flag.
bool wrapsText(const xlsXF& xf) {
    return xf.wrapText || xf.horizontalAlign == HorizontalAlign::justify ||
           xf.horizontalAlign == HorizontalAlign::distributed || xf.verticalAlign == VerticalAlign::justify ||
           xf.verticalAlign == VerticalAlign::distributed;
}

// An indent counts only with an explicit left or right alignment; elsewhere the stored value is
// ignored.
int32_t indentOf(const xlsXF& xf) {
    constexpr int32_t kStep = 135;
    const bool hasSide =
        xf.horizontalAlign == HorizontalAlign::left || xf.horizontalAlign == HorizontalAlign::right;
    return hasSide ? xf.indent * kStep : 0;
}

// Stored rotations up to 90 become negative angles and those from 91 to 180 become 1 to 90: 45
// gives -45 and 135 gives 45. Larger values give 0, so stacked text has to be recognised
// separately.
int32_t textAngleOf(const xlsXF& xf) {
    if (xf.rotation > 2 * kQuarterTurn) return 0;
    return xf.rotation <= kQuarterTurn ? -xf.rotation : xf.rotation - kQuarterTurn;
}

// The size of the upright box around the turned text: 100 by 20 at 90 degrees becomes 20 by 100.
// The sign of the angle makes no difference.
VxPoint turnedSize(VxPoint size, int32_t degrees) {
    const double sine = std::abs(std::sin(Radians(degrees))), cosine = std::abs(std::cos(Radians(degrees)));
    return {ToInt(size.x * cosine + size.y * sine + 0.5), ToInt(size.x * sine + size.y * cosine + 0.5)};
}

CellTextPainter::CellTextPainter(Painter& painter, const xlsSheetLayout& layout,
                                 const xlsSheetLayout::Pane& pane)
    : m_painter(painter), m_layout(layout), m_pane(pane), m_sheet(layout.sheet()) {}

// ---- Which cells

void CellTextPainter::paintRowCells(int32_t row) {
    const xlsRow* cells = m_sheet.cells.getRow(row);
    if (!cells) return;
    const auto isShown = [&](const xlsCell& cell) {
        return cell.hasValue() && !m_sheet.isColumnHidden(cell.column());
    };
    const auto paint = [&](const xlsCell& cell) {
        // Cells of merged ranges are left out here, because paintBlock draws a range as a whole.
        if (!m_sheet.findMergedRange(row, cell.column())) drawCellText(cell, {row, cell.column()}, false);
    };
    // A text from outside the pane can reach into it, but overflow stops at the first cell with a
    // value or in a merged range. So the nearest visible cell with a value on each side is enough,
    // and if that one is merged, nothing beyond it is tried.
    const auto paintNearest = [&](auto outside) {
        if (const auto found = std::ranges::find_if(outside, isShown); found != outside.end()) paint(*found);
    };
    const xlsCellRange seen = m_pane.range();
    paintNearest(cells->cells(0, seen.firstCol - 1) | std::views::reverse);
    paintNearest(cells->cells(seen.lastCol + 1, kLastColumn));
    for (const xlsCell& cell : cells->cells(seen.firstCol, seen.lastCol)) {
        if (isShown(cell)) paint(cell);
    }
}

// The text of a merged range is that of its top left cell.
void CellTextPainter::paintBlock(const xlsCellRange& merged) {
    const xlsCell* cell = m_sheet.getCell(merged.firstRow, merged.firstCol);
    if (cell && cell->hasValue()) drawCellText(*cell, merged, true);
}

void CellTextPainter::drawCellText(const xlsCell& cell, const xlsCellRange& block, bool isMerged) {
    // Must come first: formatOf reads m_text to find the direction of the text.
    if (!takeText(cell, block.topLeft())) return;
    const xlsWorkbook& workbook = m_painter.workbook;
    // When formulas are shown, the cell's own format is set aside for the normal style, and the
    // content counts as text whatever its type.
    Job job{cell, block, workbook.getXF(m_sheet.window.showFormulas ? kNormalStyle : cell.getXFIndex())};
    job.isText = cell.value().isText() || m_sheet.window.showFormulas;
    job.mayOverflow =
        job.isText && !isMerged && !job.xf.shrinkToFit && job.xf.horizontalAlign != HorizontalAlign::fill;
    job.format = formatOf(job);
    // The block has to be extended before its box is computed, as the text is centred in the whole
    // of it.
    if (!isMerged && job.xf.horizontalAlign == HorizontalAlign::centerAcross)
        extendAcrossSelection(job.block);
    job.box = m_layout.cellRect(m_pane, job.block);
    if (!job.box.hasArea()) return;

    // Font and scale are set for each cell, since shrinking the previous one may have changed
    // either.
    useFont(job.xf.font);
    m_runScale = 1;
    m_painter.textColor = m_text.colour.value_or(workbook.getFontOfXF(job.xf).color);
    // The order matters. Stacked text has no angle of its own to be told by, and paintTurned
    // breaks lines itself, so both are tested before wrapping.
    if (job.xf.rotation == xlsXF::kStacked)
        paintStacked(job);
    else if (textAngleOf(job.xf) != 0)
        paintTurned(job);
    else if (job.format.wrap)
        paintWrapped(job);
    else
        paintLine(job);
}

// ---- The text and its format

bool CellTextPainter::takeText(const xlsCell& cell, CellPosition at) {
    const xlsSheetWindow& window = m_sheet.window;
    if (window.showFormulas) {
        m_text.reset();
        xlsSheet& sheet = *m_painter.workbook.getSheet(m_sheet.index());
        const bool isFormula = cell.hasFormula() || cell.storedFormula();
        m_text.text =
            (isFormula ? getEditText(sheet, at.row, at.col) : getValueText(sheet, at.row, at.col)).view();
    } else {
        // A false result means that nothing is drawn; here it hides zeros if the window is set
        // that way.
        if (!window.showZeros && cell.value().isNumber() && cell.value().getValue() == 0) return false;
        formatCell(m_painter.workbook, cell, m_text);
    }
    if (m_text.text.size() > kLongestText) m_text.text.resize(kLongestText);
    // The length of the text is charged to the work budget, and once that refuses, the cell stays
    // without text.
    if (!WorkBudget::spend(std::ssize(m_text.text))) return false;
    // Not where runs and spacers refer to character positions.
    if (cell.richRuns().empty() && m_text.spacers.empty()) ComposeParts(m_text.text);
    // An empty text can still have a fill character, which fitLine repeats over the width.
    return !m_text.text.empty() || m_text.fillChar != 0;
}

TextBoxFormat CellTextPainter::formatOf(const Job& job) const {
    using enum HorizontalAlign;
    const xlsXF& xf = job.xf;
    // Numbers never wrap, so that paintLine can shorten them or show "###".
    TextBoxFormat format{.wrap = job.isText && wrapsText(xf), .fullLines = true};
    format.rightToLeft = xf.readingOrder == ReadingOrder::byContext
                             ? StartsRightToLeft(m_text.text, false)
                             : xf.readingOrder == ReadingOrder::rightToLeft;
    if (xf.verticalAlign == VerticalAlign::bottom) format.vertical = TextAlignY::bottom;
    if (xf.verticalAlign == VerticalAlign::center || xf.verticalAlign == VerticalAlign::distributed)
        format.vertical = TextAlignY::centre;

    HorizontalAlign align = xf.horizontalAlign;
    // Without an explicit alignment, text starts at the side where reading begins, numbers go to
    // the right, and other values and stacked texts to the centre. A number in a text format
    // counts as text.
    if (align == general) {
        const bool countsAsText =
            job.isText ||
            m_sheet.getNumberFormatCategory(job.block.firstRow, job.block.firstCol) == FormatCategory::text;
        align = xf.rotation == xlsXF::kStacked ? center
                : countsAsText                 ? (format.rightToLeft ? right : left)
                : job.cell.value().isNumber()  ? right
                                               : center;
    }
    // Centring is what remains, so it also covers centring across cells and distributed text.
    format.horizontal = align == left || align == fill ? TextAlignX::left
                        : align == right               ? TextAlignX::right
                        : align == justify             ? TextAlignX::justify
                                                       : TextAlignX::centre;
    return format;
}

// The last column moves on only after a cell has passed the test. From column 2, with 3 and 4
// empty and centred across and a value in 5, the block ends at 4.
void CellTextPainter::extendAcrossSelection(xlsCellRange& block) const {
    const int32_t row = block.firstRow;
    for (int32_t col = block.lastCol + 1; col <= kLastColumn; block.lastCol = col++) {
        if (m_sheet.hasValue(row, col) || m_sheet.findMergedRange(row, col) ||
            m_sheet.getCellOrEmptyXF(row, col).horizontalAlign != HorizontalAlign::centerAcross)
            break;
    }
}

// Without the margins, the indent and the grid lines.
SheetRect CellTextPainter::textArea(const Job& job) const {
    // The indent always narrows the area but shifts its start only for left alignment; for right
    // alignment it thereby lies at the right. In a very narrow cell the width can fall below zero,
    // which the limits in fitLine, shrinkFont and shrinkRuns absorb.
    const int32_t indent = m_painter.twipToPixel(indentOf(job.xf));
    const int32_t left = kCellTextMargin + (job.format.horizontal == TextAlignX::left ? indent : 0);
    return {job.box.x + left, job.box.y, job.box.width - 2 * kCellTextMargin - indent - 1,
            job.box.height - 1};
}

// Skips setting a font that is already set. Whoever changes the painter's font in another way must
// store kNoFont, or the next cell would be drawn in the wrong one.
void CellTextPainter::useFont(int32_t index) {
    if (std::exchange(m_font, index) != index) m_painter.setFont(m_painter.workbook.fonts[index]);
}

// Measuring or drawing it changes the painter's font.
std::optional<RichTextView> CellTextPainter::richTextOf(const Job& job) const {
    // The result points into m_text and copies the current scale, so it must be made anew after
    // either changes. Shown formulas have no runs, as these belong to the value's text.
    const std::span<const RichRun> runs = job.cell.richRuns();
    if (runs.empty() || m_sheet.window.showFormulas) return {};
    return RichTextView{m_text.text, runs, job.xf.font, m_runScale};
}

// ---- On one line

void CellTextPainter::paintLine(Job& job) {
    if (m_text.text.size() > kLongestLine) m_text.text.resize(kLongestLine);
    std::ranges::replace_if(m_text.text, IsTextBlank, u' ');
    // May replace the text or reduce the font, so the place below has to use the width that it
    // returns.
    const int32_t width = fitLine(job);
    const SheetRect area = textArea(job);
    // Takes the full height of the area; the vertical alignment is left to the drawing.
    const SheetRect place = Aligned({width, area.height}, area, job.format);
    if (!place.intersects(m_pane.area)) return;
    coverEdgesWithin(job, place);
    // The neighbours are determined, and their grid lines covered, before the new clip takes
    // effect. Other cells are clipped to their own box.
    const Painter::Clip clip(m_painter, (job.mayOverflow ? overflow(job, place) : job.box).corners());
    if (!clip.isEmpty()) drawLine(job, place);
}

int32_t CellTextPainter::measureLine(const Job& job) {
    if (const std::optional<RichTextView> rich = richTextOf(job)) {
        m_font = kNoFont;
        return measureRichText(m_painter, *rich).x;
    }
    int32_t width = m_painter.measureText(m_text.text);
    // Spacers are not characters of the text, so their widths are added, just as drawLine moves on
    // by them.
    for (const xlsFormattedText::Spacer& spacer : m_text.spacers)
        width += m_painter.charWidth(spacer.character);
    return width;
}

// Repeats, shortens or shrinks the text as its format demands, and returns its width.
int32_t CellTextPainter::fitLine(Job& job) {
    // Shrinking goes first and excludes the other ways. After that a number in the format General
    // is shortened step by step as long as it is too wide, and only then replaced by "###" or
    // filled up.
    const int32_t room = textArea(job).width;
    int32_t width = measureLine(job);
    const bool shrinks = width > room && job.xf.shrinkToFit;
    if (richTextOf(job)) return shrinks ? shrinkRuns(job, width, room) : width;
    if (shrinks) return shrinkFont(job, width, room);
    while (width > room && m_text.fitGeneral()) width = measureLine(job);

    // How often something fits, from 0 to 255: 50 pixels hold seven characters of 7. A width of 0
    // counts as 1, which avoids a division by zero.
    const auto timesIn = [](int32_t space, int32_t each) {
        return std::clamp(space / std::max(each, 1), 0, kLongestFill);
    };
    // A number may use the margins before it is replaced by "###".
    if (!job.isText && width > room + 2 * kCellTextMargin) {
        m_text.reset();
        m_text.text.assign(timesIn(room, m_painter.charWidth(u'#')), u'#');
    } else if (m_text.fillChar != 0) {
        m_text.insertFill(timesIn(room - width, m_painter.charWidth(m_text.fillChar)));
    } else if (job.xf.horizontalAlign == HorizontalAlign::fill) {
        // A copy, because the text itself grows in the loop. A text of 20 pixels in a room of 70
        // gets two more copies, 60 in total.
        const xlsStringBuffer once = m_text.text;
        for (int32_t more = timesIn(room - width, width); more > 0; --more) m_text.text += once;
    } else {
        return width;
    }
    // The text has changed, so the width from above no longer holds.
    return measureLine(job);
}

// Returns the new width. It decreases less than the font, because characters are placed at whole pixels.
int32_t CellTextPainter::shrinkFont(const Job& job, int32_t width, int32_t room) {
    constexpr int32_t kSmallestFont = 20, kSmallestStep = 5;  // twips
    // Reads the index and marks the painter's font as unknown in one step, since the reduced font
    // has no index. This needs a valid m_font, which holds because rich text has been handled
    // before.
    xlsFont font = m_painter.workbook.fonts[std::exchange(m_font, kNoFont)];
    while (width > room && font.height > kSmallestFont) {
        // At 200 twips, with 100 pixels in a room of 60, the next height is 120. If that still
        // measures 61, the proportion gives 118, but the smallest step enforces 115, so the loop
        // always ends.
        const auto fitting = static_cast<int32_t>(int64_t{font.height} * room / width);
        font.height = std::max(std::min(fitting, font.height - kSmallestStep), kSmallestFont);
        m_painter.setFont(font);
        width = measureLine(job);
    }
    return width;
}

int32_t CellTextPainter::shrinkRuns(const Job& job, int32_t width, int32_t room) {
    constexpr double kSmallestScale = 0.05, kSmallestStep = 0.02;
    // The scale is kept in a member, as richTextOf passes it on when measuring here and again when
    // drawing. For 100 pixels in 80 it falls from 1 to 0.8, then by at least 0.02 each time down
    // to the limit.
    while (width > room && m_runScale > kSmallestScale) {
        m_runScale =
            std::max(std::min(m_runScale * room / width, m_runScale - kSmallestStep), kSmallestScale);
        width = measureLine(job);
    }
    return width;
}

// Takes away the line at x between two columns that a text runs over.
void CellTextPainter::coverEdge(const Job& job, int32_t leftCol, int32_t rightCol, int32_t x) {
    const int32_t row = job.block.firstRow;
    const auto isFilled = [&](int32_t col) {
        return m_painter.workbook.getFillOfXF(m_sheet.getCellOrEmptyXF(row, col)).kind != xlsFill::kNone;
    };
    // The line is painted over only if neither cell has a fill. The edge is recorded in either
    // case, from the left column up to the one before the right: 2 and 6 give 2 to 5.
    if (!isFilled(leftCol) && !isFilled(rightCol))
        m_painter.fillSolidRect({x, job.box.y, 1, job.box.height - 1}, kAutomaticBackground);
    // There may be hidden columns between them.
    m_coveredEdges.insert({{row, leftCol}, {row, rightCol - 1}});
}

// Covers the edges between cells across which the text is centred.
void CellTextPainter::coverEdgesWithin(const Job& job, const SheetRect& text) {
    if (job.xf.horizontalAlign != HorizontalAlign::centerAcross) return;
    const auto& [row, firstCol, lastRow, lastCol] = job.block;
    for (int32_t col = firstCol, next; (next = NextColumn(m_sheet, col, 1)) <= lastCol; col = next) {
        // The rectangle from the first column to this one ends at the edge in question, at its
        // left side in a sheet from right to left.
        const SheetRect before = m_layout.cellRect(m_pane, {row, firstCol, lastRow, col});
        const int32_t edge = (m_layout.isRightToLeft() ? before.x : before.right()) - 1;
        // Edges that the text does not reach keep their line.
        if (text.x < edge && edge < text.right()) coverEdge(job, col, next, edge);
    }
}

// The cell with the empty neighbours that its text reaches.
SheetRect CellTextPainter::overflow(const Job& job, const SheetRect& text) {
    const int32_t row = job.block.firstRow;
    SheetRect reach = job.box;
    for (const bool rightwards : {true, false}) {
        // The loop goes by sides of the screen, and in a sheet from right to left the columns to
        // the right have lower numbers.
        const int32_t step = rightwards != m_layout.isRightToLeft() ? 1 : -1;
        int32_t col = step > 0 ? job.block.lastCol : job.block.firstCol;
        // The comparisons differ because a cell's grid line is its last pixel. A cell from 100 to
        // 149 has it at 149, so a text whose right end is 150 already covers it. To the left, the
        // line at 99 belongs to the neighbour.
        while (rightwards ? text.right() >= reach.right() : text.x < reach.x) {
            const int32_t next = NextColumn(m_sheet, col, step);
            if (next < 0 || next > kLastColumn || m_sheet.hasValue(row, next) ||
                m_sheet.findMergedRange(row, next))
                break;
            // Has to be taken before the reach grows, as it is the edge between the cells passed
            // so far and the next one.
            const int32_t edge = (rightwards ? reach.right() : reach.x) - 1;
            coverEdge(job, std::min(col, next), std::max(col, next), edge);
            const int32_t width = m_layout.columns.sizeInPixels(next);
            reach.width += width;
            if (!rightwards) reach.x -= width;
            col = next;
        }
    }
    return reach;
}

void CellTextPainter::drawLine(const Job& job, SheetRect place) {
    if (const std::optional<RichTextView> rich = richTextOf(job))
        return drawShapeText(
            m_painter, *rich, place,
            {.vertical = job.format.vertical, .wrap = false, .rightToLeft = job.format.rightToLeft}, 0);
    TextBoxFormat format = job.format;
    // The place already has the alignment in it, so each piece starts at its left.
    format.horizontal = TextAlignX::left;
    const std::u16string_view text = m_text.text;
    size_t start = 0;
    for (const xlsFormattedText::Spacer& spacer : m_text.spacers) {
        // Positions are limited to the rest of the text, because paintLine may have cut it before
        // a spacer.
        const size_t end = std::clamp<size_t>(spacer.position, start, text.size());
        const std::u16string_view piece = text.substr(start, end - start);
        drawTextInRect(m_painter, piece, place, format);
        // With "12" and a spacer at position 2, "12" is drawn, the place moves on by its width and
        // that of the spacer's character, and the empty rest follows.
        place.x += m_painter.measureText(piece) + m_painter.charWidth(spacer.character);
        start = end;
    }
    drawTextInRect(m_painter, text.substr(start), place, format);
}

// ---- Wrapped, turned and stacked

void CellTextPainter::paintWrapped(const Job& job) {
    // Wrapped text never leaves its cell: lines that do not fit are cut off at the box.
    const Painter::Clip clip(m_painter, job.box.corners());
    if (clip.isEmpty()) return;
    if (const std::optional<RichTextView> rich = richTextOf(job)) {
        m_font = kNoFont;
        drawShapeText(m_painter, *rich, textArea(job),
                      {.horizontal = {&job.format.horizontal, 1},
                       .vertical = job.format.vertical,
                       .rightToLeft = job.format.rightToLeft},
                      0);
    } else {
        drawTextInRect(m_painter, m_text.text, textArea(job), job.format);
    }
}

// A slanted text may extend over the adjacent cells, but stays in its row.
void CellTextPainter::paintTurned(const Job& job) {
    const int32_t degrees = textAngleOf(job.xf);
    const SheetRect area = textArea(job);
    const xlsStringBuffer text = m_text.withBlanks().substr(0, kLongestLine);
    // The length at which a slanted line fills the height: 50 pixels at 30 degrees allow 100. The
    // sine is not zero, as drawCellText comes here only with an angle.
    const int32_t longest = ToInt(area.height / std::abs(std::sin(Radians(degrees))));
    // Brings negative angles into the range up to 360: -45 becomes 315.
    const int32_t angle = degrees < 0 ? degrees + 4 * kQuarterTurn : degrees;
    const std::optional<RichTextView> rich = richTextOf(job);
    std::vector<TextLine> lines;
    VxPoint size;
    if (rich) {
        m_font = kNoFont;
        size = measureRichText(m_painter, *rich, job.format.wrap ? longest : kUnbounded);
    } else {
        lines = job.format.wrap ? breakLines(m_painter, text, longest)
                                : std::vector<TextLine>{{0, text.size(), m_painter.measureText(text)}};
        if (lines.empty()) return;
        size = {std::ranges::max(lines, {}, &TextLine::width).width,
                static_cast<int32_t>(lines.size()) * m_painter.fontHeight()};
    }
    const SheetRect around = Aligned(turnedSize(size, degrees), area, job.format);

    SheetRect reach = job.box;
    // The clip widens sideways only, to keep the text in its row. At a quarter turn it stays in
    // the cell's own box.
    if (std::abs(degrees) != kQuarterTurn) reach.unionWith({around.x, reach.y, around.width, reach.height});
    const Painter::Clip clip(m_painter, reach.corners());
    if (clip.isEmpty()) return;
    // The unturned rectangle with the same centre. A text of 100 by 20 at 90 degrees, in a box of
    // 20 by 100 at 40, 0, gets one of 100 by 20 at 0, 40.
    const SheetRect level{around.centerX() - size.x / 2, around.centerY() - size.y / 2, size.x, size.y};
    if (rich)
        drawShapeText(m_painter, *rich, level,
                      {.wrap = job.format.wrap, .rightToLeft = job.format.rightToLeft}, angle);
    else
        drawRotatedLines(m_painter, text, lines, level, TextAlignX::left, angle);
}

void CellTextPainter::paintStacked(const Job& job) {
    const Painter::Clip clip(m_painter, job.box.corners());
    if (clip.isEmpty()) return;
    const std::u16string_view text = std::u16string_view(m_text.text).substr(0, kLongestLine);
    if (std::optional<RichTextView> rich = richTextOf(job)) {
        m_font = kNoFont;
        // The shortened text must replace the full one before measuring, so that size and drawing
        // agree.
        rich->text = text;
        const VxPoint size = measureStackedText(m_painter, *rich);
        const SheetRect place = Aligned(size, textArea(job), job.format);
        return drawStackedText(m_painter, *rich, {place.x, place.y});
    }
    // Without runs, the column of characters is taken to be as wide as a "W", whatever the text
    // contains.
    const VxPoint size(m_painter.charWidth(u'W'), verticalTextHeight(m_painter, text));
    drawVerticalText(m_painter, text, Aligned(size, textArea(job), job.format));
}

}  // namespace kx::sheet
