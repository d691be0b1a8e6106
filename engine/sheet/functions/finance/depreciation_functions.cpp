// How the cost of an asset is written off over its life.
#include <cmath>

#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/functions/finance/day_count.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/text/date_time.h"

namespace kx::sheet {
namespace {

// For the methods that go through the periods one by one.
constexpr double kMostPeriods = 1e6;
constexpr double kMonthsPerYear = 12;

xlsOperand Sln(double cost, double salvage, double life) { return QuotientOrError(cost - salvage, life); }

double Syd(double cost, double salvage, double life, double period) {
    if (period <= 0 || period > life || salvage < 0) return kOutOfDomain;
    // The divisor is the sum 1 + 2 + ... + life. For cost 1000, salvage 100 and life 4, period 1
    // takes 900 * 4 / 10 = 360.
    return (cost - salvage) * (life - period + 1) / (life * (life + 1) / 2);
}

xlsEvaluator Db(FunctionCall& call) {
    const double cost = call.number(0);
    const double salvage = call.number(1);
    const double life = call.number(2);
    const double period = call.integer(3);
    const double firstYear = call.integer(4, 12) / kMonthsPerYear;
    if (cost < 0 || salvage < 0 || life <= 0 || firstYear <= 0 || firstYear > 1) return CellError::Num;
    // A first year of fewer than 12 months pushes the remainder into one more period: life 5 with
    // 7 months allows period 6.
    if (period < 1 || period > life + (firstYear < 1)) return CellError::Num;
    // Has to come before the rate, which divides by the cost.
    if (cost == 0) return 0;

    // The rate is rounded before use, and the amounts depend on it: cost 1000, salvage 100 and
    // life 5 give 0.369.
    const double rate = roundToDecimals(1 - std::pow(salvage / cost, 1 / life), 3);
    const double first = cost * rate * firstYear;
    if (period == 1) return first;
    // Period 2 is the first to see the full rate on what the first year left, hence the exponent.
    // The extra period takes only the missing months, 5/12 after a first year of 7.
    return (cost - first) * std::pow(1 - rate, period - 2) * rate * (period > life ? 1 - firstYear : 1);
}

// Each period takes the same share of what is left, down to the salvage value.
struct DecliningBalance {
    DecliningBalance(FunctionCall& call, size_t factorIndex)
        : cost(call.number(0)), salvage(call.number(1)), life(call.number(2)) {
        const double factor = call.number(factorIndex, 2);
        call.require(cost >= 0 && salvage >= 0 && life > 0 && life <= kMostPeriods && factor > 0);
        // A share above 1 would write off more than there is; factor 2 over a life of 1 is cut to
        // 1.
        share = std::min(factor / life, 1.0);
    }

    // Book value after `time` periods, linear within a period. With cost 1000, share 0.4 and a low
    // salvage, time 1.5 lies halfway between 600 and 360, at 480. A salvage above the cost leaves
    // the value at the cost.
    double valueAt(double time) const {
        const double whole = std::floor(time);
        const auto after = [&](double periods) {
            return std::max(cost * std::pow(1 - share, periods), std::min(salvage, cost));
        };
        return std::lerp(after(whole), after(whole + 1), time - whole);
    }

    // The first period from which the straight line over the rest of the life takes more; `end` at the
    // latest.
    double switchBefore(double end) const {
        // The caller keeps `end` within the life, so the divisor stays positive. For cost 1000,
        // salvage 0, life 5 and share 0.4, period 2 compares 120 with 144 and period 3 compares
        // 108 with 86.4, so the switch is at 3.
        for (double period = 0; period < end; ++period) {
            const double value = valueAt(period);
            if ((value - salvage) / (life - period) > value * share) return period;
        }
        return end;
    }

