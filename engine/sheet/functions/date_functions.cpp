// Dates and times: composing and decomposing them, and counting days between them.
#include <set>

#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/functions/finance/day_count.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/date_order.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

constexpr int32_t kWeek = 7;
constexpr double kSecondsPerDay = 86400;

DateSystem datesOf(const FunctionCall& call) { return call.workbook().dateSystem; }

// 0 is Monday, 6 Sunday. Serial 0 is a Saturday.
int32_t weekdayOf(int32_t serial) { return (serial + 5) % kWeek; }
// With Monday as 0, Saturday is 5 and Sunday 6. Serial 8 gives (8 + 5) % 7 = 6, a Sunday.
bool isWeekend(int32_t serial) { return weekdayOf(serial) >= 5; }

// ---- Composing

xlsEvaluator Date(FunctionCall& call) {
    // Records a failure for values beyond 16 bits but still returns them, so the caller must check
    // the call before using the parts.
    const auto part = [&](size_t index) {
        const int32_t value = call.integer(index);
        if (value < INT16_MIN || value > INT16_MAX) call.fail(index, CellError::Value);
        return value;
    };
    xlsDateTime date{.year = part(0), .month = part(1), .day = part(2)};
    if (call.failed() || date.year < 0) return CellError::Num;
    // Small years count from 1900: 24 becomes 1924, and 124 becomes 2024.
    if (date.year < 1900) date.year += 1900;
    return date.dateToSerial(datesOf(call)).value_or(kOutOfDomain);
}

// Whole days are dropped: 25 hours are 90000 seconds, of which 3600 remain, or 1/24 of a day.
double Time(double hours, double minutes, double seconds) {
    const double total = (hours * 60 + minutes) * 60 + seconds;
    return xlsDateTime::isValidSerial(total / kSecondsPerDay)
               ? std::fmod(total, kSecondsPerDay) / kSecondsPerDay
               : kOutOfDomain;
}

xlsEvaluator Now(FunctionCall& call) {
    return xlsDateTime::now().toSerial(datesOf(call)).value_or(kOutOfDomain);
}
xlsEvaluator Today(FunctionCall& call) {
    return xlsDateTime::now().dateToSerial(datesOf(call)).value_or(kOutOfDomain);
}

// One parser serves both functions: the serial is cut to its whole days for a date, and the time
// to its fraction of a day.
template <bool kTakesTime>
xlsEvaluator FromText(FunctionCall& call) {
    const xlsOperand value = call.value(0);
    // Under the transition rules, numbers and booleans are returned as they are instead of being
    // parsed as text.
    if (call.usesTransitionRules() && (value.isNumber() || value.isBoolean())) return value.getValue();
    const RefString text = call.text(0);
    xlsString scanner(text.view());
    const std::optional<TypedDateTime> typed = parseDateTime(scanner, DateOrder::monthFirst);
    // The whole date must have a serial in the workbook's date system, even if only the time is
    // wanted.
    const std::optional<double> serial = typed ? typed->value.toSerial(datesOf(call)) : std::nullopt;
    if (!serial) return CellError::Value;
    return kTakesTime ? std::fmod(typed->value.timeToSerial().value_or(0), 1) : std::floor(*serial);
}

template <bool kToMonthEnd>
xlsEvaluator AddMonths(FunctionCall& call) {
    return SerialOf(call, DayAt(call, 0).plusMonths(call.integer(1), kToMonthEnd));
}

// ---- Decomposing

template <int32_t xlsDateTime::*kPart>
xlsEvaluator PartOf(FunctionCall& call) {
    // `kPart` is a pointer to the member to return, so one template serves the year, month, day,
    // hour, minute and second.
    const std::optional<xlsDateTime> date = xlsDateTime::fromSerial(call.number(0), datesOf(call));
    if (!date) return CellError::Num;
    return (*date).*kPart;
}

// The types 11 to 17 are for weeks from Monday to those from Sunday. The result is 0 for Monday.
std::optional<int32_t> FirstWeekday(int32_t type) {
    enum { kFromMonday = 11, kFromSunday = 17 };
    return type >= kFromMonday && type <= kFromSunday ? std::optional(type - kFromMonday) : std::nullopt;
}

xlsEvaluator Weekday(FunctionCall& call) {
    enum { kSundayIsOne = 1, kMondayIsOne, kMondayIsZero };
    const int32_t weekday = weekdayOf(DayAt(call, 0).serial);
    switch (const int32_t type = call.integer(1, kSundayIsOne)) {
        case kSundayIsOne:
            // Sunday, 6, gives (6 + 1) % 7 + 1 = 1, and Monday, 0, gives 2.
            return (weekday + 1) % kWeek + 1;
        case kMondayIsOne:
            return weekday + 1;
        case kMondayIsZero:
            return weekday;
        default:
            const std::optional<int32_t> first = FirstWeekday(type);
            // Counts from the first day of the week; adding a week keeps the remainder from being
            // negative. For type 16, whose weeks start on Saturday, 5, a Monday gives (0 - 5 + 7)
            // % 7 + 1 = 3.
            return first ? xlsEvaluator((weekday - *first + kWeek) % kWeek + 1) : CellError::Num;
    }
}

