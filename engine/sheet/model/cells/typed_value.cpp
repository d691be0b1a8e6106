/*
 * Turns what is typed into a cell into a value, and a value back into text that can be edited and
 * entered again. parseTyped first replaces foreign digits and signs, then tries several readings
 * in turn, led by the cell's number format, and an amount with a currency sign last. toTypedText
 * goes the other way and asks parseTyped, through IsReadAsText, whether a text would come back as
 * something else. For formulas there is formulaWithUsualSigns, which spares quoted parts.
 */
#include "engine/sheet/model/cells/typed_value.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/common/text/characters.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_digits.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// "€7.50" and "8 £", with the signs that the app offers beside that of the locale.
std::optional<TypedValue> ParseAmount(const xlsWorkbook& workbook, std::u16string_view text) {
    constexpr std::u16string_view kSigns = u"€£¥₩", kBlanksAndSigns = u" -+(";
    const size_t at = text.find_first_of(kSigns);
    // The sign has to stand at an edge: "-€5", "(€5)" and "8 £" pass, while "5€3" has digits on
    // both sides and is refused.
    const bool isOutside =
        at != text.npos && (text.substr(0, at).find_first_not_of(kBlanksAndSigns) == text.npos ||
                            text.find_first_not_of(u" )", at + 1) == text.npos);
    if (!isOutside) return {};
    const std::optional<TypedValue> amount =
        parseText(xlsStringBuffer(text.substr(0, at)).append(text.substr(at + 1)), workbook);
    // A result with a format of its own was read as more than a bare number, and is refused.
    return amount && amount->value.isNumber() && !amount->suggestedFormat ? amount : std::nullopt;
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
    // True for "d/m/yyyy". With "yyyy/mm/dd", or without a month in figures, the answer is no.
    return month != tokens.end() && std::any_of(tokens.begin(), month, isDay);
}

// "5.12.2026" and "05/12/26" with the year first, and "5/12" with the month first, as the locale reads dates.
// Other texts give nothing.
std::optional<xlsStringBuffer> InOrderOfLocale(std::u16string_view text) {
    constexpr std::u16string_view kDigits = u"0123456789", kSeparators = u"./-";
    constexpr size_t kDay = 0, kMonth = 1, kYear = 2;
    std::array<xlsStringBuffer, 3> fields;
    for (size_t field = kDay; field <= kYear; ++field) {
        fields[field] = text.substr(0, text.find_first_not_of(kDigits));
        text.remove_prefix(fields[field].size());
        // Up to two digits for the day and the month and four for the year. Whether such a date
        // exists is left to parseText.
        if (fields[field].empty() || fields[field].size() > (field == kYear ? 4u : 2u)) return {};
        if (field == kMonth && text.empty()) return fields[kMonth] + u"/" + fields[kDay];
        if (field == kYear) break;
        if (text.empty() || kSeparators.find(text.front()) == kSeparators.npos) return {};
        text.remove_prefix(1);
    }
    // What follows the year is kept, so "5.12.2026 14:30" becomes "2026-12-5 14:30".
    return fields[kYear] + u"-" + fields[kMonth] + u"-" + fields[kDay] + xlsStringBuffer(text);
}

std::optional<TypedValue> ParseDayFirst(const xlsWorkbook& workbook, std::u16string_view text) {
    const std::optional<xlsStringBuffer> date = InOrderOfLocale(text);
    return date ? parseText(*date, workbook) : std::nullopt;
}

constexpr char16_t kFirstWide = 0xFF01, kLastWide = 0xFF5E, kWideEquals = u'＝';

char16_t NarrowForm(char16_t unit) {
    // The wide forms lie in the order of ASCII from "!" on: U+FF11 is 0x10 past U+FF01, and 0x21 +
    // 0x10 is "1".
    return unit >= kFirstWide && unit <= kLastWide ? static_cast<char16_t>(unit - kFirstWide + u'!') : unit;
}

