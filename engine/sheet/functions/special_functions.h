// The mathematics behind the statistical distributions. Each function takes a limited time for any argument
// and returns NaN when it does not converge.
#pragma once

#include <functional>

namespace kx::sheet {

double LogGamma(double x);
// For whole numbers with 0 <= k <= n. The result is exact as long as a double can hold it.
double BinomialCoefficient(double n, double k);
double LogBinomialCoefficient(double n, double k);

// The regularised incomplete gamma functions, lower and upper: P + Q = 1.
double IncompleteGammaP(double a, double x);
double IncompleteGammaQ(double a, double x);
// The regularised incomplete beta function I_x(a, b).
double IncompleteBeta(double a, double b, double x);
// The same with x = odds / (1 + odds), which stays exact where x is close to 1.
double IncompleteBetaOfOdds(double a, double b, double odds);

double NormalCdf(double z);
double NormalQuantile(double p);
// The probability of at most k successes in n trials.
double BinomialCdf(double k, double n, double p);
// The probability that |T| exceeds t, for Student's distribution.
double StudentTwoTails(double degrees, double t);
// The probability that F exceeds x, for Fisher's distribution.
double FisherUpperTail(double x, double numeratorDegrees, double denominatorDegrees);

// The smallest x in [0, high] for which `isReached` is true. It must then be true for all larger x. Inverts a
// distribution with full precision.
double FirstWhere(const std::function<bool(double)>& isReached, double high);

}  // namespace kx::sheet