// `value()` needs a year that has a serial; the callers pass years taken from days.
int32_t NewYearOf(int32_t year) {
    return static_cast<int32_t>(xlsDateTime{.year = year, .month = 1, .day = 1}.dateToSerial().value());
}

xlsEvaluator WeekNum(FunctionCall& call) {
    enum { kFromSunday = 1, kFromMonday, kIso = 21 };
    constexpr int32_t kSunday = 6, kThursday = 3;
    const Day day = DayAt(call, 0);
    const int32_t type = call.integer(1, kFromSunday);
    if (type == kIso) {
        // A week belongs to the year of its Thursday.
        const int32_t thursday = day.serial - weekdayOf(day.serial) + kThursday;
        const std::optional<xlsDateTime> date = xlsDateTime::fromSerial(thursday);
        return date ? xlsEvaluator((thursday - NewYearOf(date->year)) / kWeek + 1) : CellError::Num;
    }
    const std::optional<int32_t> first = type == kFromSunday   ? kSunday
                                         : type == kFromMonday ? 0
                                                               : FirstWeekday(type);
    if (!first) return CellError::Num;
    const int32_t newYear = NewYearOf(day.year);
    // The days of New Year's week that fall in the old year. In 2021, New Year was a Friday, 4, so
    // with weeks from Sunday, 6, there are (4 - 6 + 7) % 7 = 5. Saturday 2 January gives (1 + 5 +
    // 7) / 7 = 1, and Sunday 3 January gives 14 / 7 = 2.
    const int32_t daysBeforeNewYear = (weekdayOf(newYear) - *first + kWeek) % kWeek;
    return (day.serial - newYear + daysBeforeNewYear + kWeek) / kWeek;
}

// ---- Counting

xlsEvaluator Days360(FunctionCall& call) {
    return xlsDays360(DayAt(call, 0), DayAt(call, 1), call.boolean(2));
}
xlsEvaluator YearFrac(FunctionCall& call) {
    return YearFraction(DayAt(call, 0), DayAt(call, 1), BasisAt(call, 2));
}

xlsEvaluator DateDif(FunctionCall& call) {
    const Day from = DayAt(call, 0);
    const Day to = DayAt(call, 1);
    const RefString unit = call.text(2);
    if (call.failed() || from > to) return CellError::Num;

    // Only complete months count: from 20 January to 5 March the difference of 2 is reduced to 1,
    // as day 5 is before day 20. The check above keeps the result from being negative.
    const int32_t months = to.monthsSince(from) - (to.day < from.day);
    const auto is = [&](std::string_view keyword) { return IsKeyword(unit.view(), keyword); };
    if (is("Y")) return months / 12;
    if (is("M")) return months;
    if (is("D")) return to - from;
    if (is("YM")) return months % 12;
    // If the day of the month is not reached, the length of the month before `to` is added. For
    // March, (3 + 10) % 12 + 1 is 2, February; for January it is 12. From 20 January to 5 March
    // 2023 this gives 5 - 20 + 28 = 13.
    if (is("MD"))
        return to.day - from.day +
               (to.day < from.day ? xlsDateTime::daysInMonth((to.month + 10) % 12 + 1, to.year) : 0);
    // Moves the start forward by the complete years, then counts days. From 15 May 2020 to 10
    // August 2022 there are 26 months, cut to 24, so 87 days are counted from 15 May 2022.
    if (is("YD")) return to - from.plusMonths(months / 12 * 12, false).value_or(from);
    return CellError::Num;
}

// Returns the holidays that fall on working days.
std::set<int32_t> prepareHolidays(FunctionCall& call) {
    // A set, so that a holiday given twice counts once, and sorted for the searches of
    // `countWithin`.
    std::set<int32_t> holidays;
    if (!call.has(2)) return holidays;
    call.walkArguments(2, 3, [&](const xlsOperand& value, FunctionCall::Source) {
        const xlsOperand number = toNumber(value, call.workbook());
        call.require(number.isNumber(), CellError::Value);
        call.require(xlsDateTime::isValidSerial(number.getValue(), datesOf(call)));
        if (call.failed()) return;
        // Cuts off the time of day and applies the offset of the workbook's date system, so that
        // the result compares with `Day::serial`.
        const int32_t serial = static_cast<int32_t>(number.getValue()) + DayOffset(datesOf(call));
        // Weekends are not counted as working days anyway; keeping such a holiday would subtract
        // it a second time.
        if (!isWeekend(serial)) holidays.insert(serial);
    });
    return holidays;
}

constexpr int32_t kWorkingDays = 5;