// Web pages and other programs put spaces of all widths between an amount and its sign.
char16_t UsualSign(char16_t unit) {
    constexpr std::pair<char16_t, std::u16string_view> kSigns[] = {{u' ', u"\u00A0\u2007\u2009\u202F\u3000"},
                                                                   {u'-', u"\u2212"},
                                                                   {u'%', u"٪"},
                                                                   {u'.', u"٫"},
                                                                   {u',', u"٬"},
                                                                   {u'£', u"￡"},
                                                                   {u'¥', u"￥"},
                                                                   {u'₩', u"￦"}};
    // Of Arabic, Persian, Indian and other scripts: the zeros, which the other digits follow.
    constexpr std::u16string_view kZeros =
        u"\u0660\u06F0\u07C0\u0966\u09E6\u0A66\u0AE6\u0B66\u0BE6\u0C66\u0CE6\u0D66\u0E50\u0ED0\u0F20"
        u"\u1040\u17E0\u1810";
    if (unit < 0x80) return unit;
    for (const auto& [usual, others] : kSigns)
        if (others.find(unit) != others.npos) return usual;
    for (const char16_t zero : kZeros)
        if (unit >= zero && unit < zero + 10) return static_cast<char16_t>(unit - zero + u'0');
    const char16_t narrow = NarrowForm(unit);
    // Wide letters are kept, as they may be part of a plain text; formulaWithUsualSigns narrows
    // them itself.
    return IsAsciiLetter(narrow) ? unit : narrow;
}

// A number in a cell that shows dates or times. Empty for one that is no date.
xlsStringBuffer toDateText(double serial, const xlsNumberFormat& format, DateSystem dates) {
    static const xlsNumberFormat kDate = xlsNumberFormat::fromFile(u"yyyy/mm/dd");
    static const xlsNumberFormat kTimes[] = {xlsNumberFormat::fromFile(u"h:mm:ss AM/PM"),
                                             xlsNumberFormat::fromFile(u"h:mm:ss.000 AM/PM")};
    static const xlsNumberFormat kBoth[] = {xlsNumberFormat::fromFile(u"yyyy/mm/dd h:mm:ss AM/PM"),
                                            xlsNumberFormat::fromFile(u"yyyy/mm/dd h:mm:ss.000 AM/PM")};
    static const xlsNumberFormat kDurations[] = {xlsNumberFormat::fromFile(u"[h]:mm:ss"),
                                                 xlsNumberFormat::fromFile(u"[h]:mm:ss.000")};
    constexpr int32_t kMilliseconds = 3;
    // This is 416.625 days. A longer duration is written as a date instead, with its time if there
    // is one.
    constexpr double kMostDaysOfDurations = 9999 / 24.0;  // that can be typed
    const std::optional<xlsDateTime> time = xlsDateTime::fromSerial(serial, dates, kMilliseconds);
    if (!time) return {};
    const bool isPrecise = time->subSecond != 0;
    const bool hasTime = isPrecise || time->hour != 0 || time->minute != 0 || time->second != 0;
    const bool isDuration = format.sections().front().elapsedUnit != xlsFormatSection::ElapsedUnit::none;
    // Less than one day is a time alone, unless the format shows dates and the offset of the date
    // system lifts day 0 to 1 or more.
    const bool isDate = time->days + (format.hasDate() ? DayOffset(dates) : 0) >= 1;
    if (!isDate && !hasTime && !format.hasTime()) return {};
    // Also when the format does not show the time, which would be lost when the text is entered again.
    const xlsNumberFormat& form = isDuration && serial < kMostDaysOfDurations ? kDurations[isPrecise]
                                  : !isDate                                   ? kTimes[isPrecise]
                                  : hasTime                                   ? kBoth[isPrecise]
                                                                              : kDate;
    xlsFormattedText text;
    // Where no time was found at this precision, the whole days are passed, so that a tiny
    // fraction in the serial has no part in the text.
    form.formatValue(hasTime ? serial : time->days, text, dates);
    return text.text;
}

