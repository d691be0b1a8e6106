/*
 * Reads the code of one section from left to right and compiles it into tokens and the properties
 * that formatting needs. The loop in run() calls readElement() until a ';' or the end, and that
 * tries the possible elements in a fixed order, since several begin with the same character. The
 * category starts as undetermined and narrows with what is read; takesDigits() and takesDates()
 * tell what may still follow, while m_group says to which count a placeholder belongs. A reader
 * that returns false ends the parse without a result. The checks in finish() need the complete
 * token list.
 */
#include <algorithm>
#include <ranges>
#include <span>
#include <utility>

#include "engine/common/text/characters.h"
#include "engine/sheet/number_format/format_code.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

using Section = xlsFormatSection;
using enum FormatToken::Kind;

constexpr uint32_t kJapaneseLocale = 0x411;
constexpr uint32_t kKoreanCalendarTag = 0x50000;
constexpr uint32_t kHeroCalendarTag = 0xAAAA;
constexpr int32_t kNumberedColours = 56;
// Korean, Japanese and Chinese programs write it translated in charts.
constexpr std::u16string_view kNamesOfGeneral[] = {u"General", u"G/표준", u"G/標準", u"G/通用格式"};
constexpr int32_t kMostSubSecondDigits = 3;

bool IsNumeric(FormatCategory category) {
    using enum FormatCategory;
    return category == number || category == currency || category == percent || category == fraction ||
           category == scientific;
}

bool IsPlaceholder(char16_t unit) { return unit == '0' || unit == '#' || unit == '?'; }

// Won and dollar, also in full width.
bool IsCurrencySign(char16_t unit) { return unit == 0x20A9 || unit == 0xFFE6 || unit == 0xFF04; }

// The functions return false for invalid syntax.
class NumberFormatParser {
public:
    NumberFormatParser(xlsString& code, CodeTextMode mode) : m_code(code), m_mode(mode) {}

    std::optional<Section> run() {
        while (m_code.peek() != 0 && m_code.peek() != ';') {
            if (!readElement()) return std::nullopt;
        }
        return finish() ? std::optional(std::move(m_section)) : std::nullopt;
    }

private:
    FormatCategory& category() { return m_section.category; }
    bool is(FormatCategory wanted) const { return m_section.category == wanted; }
    // Whether there were only literal characters and currency symbols so far.
    bool isOpen() const {
        // A currency symbol alone leaves the kind open: in [$kr]d the tag sets currency, all
        // groups are still 0, and the d can turn the section into a date.
        return is(FormatCategory::undetermined) ||
               (is(FormatCategory::currency) && m_section.groups == kNoDigits);
    }
    bool takesDigits() const { return isOpen() || IsNumeric(m_section.category); }
    bool takesDates() const { return isOpen() || is(FormatCategory::date) || is(FormatCategory::time); }

    bool add(FormatToken::Kind kind, std::u16string_view text = {}) {
        m_section.tokens.push_back({.kind = kind, .text = std::u16string(text)});
        return true;
    }
    bool addWithNextCharacter(FormatToken::Kind kind) {
        if (m_code.atEnd()) return false;
        char16_t unit = m_code.next();
        return add(kind, {&unit, 1});
    }
    bool has(bool (FormatToken::*test)() const) const { return std::ranges::any_of(m_section.tokens, test); }
    // The pointer goes into the token vector, so it holds only until the next add().
    FormatToken* lastDateOrTimePart() {
        for (FormatToken& token : m_section.tokens | std::views::reverse) {
            if (token.isDatePart() || token.isTimePart()) return &token;
        }
        return nullptr;
    }
    void noteCurrency() {
        if (takesDigits() && !is(FormatCategory::fraction) && !is(FormatCategory::scientific))
            category() = FormatCategory::currency;
    }

