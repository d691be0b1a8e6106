// Dates and times as users type them.
#include <span>

#include "engine/common/text/characters.h"
#include "engine/sheet/text/date_order.h"
#include "engine/sheet/text/locale.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

// A letter for each field: Year, Month, the month's Name, Day, hour, minute, second and the AM/PM mark a.
// "/" is any date separator. Blanks may precede every field. A is an AM/PM mark that can be nothing else, "5
// p" or "5pm": "5p" is a class or the number of a house.
struct DatePattern {
    std::string_view fields;
    InputKind kind;
};
// The first pattern that fits the whole text wins, so the order matters. "3/4" is the 4th of March
// by M/D, while "3/45" fails there and becomes March 1945 by M/Y.
constexpr DatePattern kPatterns[] = {
    {"Y/M/D", InputKind::date},
    {"D/N/Y", InputKind::dayMonthNameYear},
    {"D/N", InputKind::dayMonthName},
    {"DNY", InputKind::dayMonthNameYear},
    {"N/Y", InputKind::monthNameYear},
    {"h:ma", InputKind::hourMinuteAmPm},
    {"h:m:sa", InputKind::hourMinuteSecondAmPm},
    {"h:m", InputKind::hourMinute},
    {"h:m:s", InputKind::hourMinuteSecond},
    {"Y/M/Dh:m", InputKind::dateAndTime},
    {"Y/M/Dh:m:s", InputKind::dateAndTime},
    {"Y/M/Dh:ma", InputKind::dateAndTime},
    {"Y/M/Dh:m:sa", InputKind::dateAndTime},
    {"ND,Y", InputKind::monthNameDayYear},
    {"M/D", InputKind::monthDay},
    {"M/Y", InputKind::monthYear},
    {"hA", InputKind::hourMinuteAmPm},
};
// Only forms with all three parts are needed here, as M/D and M/Y already stand in the list above.
constexpr DatePattern kMonthFirstPatterns[] = {
    {"M/D/Y", InputKind::date},
    {"M/D/Yh:m", InputKind::dateAndTime},
    {"M/D/Yh:m:s", InputKind::dateAndTime},
    {"M/D/Yh:ma", InputKind::dateAndTime},
    {"M/D/Yh:m:sa", InputKind::dateAndTime},
};

constexpr int32_t kHoursPerDay = 24;
constexpr int32_t kMostHours = 9999;
constexpr int32_t kFirstShortYearOfLastCentury = 30;

bool ReadNumber(xlsString& text, int32_t low, int32_t high, int32_t& field) {
    // The first character must be a digit, so a sign is refused. On failure the field keeps its
    // value.
    std::optional<int32_t> number =
        IsAsciiDigit(text.peek()) ? text.parseIntInRange(low, high) : std::nullopt;
    if (number) field = *number;
    return number.has_value();
}

bool ReadYear(xlsString& text, int32_t& year) {
    if (!ReadNumber(text, 0, 9999, year)) return false;
    // 29 becomes 2029 and 30 becomes 1930. Years from 100 to 1899 are refused below.
    if (year < 100) year += year < kFirstShortYearOfLastCentury ? 2000 : 1900;
    return year >= 1900;
}

bool ReadMonthName(xlsString& text, int32_t& month) {
    for (month = 1; month <= 12; ++month) {
        // The full name is tried first, as the short one may be its beginning and would leave the
        // rest unread. If nothing matches, month ends as 13, but ReadPattern then drops the whole
        // result.
        if (text.matchNoCase(xlsLocale::monthName(month)) ||
            text.matchNoCase(xlsLocale::monthShortName(month)))
            return true;
    }
    return false;
}

bool ReadSecond(xlsString& text, xlsDateTime& time) {
    if (!ReadNumber(text, 0, 59, time.second)) return false;
    if (!text.accept(xlsLocale::decimalSeparator)) return true;
    // Counts thousandths: ".25" gives 200 + 50. From the fourth digit on the weight is 0, so
    // further digits are read but add nothing.
    for (int32_t weight = 100; IsAsciiDigit(text.peek()); weight /= 10)
        time.subSecond += (text.next() - '0') * weight;
    return true;
}

