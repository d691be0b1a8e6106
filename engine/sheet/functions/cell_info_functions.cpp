// CELL and INFO: properties of a cell, and of the program.
#include <algorithm>
#include <cmath>

#include "engine/common/lengths.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {
namespace {

// The cell that CELL describes, together with the call that asks. Cell() fills the members by
// position, so their order matters. It holds references and lives for one read.
struct Subject {
    const xlsWorkbook& workbook() const { return sheet.workbook(); }
    const xlsXF& xf() const { return sheet.getCellOrEmptyXF(at.row, at.col); }
    const xlsFont& font() const { return workbook().getFontOfXF(xf()); }
    const xlsFill& fill() const { return workbook().getFillOfXF(xf()); }
    const xlsBorder& border() const { return workbook().getBorderOfXF(xf()); }
    const xlsOperand& value() const { return call.cells().value(sheet, at.row, at.col); }
    // A position without a cell has no formula. A formula that is merely stored counts like one
    // that is present in the cell.
    bool hasFormula() const {
        const xlsCell* cell = sheet.getCell(at.row, at.col);
        return cell && (cell->hasFormula() || cell->storedFormula());
    }

    FunctionCall& call;
    const xlsSheet& sheet;
    CellPosition at;
};
using S = const Subject&;

// Turns enumerators, colours and flags into whole numbers, so that a flag such as bold is answered
// with 1 or 0 and not with a boolean.
template <typename Code>
xlsOperand number(Code code) {
    return static_cast<int32_t>(code);
}

xlsOperand address(S cell, bool withSheet) {
    xlsStringBuffer text;
    // For a workbook with the base name Sales and a sheet Data, this puts [Sales]Data! before the
    // cell.
    if (withSheet)
        text.append(u"[")
            .append(cell.workbook().getBaseName().view())
            .append(u"]")
            .append(cell.sheet.name().view()) += '!';
    AppendCellRefA1(text, cell.at, {true, true});
    return RefString(text);
}

RefString dataType(S cell) {
    const xlsOperand& value = cell.value();
    // N/A has a letter of its own, apart from the other errors. Numbers and booleans share "v".
    if (value.isError()) return value.isNA() ? "n" : "e";
    return value.isEmpty() ? "b" : value.isText() ? "l" : "v";
}

// A formula with a text as its result gives "fl", the same text typed in gives "l".
xlsOperand formulaType(S cell) { return cell.hasFormula() ? "f" + dataType(cell) : dataType(cell); }

xlsOperand type(S cell) {
    // Unlike in dataType, the text of a formula is "v" here, and errors are "v" too.
    return RefString(cell.value().isEmpty() ? "b" : cell.value().isText() && !cell.hasFormula() ? "l" : "v");
}

xlsOperand prefix(S cell) {
    // Indexed by the numeric value of the alignment, so the entries must follow the order of
    // HorizontalAlign. The remainder keeps an unexpected value inside the table: 9 is read as 1.
    constexpr const char* kByAlignment[] = {"'", "'", "^", "\"", "\\", "'", "^", ""};
    const size_t alignment = static_cast<size_t>(cell.xf().horizontalAlign) % std::size(kByAlignment);
    return RefString(cell.value().isText() ? kByAlignment[alignment] : "");
}

xlsOperand sheetLetters(S cell) {
    xlsStringBuffer text;
    // The sheet's index is written like a column: 0 gives A, 27 gives AB. A negative index is
    // treated as 0.
    AppendColumnLetters(text, std::max(cell.sheet.index(), 0));
    return RefString(text);
}

// In digits, without the five pixels around them.
xlsOperand width(S cell) {
    // With 2341 units and digits 7 pixels wide, 2341 / 256 is 9.14 and the margin 5 / 7 is 0.71,
    // which leaves 8.43 and gives 8. A column narrower than the margin gives 0 instead of a
    // negative width.
    constexpr double kUnitsPerDigit = 256, kAroundText = 5;
    const int32_t units =
        xlsCharMetrics::ofFile(cell.workbook()).toCharUnits(cell.sheet.getColumnWidth(cell.at.col));
    const double margin = kAroundText / xlsCharMetrics::measured(cell.workbook()).digitWidth;
    return std::round(std::max(units / kUnitsPerDigit - margin, 0.0));
}

// ---- The number format

const xlsFormatSection* SectionOf(S cell, size_t index) {
    // Section 0 is the first one of the format and section 1 the one for negative numbers. Null
    // means that the format has no such section, so callers must check.
    const xlsNumberFormat& format = cell.workbook().getNumFormatOfXF(cell.xf());
    return index < format.sections().size() ? &format.sections()[index] : nullptr;
}

// The codes of other programs: "F2" for 0.00, "C0-" for whole dollars with red negatives, "D4" for a date.
xlsOperand formatCode(S cell) {
    using enum FormatToken::Kind;
    // The first section alone decides the letter and the digits; the second one matters just for
    // the final minus.
    const xlsFormatSection* section = SectionOf(cell, 0);
    if (!section) return RefString("G");
    const auto has = [&](std::initializer_list<FormatToken::Kind> kinds) {
        return std::ranges::any_of(section->tokens, [&](const FormatToken& token) {
            return std::ranges::find(kinds, token.kind) != kinds.end();
        });
    };
    // Dates are checked before times, so a format with both gets the code of its date. With the
    // month as a name, d-mmm-yy gives D1, d-mmm D2 and mmm-yy D3. With the month in digits, the
    // year decides between D4 and D5.
    if (section->hasDate) {
        const bool hasDay = has({kDay, kDay2}), hasYear = has({kYear2, kYear4});
        if (has({kMonthInitial, kMonthName, kMonthShortName}))
            return RefString(!hasDay ? "D3" : hasYear ? "D1" : "D2");
        return RefString(hasYear ? "D4" : "D5");
    }
    if (section->hasTime) {
        const bool hasSeconds = has({kSecond, kSecond2});
        // h:mm:ss AM/PM gives D6 and h:mm AM/PM D7; without the twelve-hour clock they are D8 and
        // D9.
        if (section->twelveHour) return RefString(hasSeconds ? "D6" : "D7");
        return RefString(hasSeconds ? "D8" : "D9");
    }
    // Grouping is looked at for plain numbers alone: #,##0.00 gives ",2", while a currency with
    // grouped thousands remains "C". The remaining categories have no letter and end as "G".
    const char* const letter = section->category == FormatCategory::currency     ? "C"
                               : section->category == FormatCategory::percent    ? "P"
                               : section->category == FormatCategory::scientific ? "S"
                               : section->category != FormatCategory::number     ? nullptr
                               : section->grouping                               ? ","
                                                                                 : "F";
    if (!letter) return RefString("G");
    const xlsFormatSection* negatives = SectionOf(cell, 1);
    // The digits after the letter are the decimals of the first section, so 0.00% gives "P2". The
    // minus needs a second section with a colour.
    return RefString(letter) + RefString::number(section->groups[xlsFormatSection::kDecimals]) +
           RefString(negatives && negatives->colourIndex ? "-" : "");
}

struct CellInfo {
    std::string_view keyword;
    xlsOperand (*read)(S);  // null for information that is not available
};

// Searched from the top, so the order is free. Entries with null must stay: they let Cell tell a
// known keyword without an answer from an unknown one. The font size is rounded to whole points,
// with halves going up: 210 twips give (210 + 10) / 20 = 11.
constexpr CellInfo kCellInfos[] = {
    {"across", [](S cell) { return number(cell.xf().horizontalAlign == HorizontalAlign::centerAcross); }},
    {"address", [](S cell) { return address(cell, false); }},
    {"backgroundcolor", [](S cell) { return number(cell.xf().fill ? cell.fill().firstColor : 0); }},
    {"bold", [](S cell) { return number(cell.font().bold); }},
    {"bottomborder", [](S cell) { return number(cell.border().bottom.style); }},
    {"bottombordercolor", [](S cell) { return number(cell.border().bottom.color); }},
    {"col", [](S cell) { return number(cell.at.col + 1); }},
    {"color",
     [](S cell) {
         // 1 if negative numbers have a colour of their own, else 0.
         const xlsFormatSection* negatives = SectionOf(cell, 1);
         return number(negatives && negatives->colourIndex);
     }},
    {"contents", [](S cell) { return cell.value(); }},
    {"coord", [](S cell) { return address(cell, &cell.sheet != cell.call.site().sheet); }},
    {"datatype", [](S cell) { return xlsOperand(dataType(cell)); }},
    {"filedate", nullptr},
    {"filename", nullptr},
    {"fontface", [](S cell) { return xlsOperand(cell.font().name); }},
    {"fontsize", [](S cell) { return number((cell.font().height + kTwipsPerPoint / 2) / kTwipsPerPoint); }},
    {"format", formatCode},
    {"formulatype", formulaType},
    {"halign", [](S cell) { return number(cell.xf().horizontalAlign); }},
    {"height",
     [](S cell) { return xlsOperand(1.0 * cell.sheet.getRowHeight(cell.at.row) / kTwipsPerPoint); }},
    {"italic", [](S cell) { return number(cell.font().italic); }},
    {"leftborder", [](S cell) { return number(cell.border().left.style); }},
    {"leftbordercolor", [](S cell) { return number(cell.border().left.color); }},
    {"orientation", nullptr},
    {"parentheses", nullptr},
    {"pattern", [](S cell) { return number(cell.fill().kind); }},
    {"patterncolor", [](S cell) { return number(cell.fill().secondColor); }},
    {"prefix", prefix},
    {"protect", [](S cell) { return number(cell.xf().locked); }},
    {"rightborder", [](S cell) { return number(cell.border().right.style); }},
    {"rightbordercolor", [](S cell) { return number(cell.border().right.color); }},
    {"rotation", nullptr},
    {"row", [](S cell) { return number(cell.at.row + 1); }},
    {"sheet", sheetLetters},
    {"sheetname",
     [](S cell) { return cell.sheet.name().isEmpty() ? sheetLetters(cell) : cell.sheet.name(); }},
    {"textcolor", [](S cell) { return number(cell.font().color); }},
    {"topborder", [](S cell) { return number(cell.border().top.style); }},
    {"topbordercolor", [](S cell) { return number(cell.border().top.color); }},
    {"type", type},
    {"underline", [](S cell) { return number(cell.font().underline); }},
    {"valign", [](S cell) { return number(cell.xf().verticalAlign); }},
    {"width", width},
    {"wrap", [](S cell) { return number(cell.xf().wrapText); }},
};

xlsEvaluator Cell(FunctionCall& call) {
    const RefString keyword = call.text(0);
    const FormulaSite& site = call.site();
    // Without a second argument the cell of the formula itself is described.
    const std::optional<SheetArea> area =
        call.has(1) ? call.area(1, CellError::NA) : SheetArea{site.sheet, {site.row, site.column}};
    // Must come before the sheet is dereferenced below. A formula may also stand outside any
    // sheet, and then the default area has none.
    if (!area || !area->sheet) return CellError::Ref;

    const CellInfo* info = std::ranges::find_if(
        kCellInfos, [&](const CellInfo& row) { return IsKeyword(keyword.view(), row.keyword); });
    // Other programs know the keywords in their user's language.
    if (info == std::end(kCellInfos)) return Unavailable(call, CellError::Value);
    // Of a larger area, the top left cell is described.
    return info->read ? info->read({call, *area->sheet, area->range.topLeft()}) : Unavailable(call);
}

xlsEvaluator Info(FunctionCall& call) {
    const RefString keyword = call.text(0);
    const auto is = [&](std::string_view word) { return IsKeyword(keyword.view(), word); };
    if (is("recalc")) return RefString(call.workbook().calculation.automatic ? "Automatic" : "Manual");
    if (is("release"))
        return RefString(call.workbook().origin() == xlsWorkbook::Origin::xlsx ? "12.0" : "11.0");
    // A formula without a sheet falls through to the answer for unknown keywords.
    if (is("worksheet-number") && call.site().sheet) return call.site().sheet->index();
    // The memory keywords are known but have no answer here, so they get a different error from
    // words that INFO doesn't know.
    return Unavailable(call,
                       is("memavail") || is("memused") || is("totmem") ? CellError::NA : CellError::Value);
}

// The second parameter of CELL is a reference, because the function needs the place of the cell
// and not just its value.
constexpr xlsFunctionDef kFunctions[] = {
    {"CELL", 125, 1, 2, "VR", Cell},
    {"INFO", 244, 1, 1, "V", Info},
};

}  // namespace

FunctionTable CellInfoFunctions() { return kFunctions; }

}  // namespace kx::sheet
