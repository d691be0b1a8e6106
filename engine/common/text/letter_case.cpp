/*
 * Converts single UTF-16 units with one table of capitals, read in both directions: ToSmallLetter
 * adds a row's distance, ToCapitalLetter subtracts it and looks whether that gives a capital.
 * Units outside 0x80 to 0x1EFF go to the functions of characters.h. CompareCaseless uses
 * ToCapitalLetter alone, so letters with the same capital are equal.
 */
#include "engine/common/text/letter_case.h"

#include <algorithm>

#include "engine/common/text/characters.h"

namespace kx {

namespace {

constexpr char16_t kFirstBeyondAscii = 0x80;
constexpr char16_t kDottedCapitalI = 0x130;
constexpr char16_t kDotlessI = 0x131;
// The unit 32 below it, 0x3A2, is in no row, so it needs a case of its own to get the same capital
// as 0x3C3.
constexpr char16_t kFinalSigma = 0x3C2;
constexpr char16_t kCapitalSigma = 0x3A3;

// Every `step`th character from `first` to `last` is a capital, with its small letter `toSmall` further on.
struct Capitals {
    int first, last, step, toSmall;

    // With step 2, capitals and small letters alternate: 0x13B is a capital in the row from 0x139,
    // 0x13A is not. The code is an int because ToCapitalLetter can ask for a negative one, such as
    // 0x80 - 210.
    bool contain(int code) const { return code >= first && code <= last && (code - first) % step == 0; }
};

constexpr Capitals kCapitals[] = {
    {0xC0, 0xD6, 1, 32},    {0xD8, 0xDE, 1, 32},    {0x100, 0x12E, 2, 1},    {0x132, 0x136, 2, 1},
    {0x139, 0x147, 2, 1},   {0x14A, 0x176, 2, 1},   {0x178, 0x178, 1, -121}, {0x179, 0x17D, 2, 1},
    {0x181, 0x181, 1, 210}, {0x186, 0x186, 1, 206}, {0x189, 0x18A, 1, 205},  {0x18E, 0x18E, 1, 79},
    {0x18F, 0x18F, 1, 202}, {0x190, 0x190, 1, 203}, {0x191, 0x191, 1, 1},    {0x194, 0x194, 1, 207},
    {0x196, 0x196, 1, 211}, {0x198, 0x198, 1, 1},   {0x19D, 0x19D, 1, 213},  {0x1A0, 0x1A4, 2, 1},
    {0x1AF, 0x1AF, 1, 1},   {0x1B1, 0x1B2, 1, 217}, {0x1B3, 0x1B5, 2, 1},    {0x1B7, 0x1B7, 1, 219},
    {0x1CD, 0x1DB, 2, 1},   {0x1DE, 0x1EE, 2, 1},   {0x1F4, 0x1F4, 1, 1},    {0x1F8, 0x21E, 2, 1},
    {0x222, 0x232, 2, 1},   {0x386, 0x386, 1, 38},  {0x388, 0x38A, 1, 37},   {0x38C, 0x38C, 1, 64},
    {0x38E, 0x38F, 1, 63},  {0x391, 0x3A1, 1, 32},  {0x3A3, 0x3AB, 1, 32},   {0x400, 0x40F, 1, 80},
    {0x410, 0x42F, 1, 32},  {0x460, 0x480, 2, 1},   {0x48A, 0x4BE, 2, 1},    {0x4C0, 0x4C0, 1, 15},
    {0x4C1, 0x4CD, 2, 1},   {0x4D0, 0x52E, 2, 1},   {0x531, 0x556, 1, 48},   {0x1E00, 0x1E94, 2, 1},
    {0x1EA0, 0x1EFE, 2, 1},
};
// The small letter of the last row, 0x1EFE + 1. A row beyond it has no effect unless this grows
// too.
constexpr char16_t kLastWithCase = 0x1EFF;

}  // namespace

char16_t ToCapitalLetter(char16_t unit) {
    if (unit < kFirstBeyondAscii || unit > kLastWithCase) return ToUpperChar(unit);
    if (unit == kDotlessI) return u'I';
    if (unit == kFinalSigma) return kCapitalSigma;
    for (const Capitals& capitals : kCapitals) {
        if (capitals.contain(unit - capitals.toSmall)) return static_cast<char16_t>(unit - capitals.toSmall);
    }
    return unit;
}

char16_t ToSmallLetter(char16_t unit) {
    if (unit < kFirstBeyondAscii || unit > kLastWithCase) return ToLowerChar(unit);
    if (unit == kDottedCapitalI) return u'i';
    for (const Capitals& capitals : kCapitals) {
        if (capitals.contain(unit)) return static_cast<char16_t>(unit + capitals.toSmall);
    }
    return unit;
}

int CompareCaseless(std::u16string_view a, std::u16string_view b) {
    const auto [inA, inB] = std::ranges::mismatch(
        a, b, [](char16_t x, char16_t y) { return x == y || ToCapitalLetter(x) == ToCapitalLetter(y); });
    if (inA != a.end() && inB != b.end()) return ToCapitalLetter(*inA) - ToCapitalLetter(*inB);
    // Here one text is the beginning of the other, or both are equal: "ab" against "abc" gives 0 -
    // 1, so the shorter comes first.
    return (inA != a.end()) - (inB != b.end());
}

}  // namespace kx