bool ReadDesignator(xlsString& text, int32_t& hour) {
    bool afternoon = text.matchNoCase(u"P");
    if ((!afternoon && !text.matchNoCase(u"A")) || hour > 12) return false;
    text.matchNoCase(u"M");
    // 12 counts as 0 before the half day is added: 12 AM is 0, 12 PM is 12 and 5 PM is 17.
    hour = hour % 12 + (afternoon ? 12 : 0);
    return true;
}

bool ReadField(xlsString& text, char field, xlsDateTime& time) {
    // Must be asked before the blanks are skipped, because the mark A depends on it.
    const bool isApart = text.peekIs(' ');
    text.skipBlanks();
    switch (field) {
        case 'Y':
            return ReadYear(text, time.year);
        case 'M':
            return ReadNumber(text, 1, 12, time.month);
        case 'N':
            return ReadMonthName(text, time.month);
        case 'D':
            return ReadNumber(text, 1, 31, time.day);
        case 'h':
            return ReadNumber(text, 0, kMostHours, time.hour);
        case 'm':
            return ReadNumber(text, 0, 59, time.minute);
        case 's':
            return ReadSecond(text, time);
        case 'a':
            return ReadDesignator(text, time.hour);
        case 'A':
            return (isApart || text.charAt(1) == 'm' || text.charAt(1) == 'M') &&
                   ReadDesignator(text, time.hour);
        case '/':
            // The slash works in every locale, beside the locale's own separator.
            return text.accept('/') || text.accept(xlsLocale::dateSeparator);
        default:
            return text.accept(field);
    }
}

// Works on its own copy of the text, so a pattern that fails halfway leaves nothing consumed for
// the next one.
std::optional<xlsDateTime> ReadPattern(xlsString text, std::string_view fields) {
    xlsDateTime time;
    for (char field : fields) {
        if (!ReadField(text, field, time)) return std::nullopt;
    }
    text.skipBlanks();
    if (!text.atEnd()) return std::nullopt;
    // Without a month it is a plain time, and no date is filled in.
    if (time.month == 0) return time;
    // The year must be known before the day is checked, since the 29th of February depends on it.
    if (time.year == 0) time.year = xlsDateTime::now().year;
    if (time.day == 0) time.day = 1;
    if (time.day > xlsDateTime::daysInMonth(time.month, time.year)) return std::nullopt;
    return time;
}

}  // namespace

std::optional<TypedDateTime> parseDateTime(xlsString& text) {
    return parseDateTime(text, DateOrder::ofLocale);
}

std::optional<TypedDateTime> parseDateTime(xlsString& text, DateOrder order) {
    std::span<const DatePattern> patterns = kPatterns, others = kMonthFirstPatterns;
    const bool hasSlash = text.restText().find(u'/') != std::u16string_view::npos;
    // Swaps only which list is tried first. "3/4/08" is the 4th of March 2008 with the month
    // first, and the 8th of April 2003 in the locale's order. "12/31/2008" fits no pattern of the
    // locale and is still found in the other list.
    if (order == DateOrder::monthFirst && hasSlash) std::swap(patterns, others);
    for (const std::span<const DatePattern> list : {patterns, others}) {
        for (const DatePattern& pattern : list) {
            if (std::optional<xlsDateTime> time = ReadPattern(text, pattern.fields)) {
                text.skip(text.remaining());
                // "30:15" is a length of time and not a time of day. 24 hours already count as
                // one.
                const bool isDuration = time->month == 0 && time->hour >= kHoursPerDay;
                return TypedDateTime{*time, isDuration ? InputKind::duration : pattern.kind};
            }
        }
    }
    return std::nullopt;
}

}  // namespace kx::sheet
