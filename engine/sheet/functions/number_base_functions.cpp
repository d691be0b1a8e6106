// Other notations for numbers: base 2, 8 or 16 (with ten digits, negative numbers as their complement), Roman
// numerals, and prices whose decimals are the numerator of a fraction.
#include <charconv>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// The longest text that parseBaseArgument accepts, and the width of a negative result. It also
// sizes the buffer in formatInBase.
constexpr int32_t kDigits = 10;
constexpr int kDecimal = 10;

// How many values ten digits can tell apart: 1024 in base 2, 2^30 in base 8 and 2^40 in base 16,
// so the count needs 64 bits.
constexpr int64_t countOfValues(int base) {
    int64_t count = 1;
    for (int i = 0; i < kDigits; ++i) count *= base;
    return count;
}

double parseBaseArgument(FunctionCall& call, int base) {
    if (!call.has(0)) call.fail(0, CellError::NA);
    if (call.value(0).isBoolean()) call.fail(0, CellError::Value);
    const RefString text = call.text(0);
    if (text.isEmpty()) return 0;

    const std::string_view digits = text.toCString();
    uint64_t value = 0;
    const auto parsed = std::from_chars(digits.begin(), digits.end(), value, base);
    // from_chars stops at the first character that is no digit of the base, so stopping before the
    // end means bad input. A minus sign or a space is refused this way too. The length limit keeps
    // accepted values far below the range of uint64_t.
    if (text.length() > kDigits || parsed.ptr - digits.begin() != text.length()) return kOutOfDomain;
    const auto number = static_cast<int64_t>(value);
    // The upper half of the range stands for negative numbers. In base 2, 1111111111 is 1023,
    // which is at least 512, so the result is 1023 - 1024 = -1.
    return static_cast<double>(number >= countOfValues(base) / 2 ? number - countOfValues(base) : number);
}

xlsOperand formatInBase(double number, int base, std::optional<int32_t> places) {
    const auto half = static_cast<double>(countOfValues(base) / 2);
    // Written as a negation so that NaN fails as well. It must come before the cast below, which
    // is undefined for NaN and for values beyond int64_t. Base 2 allows -512 to 511.
    if (!(number >= -half && number <= half - 1)) return CellError::Num;
    if (places && (*places < 1 || *places > kDigits)) return CellError::Num;

    // The cast drops the decimals towards zero, so -9.9 is written as -9.
    const auto whole = static_cast<int64_t>(number);
    char buffer[kDigits];
    std::string digits(
        buffer,
        std::to_chars(buffer, std::end(buffer), whole < 0 ? whole + countOfValues(base) : whole, base).ptr);
    // A negative number ignores the places, because its complement fills all ten digits: -1 in
    // base 2 becomes 1023, ten ones. For 9 with 6 places, 1001 becomes 001001. The size check
    // keeps the unsigned subtraction below from wrapping.
    if (places && whole >= 0) {
        if (std::ssize(digits) > *places) return CellError::Num;
        digits.insert(0, *places - digits.size(), '0');
    }
    return RefString(digits.c_str()).toUpper();
}

template <int kFrom, int kTo>
xlsEvaluator ChangeBase(FunctionCall& call) {
    // Decimal input is read as a number and not as text, so the limit of ten digits doesn't apply
    // to it. formatInBase checks its range instead.
    const double number = kFrom == kDecimal ? call.number(0) : parseBaseArgument(call, kFrom);
    if (kTo == kDecimal) return number;
    return formatInBase(number, kTo, call.has(1) ? std::optional(call.integer(1)) : std::nullopt);
}

