// Calendar arithmetic for the date and bond functions: days between dates as banks count them, and coupon
// dates.
#pragma once

#include <compare>
#include <optional>

#include "engine/sheet/formula/function_call.h"

namespace kx::sheet {

// A day from serial 0 to the end of 9999. The serial counts from 1900, whatever the workbook does.
struct Day {
    static std::optional<Day> fromSerial(double serial);
    // The day stays within the month that comes out; with `toMonthEnd` it is the last.
    std::optional<Day> plusMonths(int64_t months, bool toMonthEnd) const;
    bool isMonthEnd() const;
    int32_t monthsSince(const Day& earlier) const {
        return (year - earlier.year) * 12 + month - earlier.month;
    }

    friend int32_t operator-(const Day& a, const Day& b) { return a.serial - b.serial; }
    friend auto operator<=>(const Day&, const Day&) = default;

    int32_t serial = 0;
    int32_t year = 1900;
    int32_t month = 1;
    int32_t day = 0;
};

// Days of the month and of the year, numbered as the functions' argument.
enum class Basis { Us30By360, ActualByActual, ActualBy360, ActualBy365, European30By360 };

int32_t xlsDays360(const Day& from, const Day& to, bool european);
// In either order.
double YearFraction(Day from, Day to, Basis basis);

// The time from one coupon to the next, seen from a day within it.
struct CouponPeriod {
    double fractionLeft() const { return daysLeft / days; }

    Day previous;
    Day next;
    int32_t couponsLeft = 0;  // up to the anchor, that one included
    double days = 1;
    double daysGone = 0;
    double daysLeft = 0;
};

// Coupons fall on the anchor and at equal steps of months from it; on the last day of their months if it
// does.
struct CouponSchedule {
    // Nothing when the period reaches beyond the calendar.
    std::optional<CouponPeriod> periodAt(const Day& day) const;
    // How many periods lie between two days; NaN beyond the calendar.
    double periodsBetween(Day from, const Day& to) const;

    Day anchor;
    int32_t frequency = 1;
    Basis basis = Basis::Us30By360;
};

// ---- Arguments. One that is out of its range fails the call with #NUM! and reads as a valid one.

Day DayAt(FunctionCall& call, size_t index);
Basis BasisAt(FunctionCall& call, size_t index);
// The frequency is at the index, and the basis behind it.
CouponSchedule ScheduleAt(FunctionCall& call, size_t index, const Day& anchor);
// In the workbook's date system; #NUM! without a day, or for one that it does not have.
xlsOperand SerialOf(const FunctionCall& call, const std::optional<Day>& day);

}  // namespace kx::sheet
