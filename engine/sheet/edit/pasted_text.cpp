/*
 * Enters a text of lines and fields into cells, leaving out rows that a filter hides. The target
 * range is worked out and checked first, then the old formats are noted, the cells cleared and the
 * fields entered, and formulas are calculated last. The text is walked anew for each of these
 * passes, which rely on meeting the fields in the same order.
 */
#include "engine/sheet/edit/pasted_text.h"

#include <algorithm>
#include <vector>

#include "engine/common/text/tabbed_text.h"
#include "engine/common/text/wide_text.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/cells/typed_value.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/within_file.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// The format of a cell that is pasted over one with the format `before`.
XFIndex WithoutLooks(const xlsSheet& sheet, CellPosition at, XFIndex before) {
    xlsWorkbook& workbook = sheet.workbook();
    // The cell has been cleared by now, so this is the format that it falls back to. Only the
    // number format of `before` is put on top: a bold date becomes a plain date.
    const XFIndex plain = sheet.getXFIndexAt(at.row, at.col);
    const uint16_t numberFormat = workbook.getXF(before).numberFormat;
    if (plain == before || workbook.getXF(plain).numberFormat == numberFormat) return plain;
    xlsXF xf = workbook.getXF(plain);
    xf.numberFormat = numberFormat;
    xf.usedNumberFormat = true;
    return workbook.addXF(xf);
}

// Whether it is a formula.
bool PasteField(xlsSheet& sheet, CellPosition at, std::u16string_view text, XFIndex format,
                bool keepFormats) {
    xlsWorkbook& workbook = sheet.workbook();
    xlsCell& cell = sheet.createCellAt(at.row, at.col);
    cell.setXFIndex(format);
    // In a cell with a text format, even =1+2 is entered as text.
    const bool staysText =
        workbook.getNumFormatOfXF(workbook.getXF(format)).getCategory() == FormatCategory::text;
    const bool beginsLikeFormula = !staysText && isTypedFormula(text);
    // Tried as written first, then with the signs replaced. The leading character is not part of
    // the formula text.
    if (beginsLikeFormula && (sheet.setFormulaText(at.row, at.col, text.substr(1)) ||
                              sheet.setFormulaText(at.row, at.col, formulaWithUsualSigns(text.substr(1)))))
        return true;
    // The added apostrophe makes cellFromText take a failed formula as text. A text with its own
    // apostrophe gets a second one, so that 'abc still shows the first.
    const bool needsMark = beginsLikeFormula || text.starts_with('\'');
    cell = cellFromText(workbook, format, needsMark ? u"'" + xlsStringBuffer(text) : xlsStringBuffer(text));
    if (keepFormats) {
        // Of the kept format only the quote mark follows the new content, and is also taken away
        // where none is needed.
        xlsXF xf = workbook.getXF(format);
        xf.quotePrefix = needsMark;
        cell.setXFIndex(workbook.addXF(xf));
    }
    return false;
}

}  // namespace

xlsCellRange rangeOfText(const xlsSheet& sheet, std::u16string_view text, CellPosition first) {
    xlsCellRange range(first);
    ForEachField(text, [&](int32_t line, int32_t field, std::u16string_view) {
        range = range.united({first.row + line, first.col + field});
    });
    if (range.isInvalid()) return range;
    // Filtered rows are skipped, so the text may reach further down than it has lines: three lines
    // from row 4, with row 5 filtered out, take rows 4, 6 and 7, and the result is 4 to 7. Too few
    // rows before the end give an unset range.
    const std::vector<xlsCellRange> parts = rowsShownFrom(sheet, range);
    return countRows(parts) < range.getRowCount() ? xlsCellRange::unset()
                                                  : parts.front().united(parts.back());
}

std::optional<xlsCellRange> pasteText(xlsSheet& sheet, std::u16string_view text, CellPosition first,
                                      bool keepFormats) {
    const xlsCellRange range = rangeOfText(sheet, text, first);
    if (range.isInvalid()) return std::nullopt;
    const std::vector<xlsCellRange> parts = rowsShownByFilter(sheet, range);
    const auto mayChange = [&](const xlsCellRange& part) {
        return isWithinFile(sheet, part) && checkRange(sheet, part) == RangeVerdict::allowed;
    };
    // All parts are checked before the first write, so a refusal leaves the sheet as it was.
    if (!std::ranges::all_of(parts, mayChange)) return std::nullopt;

    std::vector<int32_t> rows;  // of each line
    for (const xlsCellRange& part : parts)
        for (int32_t row = part.firstRow; row <= part.lastRow; ++row) rows.push_back(row);
    std::vector<XFIndex> formats;  // of each field that has a text
    const auto forEachText = [&](auto&& visit) {
        ForEachField(text, [&](int32_t line, int32_t field, std::u16string_view content) {
            if (!content.empty()) visit(CellPosition{rows[line], first.col + field}, content);
        });
    };
    // Must come before clearRange, which in the mode `everything` takes the formats away.
    forEachText(
        [&](CellPosition at, std::u16string_view) { formats.push_back(sheet.getXFIndexAt(at.row, at.col)); });
    // Cells of empty fields are cleared, too, though nothing is entered there. Filtered rows are
    // in no part and keep their content.
    for (const xlsCellRange& part : parts)
        clearRange(sheet, part, keepFormats ? ClearMode::contents : ClearMode::everything);

    std::vector<CellPosition> formulas;
    forEachText([&, next = formats.begin()](CellPosition at, std::u16string_view content) mutable {
        // The n-th text met here is the n-th that was met when the formats were noted, so the
        // iterator advances once for each.
        const XFIndex before = *next++, format = keepFormats ? before : WithoutLooks(sheet, at, before);
        const std::u16string_view whole = WStrCut(content, xlsCell::kMaxTextLength);
        if (PasteField(sheet, at, whole, format, keepFormats)) formulas.push_back(at);
    });
    sheet.workbook().markForRecalculation();
    // Waits until all fields are in, since a formula may refer to a cell further on in the text.
    // With kept formats there is no date format to apply, and the calculation is left to the mark
    // above.
    for (const CellPosition at : formulas) {
        if (keepFormats) break;
        sheet.workbook().getFormulaEngine().calculateCell(sheet, at.row, at.col);
        sheet.applyAutoDateFormat(at.row, at.col);
    }
    sheet.markRowsChanged(range.firstRow, range.lastRow);
    return range;
}

}  // namespace kx::sheet