    bool readElement() {
        char16_t unit = m_code.peek();
        // Once a fixed denominator is read, placeholder characters are no longer taken here and
        // end up as literals, as the last 0 in # ?/8 0 does.
        if (IsPlaceholder(unit) && m_section.fixedDenominator == 0) return readPlaceholder();
        if (IsAsciiDigit(unit) && is(FormatCategory::fraction) && m_section.fixedDenominator == 0)
            return readFixedDenominator();
        if (m_code.accept('"')) return readQuoted();
        if (m_code.accept('[')) return readBracket();
        if (m_code.accept('\\')) return addWithNextCharacter(kLiteral);
        if (m_code.accept('_')) return addWithNextCharacter(kSpacer);
        if (m_code.accept('*')) return !std::exchange(m_hasFill, true) && addWithNextCharacter(kFill);
        if (m_code.accept('%')) return readPercent();
        if (m_code.accept('@')) return readText();
        // The bar makes a fraction of a plain number without decimals. In other sections the same
        // character is tried as a separator and otherwise stays a literal.
        if (is(FormatCategory::number) && m_group == Section::kInteger && m_code.accept('/'))
            return readFractionBar();
        // Date and time separators count as such after the first part of their kind. They are
        // tried before the decimal separator, which decides the case where a locale uses one
        // character for both.
        if (has(&FormatToken::isDatePart) && m_code.accept(DateSeparatorIn(m_mode)))
            return add(kDateSeparator);
        if (has(&FormatToken::isTimePart) && m_code.accept(xlsLocale::timeSeparator))
            return add(kTimeSeparator);
        if (m_code.accept(xlsLocale::decimalSeparator)) {
            if (m_group == Section::kInteger) m_group = Section::kDecimals;
            return add(kDecimalSeparator);
        }
        if (unit == xlsLocale::thousandsSeparator && m_afterPlaceholder == m_code.pos())
            return readThousands();
        if (m_code.matchNoCase(xlsLocale::currencySymbol)) {
            noteCurrency();
            return add(kCurrencySymbol);
        }
        return readKeyword();
    }

    bool readLiteral() {
        if (IsCurrencySign(m_code.peek())) noteCurrency();
        return addWithNextCharacter(kLiteral);
    }

    // A character that begins no keyword stands for itself.
    bool readKeyword() {
        // This must precede the era test: after a Japanese locale tag the G of General would
        // otherwise be read as an era. Placeholders, date parts and @ are invalid once General is
        // read, since the category is then no longer open.
        if (std::ranges::any_of(kNamesOfGeneral, [&](auto name) { return m_code.matchNoCase(name); })) {
            if (!isOpen()) return false;
            category() = FormatCategory::general;
            return add(kGeneral);
        }
        char16_t letter = ToUpperChar(m_code.peek());
        if (m_isJapanese && takesDates() && (letter == 'G' || letter == 'E')) return readEra();
        // For an E that is no Japanese era, the next character decides: E+00 starts an exponent, a
        // bare E in an open or date section is a year, and a bare E after digits fails in
        // readExponent().
        const bool hasSign = m_code.charAt(1) == '+' || m_code.charAt(1) == '-';
        if (letter == 'E' && !hasSign && takesDates()) return readEraYear();
        if (letter == 'E') return readExponent();
        // Chooses between the Gregorian calendar and the Islamic one, which is not supported.
        if (takesDates() && (m_code.matchNoCase(u"B1") || m_code.matchNoCase(u"B2"))) return true;
        // Both tables contain m and mm, and the dates are tried first. If the match means minutes,
        // the scanner returns to the start of the keyword and the time table reads it again.
        if (const FormatKeyword* keyword = match(kDateKeywords)) {
            if (!meansMinutes(keyword->kind)) return addDatePart(keyword->kind);
            m_code.restoreMark();
        }
        if (const FormatKeyword* keyword = match(kTimeKeywords)) return addTimePart(*keyword);
        return readLiteral();
    }

    // The first hit wins, so the tables list longer keywords before their prefixes; with m in
    // front, mmmm would be read as four months.
    const FormatKeyword* match(std::span<const FormatKeyword> keywords) {
        auto found =
            std::ranges::find_if(keywords, [&](auto& keyword) { return m_code.matchNoCase(keyword.text); });
        return found == keywords.end() ? nullptr : &*found;
    }

