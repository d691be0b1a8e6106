/*
 * Computes the incomplete gamma and beta functions and builds the probabilities of the
 * distributions on them. Each of the two has a region where its expansion converges quickly;
 * outside it, the code computes the opposite tail and subtracts from 1. The binomial, Student and
 * Fisher probabilities are rewritten as incomplete beta functions, while the normal one uses erfc.
 * The series and the fraction give NaN if they run out of terms, and callers pass it on.
 * FirstWhere turns a cumulative function into its inverse by bisection.
 */
#include "engine/sheet/functions/special_functions.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>
#include <numeric>
#include <utility>

namespace kx::sheet {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
// Series and fractions need about as many terms as the root of their parameters, which go up to 1e10.
constexpr int kMostTerms = 1'000'000;

// 1 / (b(0) + a(1) / (b(1) + a(2) / ...)) by Lentz's method; `term` gives the pair (a, b).
template <typename Term>
double continuedFraction(Term term) {
    const auto nonZero = [](double x) { return std::fabs(x) < 1e-300 ? 1e-300 : x; };
    // Only b(0) is used here. The a of term 0 may even be NaN, as in betaFraction, where it is 0 /
    // 0 when a is 1.
    double value = nonZero(term(0).second);
    double c = value;
    double d = 0;
    // A NaN would never meet the test for convergence, so it ends the loop at once and not after a
    // million terms.
    for (int n = 1; n < kMostTerms && !std::isnan(value); ++n) {
        const auto [a, b] = term(n);
        d = 1 / nonZero(b + a * d);
        c = nonZero(b + a / c);
        value *= c * d;
        if (std::fabs(c * d - 1) <= kEpsilon) return 1 / value;
    }
    return kNaN;
}

// The large terms cancel, so they are summed in the widest type.
double gammaFactor(long double a, long double x) {
    // This is x^a * e^-x / gamma(a), taken through logarithms because the power and the gamma
    // function overflow for large parameters.
    return static_cast<double>(std::exp(a * std::log(x) - x - std::lgamma(a)));
}

// Converges for x < a + 1.
double lowerGammaSeries(double a, double x) {
    // Sums 1/a + x/(a(a+1)) + and so on. For a = 1 and x = 1 that is 1 + 1/2 + 1/6 + ... = e - 1,
    // and the factor 1/e makes it 0.632.
    double term = 1 / a;
    double sum = term;
    for (int n = 1; n < kMostTerms; ++n) {
        term *= x / (a + n);
        sum += term;
        // The negated comparison also ends the loop when a term is NaN.
        if (!(term > sum * kEpsilon)) return sum * gammaFactor(a, x);
    }
    return kNaN;
}

// Converges for x >= a + 1.
double upperGammaFraction(double a, double x) {
    // An infinite x would give infinity minus infinity in the exponent, though the tail is simply
    // 0.
    const double factor = std::isinf(x) ? 0 : gammaFactor(a, x);
    if (factor == 0) return 0;
    return factor * continuedFraction([=](double n) { return std::pair(n * (a - n), x - a + 2 * n + 1); });
}

// Converges for x <= (a + 1) / (a + b + 2); y is 1 - x.
double betaFraction(double a, double b, double x, double y) {
    using Wide = long double;
    // For small x, y has lost the low digits of x, so the logarithm is taken from x itself. For x
    // near 1, y is the more precise of the two.
    const Wide logY = x < y ? std::log1p(Wide{-x}) : std::log(Wide{y});
    const Wide logBeta = std::lgamma(Wide{a}) + std::lgamma(Wide{b}) - std::lgamma(Wide{a} + b);
    const auto factor = static_cast<double>(std::exp(a * std::log(Wide{x}) + b * logY - logBeta) / a);
    if (factor == 0) return 0;
    return factor * continuedFraction([=](int n) {
               // Integer division on purpose: the terms come in pairs with alternating formulas.
               // Term 1 has m = 0 and term 2 has m = 1.
               const double m = n / 2;
               const double numerator = n % 2 ? -(a + m) * (a + b + m) : m * (b - m);
               return std::pair(numerator * x / ((a + n - 1) * (a + n)), 1.0);
           });
}

double incompleteBeta(double a, double b, double x, double y) {
    if (x <= 0) return 0;
    if (y <= 0) return 1;
    // Uses I_x(a, b) = 1 - I_y(b, a). With a = 2 and b = 3 the limit is 3/7, so x = 0.8 is
    // computed from 0.2 with the parameters swapped. Passing y along spares the swapped call the
    // rounding of 1 - x.
    return x <= (a + 1) / (a + b + 2) ? betaFraction(a, b, x, y) : 1 - betaFraction(b, a, y, x);
}

}  // namespace

