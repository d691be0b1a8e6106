/*
 * Measures the texts of cells and sets the heights of rows and the widths of columns accordingly.
 * The fitting methods get a size from neededHeight, neededWidth or widthOfNumbers, which go
 * through the cells, skip those that cannot matter and pass the others to measure. That formats
 * the cell into m_text, which the next call overwrites, and switches the font of the shared
 * painter, with m_font as the record of it. Texts are measured in pixels and sizes stored in
 * twips; pixel sums are capped before they are converted.
 */
#include "engine/sheet/view/auto_fit.h"

#include <cmath>
#include <unordered_map>

#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/view/cell_text_painter.h"

namespace kx::sheet {

namespace {

constexpr int32_t kTwipsPerPixel = 1440 / xlsCharMetrics::kStandardDpi;
constexpr int32_t kWidestColumn = 255 * 105;
constexpr int32_t kUnbounded = 1 << 20;  // pixels
constexpr int32_t kAroundText = 2 * kCellTextMargin + 1;
// Letters that are measured. More make no column wider and no row higher, as both have a limit.
constexpr size_t kMostLetters = 4096;
constexpr int32_t kRowsPerYield = 256;
// In the format General, which shows up to eleven digits.
constexpr double kLeastWithExponent = 1e11;

}  // namespace

AutoFit::AutoFit(xlsSheet& sheet)
    : m_sheet(sheet), m_painter(m_canvas, sheet.workbook(), xlsCharMetrics::kStandardDpi) {}

// m_font is -1 when the painter's font is unknown. No font index equals that, so the next call
// sets the font again.
void AutoFit::useFont(uint16_t font) {
    if (std::exchange(m_font, font) != font) m_painter.setFont(m_sheet.workbook().fonts[font]);
}

// With a default row of 300 twips and a first font of 220, the ratio is 1.36, within the limits; a
// cell font of 440 then gives 600 twips, which are returned as whole pixels. The lower bound of 1
// avoids a division by zero.
int32_t AutoFit::foreignLineHeight(const xlsXF& xf) const {
    // In units of the font's size, from Arial to Yu Gothic.
    constexpr double kLowestLine = 1.25, kHighestLine = 18.75 / 11;
    const auto& fonts = m_sheet.workbook().fonts;
    const double usual = m_sheet.rowRuns.defaultSize() / std::max<double>(fonts[0].height, 1);
    const double twips = fonts[xf.font].height * std::clamp(usual, kLowestLine, kHighestLine);
    return static_cast<int32_t>(std::lround(twips)) / kTwipsPerPixel;
}

// If our digits are 8 pixels wide and theirs 7, 70 pixels become 80. When ours are not wider,
// nothing changes.
int32_t AutoFit::withForeignDigits(int32_t pixels) const {
    const int32_t ours = xlsCharMetrics::ofFile(m_sheet.workbook()).digitWidth;
    const int32_t theirs = xlsCharMetrics::measured(m_sheet.workbook()).digitWidth;
    return ours > theirs ? MulDivRound(pixels, ours, theirs) : pixels;
}

AutoFit::TextSize AutoFit::measure(const xlsCell& cell, int32_t room, Lines lines) {
    const xlsXF& xf = m_sheet.workbook().getXF(cell.getXFIndex());
    // The marks in place of an invalid date fill any width, so they ask for none.
    if (!formatCell(m_sheet.workbook(), cell, m_text)) m_text.text.assign(1, u'#');
    if (m_text.text.size() > kMostLetters) m_text.text.resize(kMostLetters);
    xlsStringBuffer text = m_text.withBlanks();
    // Numbers stay on one line even if their format wraps. On one line, line breaks in the text
    // turn into spaces and the room has no practical limit.
    if (lines == Lines::one || !cell.value().isText() || !wrapsText(xf)) {
        std::ranges::replace_if(text, IsTextBlank, u' ');
        room = kUnbounded;
    }
    const int32_t indent = m_painter.twipToPixel(indentOf(xf));
    // The indent takes its part of each line's room here, and addLine adds it to the width again.
    room = std::max(room - indent, 1);
    VxPoint size;
    int32_t lineCount = 0;
    const auto addLine = [&](int32_t width, int32_t height) {
        size = {std::max(size.x, width + indent), size.y + height};
        ++lineCount;
    };
    useFont(xf.font);
    if (xf.rotation == xlsXF::kStacked) {
        // Measuring stacked or rich text leaves another font in the painter, so the record is
        // dropped.
        m_font = -1;
        const VxPoint stacked = measureStackedText(m_painter, {text, cell.richRuns(), xf.font});
        addLine(stacked.x, stacked.y);
    } else if (cell.richRuns().empty()) {
        for (const TextLine& line : breakLines(m_painter, text, room))
            addLine(line.width, m_painter.textMeasure().getLineHeight());
    } else {
        m_font = -1;
        for (const RichLine& line : layoutRichText(m_painter, {text, cell.richRuns(), xf.font}, room))
            addLine(line.width, line.height);
    }
    // Turned and stacked texts report no lines, so that neededHeight goes by their measured size
    // alone.
    return {turnedSize(size, textAngleOf(xf)), xf.rotation == 0 ? lineCount : 0};
}

int32_t AutoFit::neededHeight(int32_t row) {
    const xlsWorkbook& workbook = m_sheet.workbook();
    const int32_t usual = m_sheet.rowRuns.defaultSize();
    const xlsRow* cells = m_sheet.cells.getRow(row);
    if (!cells) return usual;
    int32_t pixels = 0;
    for (const xlsCell& cell : cells->cells()) {
        const xlsXF& xf = workbook.getXF(cell.getXFIndex());
        // Such a cell fits the default height, so it is skipped before the costly measuring.
        const bool isOneUsualLine = !wrapsText(xf) && xf.rotation == 0 && cell.richRuns().empty() &&
                                    workbook.getFontOfXF(xf).height <= workbook.fonts[0].height;
        if (isOneUsualLine) continue;
        const xlsCellRange* merged = m_sheet.findMergedRange(row, cell.column());
        // A merged range counts at its top left cell and if it is one row high. Outside merged
        // ranges, cells in hidden columns do not count.
        const bool isSeen =
            merged ? merged->topLeft() == CellPosition{row, cell.column()} && merged->getRowCount() == 1
                   : !m_sheet.isColumnHidden(cell.column());
        if (!isSeen) continue;
        const int32_t lineHeight = foreignLineHeight(xf);
        pixels = std::max(pixels, lineHeight);  // also for a cell that is still empty
        if (!cell.hasValue()) continue;
        const int32_t room = m_painter.twipToPixel(m_sheet.getColumnWidth(cell.column())) - kAroundText;
        const TextSize text =
            merged ? measure(cell, kUnbounded, Lines::one) : measure(cell, std::max(room, 1));
        // The highest of three wins: what earlier cells need, the same number of lines at the
        // foreign height, and our own text with its margin. Three lines of 20 pixels need at least
        // 60, even if ours take 51.
        pixels = std::max({pixels, text.lineCount * lineHeight, text.pixels.y + kCellTextMargin + 1});
    }
    return std::max(usual, std::min(m_painter.pixelToTwip(std::min(pixels, kUnbounded)), kHighestRow));
}

// Keeps two maxima: the text with its margins and the width of a "W" to spare, and the text with
// margins alone, scaled for foreign digits. The larger one counts. Without values both stay 0, by
// which autoFitColumns knows to leave the column alone.
int32_t AutoFit::neededWidth(int32_t col, int32_t firstRow, int32_t lastRow) {
    int32_t pixels = 0, longest = 0;
    m_sheet.cells.forEachCell({firstRow, col, lastRow, col}, [&](int32_t row, int32_t, const xlsCell& cell) {
        const xlsCellRange* merged = m_sheet.findMergedRange(row, col);
        if (!cell.hasValue() || (merged && merged->getColCount() > 1)) return;
        const int32_t width = measure(cell, kUnbounded).pixels.x;
        // measure may have left the font unknown, but the "W" below must be measured in the cell's
        // font.
        useFont(m_sheet.workbook().getXF(cell.getXFIndex()).font);
        longest = std::max(longest, width + kAroundText);
        pixels = std::max(pixels, width + kAroundText + m_painter.charWidth(u'W'));
    });
    pixels = std::max(pixels, withForeignDigits(std::min(longest, kUnbounded)));
    return std::min(m_painter.pixelToTwip(std::min(pixels, kUnbounded)), kWidestColumn);
}

int32_t AutoFit::textWidth(CellPosition at) {
    const xlsCell* cell = m_sheet.getCell(at.row, at.col);
    return cell ? m_painter.pixelToTwip(
                      std::min(measure(*cell, kUnbounded).pixels.x + kAroundText, kUnbounded))
                : 0;
}

void AutoFit::autoFitRows(int32_t first, int32_t last, Rows which) {
    const bool all = which == Rows::all;
    xlsSegmentList& runs = m_sheet.rowRuns;
    // For automatic rows, runs whose height was set by hand are left alone and hidden rows stay
    // hidden. For all rows, both are overridden.
    const auto give = [&](int32_t from, int32_t to, int32_t height) {
        runs.change(from, to, [&](RunFormat& run) {
            if (!all && !run.autoFlag) return;
            run.size = height;
            run.usesDefault = height == runs.defaultSize();
            run.autoFlag = true;
            run.hidden &= !all;
        });
    };
    int32_t row = first;
    for (; row <= last && row < m_sheet.cells.rowCount(); ++row) {
        if (all || runs.seek(row).autoFlag) give(row, row, neededHeight(row));
        // Other tasks may run here. The loop therefore reads the row count and the automatic flag
        // afresh for each row instead of keeping them.
        if (row % kRowsPerYield == kRowsPerYield - 1) YieldToNextTask();
    }
    // Behind the last stored row there are no cells to measure, so the rest gets the default
    // height in one step.
    if (row <= last) give(row, last, runs.defaultSize());
}

// For rows 0 to 4999 with `lastNeeded` 99, rows 0 to 99 are fitted now and the automatic ones
// among the others get the default height. They keep both flags that fitNewRow asks for, so it can
// fit them later. Up to 1024 rows are fitted at once.
void AutoFit::refitRows(int32_t first, int32_t last, int32_t lastNeeded) {
    if (last - first < kRowsFittedAtOnce) lastNeeded = last;
    if (first <= lastNeeded) autoFitRows(first, std::min(last, lastNeeded), Rows::automatic);
    first = std::max(first, lastNeeded + 1);
    if (first > last) return;
    xlsSegmentList& runs = m_sheet.rowRuns;
    runs.change(first, last, [usual = runs.defaultSize()](RunFormat& run) {
        if (run.autoFlag) {
            run.size = usual;
            run.usesDefault = true;
        }
    });
}

// In twips, with margins. Of the numbers with the same format only the longest texts are measured.
int32_t AutoFit::widthOfNumbers(const xlsCellRange& cells) {
    const xlsWorkbook& workbook = m_sheet.workbook();
    std::unordered_map<XFIndex, size_t> longest;
    int32_t pixels = 0;
    m_sheet.cells.forEachCell(cells, [&](int32_t row, int32_t col, const xlsCell& cell) {
        const xlsCellRange* merged = cell.value().isNumber() ? m_sheet.findMergedRange(row, col) : nullptr;
        if (!cell.value().isNumber() || (merged && merged->getColCount() > 1)) return;
        xlsCell shown = cell;
        // In the format General the fraction is cut off a copy of the cell, so 1234.567 asks for
        // the room of 1234. Whole parts from 1e11 on are not measured.
        if (workbook.getNumFormatOfXF(workbook.getXF(cell.getXFIndex())).getCategory() ==
            FormatCategory::general) {
            shown.setValue(std::trunc(cell.value().getValue()));
            if (std::abs(shown.value().getValue()) >= kLeastWithExponent) return;
        }
        size_t& length = longest[cell.getXFIndex()];
        // After a text of five characters in the same format, one of four is skipped. One of equal
        // length is still measured, as it may be wider.
        if (!formatCell(workbook, shown, m_text) || m_text.text.size() < length) return;
        length = m_text.text.size();
        pixels = std::max(pixels, measure(shown, kUnbounded).pixels.x + kAroundText);
    });
    return m_painter.pixelToTwip(withForeignDigits(std::min(pixels, kUnbounded)));
}

void AutoFit::widenForNumbers(const xlsCellRange& cells) {
    const int32_t last = std::min(cells.lastCol, m_sheet.cells.getLastUsedColumn());
    for (int32_t col = cells.firstCol; col <= last; ++col) {
        const RunFormat column = m_sheet.colRuns.seek(col);
        if (column.hidden || !(column.usesDefault || column.autoFlag)) continue;
        const int32_t needed = widthOfNumbers({cells.firstRow, col, cells.lastRow, col});
        // Columns only grow here. One that is already wide enough keeps its width and gets no new
        // entry.
        if (needed <= column.size) continue;
        const int32_t width =
            std::min(needed + m_painter.pixelToTwip(m_painter.charWidth(u'W')), kWidestColumn);
        m_sheet.colRuns.setSize(col, col, width, false, true);
    }
}

void AutoFit::autoFitColumns(int32_t first, int32_t last) {
    last = std::min(last, m_sheet.cells.getLastUsedColumn());
    for (int32_t col = first; col <= last; ++col) {
        if (const int32_t width = neededWidth(col); width > 0)
            m_sheet.colRuns.setSize(col, col, width, false, true);
    }
}

bool AutoFit::fitNewRow(int32_t row) {
    const RunFormat run = m_sheet.rowRuns.seek(row);
    if (!run.usesDefault || !run.autoFlag) return false;
    const int32_t height = neededHeight(row);
    if (height <= run.size) return false;
    // The places of these objects are taken in twips before the height changes and turned into
    // anchors again afterwards. With the order reversed, they would move with the row.
    std::vector<std::pair<xlsShapeBase*, SheetRect>> fixed;
    for (const auto& object : xlsDrawingList::objectsOf(m_sheet)) {
        if (object->anchor.placement == Placement::free && object->anchor.size)
            fixed.emplace_back(object.get(), anchorToTwips(m_sheet, object->anchor));
    }
    m_sheet.rowRuns.setSize(row, row, height, false, true);
    for (const auto& [object, box] : fixed) object->anchor.setCorners(twipsToAnchor(m_sheet, box));
    return true;
}

}  // namespace kx::sheet