xlsEvaluator Roman(FunctionCall& call) {
    struct Numeral {
        const char* letters;
        int32_t value;
        int32_t form;  // the first that allows it
    };
    // The loop below is greedy and needs these in descending order of value. A higher form only
    // adds shorter pairs: 499 is CDXCIX in form 0, LDVLIV in form 1, and ID in form 4.
    static constexpr Numeral kNumerals[] = {
        {"M", 1000, 0}, {"IM", 999, 4}, {"VM", 995, 3}, {"XM", 990, 2}, {"LM", 950, 1},
        {"CM", 900, 0}, {"D", 500, 0},  {"ID", 499, 4}, {"VD", 495, 3}, {"XD", 490, 2},
        {"LD", 450, 1}, {"CD", 400, 0}, {"C", 100, 0},  {"IC", 99, 2},  {"VC", 95, 1},
        {"XC", 90, 0},  {"L", 50, 0},   {"IL", 49, 2},  {"VL", 45, 1},  {"XL", 40, 0},
        {"X", 10, 0},   {"IX", 9, 0},   {"V", 5, 0},    {"IV", 4, 0},   {"I", 1, 0},
    };
    constexpr int32_t kLargest = 3999;
    constexpr int32_t kShortestForm = 4;

    int32_t rest = call.integer(0);
    // A boolean picks one of the two extremes: true is the classic form 0, false the shortest.
    const int32_t form = call.value(1).isBoolean() ? (call.boolean(1) ? 0 : kShortestForm) : call.integer(1);
    // Zero passes this check and gives an empty text, as no numeral fits into it.
    if (rest < 0 || rest > kLargest || form < 0 || form > kShortestForm) return CellError::Value;
    RefString text;
    for (const Numeral& numeral : kNumerals)
        for (; numeral.form <= form && rest >= numeral.value; rest -= numeral.value) text += numeral.letters;
    return text;
}

// 1.02 in sixteenths is 1 2/16: the decimals are the numerator, with as many places as the largest needs.
template <bool kToDecimal>
xlsOperand ChangeDollar(double price, double fraction) {
    if (fraction < 0) return CellError::Num;
    // Truncated before the test for zero, so a fraction such as 0.5 counts as zero and gives
    // #DIV/0!.
    const double denominator = std::trunc(fraction);
    if (denominator == 0) return CellError::DivZero;
    // The power of ten that makes room for the numerator. For 16, log10 is about 1.2, rounded up
    // to 2, so the scale is 100: 1.02 becomes 1 + 0.02 * 100 / 16 = 1.125, and the way back is
    // 0.125 * 16 / 100 = 0.02.
    const double scale = xlsPow10(ToInt(std::ceil(std::log10(denominator))));
    // Truncation gives both parts the sign of the price, so -1.02 becomes -1.125, the mirror image
    // of 1.02.
    const double whole = std::trunc(price);
    return whole +
           (kToDecimal ? (price - whole) * scale / denominator : (price - whole) * denominator / scale);
}

constexpr xlsFunctionDef kFunctions[] = {
    {"ROMAN", 354, 1, 2, "V", Roman},
    {"BIN2DEC", kUserFunction, 1, 1, "V", ChangeBase<2, 10>},
    {"BIN2HEX", kUserFunction, 1, 2, "V", ChangeBase<2, 16>},
    {"BIN2OCT", kUserFunction, 1, 2, "V", ChangeBase<2, 8>},
    {"DEC2BIN", kUserFunction, 1, 2, "V", ChangeBase<10, 2>},
    {"DEC2HEX", kUserFunction, 1, 2, "V", ChangeBase<10, 16>},
    {"DEC2OCT", kUserFunction, 1, 2, "V", ChangeBase<10, 8>},
    {"DOLLARDE", kUserFunction, 2, 2, "V", OfNumbers<ChangeDollar<true>>},
    {"DOLLARFR", kUserFunction, 2, 2, "V", OfNumbers<ChangeDollar<false>>},
    {"HEX2BIN", kUserFunction, 1, 2, "V", ChangeBase<16, 2>},
    {"HEX2DEC", kUserFunction, 1, 1, "V", ChangeBase<16, 10>},
    {"HEX2OCT", kUserFunction, 1, 2, "V", ChangeBase<16, 8>},
    {"OCT2BIN", kUserFunction, 1, 2, "V", ChangeBase<8, 2>},
    {"OCT2DEC", kUserFunction, 1, 1, "V", ChangeBase<8, 10>},
    {"OCT2HEX", kUserFunction, 1, 2, "V", ChangeBase<8, 16>},
};

}  // namespace

FunctionTable NumberBaseFunctions() { return kFunctions; }

}  // namespace kx::sheet
