// Dates and times as serial numbers: a count of days whose fraction is the time of day.
#pragma once

#include <cstdint>
#include <optional>

namespace kx::sheet {

class xlsString;

enum class DateSystem : uint8_t {
    from1900,  // day 1 is 1 January 1900, and day 60 the non-existent 29 February
    from1904,  // day 0 is 1 January 1904
};

// Added to a serial of this system to get one of the 1900 system.
constexpr int32_t DayOffset(DateSystem system) { return system == DateSystem::from1904 ? 1462 : 0; }

// The form in which a value was typed, from which its cell gets a number format.
enum class InputKind : uint8_t {
    plain = 0,
    currency = 1,
    currencyWithDecimals = 2,
    thousands = 3,
    thousandsWithDecimals = 4,
    percent = 5,
    fraction = 6,
    scientific = 7,
    date = 8,
    hourMinuteAmPm = 9,
    dayMonthNameYear = 10,
    dayMonthName = 11,
    monthNameYear = 12,
    hourMinuteSecondAmPm = 13,
    hourMinute = 14,
    hourMinuteSecond = 15,
    dateAndTime = 16,
    monthNameDayYear = 17,
    monthDay = 18,
    monthYear = 19,
    timestamp = 20,
    percentWithDecimals = 21,
    duration = 22,  // a time of 24 hours and more
};
int BuiltInFormatOfInputKind(InputKind kind);

struct xlsDateTime {
    static constexpr double kSerialLimit = 2958466;  // the day after 31 December 9999

    int32_t year = 0;
    int32_t month = 0;  // 1 to 12
    int32_t day = 0;
    int32_t weekday = 0;  // 1 is Sunday
    int32_t hour = 0;     // from text also 24 and more
    int32_t minute = 0;
    int32_t second = 0;
    int32_t subSecond = 0;  // milliseconds; from fromSerial in units of the last digit asked for
    int32_t days = 0;       // from fromSerial: the whole days of the serial after rounding

    static bool isLeapYear(int year);  // 1900 is one
    static int daysInMonth(int month, int year);
    static bool isValidSerial(double serial, DateSystem system = DateSystem::from1900) {
        return serial >= 0 && serial + DayOffset(system) < kSerialLimit;
    }

    // Rounded to whole seconds, or to 1 to 3 digits behind them. Nothing for an invalid serial.
    static std::optional<xlsDateTime> fromSerial(double serial, DateSystem system = DateSystem::from1900,
                                                 int subSecondDigits = 0);
    static xlsDateTime now();

    // Years below 100 count from 1900; months and days beyond their range carry. Nothing where no valid
    // serial comes out.
    std::optional<double> dateToSerial(DateSystem system = DateSystem::from1900) const;
    std::optional<double> timeToSerial() const;
    // Only the time when year, month and day are 0.
    std::optional<double> toSerial(DateSystem system = DateSystem::from1900) const;

    int dayOfYear() const;
    int hour12() const { return (hour + 11) % 12 + 1; }
    int64_t elapsedHours() const { return int64_t{days} * 24 + hour; }
    int64_t elapsedMinutes() const { return elapsedHours() * 60 + minute; }
    int64_t elapsedSeconds() const { return elapsedMinutes() * 60 + second; }
};

struct TypedDateTime {
    xlsDateTime value;
    InputKind kind = InputKind::date;
};
// Parses the rest of the text as a date, a time or both. A date without a year is in the current one.
std::optional<TypedDateTime> parseDateTime(xlsString& text);

}  // namespace kx::sheet
