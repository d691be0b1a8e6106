/*
 * Writes a number in one of the formats by handing it to the function for that format. Formats
 * with a row of symbols share one function, which repeats the row, and English words come from
 * number_words. Numbers that a format cannot express do not fail: depending on the format they
 * give an empty text, a fixed limit or plain digits.
 */
#include "engine/xwp/text/number_format.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "engine/xwp/text/number_words.h"

namespace kx {

namespace {

RefString FormatRomanNumeral(int32_t number) {
    struct Numeral {
        int32_t value;
        const char* letters;
    };
    // From large to small, with the pairs such as CM as values of their own, so that taking away
    // the largest that fits is enough: 1994 gives M, CM, XC and IV.
    static constexpr Numeral kNumerals[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                            {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                            {5, "V"},    {4, "IV"},   {1, "I"}};
    // There is no Roman zero, so 0 and negative numbers are all written as "0".
    if (number < 1) return "0";
    RefString text;
    int32_t left = std::min(number, 3999);
    for (const auto& [value, letters] : kNumerals) {
        for (; left >= value; left -= value) text += letters;
    }
    return text;
}

// Each symbol must be a single UTF-16 unit, because the number is used as an index into the row.
// An empty row means that the format shows no number.
std::u16string_view SymbolsOf(NumberFormat format) {
    switch (format) {
        case NumberFormat::upperLetter:
            return u"ABCDEFGHIJKLMNOPQRSTUVWXYZ";
        case NumberFormat::lowerLetter:
            return u"abcdefghijklmnopqrstuvwxyz";
        case NumberFormat::hangulSyllable:
            return u"\uAC00\uB098\uB2E4\uB77C\uB9C8\uBC14\uC0AC\uC544\uC790\uCC28\uCE74\uD0C0\uD30C\uD558";
        case NumberFormat::lastDigit:
            return u"1234567890";
        case NumberFormat::circled:
            return u"\u2460\u2461\u2462\u2463\u2464\u2465\u2466\u2467\u2468\u2469\u246A\u246B\u246C\u246D"
                   u"\u246E";
        case NumberFormat::hangulConsonant:
            return u"\u3131\u3134\u3137\u3139\u3141\u3142\u3145\u3147\u3148\u314A\u314B\u314C\u314D\u314E";
        case NumberFormat::katakana:
            return u"アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワ"
                   u"ヲン";
        case NumberFormat::heavenlyStem:
            return u"甲乙丙丁戊己庚辛壬癸";
        case NumberFormat::upperCyrillic:
            return u"АБВГДЕЖЗИКЛМНОПРСТУФХЦЧШЩЭЮЯ";
        case NumberFormat::lowerCyrillic:
            return u"абвгдежзиклмнопрстуфхцчшщэюя";
        default:
            return {};
    }
}

RefString FormatSymbolNumber(int32_t number, NumberFormat format) {
    std::u16string_view symbols = SymbolsOf(format);
    if (number < 1 || symbols.empty()) return {};
    // Number 1 is at index 0; in a row of 26 letters, 27 is "A" again. The test above keeps
    // negative numbers out of the unsigned remainder.
    return RefString(symbols[(number - 1) % symbols.size()]);
}

// The letter is repeated once more after each round of 26: 28 is "BB". After 30 letters it begins
// again, so that 780 is "Z" thirty times and 781 is "A".
RefString FormatLetters(int32_t number, char16_t first) {
    constexpr int32_t kLetters = 26, kLongest = 30;
    if (number < 1) return {};
    const int32_t letter = (number - 1) % kLetters, length = (number - 1) / kLetters % kLongest + 1;
    return RefString(std::u16string(static_cast<size_t>(length), static_cast<char16_t>(first + letter)));
}

RefString FormatIdeographicNumber(int32_t number) {
    constexpr std::u16string_view kDigits = u"〇一二三四五六七八九", kUnits = u"千百十";
    if (number < 1 || number > 9999) return RefString::number(number);
    std::u16string text;
    bool hasGap = false;
    for (int32_t place = 0, unit = 1000; unit > 0; ++place, unit /= 10) {
        // Digits are taken from the thousands down, and zeros between others are written as one
        // sign: 2003 is 二千零三.
        const int32_t digit = number / unit % 10;
        if (digit == 0) {
            // Zeros in front are no gap. Zeros at the end set the mark too, but no digit follows
            // that would write it, so 120 is 一百二十.
            hasGap = !text.empty();
            continue;
        }
        if (std::exchange(hasGap, false)) text += u'零';
        // 15 is 十五, without a one in front, but 115 is 一百一十五.
        const bool isPlainTen = text.empty() && unit == 10 && digit == 1;
        if (!isPlainTen) text += kDigits[digit];
        if (unit > 1) text += kUnits[place];
    }
    return RefString(text);
}

RefString WithWideDigits(int32_t number) {
    std::u16string text(RefString::number(number).view());
    // Changes digits only, so a minus sign stays narrow.
    for (char16_t& code : text)
        if (code >= u'0' && code <= u'9') code += u'０' - u'0';
    return RefString(text);
}

}  // namespace

RefString FormatNumber(int32_t number, NumberFormat format) {
    switch (format) {
        case NumberFormat::decimal:
            return RefString::number(number);
        case NumberFormat::upperRoman:
            return FormatRomanNumeral(number);
        case NumberFormat::lowerRoman:
            return FormatRomanNumeral(number).toLower();
        case NumberFormat::ideograph:
            return FormatIdeographicNumber(number);
        case NumberFormat::wideDigits:
            return WithWideDigits(number);
        case NumberFormat::inDashes:
            return "- " + RefString::number(number) + " -";
        case NumberFormat::twoDigits:
            // 5 becomes "05"; 12 and -5 stay as they are.
            return (number >= 0 && number < 10 ? "0" : "") + RefString::number(number);
        case NumberFormat::ordinal:
            return OrdinalInDigits(number).c_str();
        case NumberFormat::cardinalWords:
            return CardinalInWords(number).c_str();
        case NumberFormat::ordinalWords:
            return OrdinalInWords(number).c_str();
        case NumberFormat::upperLetters:
            return FormatLetters(number, u'A');
        case NumberFormat::lowerLetters:
            return FormatLetters(number, u'a');
        default:
            // Also reached by none and bullet, which have no row of symbols and so give an empty
            // text.
            return FormatSymbolNumber(number, format);
    }
}

}  // namespace kx