    double cost, salvage, life, share;
};

xlsEvaluator Ddb(FunctionCall& call) {
    const DecliningBalance asset(call, 4);
    const double period = call.number(3);
    if (period < 1 || period > asset.life) return CellError::Num;
    return asset.valueAt(period - 1) - asset.valueAt(period);
}

xlsEvaluator xlsVariableDecliningBalance(FunctionCall& call) {
    const DecliningBalance asset(call, 5);
    const double start = call.number(3);
    const double end = call.number(4);
    const bool switches = !call.boolean(6);
    // The failure check comes before the search for the switch, whose number of steps is bounded
    // only by a life that passed the constructor.
    if (call.failed() || start < 0 || end < start || end > asset.life) return CellError::Num;

    const double turn = switches ? asset.switchBefore(end) : end;
    const auto valueAt = [&](double time) {
        // Without a switch `turn` equals `end`, and the line below is not reached. When it is,
        // `turn` lies before `end` and so before the end of the life, which keeps the divisor
        // above 0.
        if (time <= turn) return asset.valueAt(time);
        return std::lerp(asset.valueAt(turn), asset.salvage, (time - turn) / (asset.life - turn));
    };
    return valueAt(start) - valueAt(end);
}

// ---- The French methods, where period 0 runs from the purchase to the end of its accounting year

struct FrenchAsset {
    explicit FrenchAsset(FunctionCall& call)
        : cost(call.number(0)),
          salvage(call.number(3)),
          period(std::trunc(call.number(4))),
          rate(call.number(5)) {
        const Day bought = DayAt(call, 1);
        const Day yearEnd = DayAt(call, 2);
        const Basis basis = BasisAt(call, 6);
        call.require(cost > 0 && salvage >= 0 && period >= 0 && period <= kMostPeriods && rate >= 0);
        call.require(bought < yearEnd && basis != Basis::ActualBy360);
        // Actual days are divided by the length of the purchase year alone, unlike in
        // YearFraction: 1 July to 31 December 2023 is 183 / 365.
        firstFraction = basis == Basis::ActualByActual
                            ? (yearEnd - bought) / (xlsDateTime::isLeapYear(bought.year) ? 366.0 : 365.0)
                            : YearFraction(bought, yearEnd, basis);
    }

    double cost, salvage, period, rate, firstFraction;
};

xlsEvaluator AmorLinc(FunctionCall& call) {
    const FrenchAsset asset(call);
    // Total written off up to a time, capped at cost less salvage; a period is the difference of
    // two totals. With cost 1000, salvage 100, rate 0.3 and a first fraction of 0.5, periods 0 to
    // 4 give 150, 300, 300, 150 and 0.
    const auto writtenOff = [&](double years) {
        return std::min(std::max(years, 0.0) * asset.rate * asset.cost, asset.cost - asset.salvage);
    };
    const double end = asset.firstFraction + asset.period;
    return writtenOff(end) - writtenOff(asset.period == 0 ? 0 : end - 1);
}

xlsEvaluator AmorDegrc(FunctionCall& call) {
    const FrenchAsset asset(call);
    const double life = 1 / asset.rate;
    // Lives below 3 and those between 4 and 5 have no coefficient here. The failure check also
    // keeps the loop below within the limit on `period`.
    if (call.failed() || life < 3 || (life > 4 && life < 5)) return CellError::Num;
    const double share = asset.rate * (life <= 4 ? 1.5 : life <= 6 ? 2 : 2.5);

    double value = asset.cost;
    for (double period = 0; value >= asset.salvage; ++period) {
        // The last two periods take half of what is left, and then the rest.
        const double periodsLeft = std::trunc(life) - period;
        // A rate of 0.15 gives a life of 6.67, cut to 6, so period 5 takes half and period 6 the
        // rest.
        const double part = periodsLeft == 1   ? 0.5
                            : periodsLeft == 0 ? 1
                                               : share * (period == 0 ? asset.firstFraction : 1);
        // Each amount is rounded to a whole number before it is deducted, so later periods depend
        // on the earlier roundings and the loop has to replay them.
        const double amount = std::floor(value * part + 0.5);
        if (period == asset.period) return amount;
        value -= amount;
    }
    return 0;
}

constexpr xlsFunctionDef kFunctions[] = {
    {"DB", 247, 4, 5, "V", Db},
    {"DDB", 144, 4, 5, "V", Ddb},
    {"SLN", 142, 3, 3, "V", OfNumbers<Sln>},
    {"SYD", 143, 4, 4, "V", OfNumbers<Syd>},
    {"VDB", 222, 5, 7, "V", xlsVariableDecliningBalance},
    {"AMORDEGRC", kUserFunction, 6, 7, "V", AmorDegrc},
    {"AMORLINC", kUserFunction, 6, 7, "V", AmorLinc},
};

}  // namespace

FunctionTable DepreciationFunctions() { return kFunctions; }

}  // namespace kx::sheet
