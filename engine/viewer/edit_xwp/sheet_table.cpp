/*
 * Turns the cells kept on the sheet clipboard into an HTML table for a text document. The cells
 * are first pasted into a temporary workbook, from which their texts, formats and merged blocks
 * are then read, while the clipboard itself still tells which rows and columns were hidden. Hidden
 * lines are left out and spans shrink to match. An empty string means that there is no table to
 * offer.
 */
#include "engine/viewer/edit_xwp/sheet_table.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <span>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_markup.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

using namespace sheet;

namespace {

std::string ColorText(const xlsWorkbook& workbook, ColorValue color) {
    // Just fits "#", six digits and the closing zero; the mask keeps the number to six digits.
    char text[8];
    std::snprintf(text, sizeof text, "#%06x", workbook.palette.rgbOf(color) & 0xFFFFFF);
    return text;
}

// The name goes between apostrophes, so its own must go, or they would end the value early. The
// leading semicolon lets callers append the result to other declarations.
std::string FamilyText(std::u16string_view font) {
    std::string name = Utf16ToUtf8(font);
    std::erase(name, '\'');
    return ";font-family:'" + name + "'";
}

// That of the text at the caret.
std::string StyleOfPlainCells(const CWpDocument& target) {
    const CCharAttr& look = target.m_Caret->m_TypingAttr;
    const FontRecord* font = target.m_FontTable->getFont(look.fontIdLatin);
    char text[64];
    // The size is in twentieths of a point, so 230 gives 11.5pt. Red and blue are swapped because
    // HTML wants red first: 0x0000FF becomes #ff0000.
    std::snprintf(text, sizeof text, "border-collapse:collapse;font-size:%.1fpt;color:#%06x",
                  look.size2 / 20.0, SwapRedBlue(look.textColor) & 0xFFFFFF);
    return text + (font ? FamilyText(font->faceName.view()) : std::string());
}

// Only what differs from a plain cell.
std::string StyleOf(const xlsWorkbook& workbook, const xlsXF& xf, bool isNumber) {
    const xlsFont &font = workbook.getFontOfXF(xf), &plain = workbook.getFontOfXF(workbook.getXF(kDefaultXF));
    const xlsFill& fill = workbook.getFillOfXF(xf);
    std::string style = "border:1px solid #808080";
    if (font.bold) style += ";font-weight:bold";
    if (font.italic) style += ";font-style:italic";
    // Both lines share one declaration, since a second text-decoration would replace the first.
    if (font.underline || font.strikeout)
        style += std::string(";text-decoration:") + (font.underline ? "underline" : "") +
                 (font.strikeout ? " line-through" : "");
    if (font.name != plain.name) style += FamilyText(font.name.view());
    if (font.height != plain.height) style += ";font-size:" + std::to_string(font.height / 20) + "pt";
    if (font.color != plain.color) style += ";color:" + ColorText(workbook, font.color);
    if (fill.kind != xlsFill::kNone) style += ";background-color:" + ColorText(workbook, fill.firstColor);
    // Numbers with general alignment stand at the right in a sheet, but HTML would put them at the
    // left, so this has to be written out.
    const bool isAtRight = xf.horizontalAlign == HorizontalAlign::right ||
                           (xf.horizontalAlign == HorizontalAlign::general && isNumber);
    if (isAtRight) style += ";text-align:right";
    if (xf.horizontalAlign == HorizontalAlign::center) style += ";text-align:center";
    return style;
}

// The rows or the columns of the copied cells that were seen.
struct SeenLines {
    std::vector<int32_t> lines;

