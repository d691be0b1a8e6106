// The time value of money: loans and savings with equal payments, series of unequal ones, and rates.
// Money that goes out is negative.
#include <cmath>

#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/functions/finance/find_rate.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/text/date_time.h"

namespace kx::sheet {
namespace {

// Solves one balance equation for equal payments: the grown present value, the grown payments and
// the future value add up to 0. Future value, present value, payment and number of periods come
// from rearranging it, while the rate is searched for with FindRate. Splitting a payment into
// interest and principal uses the balance left after the previous payments. Unequal flows are
// discounted one by one, by period or by day, and their internal rates are the zeros of that
// present value.
constexpr double kUsualGuess = 0.1;

// ---- Equal payments. `early` is not 0 where they fall at the start of their periods.

double growthOver(double rate, double periods) { return std::pow(1 + rate, periods); }

// The growth minus 1, without loss of precision at small rates.
double interestOver(double rate, double periods) {
    // At a rate of 1e-17, 1 + rate rounds to 1 and growth - 1 would be 0. The expm1 form keeps
    // those digits, but needs a rate above -1 for its logarithm. From a growth of 2 on, the plain
    // subtraction loses nothing that matters.
    const double growth = growthOver(rate, periods);
    return rate > -1 && growth < 2 ? std::expm1(periods * std::log1p(rate)) : growth - 1;
}

// The final value of a payment of 1 in each period.
double annuityFactor(double rate, double periods, double early) {
    // At rate 0 the quotient would be 0 / 0, and its limit is the number of periods. Early
    // payments earn one more period of interest: two periods at 0.1 give 0.21 / 0.1 = 2.1, or 2.31
    // if early.
    return rate == 0 ? periods : interestOver(rate, periods) / rate * (early != 0 ? 1 + rate : 1);
}

double xlsFutureValue(double rate, double periods, double payment, double present, double early) {
    // The minus follows the sign rule for money: paying in 100 (present = -100) at 0.1 for two
    // periods returns +121.
    return -(present * growthOver(rate, periods) + payment * annuityFactor(rate, periods, early));
}

xlsOperand xlsPresentValue(double rate, double periods, double payment, double future, double early) {
    // The divisor is 0 at a rate of -1 over a positive number of periods, so the quotient is
    // formed with a check.
    return QuotientOrError(-(future + payment * annuityFactor(rate, periods, early)),
                           growthOver(rate, periods));
}

double xlsPayment(double rate, double periods, double present, double future, double early) {
    return -(present * growthOver(rate, periods) + future) / annuityFactor(rate, periods, early);
}

xlsOperand Pmt(double rate, double periods, double present, double future, double early) {
    // With no periods the annuity factor is 0, and xlsPayment divides by it unchecked. The
    // interest and principal functions need no such test, since their range checks imply at least
    // one period.
    if (periods == 0) return CellError::DivZero;
    return xlsPayment(rate, periods, present, future, early);
}

xlsOperand xlsPeriods(double rate, double payment, double present, double future, double early) {
    if (rate == 0) return QuotientOrError(-(present + future), payment);
    // Solving the balance equation for the growth gives the quotient below. A loan of 100 at 0.1
    // repaid with -57.619 has a perpetuity of -576.19, so the growth is 576.19 / 476.19 = 1.21 and
    // the result is ln 1.21 / ln 1.1 = 2.
    const double perpetuity = payment * (early != 0 ? 1 + rate : 1) / rate;
    return std::log((perpetuity - future) / (perpetuity + present)) / std::log1p(rate);
}

// The balance right after this number of payments.
double balanceAfter(double payments, double rate, double payment, double present, double early) {
    if (payments <= 0) return present;
    // With early payments the future value lies one period after the last payment; dividing by 1 +
    // rate moves it back to the moment right after that payment. The minus makes the remaining
    // debt of a loan positive.
    return -xlsFutureValue(rate, payments, payment, present, early) / (early != 0 ? 1 + rate : 1);
}

double xlsInterestPayment(double rate, double period, double periods, double present, double future,
                          double early) {
    if (period < 1 || period > periods) return kOutOfDomain;
    // An early first payment falls on the first day, before any interest has built up.
    if (early != 0 && period < 2) return 0;
    return -rate *
           balanceAfter(period - 1, rate, xlsPayment(rate, periods, present, future, early), present, early);
}

// Principal parts grow by the factor 1 + rate from period to period, so they come from one closed
// formula. A loan of 100 at 0.1 over two periods gives -47.62 and -52.38, which add up to -100.
double xlsPrincipalPayment(double rate, double period, double periods, double present, double future,
                           double early) {
    if (period < 1 || period > periods) return kOutOfDomain;
    if (early != 0 && period < 2) return xlsPayment(rate, periods, present, future, early);
    // Not as the payment less its interest: of a small rest, few digits would be right.
    return -(present + future) * growthOver(rate, period - 1) / annuityFactor(rate, periods, early);
}

double CumPrinc(double rate, double periods, double present, double first, double last, double early) {
    for (double* whole : {&periods, &first, &last, &early}) *whole = std::trunc(*whole);
    if (rate <= 0 || present <= 0 || first < 1 || last < first || last > periods ||
        (early != 0 && early != 1))
        return kOutOfDomain;
    const double payment = xlsPayment(rate, periods, present, 0, early);
    // The principal paid is the change in the balance, negative while a debt shrinks. Starting at
    // first = 1 asks for the balance after 0 payments, which is the present value.
    return balanceAfter(last, rate, payment, present, early) -
           balanceAfter(first - 1, rate, payment, present, early);
}

double CumIpmt(double rate, double periods, double present, double first, double last, double early) {
    // Truncates for itself because CumPrinc works on its own copies. The range check is left to
    // CumPrinc, whose kOutOfDomain has to survive the subtraction. For the first period of a loan
    // of 100 at 0.1 over two periods the result is -57.62 + 47.62 = -10.
    const double paid = xlsPayment(rate, std::trunc(periods), present, 0, std::trunc(early)) *
                        (std::trunc(last) - std::trunc(first) + 1);
    return paid - CumPrinc(rate, periods, present, first, last, early);
}

xlsEvaluator Rate(FunctionCall& call) {
    const double periods = call.number(0);
    const double payment = call.number(1);
    const double present = call.number(2);
    const double future = call.number(3);
    const double early = call.number(4);
    if (periods <= 0) return CellError::Num;
    return FindRate(
        [&](double rate) { return future - xlsFutureValue(rate, periods, payment, present, early); },
        call.number(5, kUsualGuess));
}

// ---- Unequal payments, one in each period

// At the time of the first.
double presentValueOf(std::span<const double> flows, double rate) {
    double value = 0;
    // Works back from the last flow, which needs one division per step and no powers. Flows of
    // -100, 60, 60 at 0.1 go 60, 114.55, 4.13. An empty series gives 0.
    for (size_t i = flows.size(); i-- > 0;) value = value / (1 + rate) + flows[i];
    return value;
}

bool changesSign(std::span<const double> flows) {
    // The empty test must come first, as min and max require an element. With flows of one sign,
    // no rate above -1 makes the present value zero.
    return !flows.empty() && std::ranges::min(flows) < 0 && std::ranges::max(flows) > 0;
}

xlsEvaluator xlsNetPresentValue(FunctionCall& call) {
    const double rate = call.number(0);
    // The first flow is taken to fall at the end of the first period, one period later than
    // presentValueOf assumes, hence the extra division.
    return QuotientOrError(presentValueOf(call.collectNumbers(1), rate), 1 + rate);
}

xlsEvaluator xlsInternalRate(FunctionCall& call) {
    const std::vector<double> flows = call.collectNumbers(0, 1);
    const double guess = call.number(1, kUsualGuess);
    if (!changesSign(flows)) return CellError::Num;
    return FindRate([&](double rate) { return presentValueOf(flows, rate); }, guess);
}

xlsEvaluator xlsModifiedInternalRate(FunctionCall& call) {
    const std::vector<double> flows = call.collectNumbers(0, 1);
    const double financeRate = call.number(1);
    const double reinvestmentRate = call.number(2);
    if (!changesSign(flows)) return CellError::DivZero;

    double spent = 0;   // at the start
    double earned = 0;  // at the end
    double period = 0;
    for (double flow : flows) {
        // Outflows are discounted to the start at one rate, while inflows are compounded to the
        // end at the other. The counter rises here, so after the loop it equals the number of
        // flows.
        spent -= std::min(flow, 0.0) / growthOver(financeRate, period++);
        earned = earned * (1 + reinvestmentRate) + std::max(flow, 0.0);
    }
    // The sign check guarantees at least two flows, so the exponent does not divide by 0. For
    // -100, 60, 60 reinvested at 0.1, earned is 126 and the result is sqrt(1.26) - 1, about
    // 0.1225.
    return std::pow(earned / spent, 1 / (period - 1)) - 1;
}

xlsEvaluator FvSchedule(FunctionCall& call) {
    double value = call.number(0);
    call.walkNumbers(1, 2, [&](double rate) { value *= 1 + rate; });
    return value;
}

// ---- Payments on given days

struct DatedFlows {
    // A payment without a day is left out.
    DatedFlows(FunctionCall& call, size_t firstArgument) {
        constexpr double kDaysPerYear = 365;
        const MatrixPtr values = call.toMatrix(firstArgument);
        const MatrixPtr dates = call.toMatrix(firstArgument + 1);
        // Amounts and days are matched by position, so both arguments must have the same number of
        // cells. The loop below ends as soon as the call has failed.
        call.require(values->values().size() == dates->values().size());
        double firstDay = 0;
        for (size_t i = 0; i < dates->values().size() && !call.failed(); ++i) {
            if (dates->values()[i].isEmpty()) continue;
            const xlsOperand amount = toNumber(values->values()[i], call.workbook());
            const xlsOperand date = toNumber(dates->values()[i], call.workbook());
            call.require(amount.isNumber() && date.isNumber(), CellError::Value);
            const double day = std::trunc(date.getValue());
            // The first payment that is kept sets day zero. Later ones may come in any order among
            // themselves, but not before it.
            if (amounts.empty()) firstDay = day;
            call.require(xlsDateTime::isValidSerial(day) && day >= firstDay);
            amounts.push_back(amount.getValue());
            // A year is a fixed number of days, leap years included, so a payment 730 days after
            // the first lies at 2.0.
            years.push_back((day - firstDay) / kDaysPerYear);
        }
    }