    // ---- Numbers

    bool readPlaceholder() {
        char16_t unit = m_code.next();
        if (!takesDigits()) return false;
        if (is(FormatCategory::undetermined)) category() = FormatCategory::number;
        // The first placeholder below the bar sets the alignment: ?/?0 is invalid, since a ? there
        // allows just more of them, while ?/0? is valid and aligns to the right.
        if (is(FormatCategory::fraction)) {
            if (m_section.denominatorLeftAligned && unit != '?') return false;
            if (unit == '?' && m_section.groups[m_group] == 0) m_section.denominatorLeftAligned = true;
        }
        addPlaceholder(unit == '0' ? kDigitOrZero : unit == '#' ? kDigitOrNothing : kDigitOrSpace);
        m_afterPlaceholder = m_code.pos();
        return true;
    }

    void addPlaceholder(FormatToken::Kind kind) {
        m_section.tokens.push_back({.kind = kind, .group = m_group});
        ++m_section.groups[m_group];
    }

    // Between placeholders it means digit grouping, after them each divides by a thousand.
    bool readThousands() {
        // In #,##0,, the first separator is followed by a placeholder and turns on grouping; the
        // last two each add 3, so decimalShift is 6 and 5000000 shows as 5.
        if (IsPlaceholder(m_code.charAt(1))) {
            m_code.advance();
            m_section.grouping = true;
        }
        while (m_code.accept(xlsLocale::thousandsSeparator)) m_section.decimalShift += 3;
        return true;
    }

    bool readPercent() {
        if (!takesDigits()) return false;
        if (is(FormatCategory::undetermined) || is(FormatCategory::number))
            category() = FormatCategory::percent;
        // Each sign counts: 0%% gives -4, so 0.5 shows as 5000%%.
        m_section.decimalShift -= 2;
        return add(kPercent);
    }

    bool readExponent() {
        std::u16string_view sign = m_code.restText().substr(0, 2);
        m_code.skip(2);
        if (!takesDigits() || !(sign.ends_with('+') || sign.ends_with('-'))) return false;
        category() = FormatCategory::scientific;
        m_group = Section::kExponent;
        return add(kExponent, sign);
    }

    // The placeholders right before the bar are the numerator.
    bool readFractionBar() {
        for (FormatToken& token : m_section.tokens | std::views::reverse) {
            if (!token.isPlaceholder()) break;
            token.group = Section::kNumerator;
            --m_section.groups[Section::kInteger];
            ++m_section.groups[Section::kNumerator];
        }
        category() = FormatCategory::fraction;
        m_group = Section::kDenominator;
        return add(kFractionBar);
    }

    bool readFixedDenominator() {
        size_t start = m_code.pos();
        // The first digit is 1 to 9, since readElement() takes a 0 as a placeholder before, so the
        // result cannot be 0, the mark for no fixed denominator. Digits behind a placeholder, as
        // in ?/?8, are invalid.
        std::optional<int32_t> denominator = m_code.parseInt();
        if (!denominator || m_section.groups[Section::kDenominator] > 0) return false;
        m_section.fixedDenominator = *denominator;
        m_section.denominatorLeftAligned = true;
        for (size_t digit = start; digit < m_code.pos(); ++digit) addPlaceholder(kDigitOrSpace);
        return true;
    }

    // ---- Texts

    bool readQuoted() {
        size_t length = m_code.restText().find('"');
        std::u16string_view text = m_code.restText().substr(0, length);
        m_code.skip(text.size() + 1);
        if (length == std::u16string_view::npos) return false;
        if (text != xlsLocale::currencySymbol) return add(kQuoted, text);
        noteCurrency();
        return add(kCurrencySymbol);
    }

    bool readText() {
        if (m_section.hasCondition || !(isOpen() || is(FormatCategory::text))) return false;
        category() = FormatCategory::text;
        return add(kText);
    }

    // ---- Dates and times

