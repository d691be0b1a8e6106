/*
 * Converts between a date packed into 32 bits and its text form, with IsMoment refusing impossible
 * dates in both directions. 2020-02-03T04:05 is 0x07821905: year 120 from 1900, month 2, day 3,
 * hour 4, minute 5. Seconds are not stored, so they are written as 00 and ignored when read.
 */
#include "engine/office/doc/records/dttm.h"

#include <chrono>
#include <cstdio>

#include "engine/common/text/utf8.h"

namespace kx::doc {

namespace {

namespace calendar = std::chrono;

constexpr uint32_t kFirstYear = 1900;

// The parts of a DTTM, from the lowest bit on.
struct Part {
    int shift;
    int width;
};
constexpr Part kMinute{0, 6}, kHour{6, 5}, kDay{11, 5}, kMonth{16, 4}, kYear{20, 9};
constexpr uint32_t kLastYear = kFirstYear + (1 << kYear.width) - 1;

bool IsMoment(uint32_t year, uint32_t month, uint32_t day, uint32_t hour, uint32_t minute) {
    const calendar::year_month_day date{calendar::year(static_cast<int>(year)), calendar::month(month),
                                        calendar::day(day)};
    // A value of 0 fails here because its month and day are 0, which is why 0 can stand for no
    // date.
    return year >= kFirstYear && year <= kLastYear && date.ok() && hour < 24 && minute < 60;
}

}  // namespace

std::u16string DateOfDttm(uint32_t dttm) {
    const auto get = [&](Part part) { return dttm >> part.shift & ((1u << part.width) - 1); };
    const uint32_t year = kFirstYear + get(kYear), month = get(kMonth), day = get(kDay), hour = get(kHour),
                   minute = get(kMinute);
    if (!IsMoment(year, month, day, hour, minute)) return {};
    char text[40];
    std::snprintf(text, sizeof text, "%04u-%02u-%02uT%02u:%02u:00Z", year, month, day, hour, minute);
    return Utf8ToUtf16(text);
}

uint32_t DttmOfDate(std::u16string_view date) {
    unsigned year = 0, month = 0, day = 0, hour = 0, minute = 0;
    const int found =
        std::sscanf(Utf16ToUtf8(date).c_str(), "%4u-%2u-%2uT%2u:%2u", &year, &month, &day, &hour, &minute);
    // Three numbers are enough: a date without a time is taken as midnight.
    if (found < 3 || !IsMoment(year, month, day, hour, minute)) return 0;
    return (year - kFirstYear) << kYear.shift | month << kMonth.shift | day << kDay.shift |
           hour << kHour.shift | minute << kMinute.shift;
}

}  // namespace kx::doc
