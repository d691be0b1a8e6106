/*
 * Turns text into typed values and values into numbers or text. parseText offers a text to one
 * reader after the other, and the first that accepts the whole of it decides both the value and
 * the suggested number format. toNumber goes through the same readers with the date order of
 * formulas, while toText takes the opposite direction. The order of the readers matters, because a
 * text such as "1/2" has to pass the earlier ones to be read as a date.
 */
#include "engine/sheet/formula/value_text.h"

#include <string>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_digits.h"
#include "engine/sheet/text/locale.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

TypedValue typed(xlsOperand value, InputKind kind) {
    if (kind == InputKind::plain) return {std::move(value), std::nullopt};
    return {std::move(value), BuiltInFormatOfInputKind(kind)};
}

// Appends to what is there and tells whether at least one digit was added.
bool copyDigits(xlsString& text, std::string& digits) {
    const size_t before = digits.size();
    while (IsAsciiDigit(text.peek())) digits += static_cast<char>(text.next());
    return digits.size() > before;
}

// Exactly three digits have to follow: "1,234" has a group, "1,23" and "1,2345" have none. Their
// separator then stays unread, and the number is refused for not reaching the end.
bool atThousandsGroup(const xlsString& text) {
    return text.peekIs(xlsLocale::thousandsSeparator) && IsAsciiDigit(text.charAt(1)) &&
           IsAsciiDigit(text.charAt(2)) && IsAsciiDigit(text.charAt(3)) && !IsAsciiDigit(text.charAt(4));
}

// "-$1,234.50", "(12%)", "1E5"
class NumberForm {
public:
    explicit NumberForm(std::u16string_view text) : m_text(text) {}

    std::optional<TypedValue> read() {
        readSign();
        readCurrency();
        // The sign may stand on either side of the currency symbol, "-$5" or "$-5". Only the first
        // is taken, so in "-$-5" the second one stops readDigits.
        readSign();
        if (!readDigits()) return std::nullopt;
        // After a leading currency symbol no exponent is tried, so "$1E5" is left with "E5" and
        // refused.
        if (!m_hasCurrency && !readExponent()) return std::nullopt;
        m_text.skipBlanks();
        m_isPercent = !m_hasCurrency && !m_hasExponent && m_text.accept('%');
        if (!m_isPercent && !m_hasExponent) readCurrency();
        // The percent sign has been read by now, so "(12%)" gives -0.12.
        if (m_sign == '(' && !m_text.accept(')')) return std::nullopt;
        m_text.skipBlanks();

        size_t end = 0;
        // `m_digits` has neither group separators nor the locale's decimal separator, only digits,
        // a point and an exponent.
        const double size = StrToDouble(m_digits, &end) / (m_isPercent ? 100 : 1);
        if (!m_text.atEnd() || end == 0) return std::nullopt;
        // Subtracting from 0 rather than negating makes "-0" a plain 0 and no negative zero.
        return typed(m_sign == '-' || m_sign == '(' ? 0 - size : size, kind());
    }

private:
    void readSign() {
        m_text.skipBlanks();
        if (!m_sign && (m_text.peekIs('+') || m_text.peekIs('-') || m_text.peekIs('(')))
            m_sign = m_text.next();
        m_text.skipBlanks();
    }

    void readCurrency() { m_hasCurrency = m_hasCurrency || m_text.matchNoCase(xlsLocale::currencySymbol); }

    bool readDigits() {
        const bool hasWhole = copyDigits(m_text, m_digits);
        while (hasWhole && atThousandsGroup(m_text)) {
            m_text.advance();
            copyDigits(m_text, m_digits);
        }
        // "5." and ".5" are numbers, a separator alone is none.
        if (!m_text.accept(xlsLocale::decimalSeparator)) return hasWhole;
        m_digits += '.';
        m_hasDecimals = copyDigits(m_text, m_digits);
        return hasWhole || m_hasDecimals;
    }

