#include "engine/common/numbers.h"

#include <charconv>

#include "engine/common/text/characters.h"
#include "engine/common/text/from_chars.h"

namespace kx {

namespace {

template <typename Text>
int32_t FirstNumber(const Text& text, uint32_t radix, bool (*isDigit)(char32_t)) {
    bool isNegative = false;
    size_t i = 0;
    for (; i < text.size() && !isDigit(text[i]); ++i) isNegative |= text[i] == '-';
    uint32_t value = 0;
    for (; i < text.size() && isDigit(text[i]); ++i) {
        uint32_t digit = IsAsciiDigit(text[i]) ? text[i] - '0' : (text[i] | 0x20) - 'a' + 10;
        value = value * radix + digit;
    }
    return static_cast<int32_t>(isNegative ? 0 - value : value);
}

}  // namespace

int32_t ParseDecimal(std::string_view text) { return FirstNumber(text, 10, IsAsciiDigit); }
int32_t ParseDecimalW(std::u16string_view text) { return FirstNumber(text, 10, IsAsciiDigit); }
int32_t ParseHex(std::string_view text) { return FirstNumber(text, 16, IsHexDigit); }
int32_t ParseHexW(std::u16string_view text) { return FirstNumber(text, 16, IsHexDigit); }

std::string IntToString(int32_t value, int radix) {
    char digits[40];
    auto result = radix == 10 ? std::to_chars(std::begin(digits), std::end(digits), value)
                              : std::to_chars(std::begin(digits), std::end(digits),
                                              static_cast<uint32_t>(value), radix);
    return {digits, result.ptr};
}

double StrToDouble(std::string_view text, size_t* end) {
    size_t start = 0;
    while (start < text.size() && IsSpaceChar(text[start])) ++start;
    bool isNegative = start < text.size() && text[start] == '-';
    if (isNegative || (start < text.size() && text[start] == '+')) ++start;

    double value = 0;
    const char* last = text.data() + text.size();
    const char* behind = nullptr;
    // FromChars would take another sign, "inf" and "nan", too.
    if (start < text.size() && (IsAsciiDigit(text[start]) || text[start] == '.')) {
        auto result = FromChars(text.data() + start, last, value);
        if (result.ec == std::errc()) behind = result.ptr;
    }
    if (end) *end = behind ? behind - text.data() : 0;
    if (!behind) return 0;
    return isNegative ? -value : value;
}

}  // namespace kx