    SeenLines(int32_t first, int32_t last, const std::function<bool(int32_t)>& wasHidden) {
        for (int32_t line = first; line <= last; ++line)
            if (!wasHidden(line - first)) lines.push_back(line);
    }
    std::span<const int32_t> within(int32_t first, int32_t last) const {
        return {std::ranges::lower_bound(lines, first), std::ranges::upper_bound(lines, last)};
    }
};

struct CellSpan {
    size_t rows = 1;
    size_t columns = 1;
};

void WriteCell(XmlMarkup& markup, const xlsSheet& sheet, CellPosition at, CellSpan span) {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    xlsFormattedText shown;
    // A missing cell leaves the text empty, but still gets a td with the style of its place, so
    // the columns stay aligned.
    if (cell) formatCell(sheet.workbook(), *cell, shown);
    const bool isNumber = cell && cell->value().isNumber();
    markup.start("td").attribute("style",
                                 StyleOf(sheet.workbook(), sheet.getCellOrEmptyXF(at.row, at.col), isNumber));
    if (span.columns > 1) markup.attribute("colspan", std::to_string(span.columns));
    if (span.rows > 1) markup.attribute("rowspan", std::to_string(span.rows));
    // Lines within a cell.
    const std::string text = Utf16ToUtf8(shown.text);
    // For "a\nb" the pieces are 0 to 1 and 2 to 3, with a break before the second. The <= lets
    // empty text run once and a line feed at the end still yield its break.
    for (size_t start = 0, end; start <= text.size(); start = end + 1) {
        end = std::min(text.find('\n', start), text.size());
        if (start > 0) markup.start("br").end("br");
        markup.text(std::string_view(text).substr(start, end - start));
    }
    markup.end("td");
}

}  // namespace

std::string MarkupOfKeptCells(const CWpDocument& target) {
    const SheetClipboard* kept = KeptClipboard();
    if (!kept || kept->hasObjects() || target.m_nTypeCode == DocumentType::plainText) return {};
    xlsWorkbook workbook;
    workbook.setupDefaults();
    xlsSheet& sheet = *workbook.getSheet(0);
    xlsSSUndoableEdit edit(sheet);
    if (!KeptClipboardFor(sheet).paste(sheet, CopyMode::everything, edit)) return {};
    // The paste leaves its target selected, and that is how the place of the cells is found.
    xlsCellRange range = sheet.window.selection().activeRange();
    const xlsCellRange used = sheet.cells.getUsedRange();
    // Whole columns or rows would reach to the edge of the sheet, so they are cut to the part in
    // use before the cells are counted.
    if (range.spansAllRows()) range.lastRow = used.lastRow;
    if (range.spansAllColumns()) range.lastCol = used.lastCol;
    // A single merged block counts as one cell too, and one cell makes no table.
    const bool isOneCell = sheet.merged.enclose(xlsCellRange(range.topLeft())).containsRange(range);
    if (isOneCell || range.getColCount() > kMostTableColumns || range.cellCount() > kMostTableCells)
        return {};

    const SeenLines rows(range.firstRow, range.lastRow, std::bind_front(&SheetClipboard::wasRowHidden, kept)),
        columns(range.firstCol, range.lastCol, std::bind_front(&SheetClipboard::wasColumnHidden, kept));
    XmlMarkup markup;
    markup.start("table").attribute("style", StyleOfPlainCells(target));
    for (const int32_t row : rows.lines) {
        markup.start("tr");
        for (const int32_t col : columns.lines) {
            const xlsCellRange block = sheet.merged.enclose(xlsCellRange(row, col));
            const auto down = rows.within(block.firstRow, block.lastRow),
                       across = columns.within(block.firstCol, block.lastCol);
            // A merged block is written once, at its first seen cell, with the contents of its top
            // left cell even if that was hidden. If a block covers rows 2 to 4 and row 2 was
            // hidden, it appears at row 3 with a rowspan of 2. Neither span is empty, because the
            // current row and column lie in the block.
            if (down.front() == row && across.front() == col)
                WriteCell(markup, sheet, block.topLeft(), {down.size(), across.size()});
        }
        markup.end("tr");
    }
    return markup.end("table").str();
}

}  // namespace kx
