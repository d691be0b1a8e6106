// Converts between serial days and the bounds of a date axis, which are days, months or years since the start
// of 1900 ([MS-XLS] 2.4.9).
#pragma once

#include <chrono>

#include "engine/sheet/chart/model/chart_types.h"

namespace kx::xls {

inline constexpr std::chrono::sys_days kSerialDayZero = std::chrono::year(1899) / 12 / 30;

constexpr int32_t DayOfDateUnits(uint16_t count, chart::DateUnit unit) {
    using namespace std::chrono;
    if (unit == chart::DateUnit::days) return count;
    const months later(unit == chart::DateUnit::months ? count : 12 * std::min(int32_t{count}, 8099));
    return static_cast<int32_t>((sys_days(year(1900) / 1 / 1 + later) - kSerialDayZero).count());
}

constexpr uint16_t DateUnitsOfDay(int32_t day, chart::DateUnit unit) {
    using namespace std::chrono;
    const year_month_day date = kSerialDayZero + days(day);
    const int32_t wholeYears = int32_t{date.year()} - 1900;
    const int32_t count = unit == chart::DateUnit::days ? day
                          : unit == chart::DateUnit::years
                              ? wholeYears
                              : 12 * wholeYears + static_cast<int32_t>(unsigned{date.month()}) - 1;
    return static_cast<uint16_t>(std::clamp(count, 0, UINT16_MAX));
}

}  // namespace kx::xls
