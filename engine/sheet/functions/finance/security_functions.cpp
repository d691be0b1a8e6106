// Securities that pay once, at maturity: those sold at a discount, those with interest, and Treasury bills.
#include "engine/sheet/functions/finance/day_count.h"
#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

constexpr double kFaceValue = 100;

// Between the first two arguments.
double yearsToMaturity(FunctionCall& call, Basis basis) {
    const Day settlement = DayAt(call, 0);
    const Day maturity = DayAt(call, 1);
    // Equal days fail too. The failure is recorded in the call while the calculation goes on with
    // the values read.
    call.require(settlement < maturity);
    return YearFraction(settlement, maturity, basis);
}

// For the arguments (settlement, maturity, a, b, basis), where both amounts are positive.
template <double (*Formula)(double years, double a, double b)>
xlsEvaluator Discounted(FunctionCall& call) {
    const double a = call.number(2);
    const double b = call.number(3);
    call.require(a > 0 && b > 0);
    // The basis is read here and handed on, because its position differs between the callers of
    // yearsToMaturity.
    return Formula(yearsToMaturity(call, BasisAt(call, 4)), a, b);
}

// The gain relative to the redemption: price 95, redemption 100 and half a year give 5 / 50 = 0.1.
double Disc(double years, double price, double redemption) {
    return (redemption - price) / (redemption * years);
}
// The same gain relative to the price, 5 / 47.5 = 0.105. INTRATE and YIELDDISC share it, so a
// change affects both.
double IntRate(double years, double price, double redemption) {
    return (redemption - price) / (price * years);
}
// Solves Disc for the price: 100 * (1 - 0.1 * 0.5) = 95.
double PriceDisc(double years, double discount, double redemption) {
    return redemption * (1 - discount * years);
}
// The reverse of PriceDisc: 95 / 0.95 = 100.
double Received(double years, double investment, double discount) {
    return investment / (1 - discount * years);
}

xlsEvaluator AccrIntM(FunctionCall& call) {
    constexpr double kUsualPar = 1000;
    const double rate = call.number(2);
    const double par = call.number(3, kUsualPar);
    call.require(rate > 0 && par > 0);
    return par * rate * yearsToMaturity(call, BasisAt(call, 4));
}

// Reads what PRICEMAT and YIELDMAT have in common. Argument 4 is left to them, as it is a yield
// for one and a price for the other.
struct InterestAtMaturity {
    explicit InterestAtMaturity(FunctionCall& call) {
        const Basis basis = BasisAt(call, 5);
        const Day issue = DayAt(call, 2);
        const double rate = call.number(3);
        call.require(rate >= 0);
        years = yearsToMaturity(call, basis);
        // Interest runs from the issue, not from the settlement, and is simple. At a rate of 0.06,
        // issued a year before maturity and settled halfway, the payment is 106 and the accrued
        // part 3.
        payment = kFaceValue * (1 + rate * YearFraction(issue, DayAt(call, 1), basis));
        accrued = kFaceValue * rate * YearFraction(issue, DayAt(call, 0), basis);
    }

    double years, payment, accrued;
};

xlsEvaluator PriceMat(FunctionCall& call) {
    const InterestAtMaturity security(call);
    const double yield = call.number(4);
    call.require(yield >= 0);
    // The accrued interest is deducted at the end because the buyer pays it on top of the price.
    // With the payment 106, accrued 3, yield 0.05 and half a year: 106 / 1.025 - 3 = 100.41.
    return security.payment / (1 + yield * security.years) - security.accrued;
}

xlsEvaluator YieldMat(FunctionCall& call) {
    const InterestAtMaturity security(call);
    const double price = call.number(4);
    // YearFraction ignores the order of its days, so an issue after the settlement would otherwise
    // count as accrued interest.
    call.require(price > 0 && DayAt(call, 2) < DayAt(call, 0));
    return (security.payment / (price + security.accrued) - 1) / security.years;
}

// A bill runs for a year at most. The third argument is its discount or its price.
template <double (*Formula)(double days, double figure)>
xlsEvaluator TreasuryBill(FunctionCall& call) {
    const Day settlement = DayAt(call, 0);
    const Day maturity = DayAt(call, 1);
    const double figure = call.number(2);
    // Measured on actual days, so 1 March 2023 to 1 March 2024 is 366 / 366 = 1 and passes, while
    // one day more does not.
    call.require(settlement <= maturity && figure > 0 &&
                 YearFraction(settlement, maturity, Basis::ActualByActual) <= 1);
    return Formula(maturity - settlement, figure);
}

// The discount counts on 360 days and the result on 365. For 90 days at 0.08 it is 29.2 / 352.8 =
// 0.0828; the price below is 98, and its yield 2 / 98 * 4 = 0.0816.
double BillEquivalent(double days, double discount) { return 365 * discount / (360 - discount * days); }
double BillPrice(double days, double discount) { return kFaceValue * (1 - discount * days / 360); }
double BillYield(double days, double price) { return (kFaceValue - price) / price * (360 / days); }

constexpr xlsFunctionDef kFunctions[] = {
    {"ACCRINTM", kUserFunction, 3, 5, "V", AccrIntM},
    {"DISC", kUserFunction, 4, 5, "V", Discounted<Disc>},
    {"INTRATE", kUserFunction, 4, 5, "V", Discounted<IntRate>},
    {"PRICEDISC", kUserFunction, 4, 5, "V", Discounted<PriceDisc>},
    {"PRICEMAT", kUserFunction, 5, 6, "V", PriceMat},
    {"RECEIVED", kUserFunction, 4, 5, "V", Discounted<Received>},
    {"TBILLEQ", kUserFunction, 3, 3, "V", TreasuryBill<BillEquivalent>},
    {"TBILLPRICE", kUserFunction, 3, 3, "V", TreasuryBill<BillPrice>},
    {"TBILLYIELD", kUserFunction, 3, 3, "V", TreasuryBill<BillYield>},
    {"YIELDDISC", kUserFunction, 4, 5, "V", Discounted<IntRate>},
    {"YIELDMAT", kUserFunction, 5, 6, "V", YieldMat},
};

}  // namespace

FunctionTable SecurityFunctions() { return kFunctions; }

}  // namespace kx::sheet
