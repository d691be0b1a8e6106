// Bonds that pay coupons: their dates, prices, yields and durations. Prices are for a face value of 100.
#include <cmath>

#include "engine/sheet/functions/finance/day_count.h"
#include "engine/sheet/functions/finance/find_rate.h"
#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// Turns the arguments of a coupon bond into a schedule, a series of payments and finally a price,
// yield, duration or coupon figure. Most entry points first build a Holding, which finds the
// coupon period around settlement; the pricing ones then read Terms and either discount Payments
// or search for the yield that matches a price. These constructors record failures on the call and
// carry on, so the pricing functions test call.failed() before they compute. A bond with an odd
// last period has one payment left and is solved directly. Accrued interest needs only a schedule
// and two days.
constexpr double kFaceValue = 100;

// The first two arguments of all these functions, and the schedule that ends at maturity.
struct Holding {
    Holding(FunctionCall& call, size_t frequencyIndex)
        : settlement(DayAt(call, 0)), schedule(ScheduleAt(call, frequencyIndex, DayAt(call, 1))) {
        const std::optional<CouponPeriod> found = schedule.periodAt(settlement);
        // The anchor is the maturity day here, and settlement must lie strictly before it. After a
        // failure the period below is a default one, so its values mean nothing until the call has
        // been checked.
        call.require(found && settlement < schedule.anchor);
        period = found.value_or(CouponPeriod());
    }

    Day settlement;
    CouponSchedule schedule;
    CouponPeriod period;
};

// The member to return is a template argument, so one body serves figures of different types. The
// 2 is the position of the frequency, right after the two days.
template <auto kMember>
xlsEvaluator CouponFigure(FunctionCall& call) {
    return Holding(call, 2).period.*kMember;
}

template <Day CouponPeriod::*kMember>
xlsEvaluator CouponDate(FunctionCall& call) {
    return SerialOf(call, Holding(call, 2).period.*kMember);
}

// The three arguments that are in front of the frequency.
struct Terms {
    // Price and yield share one argument position. This says which of them was given; the other is
    // what gets computed.
    enum Given { kYield, kPrice };

    // The coupon is stored as money per period: a rate of 0.06 paid twice a year gives 100 * 0.06
    // / 2 = 3.
    Terms(FunctionCall& call, size_t first, const CouponSchedule& schedule, Given given)
        : coupon(kFaceValue * call.number(first) / schedule.frequency),
          known(call.number(first + 1)),
          redemption(call.number(first + 2)) {
        // A yield of 0 is allowed, but a price has to be positive.
        call.require(coupon >= 0 && redemption > 0 && (given == kYield ? known >= 0 : known > 0));
    }

    double coupon;
    double known;  // the yield or the price
    double redemption;
};

// The payments to the buyer. Times are counted in periods from settlement.
struct Payments {
    // Each payment times `weight` of its time, discounted at a yield for one period.
    template <typename Weight>
    double discounted(double yield, Weight weight) const {
        double sum = 0;
        for (int32_t i = 0; i < count; ++i) {
            // Both conditions hold when count is 1, so a lone payment carries the first coupon and
            // the redemption. With firstTime 0.5, count 2, coupons of 3 and redemption 100, the
            // payments are 3 at 0.5 and 103 at 1.5.
            const double amount = (i == 0 ? firstCoupon : coupon) + (i == count - 1 ? redemption : 0);
            sum += weight(firstTime + i) * amount / std::pow(1 + yield, firstTime + i);
        }
        return sum;
    }
    double value(double yield) const {
        return discounted(yield, [](double) { return 1; });
    }

    // Below 1 for a regular bond that is settled within a period, but it can exceed 1 where the
    // first coupon period is long.
    double firstTime;
    int32_t count;
    double firstCoupon;
    double coupon;
    double redemption;
};

// `accrued` is the seller's part of the next coupon.
double priceOrYield(const Payments& payments, double accrued, int32_t frequency, double known,
                    Terms::Given given) {
    constexpr double kGuess = 0.05;
    if (given == Terms::kYield) return payments.value(known / frequency) - accrued;
    // The search runs on the yield per period, so the guess is divided by the frequency and the
    // result multiplied by it. The accrued part is subtracted because the quoted price excludes
    // it, while the discounted payments include it.
    return frequency * FindRate([&](double yield) { return payments.value(yield) - accrued - known; },
                                kGuess / frequency);
}

template <Terms::Given kGiven>
xlsEvaluator RegularBond(FunctionCall& call) {
    const Holding bond(call, 5);
    const Terms terms(call, 2, bond.schedule, kGiven);
    if (call.failed()) return {};
    const CouponPeriod& period = bond.period;
    // Accrued interest grows linearly within the period: a coupon of 3 after 60 of 180 days gives
    // 1.
    return priceOrYield(
        {period.fractionLeft(), period.couponsLeft, terms.coupon, terms.coupon, terms.redemption},
        terms.coupon * period.daysGone / period.days, bond.schedule.frequency, terms.known, kGiven);
}

