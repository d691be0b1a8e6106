/*
 * Converts between serial numbers and calendar fields. Both directions pass through serials of the
 * 1900 system: fromSerial adds DayOffset before SetDate splits the day, and dateToSerial subtracts
 * it at the end. The calendar arithmetic comes from std::chrono and is corrected for the days up
 * to the phantom 29 February 1900. Input outside the valid range gives nullopt.
 */
#include "engine/sheet/text/date_time.h"

#include <chrono>
#include <cmath>

#include "engine/common/platform.h"

namespace kx::sheet {

namespace {

namespace calendar = std::chrono;

constexpr int32_t kFirstYear = 1900;
constexpr int32_t kLastYear = 9999;
constexpr int32_t kMillisecondsPerDay = 86400000;
// The serial of the non-existent 29 February 1900. Only later days agree with the calendar.
constexpr int32_t kPhantomLeapDay = 60;
// Counted from here, 1 March 1900 is 61, as in the serials. Earlier days come out one too high, 1
// January 1900 as 2, so SerialOfFirstDay takes one off.
constexpr calendar::sys_days kEpoch = calendar::year(1899) / calendar::December / 30;

int32_t SerialOfFirstDay(int32_t year, int32_t month) {
    auto days = static_cast<int32_t>((calendar::sys_days(calendar::year(year) / month / 1) - kEpoch).count());
    return days > kPhantomLeapDay ? days : days - 1;
}

void SetDate(xlsDateTime& time, int32_t serial) {
    // Serial 1 gives 1, a Sunday. The phantom day takes up a weekday too, so the names agree with
    // the real calendar only from serial 61 on.
    time.weekday = (serial + 6) % 7 + 1;
    // These two months are split by hand because std::chrono has no such 29 February. Serial 0
    // becomes day 0 of January 1900.
    if (serial <= kPhantomLeapDay) {
        time.year = kFirstYear;
        time.month = serial > 31 ? 2 : 1;
        time.day = serial > 31 ? serial - 31 : serial;
        return;
    }
    calendar::year_month_day date(kEpoch + calendar::days(serial));
    time.year = static_cast<int>(date.year());
    time.month = static_cast<unsigned>(date.month());
    time.day = static_cast<unsigned>(date.day());
}

std::optional<double> IfValid(double serial, DateSystem system) {
    return xlsDateTime::isValidSerial(serial, system) ? std::optional(serial) : std::nullopt;
}

}  // namespace

int BuiltInFormatOfInputKind(InputKind kind) {
    // Indexed by the value of InputKind, so both must keep the same order: percent is 5 and gets
    // format 9, "0%".
    constexpr uint8_t kFormats[] = {0,  5,  7,  3,  4,  9,  13, 11, 14, 18, 15, 16,
                                    17, 19, 20, 21, 22, 15, 14, 14, 22, 10, 46};
    auto index = static_cast<size_t>(kind);
    return index < std::size(kFormats) ? kFormats[index] : 0;
}

bool xlsDateTime::isLeapYear(int year) {
    return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0 || year == kFirstYear);
}

int xlsDateTime::daysInMonth(int month, int year) {
    if (month == 2) return isLeapYear(year) ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

std::optional<xlsDateTime> xlsDateTime::fromSerial(double serial, DateSystem system, int subSecondDigits) {
    if (!isValidSerial(serial, system)) return std::nullopt;
    xlsDateTime time;
    time.days = static_cast<int32_t>(serial);
    int32_t unit = subSecondDigits <= 0 ? 1000 : subSecondDigits == 1 ? 100 : subSecondDigits == 2 ? 10 : 1;
    auto milliseconds = static_cast<int32_t>((serial - time.days) * kMillisecondsPerDay + 0.5);
    // Rounding can fill up the day, hence the carry below: 1.999999 is 86399914 ms after midnight,
    // rounds to 86400000, and becomes day 2 at 0:00:00.
    milliseconds = (milliseconds + unit / 2) / unit * unit;
    time.days += milliseconds / kMillisecondsPerDay;
    milliseconds %= kMillisecondsPerDay;

    time.hour = milliseconds / 3600000;
    time.minute = milliseconds / 60000 % 60;
    time.second = milliseconds / 1000 % 60;
    time.subSecond = milliseconds % 1000 / unit;
    SetDate(time, time.days + DayOffset(system));
    return time;
}

xlsDateTime xlsDateTime::now() {
    static constexpr xlsDateTime kWithoutClock{.year = 2010, .month = 6, .day = 26, .weekday = 7};
    DateTime local = LocalDateTime();
    if (local.year == 0) return kWithoutClock;
    return {local.year, local.month + 1, local.day,   local.weekday + 1,
            local.hour, local.minute,    local.second};
}

std::optional<double> xlsDateTime::dateToSerial(DateSystem system) const {
    int64_t fullYear = year >= 0 && year < 100 ? year + kFirstYear : year;
    if (fullYear < kFirstYear || fullYear > kLastYear) return std::nullopt;
    // Counting in months lets them carry: month 13 of 2020 is 24252, which is month 1 of 2021, and
    // month 0 is the December before.
    int64_t months = fullYear * 12 + month - 1;
    if (months < kFirstYear * 12 || months / 12 > kLastYear) return std::nullopt;
    double first = SerialOfFirstDay(static_cast<int32_t>(months / 12), static_cast<int32_t>(months % 12 + 1));
    return IfValid(first + day - 1 - DayOffset(system), system);
}

std::optional<double> xlsDateTime::timeToSerial() const {
    if (hour < 0 || minute < 0 || second < 0 || subSecond < 0) return std::nullopt;
    // The 60.0 makes the sum a double, so large hours do not overflow. 36 hours give 1.5.
    double milliseconds = ((hour * 60.0 + minute) * 60 + second) * 1000 + subSecond;
    return IfValid(milliseconds / kMillisecondsPerDay, DateSystem::from1900);
}

std::optional<double> xlsDateTime::toSerial(DateSystem system) const {
    std::optional<double> time = timeToSerial();
    if (!time || (year == 0 && month == 0 && day == 0)) return time;
    std::optional<double> date = dateToSerial(system);
    // Checked again because the time can push the sum past the end: 31 December 9999 with 24 hours
    // gives nothing.
    return date ? IfValid(*date + *time, system) : std::nullopt;
}

int xlsDateTime::dayOfYear() const {
    int count = day;
    for (int earlier = 1; earlier < month; ++earlier) count += daysInMonth(earlier, year);
    return count;
}

}  // namespace kx::sheet
