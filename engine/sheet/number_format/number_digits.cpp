#include "engine/sheet/number_format/number_digits.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/sheet/text/locale.h"

namespace kx::sheet {

namespace {

constexpr int kSignificantDigits = 15;
constexpr int kOwnTextLimit = 20;

// 0.digits times 10 to the power `point`. Decimal digits are rounded, so that 1.005 is rounded up although
// its double is a little less than a half.
struct Decimal {
    std::string digits;  // no zeros at either end; none for 0
    int point = 0;

    explicit Decimal(double value) {
        if (value == 0 || std::isnan(value)) return;
        value = std::min(std::abs(value), std::numeric_limits<double>::max());
        char text[32];
        char* end =
            std::to_chars(text, std::end(text), value, std::chars_format::scientific, kSignificantDigits - 1)
                .ptr;
        char* exponent = std::find(text, end, 'e');
        digits.assign(1, text[0]).append(text + 2, exponent);
        std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, point);
        ++point;
        dropTrailing('0');
    }

    int count() const { return static_cast<int>(digits.size()); }
    void dropTrailing(char digit) { digits.erase(digits.find_last_not_of(digit) + 1); }

    void round(int kept) {
        if (kept >= count()) return;
        bool up = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        dropTrailing(up ? '9' : '0');
        if (!up) return;
        if (digits.empty()) {
            digits = "1";
            ++point;
        } else {
            ++digits.back();
        }
    }

    // Splits the digits so that this number of them stands before the separator.
    NumberDigits split(int integerCount, bool negative) const {
        NumberDigits result;
        if (digits.empty()) return result;
        result.negative = negative;
        if (integerCount > 0) {
            result.integerDigits = digits;
            result.integerDigits.resize(integerCount, '0');
        } else {
            result.fractionDigits.assign(-integerCount, '0');
        }
        result.fractionDigits.append(digits, std::clamp(integerCount, 0, count()));
        return result;
    }
};

}  // namespace

NumberDigits NumberDigits::fixed(double value, int decimals, int scale) {
    Decimal decimal(value);
    decimal.point += scale;
    decimal.round(decimal.point + decimals);
    return decimal.split(decimal.point, value < 0);
}

NumberDigits NumberDigits::scientific(double value, int integerCount, int decimals) {
    Decimal decimal(value);
    const auto wholeDigits = [&] {
        const int beyond = (decimal.point - 1) % integerCount;
        return 1 + (beyond < 0 ? beyond + integerCount : beyond);
    };
    decimal.round(wholeDigits() + decimals);
    const int whole = wholeDigits();  // 999.96 is rounded to 1.0E+3
    NumberDigits result = decimal.split(whole, value < 0);
    result.hasExponent = true;
    result.exponent = decimal.digits.empty() ? 0 : decimal.point - whole;
    return result;
}

NumberDigits NumberDigits::general(double value, int significant, int limit) {
    Decimal decimal(value);
    decimal.round(significant);
    bool fitsWithoutExponent = decimal.point <= limit + 1 && decimal.point > 1 - limit;
    if (decimal.digits.empty() || fitsWithoutExponent) return decimal.split(decimal.point, value < 0);
    return scientific(value, 1, significant - 1);
}

void NumberDigits::appendTo(xlsStringBuffer& out) const {
    if (negative) out += '-';
    appendAscii(out, integerDigits.empty() ? std::string_view("0") : integerDigits);
    if (!fractionDigits.empty()) {
        out += xlsLocale::decimalSeparator;
        appendAscii(out, fractionDigits);
    }
    if (hasExponent) {
        out += exponent < 0 ? u"E-" : u"E+";
        appendIntPadded(out, std::abs(exponent), 2);
    }
}

void formatGeneral(double value, xlsStringBuffer& out) {
    NumberDigits number = NumberDigits::general(value, kSignificantDigits, kOwnTextLimit);
    if (number.fractionDigits.size() > kOwnTextLimit)
        number = NumberDigits::scientific(value, 1, kSignificantDigits - 1);
    number.appendTo(out);
}

}  // namespace kx::sheet
