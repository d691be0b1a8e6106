// Numbers and colours as VML spells them.
#pragma once

#include <cstdint>
#include <string>

namespace kx::vml {

// With at most two decimals, without trailing zeros.
std::string DecimalText(double value);
// "12.5pt".
std::string PointsText(double twips);
// In 65,536ths: "32768f".
std::string FractionText(double fraction);
inline std::string PairText(const std::string& x, const std::string& y) { return x + ',' + y; }
inline std::string PairText(int32_t x, int32_t y) { return PairText(std::to_string(x), std::to_string(y)); }

}  // namespace kx::vml