    bool meansMinutes(FormatToken::Kind kind) {
        // The keyword is already read, so peekIs() looks at what follows it: the mm in mm:ss are
        // minutes, and so are those in h:mm, where the last part before is an hour.
        if (kind != kMonth && kind != kMonth2) return false;
        const FormatToken* previous = lastDateOrTimePart();
        return m_code.peekIs(xlsLocale::timeSeparator) ||
               (previous && UnitOf(previous->kind) == Section::ElapsedUnit::hours);
    }

    bool addDatePart(FormatToken::Kind kind) {
        if (!takesDates()) return false;
        if (isOpen()) category() = FormatCategory::date;
        return add(kind);
    }

    bool addTimePart(const FormatKeyword& keyword) {
        if (!takesDates()) return false;
        category() = FormatCategory::time;
        if (keyword.kind == kDesignator) {
            m_section.twelveHour = true;
            return add(kDesignator, keyword.text);
        }
        if (UnitOf(keyword.kind) != Section::ElapsedUnit::seconds) return add(keyword.kind);
        // In mm ss nothing before the seconds told that mm are minutes, and they were added as a
        // month; here that token is corrected.
        if (FormatToken* previous = lastDateOrTimePart()) {
            if (previous->kind == kMonth2) previous->kind = kMinute2;
            if (previous->kind == kMonth) previous->kind = kMinute;
        }
        readSubSeconds();
        return add(keyword.kind);
    }

    void readSubSeconds() {
        // A separator without a 0 behind it is left to readElement(). Zeros after the third are
        // read but not counted, so ss.00000 shows three digits.
        if (!m_code.peekIs(xlsLocale::decimalSeparator) || m_code.charAt(1) != '0') return;
        m_code.advance();
        m_section.subSecondDigits = 0;
        while (m_code.accept('0'))
            m_section.subSecondDigits = std::min(m_section.subSecondDigits + 1, kMostSubSecondDigits);
    }

    // One to three "g" for the name of the era, and "e" or "ee" for its year.
    bool readEra() {
        int names = 0;
        while (names < 3 && m_code.matchNoCase(u"g")) ++names;
        // Name and year share one token, with the form of the name kept in the calendar: ggge
        // gives japaneseLong and kYear2, gggee japaneseLong and kYear4. A lone e counts as the
        // one-letter form.
        m_section.calendar = names == 3   ? Calendar::japaneseLong
                             : names == 2 ? Calendar::japaneseShort
                                          : Calendar::japaneseLetter;
        bool padded = m_code.matchNoCase(u"ee");
        if (!padded) m_code.matchNoCase(u"e");
        return addDatePart(padded ? kYear4 : kYear2);
    }

    // The year in the calendar of the locale, or in the Gregorian one if this is not supported.
    bool readEraYear() {
        if (!m_code.matchNoCase(u"ee")) m_code.advance();
        return addDatePart(kYear4);
    }

    // ---- What is in brackets

    bool readBracket() {
        // Characters that the content reader leaves before the ']' are dropped, such as the 1 in
        // [DBNum1].
        if (!readBracketContent()) return false;
        size_t rest = m_code.restText().find(']');
        if (rest == std::u16string_view::npos) return false;
        m_code.skip(rest + 1);
        // In [ss].00 the fraction stands behind the bracket, where addTimePart() does not find it.
        if (!m_section.tokens.empty() &&
            UnitOf(m_section.tokens.back().kind) == Section::ElapsedUnit::seconds)
            readSubSeconds();
        return true;
    }

