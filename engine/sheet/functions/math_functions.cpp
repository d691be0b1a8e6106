// Arithmetic, trigonometry and rounding.
#include <cmath>
#include <numbers>
#include <numeric>

#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/special_functions.h"

namespace kx::sheet {
namespace {

using std::numbers::pi;
using Source = FunctionCall::Source;

// Computes the arithmetic, trigonometric, rounding, whole-number and random functions of formulas.
// Functions that need only numbers are plain functions of doubles, which OfNumber and OfNumbers
// adapt to the table. Those that choose among errors, accept optional arguments or walk through
// lists take the FunctionCall and read it themselves. Invalid input is answered with a CellError,
// with kOutOfDomain or with a failure recorded on the call. The random functions share one
// generator, whose state lasts from call to call.
double Pi() { return pi; }
double Radians(double degrees) { return degrees * (pi / 180); }
double Degrees(double radians) { return radians * (180 / pi); }
// Subtracts two comparisons, so -3 gives 0 - 1 = -1, and 0 gives 0.
double Sign(double x) { return (x > 0) - (x < 0); }
double SqrtPi(double x) { return std::sqrt(x * pi); }

// Formulas pass x first, while std::atan2 takes y first. The origin needs its own test because
// std::atan2 would return 0 there without an error.
xlsOperand Atan2(double x, double y) {
    if (x == 0 && y == 0) return CellError::DivZero;
    return std::atan2(y, x);
}

xlsEvaluator Log(FunctionCall& call) {
    const double x = call.number(0);
    const double base = call.count() > 1 ? call.number(1) : 10;
    // The logarithm of 1 is 0, so base 1 would divide by zero. It gets that error even when x is
    // invalid too.
    if (base == 1) return CellError::DivZero;
    if (x <= 0 || base <= 0) return CellError::Num;
    // Base 10 has its own function, which avoids the rounding of a quotient. Other bases divide: 8
    // to base 2 is 3 / 1.
    return base == 10 ? std::log10(x) : std::log2(x) / std::log2(base);
}

// ---- Rounding

double Round(double x, double digits) { return roundToDecimals(x, ToInt(digits)); }
double RoundUp(double x, double digits) { return xlsRoundUpDown(x, ToInt(digits), RoundTo::awayFromZero); }
// Also serves TRUNC, where the digits may be left out.
double RoundDown(double x, double digits) { return xlsRoundUpDown(x, ToInt(digits), RoundTo::zero); }
// Rounds half of x away from zero and doubles it: 3 gives 1.5, then 2, then 4, and -1 gives -2.
double Even(double x) { return 2 * xlsRoundAwayFromZero(x / 2); }
// Works on the magnitude and restores the sign: 2 gives ceil(0.5) = 1 and so 3, and -2 gives -3.
// Zero counts as positive and gives 1.
double Odd(double x) { return (x < 0 ? -1 : 1) * (2 * std::ceil((std::fabs(x) - 1) / 2) + 1); }

// A zero x is answered before the step is tested, so 0 with step 0 is 0 and not a division by
// zero.
xlsEvaluator Floor(FunctionCall& call) {
    const double x = call.number(0), step = call.number(1);
    if (x == 0) return 0;
    if (step == 0) return CellError::DivZero;
    // The quotient is rounded down, so the signs decide the direction: -2.5 with step 2 gives -4,
    // but with step -2 it gives -2. Only a positive x with a negative step is refused.
    return x > 0 && step < 0 ? kOutOfDomain : xlsFloorTolerant(x / step) * step;
}

// Unlike Floor, a step of 0 gives 0 for any x. For -2.5 and step 2 the quotient -1.25 rises to -1,
// which gives -2.
xlsEvaluator Ceiling(FunctionCall& call) {
    const double x = call.number(0), step = call.number(1);
    if (step == 0) return 0;
    return x > 0 && step < 0 ? kOutOfDomain : xlsCeilTolerant(x / step) * step;
}

double MRound(double x, double multiple) {
    // Slightly less than a half, so that a half that came out a little too small still rounds up.
    constexpr double kHalf = 0.499999999999999;
    if (multiple == 0) return 0;
    if (x * multiple < 0) return kOutOfDomain;
    // For 7 and 2, below is 3 and the remainder is 0.5 of the multiple, so the result is 8. With
    // both negative the quotient is the same and the result is -8.
    const double below = std::floor(x / multiple);
    return multiple * (below + ((x - multiple * below) / multiple >= kHalf));
}

// ---- Whole numbers

xlsEvaluator Mod(FunctionCall& call) {
    const double x = call.number(0);
    const double divisor = call.number(1);
    const bool truncates = call.usesTransitionRules();
    // Tests the divisor that is really used: under transition rules 0.5 becomes 0 and has to be
    // refused.
    if ((truncates ? std::trunc(divisor) : divisor) == 0) return CellError::DivZero;
    // fmod keeps the sign of x, so -7 and 3 give -1 under transition rules but 2 by the steps
    // below.
    if (truncates) return std::fmod(std::trunc(x), std::trunc(divisor));
    // A divisor such as 0.1 is a little larger as a double, so that the remainder would be almost the divisor
    // instead of 0.
    if (divisor != std::trunc(divisor) && x == divisor * std::round(x / divisor)) return 0;
    const double rest = std::fmod(x, divisor);
    // Gives the remainder the sign of the divisor: 7 and -3 leave 1, which becomes -2. An exact 0
    // must stay, or it would turn into the divisor.
    return rest != 0 && (rest < 0) != (divisor < 0) ? rest + divisor : rest;
}

// Truncates toward zero, so -7 and 2 give -3.
xlsOperand Quotient(double x, double divisor) {
    return divisor == 0 ? xlsOperand(CellError::DivZero) : xlsOperand(std::trunc(x / divisor));
}

// The fraction is dropped first, so 2.9 is even. fmod gives -1 for -3, which is why the test is
// against 0 and not 1.
bool IsEven(double x) { return std::fmod(std::trunc(x), 2) == 0; }
bool IsOdd(double x) { return !IsEven(x); }

// n (n - step) (n - 2 step) ..., until it overflows.
double productDown(double n, int step) {
    // Tested before truncation, so -0.5 is refused and not taken as 0.
    if (n < 0) return kOutOfDomain;
    // The product for 0 and 1, where the loop does not run. With step 2, 7 gives 7 * 5 * 3 = 105.
    // Stopping at infinity keeps a huge n from looping on.
    double product = 1;
    for (double factor = std::trunc(n); factor > 1 && std::isfinite(product); factor -= step)
        product *= factor;
    return product;
}
double Fact(double n) { return productDown(n, 1); }
double FactDouble(double n) { return productDown(n, 2); }

// The range is checked before truncation, so k = 5.5 with n = 5.2 is refused although both become
// 5. A negative n needs no test, as any k from 0 up exceeds it.
double Combin(double n, double k) {
    return k < 0 || k > n ? kOutOfDomain : BinomialCoefficient(std::trunc(n), std::trunc(k));
}
// Choices times the orders of each: 5 and 2 give 10 * 2 = 20.
double Permut(double n, double k) { return Combin(n, k) * Fact(k); }

// Multiplies binomial coefficients of the running sum, which avoids large factorials: 2, 3 and 4
// give 1 * 10 * 126 = 1260. The sum must include x before Combin is called.
xlsEvaluator Multinomial(FunctionCall& call) {
    double sum = 0;
    double product = 1;
    call.walkNumbers(0, call.kAll, [&](double x) {
        call.require(x >= 0);
        sum += std::trunc(x);
        product *= Combin(sum, std::trunc(x));
    });
    return product;
}

// Applies combine to the arguments one after another, as whole numbers. Any value that is not a
// number fails the call, and fractions are cut off by the cast.
template <typename Combine>
xlsEvaluator foldWholeNumbers(FunctionCall& call, double start, Combine combine) {
    // This is 2 to the power of 53; above it a double no longer holds every whole number.
    constexpr double kFirstInexact = 9007199254740992.0;
    double result = start;
    call.walkArguments(0, call.kAll, [&](const xlsOperand& value, Source) {
        const double x = value.getValue();
        call.require(value.isNumber(), value.isError() ? value.getErrorCode() : CellError::Value);
        call.require(x >= 0 && x < kFirstInexact);
        // Skipped after a failure, since a value or result out of range must not be cast to
        // int64_t. The check after it guards the cast of the result in the next round.
        if (!call.failed()) result = combine(static_cast<int64_t>(result), static_cast<int64_t>(x));
        call.require(result < kFirstInexact);
    });
    return result;
}

// Starts at 0 because the gcd of 0 and x is x: 12 and 18 lead to 12 and then 6.
xlsEvaluator Gcd(FunctionCall& call) {
    return foldWholeNumbers(call, 0,
                            [](int64_t a, int64_t b) { return static_cast<double>(std::gcd(a, b)); });
}

xlsEvaluator Lcm(FunctionCall& call) {
    // Divides before multiplying: 4 and 6 give 4 / 2 * 6 = 12. The product is taken in doubles, so
    // a large one reaches the limit check instead of overflowing an integer. DivOrZero covers two
    // zeros, whose gcd is 0.
    return foldWholeNumbers(call, 1, [](int64_t a, int64_t b) {
        return static_cast<double>(DivOrZero(a, std::gcd(a, b))) * static_cast<double>(b);
    });
}

// ---- Random numbers

// Park and Miller's minimal standard generator: strictly between 0 and 1.
double nextRandom() {
    constexpr uint64_t kModulus = 2147483647;
    constexpr uint64_t kMultiplier = 16807;
    // Set once, at the first call, and kept between 1 and kModulus - 1. A seed of 0 would stay 0
    // forever.
    static uint64_t seed = uint64_t{BGetTickCount()} * 1000 % (kModulus - 1) + 1;
    // Both factors are below 2 to the 31st, so the product fits in 64 bits.
    seed = seed * kMultiplier % kModulus;
    return static_cast<double>(seed) / kModulus;
}

xlsEvaluator RandBetween(FunctionCall& call) {
    const double bottom = call.number(0);
    const double top = call.number(1);
    // The table admits calls with fewer arguments, so that they get #N/A from here.
    if (call.count() != 2) return CellError::NA;
    if (top < bottom) return CellError::Num;
    const double low = std::ceil(bottom);
    // For 1 to 6 this adds 0 to 5 to 1. If no whole number lies between the bounds, as for 1.2 and
    // 1.8, max keeps the span at 1 and the result is 2.
    return low + std::floor(nextRandom() * (std::max(std::floor(top), low) - low + 1));
}

// ---- The rest

xlsEvaluator SeriesSum(FunctionCall& call) {
    const double x = call.number(0);
    double power = call.number(1);
    const double step = call.number(2);
    const MatrixPtr coefficients = call.toMatrix(3);
    double sum = 0;
    // The exponent grows by step for each coefficient: x = 2 with powers from 0 in steps of 1 and
    // coefficients 1, 2, 3 gives 1 + 4 + 12 = 17.
    for (const xlsOperand& coefficient : coefficients->values()) {
        if (!coefficient.isNumber()) return CellError::Value;
        sum += coefficient.getValue() * std::pow(x, power);
        power += step;
    }
    return sum;
}

// For DELTA and GESTEP, which convert neither texts nor booleans.
double strictNumber(FunctionCall& call, size_t index) {
    // The type is checked on the raw value, because number() returns a double that no longer shows
    // it.
    const xlsOperand value = call.value(index);
    if (value.isText() || value.isBoolean()) call.fail(index, CellError::Value);
    return call.number(index);
}
xlsEvaluator Delta(FunctionCall& call) { return strictNumber(call, 0) == strictNumber(call, 1) ? 1 : 0; }
xlsEvaluator GeStep(FunctionCall& call) { return strictNumber(call, 0) >= strictNumber(call, 1) ? 1 : 0; }

// Handlers rely on the argument counts given here. The random functions are volatile because their
// results change without any change of arguments.
constexpr xlsFunctionDef kFunctions[] = {
    {"ABS", 24, 1, 1, "V", OfNumber<std::fabs>},
    {"ACOS", 99, 1, 1, "V", OfNumber<std::acos>},
    {"ACOSH", 233, 1, 1, "V", OfNumber<std::acosh>},
    {"ASIN", 98, 1, 1, "V", OfNumber<std::asin>},
    {"ASINH", 232, 1, 1, "V", OfNumber<std::asinh>},
    {"ATAN", 18, 1, 1, "V", OfNumber<std::atan>},
    {"ATAN2", 97, 2, 2, "V", OfNumbers<Atan2>},
    {"ATANH", 234, 1, 1, "V", OfNumber<std::atanh>},
    {"CEILING", 288, 2, 2, "V", Ceiling},
    {"COMBIN", 276, 2, 2, "V", OfNumbers<Combin>},
    {"COS", 16, 1, 1, "V", OfNumber<std::cos>},
    {"COSH", 230, 1, 1, "V", OfNumber<std::cosh>},
    {"DEGREES", 343, 1, 1, "V", OfNumber<Degrees>},
    {"EVEN", 279, 1, 1, "V", OfNumber<Even>},
    {"EXP", 21, 1, 1, "V", OfNumber<std::exp>},
    {"FACT", 184, 1, 1, "V", OfNumber<Fact>},
    {"FLOOR", 285, 2, 2, "V", Floor},
    {"INT", 25, 1, 1, "V", OfNumber<std::floor>},
    {"LN", 22, 1, 1, "V", OfNumber<std::log>},
    {"LOG", 109, 1, 2, "V", Log},
    {"LOG10", 23, 1, 1, "V", OfNumber<std::log10>},
    {"MOD", 39, 2, 2, "V", Mod},
    {"ODD", 298, 1, 1, "V", OfNumber<Odd>},
    {"PERMUT", 299, 2, 2, "V", OfNumbers<Permut>},
    {"PI", 19, 0, 0, "", OfNumbers<Pi>},
    {"POWER", 337, 2, 2, "V", OfNumbers<Power>},
    {"RADIANS", 342, 1, 1, "V", OfNumber<Radians>},
    {"RAND", 63, 0, 0, "", OfNumbers<nextRandom>, xlsFunctionDef::kVolatile},
    {"ROUND", 27, 2, 2, "V", OfNumbers<Round>},
    {"ROUNDDOWN", 213, 2, 2, "V", OfNumbers<RoundDown>},
    {"ROUNDUP", 212, 2, 2, "V", OfNumbers<RoundUp>},
    {"SIGN", 26, 1, 1, "V", OfNumber<Sign>},
    {"SIN", 15, 1, 1, "V", OfNumber<std::sin>},
    {"SINH", 229, 1, 1, "V", OfNumber<std::sinh>},
    {"SQRT", 20, 1, 1, "V", OfNumber<std::sqrt>},
    {"TAN", 17, 1, 1, "V", OfNumber<std::tan>},
    {"TANH", 231, 1, 1, "V", OfNumber<std::tanh>},
    {"TRUNC", 197, 1, 2, "V", OfNumbers<RoundDown>},
    {"DELTA", kUserFunction, 1, 2, "V", Delta},
    {"FACTDOUBLE", kUserFunction, 1, 1, "V", OfNumber<FactDouble>},
    {"GCD", kUserFunction, 1, 254, "R", Gcd},
    {"GESTEP", kUserFunction, 1, 2, "V", GeStep},
    {"ISEVEN", kUserFunction, 1, 1, "V", OfNumbers<IsEven>},
    {"ISODD", kUserFunction, 1, 1, "V", OfNumbers<IsOdd>},
    {"LCM", kUserFunction, 1, 254, "R", Lcm},
    {"MROUND", kUserFunction, 2, 2, "V", OfNumbers<MRound>},
    {"MULTINOMIAL", kUserFunction, 1, 254, "R", Multinomial},
    {"QUOTIENT", kUserFunction, 2, 2, "V", OfNumbers<Quotient>},
    {"RANDBETWEEN", kUserFunction, 0, 2, "V", RandBetween, xlsFunctionDef::kVolatile},
    {"SERIESSUM", kUserFunction, 4, 4, "VVVR", SeriesSum},
    {"SQRTPI", kUserFunction, 1, 1, "V", OfNumber<SqrtPi>},
};

}  // namespace

FunctionTable MathFunctions() { return kFunctions; }

}  // namespace kx::sheet
