/*
 * Turns date serials into calendar days and measures the time between them for interest and coupon
 * calculations. The argument readers at the end shift a workbook's serial to the 1900 count on the
 * way in, and the result is shifted back on the way out, so the arithmetic between them works on
 * one numbering. Coupon dates are not stored: a schedule derives them from its anchor in whole
 * months, finds the period around a day and adds up fractions of periods for longer spans. A date
 * beyond the calendar travels as an empty optional and ends as NaN or #NUM!.
 */
#include "engine/sheet/functions/finance/day_count.h"

#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/date_time.h"

namespace kx::sheet {
namespace {

constexpr int32_t kFebruary = 2;

int32_t daysInYear(int32_t year) { return xlsDateTime::isLeapYear(year) ? 366 : 365; }

bool countsThirtyDays(Basis basis) { return basis == Basis::Us30By360 || basis == Basis::European30By360; }

// Serial 0 is the last day of 1899.
int32_t monthIndexOf(const Day& day) { return day.year * 12 + day.month - 1 - (day.day == 0); }

// Up to a year: 366 within a leap year or around a 29 February. Beyond: the mean of all years touched.
double actualYearLength(const Day& from, const Day& to) {
    const bool isWithinAYear =
        std::tuple(to.year - 1, to.month, to.day) <= std::tuple(from.year, from.month, from.day);
    // Two days in the same year skip this branch, since the mean below is then that year's own
    // length. From 1 March 2023 to 1 March 2024 the leap day is reached, which gives 366.
    if (from.year != to.year && isWithinAYear) {
        const bool reachesLeapDay = std::pair(to.month, to.day) >= std::pair(kFebruary, 29);
        return std::max(from.month <= kFebruary ? daysInYear(from.year) : 365,
                        reachesLeapDay ? daysInYear(to.year) : 365);
    }
    double days = 0;
    for (int32_t year = from.year; year <= to.year; ++year) days += daysInYear(year);
    return days / (to.year + 1 - from.year);
}

}  // namespace

std::optional<Day> Day::fromSerial(double serial) {
    const std::optional<xlsDateTime> date = xlsDateTime::fromSerial(std::floor(serial));
    if (!date) return std::nullopt;
    return Day{static_cast<int32_t>(serial), date->year, date->month, date->day};
}

std::optional<Day> Day::plusMonths(int64_t months, bool toMonthEnd) const {
    // Serial 0 has month index 22799, December 1899, so one month more gives 22800 and, as its day
    // is 0, 31 January 1900.
    const int64_t index = monthIndexOf(*this) + months;
    if (index < 1900 * 12 || index >= 10000 * 12) return std::nullopt;
    xlsDateTime date{.year = static_cast<int32_t>(index / 12), .month = static_cast<int32_t>(index % 12) + 1};
    const int32_t lastDay = xlsDateTime::daysInMonth(date.month, date.year);
    date.day = toMonthEnd || day == 0 ? lastDay : std::min(day, lastDay);
    return Day{static_cast<int32_t>(date.dateToSerial().value()), date.year, date.month, date.day};
}

bool Day::isMonthEnd() const { return day == xlsDateTime::daysInMonth(month, year); }

int32_t xlsDays360(const Day& from, const Day& to, bool european) {
    // From 28 February to 31 March 2023 the US rule makes both days 30 and counts 30; the European
    // one keeps the 28 and counts 32.
    const int32_t fromDay = !european && from.isMonthEnd() ? 30 : std::min(from.day, 30);
    const int32_t toDay = european || fromDay == 30 ? std::min(to.day, 30) : to.day;
    return to.monthsSince(from) * 30 + toDay - fromDay;
}

double YearFraction(Day from, Day to, Basis basis) {
    if (from > to) std::swap(from, to);
    if (basis == Basis::ActualByActual) return (to - from) / actualYearLength(from, to);
    if (!countsThirtyDays(basis)) return (to - from) / (basis == Basis::ActualBy360 ? 360.0 : 365.0);

    const auto endsFebruary = [](const Day& day) { return day.month == kFebruary && day.isMonthEnd(); };
    // Without this case, 28 February 2022 to 28 February 2023 would count 360 + 28 - 30 = 358 days
    // instead of a full year.
    if (basis == Basis::Us30By360 && endsFebruary(from) && endsFebruary(to)) return to.year - from.year;
    return xlsDays360(from, to, basis == Basis::European30By360) / 360.0;
}

std::optional<CouponPeriod> CouponSchedule::periodAt(const Day& day) const {
    const int32_t step = 12 / frequency;
    const auto couponBefore = [&](int32_t count) {
        // Counted from the anchor each time, not from the neighbouring coupon: an anchor on 30
        // August gives 28 February, and stepping on from there would lose the 30.
        return anchor.plusMonths(-count * step, anchor.isMonthEnd());
    };
    int32_t count = (monthIndexOf(anchor) - monthIndexOf(day)) / step;
    std::optional<Day> previous = couponBefore(count);
    // The month count ignores days, so the first try can be one coupon late. For a half-yearly
    // anchor of 15 November 2025 and the day 20 June 2024, 17 / 6 = 2 gives 15 November 2024, and
    // count 3 gives 15 May. An empty optional compares below any day and falls through to the
    // check.
    if (previous > day) previous = couponBefore(++count);
    const std::optional<Day> next = couponBefore(count - 1);
    if (!previous || !next) return std::nullopt;

    CouponPeriod period{*previous, *next, count};
    period.days = basis == Basis::ActualByActual ? *next - *previous
                                                 : (basis == Basis::ActualBy365 ? 365.0 : 360.0) / frequency;
    period.daysGone = day - *previous;
    period.daysLeft = *next - day;
    if (countsThirtyDays(basis)) {
        const bool countsThe31st = basis == Basis::Us30By360 && frequency == 1 && anchor.month == kFebruary &&
                                   anchor.day >= 28 && day.day == 31;
        // On a coupon date of 28 February the US count is 28 - 30 = -2, hence the lower limit of
        // 0.
        period.daysGone =
            std::max(xlsDays360(*previous, day, basis == Basis::European30By360) + countsThe31st, 0);
        period.daysLeft = period.days - period.daysGone;
    }
    return period;
}

double CouponSchedule::periodsBetween(Day from, const Day& to) const {
    double periods = 0;
    // Each pass ends on a later coupon, so the loop may overshoot `to`; the part of its period
    // after `to` is taken off below. With 0.4 of the first period left, two whole ones and 0.7
    // left at `to`, the result is 0.4 + 2 - 0.7 = 1.7.
    while (from < to) {
        const std::optional<CouponPeriod> period = periodAt(from);
        if (!period) return kOutOfDomain;
        periods += period->fractionLeft();
        from = period->next;
    }
    if (from == to) return periods;
    const std::optional<CouponPeriod> last = periodAt(to);
    return last ? periods - last->fractionLeft() : kOutOfDomain;
}

Day DayAt(FunctionCall& call, size_t index) {
    const double serial = call.number(index);
    // The sign is tested before the offset is added, or the shift could turn a negative argument
    // into a valid day.
    const std::optional<Day> day =
        serial < 0 ? std::nullopt : Day::fromSerial(serial + DayOffset(call.workbook().dateSystem));
    call.require(day.has_value());
    return day.value_or(Day());
}

Basis BasisAt(FunctionCall& call, size_t index) {
    const auto basis = static_cast<Basis>(call.integer(index));
    const bool isKnown = basis >= Basis::Us30By360 && basis <= Basis::European30By360;
    call.require(isKnown);
    return isKnown ? basis : Basis::Us30By360;
}

CouponSchedule ScheduleAt(FunctionCall& call, size_t index, const Day& anchor) {
    const int32_t frequency = call.integer(index);
    const bool isKnown = frequency == 1 || frequency == 2 || frequency == 4;
    call.require(isKnown);
    // The substitute 1 keeps `12 / frequency` in periodAt from dividing by zero after a failed
    // argument.
    return {anchor, isKnown ? frequency : 1, BasisAt(call, index + 1)};
}

xlsOperand SerialOf(const FunctionCall& call, const std::optional<Day>& day) {
    const int32_t offset = DayOffset(call.workbook().dateSystem);
    return day && day->serial >= offset ? xlsOperand(day->serial - offset) : xlsOperand(CellError::Num);
}

}  // namespace kx::sheet
