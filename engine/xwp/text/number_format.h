// Numbers as text, in the formats that lists, page numbers and notes share.
#pragma once

#include <cstdint>

#include "engine/common/text/ref_string.h"

namespace kx {

// The numbers are stored in files.
enum class NumberFormat : uint8_t {
    decimal = 0,
    upperRoman = 1,
    lowerRoman = 2,
    // One symbol out of a row, which begins again after the last.
    upperLetter = 3,
    lowerLetter = 4,
    hangulSyllable = 5,
    lastDigit = 6,
    circled = 7,
    hangulConsonant = 8,
    // Of list levels, whose label has no number.
    none = 126,
    bullet = 127,
};

// Empty for formats without a number. Roman numerals end at 3999, which also stands for all above.
RefString FormatNumber(int32_t number, NumberFormat format);

}  // namespace kx