// A percentage has no exponent, and a number with one is taken as it is.
xlsStringBuffer toPercentText(double value) {
    static const xlsNumberFormat kWhole = xlsNumberFormat::fromFile(u"0%");
    xlsStringBuffer text;
    formatGeneral(value * 100, text);
    if (text.find(u'E') == text.npos) return text + u'%';
    text.clear();
    // A small number is written itself, without "%"; a large one gets its digits from the format
    // "0%".
    if (std::abs(value) < 1) {
        formatGeneral(value, text);
        return text;
    }
    xlsFormattedText whole;
    kWhole.formatValue(value, whole);
    return whole.text;
}

bool IsReadAsText(const xlsWorkbook& workbook, const xlsNumberFormat& format, std::u16string_view text) {
    return format.getCategory() == FormatCategory::text ||
           (!isTypedFormula(text) && !parseTyped(workbook, format, text));
}

}  // namespace

xlsStringBuffer withUsualSigns(std::u16string_view text) {
    xlsStringBuffer usual(text);
    std::ranges::transform(usual, usual.begin(), UsualSign);
    return usual;
}

bool isTypedFormula(std::u16string_view text) {
    return !text.empty() && (text.front() == u'=' || text.front() == kWideEquals);
}

xlsStringBuffer formulaWithUsualSigns(std::u16string_view formula) {
    xlsStringBuffer usual;
    char16_t quote = 0;  // of the text or name of a sheet that has begun
    for (const char16_t unit : formula) {
        const char16_t sign = unit == u'×' ? u'*' : unit == u'÷' ? u'/' : NarrowForm(UsualSign(unit));
        // Decided before `quote` changes, so the closing quote is still converted while the
        // characters between the quotes are kept: ＝Ａ１&"Ａ" becomes =A1&"Ａ". A doubled quote closes
        // and reopens at once.
        const bool isQuoted = quote != 0 && sign != quote;
        if (!isQuoted && (sign == u'"' || sign == u'\'')) quote = quote == 0 ? sign : 0;
        usual += isQuoted ? unit : sign;
    }
    return usual;
}

std::optional<TypedValue> parseTyped(const xlsWorkbook& workbook, const xlsNumberFormat& own,
                                     std::u16string_view text) {
    const xlsStringBuffer plain = withUsualSigns(text);
    // In a cell of "d/m/yyyy", "5/12" is handed over as "12/5". If that reading fails, the plain
    // one follows.
    std::optional<TypedValue> typed = IsDayFirst(own) ? ParseDayFirst(workbook, plain) : std::nullopt;
    if (!typed) typed = parseText(plain, workbook);
    // A date cell of another order gets the day-first reading after the plain one, for texts such
    // as "25.12.2026" that the locale may not read.
    if (!typed && own.hasDate()) typed = ParseDayFirst(workbook, plain);
    // Returns before the step for percentages, so an amount is not divided by 100.
    if (!typed) return ParseAmount(workbook, plain);
    const bool isPlainNumber = typed->value.isNumber() && !typed->suggestedFormat;
    // A bare 25 in a percent cell means 25%, and 0.25 is stored. A number with a format of its own
    // is left as it is.
    if (isPlainNumber && own.getCategory() == FormatCategory::percent)
        typed->value = typed->value.getValue() / 100;
    return typed;
}

// A text gets an apostrophe when it would otherwise come back as a value or formula: the text 12
// in a general cell becomes '12, but in a text format it needs none.
RefString toTypedText(const xlsWorkbook& workbook, const xlsXF& xf, const xlsOperand& value) {
    const xlsNumberFormat& format = workbook.getNumFormatOfXF(xf);
    xlsStringBuffer text;
    if (value.isNumber() && format.hasDateOrTime()) {
        text = toDateText(value.getValue(), format, workbook.dateSystem);
    } else if (value.isNumber() && format.getCategory() == FormatCategory::percent) {
        text = toPercentText(value.getValue());
    } else if (value.isText() && (xf.quotePrefix || value.getText().view().starts_with('\'') ||
                                  !IsReadAsText(workbook, format, value.getText().view()))) {
        // The first apostrophe is taken for a mark when the text is entered again.
        text.append(1, '\'').append(value.getText().view());
    }
    // Still empty for plain numbers, texts that need no mark, other kinds of values, and numbers
    // that toDateText gives no date for.
    return text.empty() ? toText(value) : RefString(text);
}

}  // namespace kx::sheet