// The first coupon pays for the time since the issue, which is shorter or longer than a period.
template <Terms::Given kGiven>
xlsEvaluator OddFirstBond(FunctionCall& call) {
    const Holding bond(call, 7);
    const Day issue = DayAt(call, 2);
    // Two schedules meet at the first coupon day: this one ends there and measures the odd period,
    // while the one in bond ends at maturity and counts the regular coupons after it.
    const CouponSchedule odd = ScheduleAt(call, 7, DayAt(call, 3));
    const Terms terms(call, 4, odd, kGiven);
    const std::optional<CouponPeriod> now = odd.periodAt(bond.settlement);
    const std::optional<CouponPeriod> regular = bond.schedule.periodAt(odd.anchor);
    call.require(now && regular && issue <= bond.settlement && bond.settlement < odd.anchor &&
                 odd.anchor < bond.schedule.anchor);
    if (call.failed()) return {};

    // The first coupon may be several nominal periods away. At 1.5 periods couponsLeft is 2 and
    // fractionLeft 0.5, so the time is 2 - 1 + 0.5. The added 1 in the count is the odd coupon
    // itself, which the regular schedule does not count from its own day.
    const Payments payments{now->couponsLeft - 1 + now->fractionLeft(), regular->couponsLeft + 1,
                            terms.coupon * odd.periodsBetween(issue, odd.anchor), terms.coupon,
                            terms.redemption};
    return priceOrYield(payments, terms.coupon * odd.periodsBetween(issue, bond.settlement), odd.frequency,
                        terms.known, kGiven);
}

// One payment is left, and it is discounted at simple interest.
template <Terms::Given kGiven>
xlsEvaluator OddLastPeriod(FunctionCall& call) {
    const Holding bond(call, 6);
    const Day lastCoupon = DayAt(call, 2);
    const CouponSchedule& schedule = bond.schedule;
    const Terms terms(call, 3, schedule, kGiven);
    if (call.failed() || lastCoupon > bond.settlement) return CellError::Num;

    const double payment =
        terms.redemption + terms.coupon * schedule.periodsBetween(lastCoupon, schedule.anchor);
    const double accrued = terms.coupon * schedule.periodsBetween(lastCoupon, bond.settlement);
    const double years = schedule.periodsBetween(bond.settlement, schedule.anchor) / schedule.frequency;
    // The two formulas are inverses, so no search is needed. A payment of 103 in half a year at
    // 0.06 with 1 accrued costs 103 / 1.03 - 1 = 99, and (103 / 100 - 1) / 0.5 returns 0.06.
    if (kGiven == Terms::kYield) return payment / (1 + years * terms.known) - accrued;
    return (payment / (terms.known + accrued) - 1) / years;
}

template <bool kModified>
xlsEvaluator Duration(FunctionCall& call) {
    const Holding bond(call, 4);
    const int32_t frequency = bond.schedule.frequency;
    const double coupon = kFaceValue * call.number(2) / frequency;
    const double yield = call.number(3) / frequency;
    if (call.failed() || coupon < 0 || yield < 0) return CellError::Num;

    const Payments payments{bond.period.fractionLeft(), bond.period.couponsLeft, coupon, coupon, kFaceValue};
    // The average time of the payments, weighted by their present values. It comes out in periods,
    // and the last division turns it into years.
    const double years = payments.discounted(yield, std::identity()) / payments.value(yield) / frequency;
    // The yield is already per period here, so the modified duration divides by the growth of one
    // period, not of one year.
    return kModified ? years / (1 + yield) : years;
}

xlsEvaluator AccrInt(FunctionCall& call) {
    constexpr double kUsualPar = 1000;
    const Day issue = DayAt(call, 0);
    // The schedule is anchored at argument 1, not at settlement, and serves just to measure the
    // time between the other two days in periods.
    const CouponSchedule schedule = ScheduleAt(call, 5, DayAt(call, 1));
    const Day settlement = DayAt(call, 2);
    const double rate = call.number(3);
    const double par = call.number(4, kUsualPar);
    if (call.failed() || settlement <= issue || rate <= 0 || par <= 0) return CellError::Num;
    // With par 1000, rate 0.06, frequency 2 and 1.5 periods this is 1000 * 0.06 * 1.5 / 2 = 45.
    return par * rate * schedule.periodsBetween(issue, settlement) / schedule.frequency;
}

// The template argument names the input, not the result: the price functions take kYield and the
// yield functions kPrice.
constexpr xlsFunctionDef kFunctions[] = {
    {"ACCRINT", kUserFunction, 6, 7, "V", AccrInt},
    {"COUPDAYBS", kUserFunction, 3, 4, "V", CouponFigure<&CouponPeriod::daysGone>},
    {"COUPDAYS", kUserFunction, 3, 4, "V", CouponFigure<&CouponPeriod::days>},
    {"COUPDAYSNC", kUserFunction, 3, 4, "V", CouponFigure<&CouponPeriod::daysLeft>},
    {"COUPNCD", kUserFunction, 3, 4, "V", CouponDate<&CouponPeriod::next>},
    {"COUPNUM", kUserFunction, 3, 4, "V", CouponFigure<&CouponPeriod::couponsLeft>},
    {"COUPPCD", kUserFunction, 3, 4, "V", CouponDate<&CouponPeriod::previous>},
    {"DURATION", kUserFunction, 5, 6, "V", Duration<false>},
    {"MDURATION", kUserFunction, 5, 6, "V", Duration<true>},
    {"ODDFPRICE", kUserFunction, 8, 9, "V", OddFirstBond<Terms::kYield>},
    {"ODDFYIELD", kUserFunction, 8, 9, "V", OddFirstBond<Terms::kPrice>},
    {"ODDLPRICE", kUserFunction, 7, 8, "V", OddLastPeriod<Terms::kYield>},
    {"ODDLYIELD", kUserFunction, 7, 8, "V", OddLastPeriod<Terms::kPrice>},
    {"PRICE", kUserFunction, 6, 7, "V", RegularBond<Terms::kYield>},
    {"YIELD", kUserFunction, 6, 7, "V", RegularBond<Terms::kPrice>},
};

}  // namespace

FunctionTable BondFunctions() { return kFunctions; }

}  // namespace kx::sheet