// Both ends are included. `first` must not be after `last`, or the iterators would be in the wrong
// order for `std::distance`.
int32_t countWithin(const std::set<int32_t>& days, int32_t first, int32_t last) {
    return static_cast<int32_t>(std::distance(days.lower_bound(first), days.upper_bound(last)));
}

xlsEvaluator NetWorkDays(FunctionCall& call) {
    const int32_t from = DayAt(call, 0).serial;
    const int32_t to = DayAt(call, 1).serial;
    const std::set<int32_t> holidays = prepareHolidays(call);
    const auto [first, last] = std::minmax(from, to);

    // Seven days in a row hold five working days wherever they start, so only the 1 to 7 days left
    // are looked at one by one. From Monday, serial 2, to Friday, serial 13, one week gives 5 and
    // the serials 9 to 13 give 5 more.
    const int32_t weeks = (last - first) / kWeek;
    int32_t count = weeks * kWorkingDays;
    for (int32_t serial = first + weeks * kWeek; serial <= last; ++serial) count += !isWeekend(serial);
    count -= countWithin(holidays, first, last);
    // The days were counted in ascending order, so the sign is restored for a start after the end.
    return from > to ? -count : count;
}

xlsEvaluator WorkDay(FunctionCall& call) {
    int32_t serial = DayAt(call, 0).serial;
    int32_t days = call.integer(1);
    const std::set<int32_t> holidays = prepareHolidays(call);
    const int32_t step = days < 0 ? -1 : 1;
    // Skips whole weeks at once. Holidays within them are added to the remaining days.
    while (const int32_t weeks = (days - step) / kWorkingDays) {
        // The loop condition takes one day off before dividing, so at least one day is left for
        // the single steps below, which end on a working day. For 10 days, 9 / 5 skips one week
        // and leaves 5. The sum is 64 bits wide so that a large count cannot overflow before the
        // check.
        const int64_t end = serial + int64_t{weeks} * kWeek;
        if (!xlsDateTime::isValidSerial(static_cast<double>(end))) return CellError::Num;
        // The braces matter: this form of `std::minmax` returns values, while the one with two
        // arguments would return references to temporaries. The range starts one step on, as the
        // current day is already dealt with.
        const auto [first, last] = std::minmax({serial + step, static_cast<int32_t>(end)});
        days += step * countWithin(holidays, first, last) - weeks * kWorkingDays;
        serial = static_cast<int32_t>(end);
    }
    // Weekends and holidays are stepped over without using up a day. With 0 days the start is
    // returned, even on a weekend. Leaving the valid serials also ends the loop.
    while (days != 0 && xlsDateTime::isValidSerial(serial)) {
        serial += step;
        if (!isWeekend(serial) && !holidays.contains(serial)) days -= step;
    }
    return SerialOf(call, Day::fromSerial(serial));
}

// NOW and TODAY are volatile because their results depend on the clock and not on arguments.
constexpr xlsFunctionDef kFunctions[] = {
    {"DATE", kFunctionDate, 3, 3, "V", Date},
    {"DATEDIF", 351, 3, 3, "V", DateDif},
    {"DATEVALUE", 140, 1, 1, "V", FromText<false>},
    {"DAY", 67, 1, 1, "V", PartOf<&xlsDateTime::day>},
    {"DAYS360", 220, 2, 3, "V", Days360},
    {"HOUR", 71, 1, 1, "V", PartOf<&xlsDateTime::hour>},
    {"MINUTE", 72, 1, 1, "V", PartOf<&xlsDateTime::minute>},
    {"MONTH", 68, 1, 1, "V", PartOf<&xlsDateTime::month>},
    {"NOW", kFunctionNow, 0, 0, "", Now, xlsFunctionDef::kVolatile},
    {"SECOND", 73, 1, 1, "V", PartOf<&xlsDateTime::second>},
    {"TIME", kFunctionTime, 3, 3, "V", OfNumbers<Time>},
    {"TIMEVALUE", 141, 1, 1, "V", FromText<true>},
    {"TODAY", kFunctionToday, 0, 0, "", Today, xlsFunctionDef::kVolatile},
    {"WEEKDAY", 70, 1, 2, "V", Weekday},
    {"YEAR", 69, 1, 1, "V", PartOf<&xlsDateTime::year>},
    {"EDATE", kUserFunction, 2, 2, "V", AddMonths<false>},
    {"EOMONTH", kUserFunction, 2, 2, "V", AddMonths<true>},
    {"NETWORKDAYS", kUserFunction, 2, 3, "VVR", NetWorkDays},
    {"WEEKNUM", kUserFunction, 1, 2, "V", WeekNum},
    {"WORKDAY", kUserFunction, 2, 3, "VVR", WorkDay},
    {"YEARFRAC", kUserFunction, 2, 3, "V", YearFrac},
};

}  // namespace

FunctionTable DateFunctions() { return kFunctions; }

}  // namespace kx::sheet