    double datedPresentValue(double rate) const {
        double value = 0;
        // The gaps between days are unequal, so the step-by-step division of presentValueOf does
        // not apply and each flow gets its own power.
        for (size_t i = 0; i < amounts.size(); ++i) value += amounts[i] / growthOver(rate, years[i]);
        return value;
    }

    std::vector<double> amounts;
    std::vector<double> years;
};

xlsEvaluator Xnpv(FunctionCall& call) { return DatedFlows(call, 1).datedPresentValue(call.number(0)); }

xlsEvaluator Xirr(FunctionCall& call) {
    const DatedFlows flows(call, 0);
    const double guess = call.number(2, kUsualGuess);
    if (call.failed() || !changesSign(flows.amounts)) return CellError::Num;
    return FindRate([&](double rate) { return flows.datedPresentValue(rate); }, guess);
}

// ---- Rates

double Effect(double nominal, double periods) {
    if (nominal <= 0 || periods < 1) return kOutOfDomain;
    // Compounds the rate of one part of the year: 0.12 in 12 parts gives 1.01^12 - 1, about
    // 0.1268.
    return interestOver(nominal / std::trunc(periods), std::trunc(periods));
}

double Nominal(double effective, double periods) {
    if (effective <= 0 || periods < 1) return kOutOfDomain;
    // The inverse of Effect: the fractional exponent takes the growth of a year back to that of
    // one part, which is then multiplied by the number of parts.
    return interestOver(effective, 1 / std::trunc(periods)) * std::trunc(periods);
}

// For a loan that is paid back in equal parts. The first payment is that of period 0.
double InterestOfEvenPayments(double rate, double period, double periods, double presentValue) {
    // The debt falls in a straight line, so interest is due on the share not yet repaid. For 1200
    // at 0.01 over 12 periods, period 3 gives 12 * (0.25 - 1) = -9.
    return presentValue * rate * (period / periods - 1);
}

// PMT is bound to Pmt, not to xlsPayment, so that worksheet calls get the test for zero periods.
constexpr xlsFunctionDef kFunctions[] = {
    {"FV", 57, 3, 5, "V", OfNumbers<xlsFutureValue>},
    {"IPMT", 167, 4, 6, "V", OfNumbers<xlsInterestPayment>},
    {"IRR", 62, 1, 2, "FV", xlsInternalRate},
    {"ISPMT", 350, 4, 4, "V", OfNumbers<InterestOfEvenPayments>},
    {"MIRR", 61, 3, 3, "FV", xlsModifiedInternalRate},
    {"NPER", 58, 3, 5, "V", OfNumbers<xlsPeriods>},
    {"NPV", 11, 1, kMostArguments, "VR", xlsNetPresentValue},
    {"PMT", 59, 3, 5, "V", OfNumbers<Pmt>},
    {"PPMT", 168, 4, 6, "V", OfNumbers<xlsPrincipalPayment>},
    {"PV", 56, 3, 5, "V", OfNumbers<xlsPresentValue>},
    {"RATE", 60, 3, 6, "V", Rate},
    {"CUMIPMT", kUserFunction, 6, 6, "V", OfNumbers<CumIpmt>},
    {"CUMPRINC", kUserFunction, 6, 6, "V", OfNumbers<CumPrinc>},
    {"EFFECT", kUserFunction, 2, 2, "V", OfNumbers<Effect>},
    {"FVSCHEDULE", kUserFunction, 2, 2, "VR", FvSchedule},
    {"NOMINAL", kUserFunction, 2, 2, "V", OfNumbers<Nominal>},
    {"XIRR", kUserFunction, 2, 3, "RRV", Xirr},
    {"XNPV", kUserFunction, 3, 3, "VR", Xnpv},
};

}  // namespace

FunctionTable CashFlowFunctions() { return kFunctions; }

}  // namespace kx::sheet
