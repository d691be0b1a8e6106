/*
 * Turns typed text into a value by trying three readings in turn: a date in the day-first order of
 * the cell's own format, then what parseText makes of the unchanged text, then an amount with one
 * of four currency signs. The date has to come first, as a locale with the month in front would
 * read 5/12/26 as a day in May. Both special readings only rewrite the text and leave the parsing
 * to parseText.
 */
#include "engine/sheet/edit/typed_value.h"

#include <algorithm>
#include <array>

#include "engine/sheet/edit/format_codes.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// "€7.50" and "8 £", with the signs that the app offers beside that of the locale.
std::optional<TypedValue> ParseAmount(xlsWorkbook& workbook, std::u16string_view text) {
    constexpr std::u16string_view kSigns = u"€£¥₩", kBlanksAndSigns = u" -+(";
    const size_t at = text.find_first_of(kSigns);
    // The sign must stand at an edge of the number: -€5 and (€5) pass by what is before the sign,
    // 8 £ by what is after it, and 7€50 fails both tests.
    const bool isOutside =
        at != text.npos && (text.substr(0, at).find_first_not_of(kBlanksAndSigns) == text.npos ||
                            text.find_first_not_of(u" )", at + 1) == text.npos);
    if (!isOutside) return {};
    std::optional<TypedValue> amount =
        parseText(xlsStringBuffer(text.substr(0, at)).append(text.substr(at + 1)), workbook);
    // A rest that gets a format of its own from parseText is refused, so that the currency format
    // does not replace that one.
    if (!amount || !amount->value.isNumber() || amount->suggestedFormat) return {};
    const std::optional<xlsStringBuffer> code = codeOfAmount(text);
    const std::optional<xlsNumberFormat> format = code ? xlsNumberFormat::parse(*code) : std::nullopt;
    if (format) amount->suggestedFormat = workbook.addNumFormat(*format);
    return amount;
}

// Whether cells of this format show the day before the number of the month.
bool IsDayFirst(const xlsNumberFormat& format) {
    if (!format.hasDate()) return false;
    const std::vector<FormatToken>& tokens = format.sections().front().tokens;
    const auto isDay = [](const FormatToken& token) {
        return token.kind == FormatToken::kDay || token.kind == FormatToken::kDay2;
    };
    const auto isMonth = [](const FormatToken& token) {
        return token.kind == FormatToken::kMonth || token.kind == FormatToken::kMonth2;
    };
    const auto month = std::ranges::find_if(tokens, isMonth);
    // The format d.m.yyyy passes; m/d/yyyy does not, nor does one without a month.
    return month != tokens.end() && std::any_of(tokens.begin(), month, isDay);
}

// "5.12.2026" and "05/12/26" with the year first, as the locale reads dates. Other texts give nothing.
std::optional<xlsStringBuffer> YearFirst(std::u16string_view text) {
    constexpr std::u16string_view kDigits = u"0123456789", kSeparators = u"./-";
    std::array<std::u16string_view, 3> fields;
    for (std::u16string_view& field : fields) {
        field = text.substr(0, text.find_first_not_of(kDigits));
        text.remove_prefix(field.size());
        const bool isYear = &field == &fields.back();
        // 05.12.2026 passes with 2, 2 and 4 digits, while 2026-12-05 fails at its first field and
        // is left to the ordinary reading.
        if (field.empty() || field.size() > (isYear ? 4u : 2u)) return {};
        if (isYear) break;
        if (text.empty() || kSeparators.find(text.front()) == kSeparators.npos) return {};
        text.remove_prefix(1);
    }
    // What follows the year is kept: 5.12.2026 14:30 becomes 2026-12-5 14:30, and parseText judges
    // the time and the ranges of day and month.
    return xlsStringBuffer(fields[2]) + u"-" + xlsStringBuffer(fields[1]) + u"-" +
           xlsStringBuffer(fields[0]) + xlsStringBuffer(text);
}

// A date is typed in the order in which its cell shows it.
std::optional<TypedValue> ParseDayFirst(const xlsWorkbook& workbook, const xlsNumberFormat& own,
                                        std::u16string_view text) {
    const std::optional<xlsStringBuffer> date = IsDayFirst(own) ? YearFirst(text) : std::nullopt;
    return date ? parseText(*date, workbook) : std::nullopt;
}

}  // namespace

std::optional<TypedValue> parseTyped(xlsWorkbook& workbook, const xlsNumberFormat& own,
                                     std::u16string_view text) {
    std::optional<TypedValue> typed = ParseDayFirst(workbook, own, text);
    if (!typed) typed = parseText(text, workbook);
    return typed ? typed : ParseAmount(workbook, text);
}

}  // namespace kx::sheet
