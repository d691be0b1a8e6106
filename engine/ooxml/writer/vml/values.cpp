/*
 * Spells numbers for VML styles and attributes, rounding to hundredths or to 65,536ths before any
 * text is made.
 */
#include "engine/ooxml/writer/vml/values.h"

#include <algorithm>
#include <cstdlib>

#include "engine/common/numbers.h"

namespace kx::vml {

std::string DecimalText(double value) {
    const int64_t hundredths = ToInt(RoundHalfAwayD(value * 100));
    const int64_t size = std::abs(hundredths);
    std::string text = (hundredths < 0 ? "-" : "") + std::to_string(size / 100);
    // A zero tenth stays if hundredths follow: 1.05 becomes 105, then "1", ".0" and "5".
    if (size % 100 != 0) text += '.' + std::to_string(size / 10 % 10);
    if (size % 10 != 0) text += std::to_string(size % 10);
    return text;
}

std::string PointsText(double twips) { return DecimalText(twips / 20) + "pt"; }

std::string FractionText(double fraction) {
    return std::to_string(ToInt(RoundHalfAwayD(fraction * 65536))) + 'f';
}

}  // namespace kx::vml