    // True also without an exponent; false only for an "E" that no digits follow, as in "1E".
    bool readExponent() {
        m_hasExponent = m_text.matchNoCase(u"E");
        if (!m_hasExponent) return true;
        m_digits += 'e';
        if (m_text.peekIs('+') || m_text.peekIs('-')) m_digits += static_cast<char>(m_text.next());
        return copyDigits(m_text, m_digits);
    }

    InputKind kind() const {
        if (m_hasCurrency) return m_hasDecimals ? InputKind::currencyWithDecimals : InputKind::currency;
        if (m_isPercent) return m_hasDecimals ? InputKind::percentWithDecimals : InputKind::percent;
        return m_hasExponent ? InputKind::scientific : InputKind::plain;
    }

    xlsString m_text;
    std::string m_digits;
    char16_t m_sign = 0;
    bool m_hasCurrency = false;
    bool m_hasDecimals = false;
    bool m_hasExponent = false;
    bool m_isPercent = false;
};

std::optional<TypedValue> readWord(std::u16string_view text) {
    if (equalsIgnoreCase(text, u"TRUE")) return TypedValue{true};
    if (equalsIgnoreCase(text, u"FALSE")) return TypedValue{false};
    const std::optional<CellError> error = parseErrorText(text);
    // Comparing the lengths refuses a text in which the error name is not the whole.
    if (error && error != CellError::Formula && ErrorText(*error).size() == text.size())
        return TypedValue{*error};
    return std::nullopt;
}

// "1 1/2"
std::optional<TypedValue> readFraction(xlsString text) {
    // The parts are read in separate statements because their order counts. "1 1/2" gives 1 + 1 /
    // 2 = 1.5. In "1/2" the second part has no digits, so it is refused here and left to the date
    // reader. A denominator of 0 is refused as well, before it could divide.
    bool isComplete = true;
    const auto part = [&] {
        std::string digits;
        text.skipWhitespace();
        isComplete &= copyDigits(text, digits);
        text.skipWhitespace();
        return StrToDouble(digits);
    };
    const double whole = part();
    const double numerator = part();
    const double denominator = text.accept('/') ? part() : 0;
    if (!isComplete || denominator == 0 || !text.atEnd()) return std::nullopt;
    return typed(whole + numerator / denominator, InputKind::fraction);
}

std::optional<TypedValue> readDateTime(xlsString text, DateSystem dates, DateOrder order) {
    const std::optional<TypedDateTime> found = parseDateTime(text, order);
    const std::optional<double> serial = found ? found->value.toSerial(dates) : std::nullopt;
    // Also nothing for a date that was recognized but has no serial number in this date system.
    if (!serial) return std::nullopt;
    return typed(*serial, found->kind);
}

}  // namespace

std::optional<TypedValue> parseText(std::u16string_view text, const xlsWorkbook& workbook, DateOrder order) {
    if (text.empty()) return std::nullopt;
    // Numbers, fractions and dates need a digit, so a text without one can only be a word.
    if (text.find_first_of(u"0123456789") == text.npos) return readWord(text);
    if (auto number = NumberForm(text).read()) return number;
    // Some words do have digits, such as "#DIV/0!".
    if (auto word = readWord(text)) return word;
    if (auto fraction = readFraction(xlsString(text))) return fraction;
    return readDateTime(xlsString(text), workbook.dateSystem, order);
}

xlsOperand toNumber(const xlsOperand& value, const xlsWorkbook& workbook) {
    if (value.isError()) return value;
    if (!value.isText()) return value.getValue();
    const std::optional<TypedValue> denoted = parseTextInFormula(value.getText().view(), workbook);
    // A text "TRUE" gives #VALUE!, although the boolean itself counts as 1. A text that spells an
    // error gives that error.
    return denoted && !denoted->value.isBoolean() ? denoted->value : CellError::Value;
}

RefString toText(const xlsOperand& value) {
    if (value.isError()) return ErrorText(value.getErrorCode());
    if (value.isBoolean()) return value.isTrue() ? "TRUE" : "FALSE";
    // An empty value takes this way too, along with texts.
    if (!value.isNumber()) return value.getText();
    xlsStringBuffer digits;
    formatGeneral(value.getValue(), digits);
    return std::u16string_view(digits);
}

}  // namespace kx::sheet
