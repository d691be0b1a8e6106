// A number as decimal digits, rounded half away from zero from its 15 significant digits.
#pragma once

#include <string>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

struct NumberDigits {
    bool negative = false;       // never where all digits are zero
    std::string integerDigits;   // no zeros in front, so none for a number below 1
    std::string fractionDigits;  // no zeros at the end
    bool hasExponent = false;
    int exponent = 0;

    // The digits of value times 10 to the power `scale`.
    static NumberDigits fixed(double value, int decimals, int scale = 0);
    // With up to so many digits before the point, as the exponent is a multiple of that number: "12.3E+6".
    static NumberDigits scientific(double value, int integerCount, int decimals);
    // Uses an exponent when the decimal point would be more than `limit` places from the first digit.
    static NumberDigits general(double value, int significant, int limit);

    // Appends the number as the format General shows it: "-0.5", "1.2E+21".
    void appendTo(xlsStringBuffer& out) const;
};

// The number in General format: 15 significant digits, and an exponent from 1E+21 on.
void formatGeneral(double value, xlsStringBuffer& out);

}  // namespace kx::sheet
