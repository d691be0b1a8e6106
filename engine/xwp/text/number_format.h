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
    katakana = 20,
    heavenlyStem = 21,
    upperCyrillic = 22,
    lowerCyrillic = 23,

    ideograph = 24,   // written out in Chinese characters up to 9999
    wideDigits = 25,  // as wide as those
    inDashes = 26,    // of pages
    twoDigits = 27,   // decimal, and those below 10 begin with a 0
    // Lists of files go on with AA and BB after Z.
    upperLetters = 28,
    lowerLetters = 29,
    // In English: 1st, One and First.
    ordinal = 30,
    cardinalWords = 31,
    ordinalWords = 32,
    // Of list levels, whose label has no number.
    none = 126,
    bullet = 127,
};

// For a label that shows all its numbers as decimal ones.
constexpr NumberFormat AsDecimal(NumberFormat format) {
    return format == NumberFormat::twoDigits ? format : NumberFormat::decimal;
}

// The format of our own lists that is nearest to one of a file.
constexpr NumberFormat AsOwnFormat(NumberFormat format) {
    return format == NumberFormat::upperLetters   ? NumberFormat::upperLetter
           : format == NumberFormat::lowerLetters ? NumberFormat::lowerLetter
                                                  : format;
}
constexpr NumberFormat AsFileFormat(NumberFormat format) {
    return format == NumberFormat::upperLetter   ? NumberFormat::upperLetters
           : format == NumberFormat::lowerLetter ? NumberFormat::lowerLetters
                                                 : format;
}

// Empty for formats without a number. Roman numerals end at 3999, which also stands for all above.
RefString FormatNumber(int32_t number, NumberFormat format);

}  // namespace kx
