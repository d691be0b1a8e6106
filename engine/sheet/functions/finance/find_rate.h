// The search for RATE, IRR, XIRR and the yields of bonds.
#pragma once

#include <functional>

namespace kx::sheet {

// The rate above -1 at which the balance changes its sign, the one nearest to the guess; NaN when there is
// none.
double FindRate(const std::function<double(double)>& balanceAt, double guess);

}  // namespace kx::sheet