double LogGamma(double x) { return std::lgamma(x); }

double BinomialCoefficient(double n, double k) {
    k = std::min(k, n - k);
    long double product = 1;
    // After step i the product is itself a binomial coefficient, so it is a whole number if the
    // multiplication comes first: for 5 over 2, 4 / 1 = 4 and then 4 * 5 / 2 = 10. The loop stops
    // once the result exceeds a double, which also bounds its time for huge k.
    for (double i = 1; i <= k && std::isfinite(static_cast<double>(product)); ++i)
        product = product * (n - k + i) / i;
    return std::round(static_cast<double>(product));
}

double LogBinomialCoefficient(double n, double k) {
    return static_cast<double>(std::lgamma(n + 1.0L) - std::lgamma(k + 1.0L) - std::lgamma(n - k + 1.0L));
}

double IncompleteGammaP(double a, double x) {
    if (x <= 0) return 0;
    return x < a + 1 ? lowerGammaSeries(a, x) : 1 - upperGammaFraction(a, x);
}

// Not written as 1 - P, because a tiny upper tail would be rounded away to 0.
double IncompleteGammaQ(double a, double x) {
    if (x <= 0) return 1;
    return x < a + 1 ? 1 - lowerGammaSeries(a, x) : upperGammaFraction(a, x);
}

double IncompleteBeta(double a, double b, double x) { return incompleteBeta(a, b, x, 1 - x); }

double IncompleteBetaOfOdds(double a, double b, double odds) {
    // Both x and 1 - x come straight from the odds, so neither loses digits to a subtraction.
    // Infinite odds would give infinity / infinity.
    return std::isinf(odds) ? 1 : incompleteBeta(a, b, odds / (1 + odds), 1 / (1 + odds));
}

double NormalCdf(double z) { return std::erfc(-z / std::numbers::sqrt2) / 2; }

double NormalQuantile(double p) {
    if (!(p > 0 && p < 1)) return kNaN;
    // The rest handles only the lower half. For p above 0.5, 1 - p is exact in floating point, so
    // the reflection loses nothing.
    if (p > 0.5) return -NormalQuantile(1 - p);
    if (p == 0.5) return 0;

    // Abramowitz and Stegun 26.2.22 is good to 3e-3, and each of Halley's steps triples the digits.
    const double t = std::sqrt(-2 * std::log(p));
    double z = (2.30753 + 0.27061 * t) / (1 + (0.99229 + 0.04481 * t) * t) - t;
    for (int step = 0; step < 4; ++step) {
        // Both forms are the cumulative probability at z minus p. Near the centre it is measured
        // from 0.5, which keeps the digits of a small z; in the tail, erfc inside NormalCdf keeps
        // those of a small p.
        const double excess = p > 0.25 ? std::erf(z / std::numbers::sqrt2) / 2 + (0.5 - p) : NormalCdf(z) - p;
        // The excess over the normal density is Newton's step. The divisor in the next line adds
        // Halley's correction for the curvature.
        const double u = excess / std::exp(-z * z / 2) * std::sqrt(2 * std::numbers::pi);
        z -= u / (1 + z * u / 2);
    }
    return z;
}

double BinomialCdf(double k, double n, double p) {
    // Having at most k successes is I_(1-p)(n - k, k + 1). For k = n the first parameter would be
    // 0, so that case is answered directly.
    return k >= n ? 1 : incompleteBeta(n - k, k + 1, 1 - p, p);
}

double StudentTwoTails(double degrees, double t) {
    // The odds stand for x = degrees / (degrees + t * t). With 1 degree and t = 1 they are 1 and
    // the result is 0.5. For t = 0 they are infinite and the result is 1.
    return IncompleteBetaOfOdds(degrees / 2, 0.5, degrees / (t * t));
}

double FisherUpperTail(double x, double numeratorDegrees, double denominatorDegrees) {
    return IncompleteBetaOfOdds(denominatorDegrees / 2, numeratorDegrees / 2,
                                denominatorDegrees / (numeratorDegrees * x));
}

double FirstWhere(const std::function<bool(double)>& isReached, double high) {
    // Positive doubles are ordered like their bit patterns, so 63 steps of bisection find the exact one.
    uint64_t first = 0;
    // `high` must not be negative, as the sign bit would break the order. It is never tested
    // itself: the midpoint rounds down, and `high` is returned when no smaller value is reached.
    uint64_t last = std::bit_cast<uint64_t>(high);
    while (first < last) {
        const uint64_t middle = std::midpoint(first, last);
        if (isReached(std::bit_cast<double>(middle)))
            last = middle;
        else
            first = middle + 1;
    }
    return std::bit_cast<double>(first);
}

}  // namespace kx::sheet