    bool readBracketContent() {
        if (m_code.accept('$')) return readLocaleTag();
        // The index is cast to Comparison, so < at 3 gives less. The two-character signs stand
        // first, or <= would be taken for <.
        for (size_t i = 0; i < std::size(kComparisonSigns); ++i) {
            if (m_code.matchNoCase(kComparisonSigns[i]))
                return readCondition(static_cast<Section::Comparison>(i));
        }
        for (size_t i = 0; i < std::size(kColourNames); ++i) {
            if (m_code.matchWord(kColourNames[i])) return setColour(static_cast<int32_t>(i));
        }
        if (m_code.matchNoCase(u"Color")) {
            m_code.skipBlanks();
            int32_t number = m_code.parseInt().value_or(1);
            return number >= 1 && number <= kNumberedColours &&
                   setColour(Section::kNamedColours + number - 1);
        }
        if (const FormatKeyword* keyword = match(kTimeKeywords)) {
            // It counts all that larger units would take, so only smaller ones may come before it.
            const auto unit = UnitOf(keyword->kind);
            // The enum runs from hours to seconds, so a greater value is a smaller unit. h:[mm] is
            // invalid, as 1 > 2 fails for the hour; a designator before the bracket has the unit
            // none and fails too.
            const auto isSmaller = [&](const FormatToken& token) { return UnitOf(token.kind) > unit; };
            if (!std::ranges::all_of(m_section.tokens | std::views::filter(&FormatToken::isTimePart),
                                     isSmaller))
                return false;
            m_section.elapsedUnit = unit;
            return addTimePart(*keyword);
        }
        // The digits of another script are not supported, so Latin ones are shown.
        return m_code.matchNoCase(u"DBNum");
    }

    bool readCondition(Section::Comparison comparison) {
        if (std::exchange(m_section.hasCondition, true)) return false;
        m_section.conditionOp = comparison;
        m_section.conditionValue = m_code.parseNumber(xlsLocale::decimalSeparator).value_or(0);
        return true;
    }

    bool setColour(int32_t index) {
        if (m_section.colourIndex) return false;
        m_section.colourIndex = static_cast<uint8_t>(index);
        return true;
    }

    // [$symbol-locale]
    bool readLocaleTag() {
        std::u16string_view symbol = m_code.restText().substr(0, m_code.restText().find_first_of(u"-]"));
        m_code.skip(symbol.size());
        uint32_t id = m_code.accept('-') ? m_code.parseHex().value_or(0) : 0;
        m_section.tokens.push_back({.kind = kLocaleTag, .localeId = id, .text = std::u16string(symbol)});
        if (!symbol.empty()) noteCurrency();
        if (id == kKoreanCalendarTag) m_section.calendar = Calendar::korean;
        if (id == kHeroCalendarTag) m_section.calendar = Calendar::hero;
        m_namesLocale = id != 0;
        // The low 16 bits count, and the last tag wins. After a match, G and E in the rest of the
        // section are tried as era letters.
        m_isJapanese = (id & 0xFFFF) == kJapaneseLocale;
        return true;
    }

    bool finish() {
        if (is(FormatCategory::fraction) && m_section.groups[Section::kDenominator] == 0) return false;
        // A percent sign in these sections is still written but does not scale the value.
        if (is(FormatCategory::fraction) || is(FormatCategory::scientific)) m_section.decimalShift = 0;
        if (m_section.tokens.empty() && (m_section.hasCondition || m_section.colourIndex)) {
            category() = FormatCategory::general;
            add(kGeneral);
        }
        // This waits until the end because seconds can turn an earlier month into minutes: mm ss
        // has a time but no date.
        m_section.hasDate = has(&FormatToken::isDatePart);
        m_section.hasTime = has(&FormatToken::isTimePart);
        return true;
    }

    static constexpr std::array<int32_t, 3> kNoDigits{};

    xlsString& m_code;
    CodeTextMode m_mode;
    Section m_section;
    // The index of the count that the next placeholder raises. Slot 1 serves decimals or numerator
    // and slot 2 exponent or denominator; the category tells which.
    uint8_t m_group = Section::kInteger;
    size_t m_afterPlaceholder = std::u16string_view::npos;
    bool m_hasFill = false;
    bool m_namesLocale = false;
    bool m_isJapanese = false;
};

}  // namespace

std::optional<xlsFormatSection> ParseFormatSection(xlsString& code, CodeTextMode mode) {
    return NumberFormatParser(code, mode).run();
}

}  // namespace kx::sheet
