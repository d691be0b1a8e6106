// Parses and writes the code of one section of a number format.
#pragma once

#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

class xlsString;

// Reads up to the ";" or the end. Nothing for invalid syntax; the scanner is then behind the error.
std::optional<xlsFormatSection> ParseFormatSection(xlsString& code, CodeTextMode mode);

void WriteFormatSection(const xlsFormatSection& section, CodeTextMode mode, xlsStringBuffer& out);

// ---- The keywords

inline constexpr std::u16string_view kColourNames[] = {u"Black",   u"Blue", u"Cyan",  u"Green",
                                                       u"Magenta", u"Red",  u"White", u"Yellow"};
// In the order of xlsFormatSection::Comparison.
inline constexpr std::u16string_view kComparisonSigns[] = {u"<=", u">=", u"<>", u"<", u"=", u">"};

struct FormatKeyword {
    std::u16string_view text;
    FormatToken::Kind kind;
};
// The first keyword of each kind is used for writing.
inline constexpr FormatKeyword kDateKeywords[] = {
    {u"mmmmm", FormatToken::kMonthInitial},
    {u"mmmm", FormatToken::kMonthName},
    {u"mmm", FormatToken::kMonthShortName},
    {u"mm", FormatToken::kMonth2},
    {u"m", FormatToken::kMonth},
    {u"dddd", FormatToken::kWeekdayName},
    {u"ddd", FormatToken::kWeekdayShortName},
    {u"dd", FormatToken::kDay2},
    {u"d", FormatToken::kDay},
    {u"yyyy", FormatToken::kYear4},
    {u"yyy", FormatToken::kYear4},
    {u"yy", FormatToken::kYear2},
    {u"y", FormatToken::kYear2},
    {u"aaaa", FormatToken::kWeekdayName},
    {u"aaa", FormatToken::kWeekdayShortName},
};
inline constexpr FormatKeyword kTimeKeywords[] = {
    {u"hh", FormatToken::kHour2},
    {u"h", FormatToken::kHour},
    {u"mm", FormatToken::kMinute2},
    {u"m", FormatToken::kMinute},
    {u"ss", FormatToken::kSecond2},
    {u"s", FormatToken::kSecond},
    {xlsLocale::designators, FormatToken::kDesignator},
    {u"A/P", FormatToken::kDesignator},
    {u"上午/下午", FormatToken::kDesignator},  // in the built-in formats of Chinese programs
};

constexpr xlsFormatSection::ElapsedUnit UnitOf(FormatToken::Kind kind) {
    using enum xlsFormatSection::ElapsedUnit;
    if (kind == FormatToken::kHour2 || kind == FormatToken::kHour) return hours;
    if (kind == FormatToken::kMinute2 || kind == FormatToken::kMinute) return minutes;
    return kind == FormatToken::kSecond2 || kind == FormatToken::kSecond ? seconds : none;
}

constexpr char16_t DateSeparatorIn(CodeTextMode mode) {
    return mode == CodeTextMode::localised ? xlsLocale::dateSeparator : '/';
}

}  // namespace kx::sheet
