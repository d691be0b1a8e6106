/*
 * Builds English number words from tables, first in small letters and with the capital put on at
 * the end. An ordinal is made from the cardinal by changing its last word. Outside of the range
 * that HasWords allows, both fall back to digits.
 */
#include "engine/xwp/text/number_words.h"

#include <string_view>
#include <utility>

namespace kx {

namespace {

// The index is the number itself. The empty first entry is a placeholder that is not reached, as
// zeros are skipped.
constexpr std::string_view kBelowTwenty[] = {"",        "one",     "two",       "three",    "four",
                                             "five",    "six",     "seven",     "eight",    "nine",
                                             "ten",     "eleven",  "twelve",    "thirteen", "fourteen",
                                             "fifteen", "sixteen", "seventeen", "eighteen", "nineteen"};
constexpr std::string_view kTens[] = {"",      "",      "twenty",  "thirty", "forty",
                                      "fifty", "sixty", "seventy", "eighty", "ninety"};
constexpr std::pair<std::string_view, std::string_view> kIrregularOrdinals[] = {
    {"one", "first"},    {"two", "second"}, {"three", "third"},   {"five", "fifth"},
    {"eight", "eighth"}, {"nine", "ninth"}, {"twelve", "twelfth"}};

bool HasWords(int32_t number) { return number >= 1 && number <= 9999; }

void AddWord(std::string& words, std::string_view word) {
    if (!words.empty()) words += ' ';
    words += word;
}

// Needs a number that HasWords accepts. 2345 gives "two thousand three hundred forty-five":
// thousands and hundreds are taken off first, and the rest is below 100.
std::string InSmallLetters(int32_t number) {
    std::string words;
    for (const auto& [unit, name] : {std::pair(1000, "thousand"), {100, "hundred"}}) {
        if (number < unit) continue;
        AddWord(words, kBelowTwenty[number / unit]);
        AddWord(words, name);
        number %= unit;
    }
    if (number >= 20) {
        AddWord(words, kTens[number / 10]);
        number %= 10;
        if (number > 0) words += '-' + std::string(kBelowTwenty[number]);
    } else if (number > 0) {
        AddWord(words, kBelowTwenty[number]);
    }
    return words;
}

std::string WithCapital(std::string words) {
    // Relies on a first letter from a to z, which all the words have, and on a text that is not
    // empty.
    words.front() += 'A' - 'a';
    return words;
}

}  // namespace

std::string CardinalInWords(int32_t number) {
    return HasWords(number) ? WithCapital(InSmallLetters(number)) : std::to_string(number);
}

std::string OrdinalInWords(int32_t number) {
    if (!HasWords(number)) return OrdinalInDigits(number);
    std::string words = InSmallLetters(number);
    // In "twenty-one" the last word begins at 7, and replacing it by "first" gives "twenty-first".
    const size_t last = words.find_last_of(" -") + 1;  // 0 for a single word
    for (const auto& [cardinal, ordinal] : kIrregularOrdinals)
        if (words.substr(last) == cardinal) return WithCapital(words.replace(last, words.npos, ordinal));
    // "twenty" becomes "twentie" before the ending, for "twentieth".
    if (words.ends_with('y')) words.replace(words.size() - 1, 1, "ie");
    return WithCapital(words + "th");
}

std::string OrdinalInDigits(int32_t number) {
    constexpr const char* kEndings[] = {"th", "st", "nd", "rd"};
    const int32_t digit = number % 10;
    // The teens take "th" in every hundred: 112th, but 122nd. So do 0 and negative numbers, whose
    // remainder is below 1.
    const bool isRegular = digit < 1 || digit > 3 || number / 10 % 10 == 1;
    return std::to_string(number) + kEndings[isRegular ? 0 : digit];
}

}  // namespace kx
