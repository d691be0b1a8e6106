// Statistical distributions, their inverses, and tests that use them.
#include <cmath>
#include <numbers>

#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/sample.h"
#include "engine/sheet/functions/special_functions.h"

namespace kx::sheet {
namespace {

// Evaluates probability distributions, their inverses and the statistical tests built on them. The
// functions over plain numbers check their arguments, answer bad ones with kOutOfDomain, and pass
// the rest to shared special functions, working in logarithms where factorial-like terms would
// overflow. Inverses without a direct quantile search with FirstWhere for the point at which the
// matching distribution reaches p. The tests reduce ranges to samples or pairs and finish in
// ChiDist, FDist, StudentTwoTails or NormalCdf. The table at the end ties worksheet names to these
// functions through adapters that unpack the call.
constexpr double kMostTrials = 2147483647;
constexpr double kMostDegrees = 1e10;
constexpr double kInfinity = std::numeric_limits<double>::infinity();

// A NaN fails both comparisons, so it is refused as well.
bool isProbability(double p) { return p >= 0 && p <= 1; }
bool areDegrees(double degrees) { return degrees >= 1 && degrees <= kMostDegrees; }
// count * ln(p), and 0 for a count of 0 even if p is 0.
double logPower(double p, double count) { return count == 0 ? 0 : count * std::log(p); }

// For distributions whose last argument, after `Numbers` numbers, is the flag "cumulative".
template <auto Function, size_t Numbers>
xlsEvaluator WithCumulative(FunctionCall& call) {
    // The index pack spells out the number arguments. With Numbers = 3 this calls
    // Function(number(0), number(1), number(2), boolean(3)).
    return [&]<size_t... Index>(std::index_sequence<Index...>)->xlsEvaluator {
        return Function(call.number(Index)..., call.boolean(Numbers));
    }
    (std::make_index_sequence<Numbers>());
}

// The x at which a decreasing tail function reaches p.
template <typename Tail>
double inverseOfTail(double p, Tail tail) {
    // A p of 0 is refused because a tail that merely approaches 0 need not reach it at a finite x.
    // The search relies on the tail never rising: once the condition holds at some x, it must hold
    // beyond it.
    if (p <= 0 || p > 1) return kOutOfDomain;
    return FirstWhere([&](double x) { return tail(x) <= p; }, kInfinity);
}

// ---- Discrete

double BinomDist(double successes, double trials, double p, bool cumulative) {
    // The limits are tested before truncation, so 3.5 successes in 3.2 trials are refused although
    // both would truncate to 3.
    if (successes < 0 || successes > trials || trials > kMostTrials || !isProbability(p)) return kOutOfDomain;
    const double k = std::trunc(successes);
    const double n = std::trunc(trials);
    if (cumulative) return BinomialCdf(k, n, p);
    // Summing logarithms keeps huge coefficients and tiny powers in range. For k = 2, n = 4, p =
    // 0.5 the result is 6 * 0.25 * 0.25 = 0.375. With p = 0 and k = 0, logPower supplies 0 where a
    // plain 0 * log(0) would give NaN.
    return std::exp(LogBinomialCoefficient(n, k) + logPower(p, k) + logPower(1 - p, n - k));
}

double CritBinom(double trials, double p, double alpha) {
    // Lowers the target very slightly, so that a rounding error in BinomialCdf does not push the
    // answer to the next k. With n = 2, p = 0.5 and alpha = 0.75 the answer is 1, even if the cdf
    // at 1 comes out a few units in the last place below 0.75.
    constexpr double kAsGoodAsReached = 0.999999999999995;
    if (trials < 0 || trials > kMostTrials || p <= 0 || p >= 1 || !isProbability(alpha)) return kOutOfDomain;
    const double n = std::trunc(trials);
    // The computed cdf can round to 1 well before n, so a search for alpha = 1 could stop too
    // early.
    if (alpha == 1) return n;
    // The search may probe fractional points, hence the floor: the cdf is a step function of whole
    // k.
    return FirstWhere([&](double k) { return BinomialCdf(std::floor(k), n, p) >= alpha * kAsGoodAsReached; },
                      n);
}

double NegBinomDist(double failures, double successes, double p) {
    if (failures < 0 || successes <= 0 || p <= 0 || p >= 1) return kOutOfDomain;
    // The last trial must be a success, so the failures are arranged among failures + successes -
    // 1 trials. Two failures before the first success at p = 0.5 give 1 * 0.25 * 0.5 = 0.125.
    return std::exp(LogBinomialCoefficient(failures + successes - 1, failures) + logPower(1 - p, failures) +
                    logPower(p, successes));
}

double HypGeomDist(double hits, double draws, double marked, double population) {
    for (double* count : {&hits, &draws, &marked, &population}) *count = std::trunc(*count);
    // The last condition says that the draws which miss must fit into the unmarked part: 5 draws
    // from 10 with 8 marked hit at least 3. Together the conditions also imply that neither draws
    // nor marked exceeds population, so the coefficients below have valid arguments.
    if (hits < 0 || hits > draws || hits > marked || hits < draws + marked - population) return kOutOfDomain;
    return std::exp(LogBinomialCoefficient(marked, hits) +
                    LogBinomialCoefficient(population - marked, draws - hits) -
                    LogBinomialCoefficient(population, draws));
}

double Poisson(double events, double mean, bool cumulative) {
    if (events < 0 || mean < 0) return kOutOfDomain;
    const double k = std::trunc(events);
    // The sum of the Poisson terms from 0 to k equals the upper incomplete gamma ratio at k + 1,
    // so no loop is needed. A mean of 0 with k = 0 gives exp(0) = 1, thanks to logPower.
    return cumulative ? IncompleteGammaQ(k + 1, mean) : std::exp(logPower(mean, k) - mean - LogGamma(k + 1));
}

// ---- Normal

double Standardize(double x, double mean, double deviation) {
    return deviation > 0 ? (x - mean) / deviation : kOutOfDomain;
}

double NormDist(double x, double mean, double deviation, bool cumulative) {
    // The deviation is checked nowhere else here, so a kOutOfDomain from Standardize has to
    // survive the arithmetic below to reach the caller.
    const double z = Standardize(x, mean, deviation);
    return cumulative ? NormalCdf(z) : std::exp(-z * z / 2) / (deviation * std::sqrt(2 * std::numbers::pi));
}

double NormInv(double p, double mean, double deviation) {
    return deviation > 0 ? mean + deviation * NormalQuantile(p) : kOutOfDomain;
}

double LogNormDist(double x, double mean, double deviation) {
    return x > 0 ? NormalCdf(Standardize(std::log(x), mean, deviation)) : kOutOfDomain;
}

double LogInv(double p, double mean, double deviation) { return std::exp(NormInv(p, mean, deviation)); }

double Confidence(double alpha, double deviation, double size) {
    if (alpha >= 1 || deviation <= 0 || size < 1) return kOutOfDomain;
    // Half the width of the interval, with alpha / 2 left in each tail. The lower quantile is
    // negative, hence the minus, and it avoids forming 1 - alpha / 2, which rounds to 1 for a tiny
    // alpha. With alpha = 0.05, deviation 2 and size 16.9 this is about 1.96 * 2 / 4 = 0.98.
    return -NormalQuantile(alpha / 2) * deviation / std::sqrt(std::floor(size));
}

// ---- Gamma and related

double GammaLn(double x) { return x > 0 ? LogGamma(x) : kOutOfDomain; }

double GammaDist(double x, double alpha, double beta, bool cumulative) {
    if (x < 0 || alpha <= 0 || beta <= 0) return kOutOfDomain;
    // Beta merely stretches the x axis, so the cdf needs just the ratio. The density below must
    // also be divided by beta to keep its area at 1.
    if (cumulative) return IncompleteGammaP(alpha, x / beta);
    return x == 0 ? 0 : std::exp((alpha - 1) * std::log(x / beta) - x / beta - LogGamma(alpha)) / beta;
}

double GammaInv(double p, double alpha, double beta) {
    if (p < 0 || p >= 1 || alpha <= 0 || alpha > kMostDegrees || beta <= 0) return kOutOfDomain;
    // Searches at scale 1 and stretches the result by beta afterwards. A p of 1 was refused above
    // because the cdf reaches it only in the limit.
    return beta * FirstWhere([&](double x) { return IncompleteGammaP(alpha, x) >= p; }, kInfinity);
}

double ChiDist(double x, double degrees) {
    if (x < 0 || degrees < 1 || degrees >= kMostDegrees) return kOutOfDomain;
    // Chi-square is a gamma distribution with half the degrees, and this is its upper tail. With 2
    // degrees it reduces to exp(-x / 2), about 0.05 at x = 5.99.
    return IncompleteGammaQ(std::trunc(degrees) / 2, x / 2);
}

double ChiInv(double p, double degrees) {
    return inverseOfTail(p, [=](double x) { return ChiDist(x, degrees); });
}

double ExponDist(double x, double lambda, bool cumulative) {
    if (x < 0 || lambda <= 0) return kOutOfDomain;
    // For a tiny lambda * x, such as 1e-17, exp would round to 1 and the difference to 0; expm1
    // keeps the digits.
    return cumulative ? -std::expm1(-lambda * x) : lambda * std::exp(-lambda * x);
}

double Weibull(double x, double alpha, double beta, bool cumulative) {
    if (x < 0 || alpha <= 0 || beta <= 0) return kOutOfDomain;
    const double hazard = std::pow(x / beta, alpha);
    return cumulative ? -std::expm1(-hazard)
                      : alpha / beta * std::pow(x / beta, alpha - 1) * std::exp(-hazard);
}

// ---- Beta and related

struct BetaShape {
    // Reads arguments 1 to 4, with 1 as the default upper bound. A violated condition is recorded
    // on the call and construction goes on, so callers test call.failed() before they use the
    // fields. The condition low < high keeps the later division by high - low away from 0.
    explicit BetaShape(FunctionCall& call)
        : alpha(call.number(1)), beta(call.number(2)), low(call.number(3)), high(call.number(4, 1)) {
        call.require(alpha > 0 && beta > 0 && alpha + beta <= kMostDegrees && low < high);
    }
    double alpha, beta, low, high;
};

xlsEvaluator BetaDist(FunctionCall& call) {
    const double x = call.number(0);
    const BetaShape shape(call);
    if (call.failed() || x < shape.low || x > shape.high) return CellError::Num;
    return IncompleteBeta(shape.alpha, shape.beta, (x - shape.low) / (shape.high - shape.low));
}

xlsEvaluator BetaInv(FunctionCall& call) {
    const double p = call.number(0);
    const BetaShape shape(call);
    if (call.failed() || p <= 0 || p > 1) return CellError::Num;
    // Rounding could let the computed cdf reach 1 before the end of the range, so the exact bound
    // is returned without a search.
    if (p == 1) return shape.high;
    const double x =
        FirstWhere([&](double at) { return IncompleteBeta(shape.alpha, shape.beta, at) >= p; }, 1);
    // The search ran on the unit interval; this maps its result back. With bounds 2 and 6, an x of
    // 0.25 becomes 3.
    return shape.low + x * (shape.high - shape.low);
}

double FDist(double x, double numerator, double denominator) {
    if (x < 0 || !areDegrees(numerator) || !areDegrees(denominator)) return kOutOfDomain;
    return FisherUpperTail(x, std::trunc(numerator), std::trunc(denominator));
}

double FInv(double p, double numerator, double denominator) {
    return inverseOfTail(p, [=](double x) { return FDist(x, numerator, denominator); });
}

double TDist(double t, double degrees, double tails) {
    if (t < 0 || degrees < 1 || tails < 1 || tails >= 3) return kOutOfDomain;
    // Too many degrees are capped here, not refused, since the distribution hardly changes at that
    // size. The tails argument is truncated, so 1.5 counts as one tail and takes half of the
    // two-tailed probability.
    return StudentTwoTails(std::trunc(std::min(degrees, kMostDegrees)), t) * std::trunc(tails) / 2;
}

double TInv(double p, double degrees) {
    // Here p covers both tails together: 0.05 with 10 degrees gives about 2.228. For a single tail
    // the caller has to double p.
    return inverseOfTail(p, [=](double t) { return TDist(t, degrees, 2); });
}

// ---- Tests

xlsEvaluator ChiTest(FunctionCall& call) {
    const NumberPairs pairs(call, 0);
    double sum = 0;
    for (size_t i = 0; i < pairs.first.size(); ++i) {
        const double expected = pairs.second[i];
        if (expected == 0) return CellError::DivZero;
        sum += std::pow(pairs.first[i] - expected, 2) / expected;
    }
    const ValueGrid observed = call.grid(0);
    if (observed.rows() == 1 && observed.columns() == 1) return CellError::NA;
    // Degrees are (rows - 1) * (columns - 1), with each factor at least 1, so that a single row of
    // 5 still has 4. The 1.0 makes the product floating point.
    return ChiDist(sum, std::max(observed.rows() - 1.0, 1.0) * std::max(observed.columns() - 1, 1));
}

Sample sampleOfTwoOrMore(FunctionCall& call, size_t index) {
    const Sample sample(call.collectNumbers(index, index + 1));
    // This records the error but does not leave the function, so the caller still receives the
    // short sample.
    call.require(sample.count >= 2, CellError::DivZero);
    return sample;
}

xlsEvaluator FTest(FunctionCall& call) {
    const Sample a = sampleOfTwoOrMore(call, 0);
    const Sample b = sampleOfTwoOrMore(call, 1);
    if (a.squares == 0 || b.squares == 0) return CellError::DivZero;
    const double ratio = a.variance() / b.variance();
    // The second term is the lower tail of the ratio, found by inverting it and swapping the
    // degrees. Doubling the smaller tail makes the result the same whichever sample comes first.
    return 2 * std::min(FDist(ratio, a.count - 1, b.count - 1), FDist(1 / ratio, b.count - 1, a.count - 1));
}

// The variance here is that of the difference between the means, not that of the data, so TTest
// gets t as difference / sqrt(variance). The degrees can be fractional.
struct MeanDifference {
    double difference;
    double variance;
    double degrees;
};

MeanDifference pairedDifference(FunctionCall& call) {
    NumberPairs pairs(call, 0);
    // Overwrites the first series with the differences, which turns the paired test into a test of
    // one sample against 0.
    for (size_t i = 0; i < pairs.first.size(); ++i) pairs.first[i] -= pairs.second[i];
    const Sample sample(pairs.first);
    return {sample.mean, sample.variance() / sample.count, sample.count - 1};
}

MeanDifference unpairedDifference(FunctionCall& call, bool equalVariances) {
    const Sample a = sampleOfTwoOrMore(call, 0);
    const Sample b = sampleOfTwoOrMore(call, 1);
    if (equalVariances) {
        const double degrees = a.count + b.count - 2;
        // Pools both sums of squares into one variance estimate before scaling it by the two
        // sample sizes.
        return {a.mean - b.mean, (a.squares + b.squares) / degrees * (1 / a.count + 1 / b.count), degrees};
    }
    const double va = a.variance() / a.count;
    const double vb = b.variance() / b.count;
    // The Welch-Satterthwaite degrees. With 5 values on each side and va = vb = 1 this is 4 /
    // (0.25 + 0.25) = 8, the same as in the pooled case. If both variances are 0 it is NaN, but
    // TTest stops at the zero variance before using it.
    return {a.mean - b.mean, va + vb,
            (va + vb) * (va + vb) / (va * va / (a.count - 1) + vb * vb / (b.count - 1))};
}

xlsEvaluator TTest(FunctionCall& call) {
    enum { kPaired = 1, kEqualVariances, kUnequalVariances };
    const int32_t tails = call.integer(2);
    const int32_t type = call.integer(3);
    if (tails < 1 || tails > 2 || type < kPaired || type > kUnequalVariances) return CellError::Num;
    const MeanDifference found =
        type == kPaired ? pairedDifference(call) : unpairedDifference(call, type == kEqualVariances);
    // Written as a negation so that a NaN variance is caught too.
    if (call.failed() || !(found.variance > 0)) return CellError::DivZero;
    // Multiplying first keeps the arithmetic in double; the integer quotient tails / 2 would be 0
    // for one tail.
    return StudentTwoTails(found.degrees, found.difference / std::sqrt(found.variance)) * tails / 2;
}

xlsEvaluator ZTest(FunctionCall& call) {
    const Sample sample(call.collectNumbers(0, 1));
    const double mean = call.number(1);
    const double deviation = call.number(2, std::sqrt(sample.variance()));
    if (sample.count == 0) return CellError::NA;
    // The error tells where the deviation came from: a bad argument is a number error, while a
    // sample without spread is a division by zero.
    if (!(deviation > 0)) return call.has(2) ? CellError::Num : CellError::DivZero;
    // The upper tail, obtained by reversing the sign of z. A sample mean of 5.5 over 4 values,
    // against 5 with deviation 1, gives NormalCdf(-1), about 0.159.
    return NormalCdf((mean - sample.mean) * std::sqrt(sample.count) / deviation);
}

// ---- The error function

xlsEvaluator Erf(FunctionCall& call) {
    const double lower = call.number(0);
    const double upper = call.number(1);
    return call.has(1) ? std::erf(upper) - std::erf(lower) : std::erf(lower);
}

// The number given to WithCumulative is the position of the flag, so it must stay one less than
// the argument count of that row.
constexpr xlsFunctionDef kFunctions[] = {
    {"BETADIST", 270, 3, 5, "V", BetaDist},
    {"BETAINV", 272, 3, 5, "V", BetaInv},
    {"BINOMDIST", 273, 4, 4, "V", WithCumulative<BinomDist, 3>},
    {"CHIDIST", 274, 2, 2, "V", OfNumbers<ChiDist>},
    {"CHIINV", 275, 2, 2, "V", OfNumbers<ChiInv>},
    {"CHITEST", 306, 2, 2, "A", ChiTest},
    {"CONFIDENCE", 277, 3, 3, "V", OfNumbers<Confidence>},
    {"CRITBINOM", 278, 3, 3, "V", OfNumbers<CritBinom>},
    {"EXPONDIST", 280, 3, 3, "V", WithCumulative<ExponDist, 2>},
    {"FDIST", 281, 3, 3, "V", OfNumbers<FDist>},
    {"FINV", 282, 3, 3, "V", OfNumbers<FInv>},
    {"FISHER", 283, 1, 1, "V", OfNumber<std::atanh>},
    {"FISHERINV", 284, 1, 1, "V", OfNumber<std::tanh>},
    {"FTEST", 310, 2, 2, "A", FTest},
    {"GAMMADIST", 286, 4, 4, "V", WithCumulative<GammaDist, 3>},
    {"GAMMAINV", 287, 3, 3, "V", OfNumbers<GammaInv>},
    {"GAMMALN", 271, 1, 1, "V", OfNumber<GammaLn>},
    {"HYPGEOMDIST", 289, 4, 4, "V", OfNumbers<HypGeomDist>},
    {"LOGINV", 291, 3, 3, "V", OfNumbers<LogInv>},
    {"LOGNORMDIST", 290, 3, 3, "V", OfNumbers<LogNormDist>},
    {"NEGBINOMDIST", 292, 3, 3, "V", OfNumbers<NegBinomDist>},
    {"NORMDIST", 293, 4, 4, "V", WithCumulative<NormDist, 3>},
    {"NORMINV", 295, 3, 3, "V", OfNumbers<NormInv>},
    {"NORMSDIST", 294, 1, 1, "V", OfNumber<NormalCdf>},
    {"NORMSINV", 296, 1, 1, "V", OfNumber<NormalQuantile>},
    {"POISSON", 300, 3, 3, "V", WithCumulative<Poisson, 2>},
    {"STANDARDIZE", 297, 3, 3, "V", OfNumbers<Standardize>},
    {"TDIST", 301, 3, 3, "V", OfNumbers<TDist>},
    {"TINV", 332, 2, 2, "V", OfNumbers<TInv>},
    {"TTEST", 316, 4, 4, "AAV", TTest},
    {"WEIBULL", 302, 4, 4, "V", WithCumulative<Weibull, 3>},
    {"ZTEST", 324, 2, 4, "RV", ZTest},
    {"ERF", kUserFunction, 1, 2, "V", Erf},
    {"ERFC", kUserFunction, 1, 1, "V", OfNumber<std::erfc>},
};

}  // namespace

FunctionTable xlsDistributionFunctions() { return kFunctions; }

}  // namespace kx::sheet
