#include <algorithm>
#include <utility>

#include "engine/common/text/characters.h"
#include "engine/sheet/number_format/format_code.h"
#include "engine/sheet/number_format/number_digits.h"

namespace kx::sheet {

namespace {

using Section = xlsFormatSection;
using enum FormatToken::Kind;

constexpr std::u16string_view kSpecialCharacters = u"DEHMSY0#?%/[]\"@*_;\\$.";

class SectionWriter {
public:
    SectionWriter(const Section& section, CodeTextMode mode, xlsStringBuffer& out)
        : m_section(section), m_mode(mode), m_out(out), m_left(section.groups) {}

    void run() {
        writeColourAndCondition();
        for (const FormatToken& token : m_section.tokens) {
            write(token);
            m_afterPlaceholder = token.isPlaceholder();
            m_afterDate |= token.isDatePart();
        }
    }

private:
    void writeColourAndCondition() {
        if (std::optional<uint8_t> colour = m_section.colourIndex) {
            m_out += '[';
            if (*colour < Section::kNamedColours) {
                m_out += kColourNames[*colour];
            } else {
                m_out += u"Color";
                appendInt(m_out, *colour - Section::kNamedColours + 1);
            }
            m_out += ']';
        }
        if (m_section.hasCondition) {
            m_out += '[';
            m_out += kComparisonSigns[static_cast<size_t>(m_section.conditionOp)];
            formatGeneral(m_section.conditionValue, m_out);
            m_out += ']';
        }
    }

    void write(const FormatToken& token) {
        if (token.isPlaceholder()) return writePlaceholder(token);
        if (token.isDatePart()) return writeDatePart(token.kind);
        switch (token.kind) {
            case kGeneral:
                m_out += u"General";
                break;
            case kDecimalSeparator:
                m_out += xlsLocale::decimalSeparator;
                break;
            case kCurrencySymbol:
                writeQuoted(xlsLocale::currencySymbol, m_mode >= CodeTextMode::quoted);
                break;
            case kExponent:
            case kDesignator:
                m_out += token.text;
                break;
            case kPercent:
                m_out += '%';
                break;
            case kFractionBar:
                m_out += '/';
                break;
            case kLiteral:
                writeLiteral(token.text[0]);
                break;
            case kQuoted:
                writeQuoted(token.text, true);
                break;
            case kText:
                m_out += '@';
                break;
            case kFill:
                m_out += u'*' + token.text;
                break;
            case kSpacer:
                m_out += u'_' + token.text;
                break;
            case kDateSeparator:
                m_out += DateSeparatorIn(m_mode);
                break;
            case kTimeSeparator:
                m_out += xlsLocale::timeSeparator;
                break;
            case kLocaleTag:
                writeLocaleTag(token);
                break;
            default:
                writeTimePart(token.kind);
        }
    }

    void writePlaceholder(const FormatToken& token) {
        int32_t left = --m_left[token.group];
        if (token.group == Section::kDenominator && m_section.fixedDenominator != 0) {
            if (left == 0) appendInt(m_out, m_section.fixedDenominator);
            return;
        }
        m_out += token.kind == kDigitOrZero ? '0' : token.kind == kDigitOrNothing ? '#' : '?';
        if (token.group == Section::kInteger && m_section.grouping && left > 0) {
            // The separator is needed even with fewer than four placeholders.
            bool isFirstOfFew = left + 1 == m_section.groups[Section::kInteger] && left < 3;
            if (left % 3 == 0 || isFirstOfFew) m_out += xlsLocale::thousandsSeparator;
        }
        if (m_left == decltype(m_left){}) writeScaling();
    }

    void writeScaling() {
        auto percents = std::ranges::count(m_section.tokens, kPercent, &FormatToken::kind);
        auto thousands = (m_section.decimalShift + 2 * percents) / 3;
        if (m_section.groups[Section::kExponent] == 0 && thousands > 0)
            m_out.append(thousands, xlsLocale::thousandsSeparator);
    }

    void writeDatePart(FormatToken::Kind kind) {
        int eraNames = static_cast<int>(m_section.calendar) - static_cast<int>(Calendar::japaneseLetter) + 1;
        if ((kind == kYear4 || kind == kYear2) && eraNames >= 1 && eraNames <= 3) {
            m_out.append(eraNames, 'g').append(kind == kYear4 ? u"ee" : u"e");
        } else {
            m_out += std::ranges::find(kDateKeywords, kind, &FormatKeyword::kind)->text;
        }
    }

    void writeTimePart(FormatToken::Kind kind) {
        bool isElapsed = UnitOf(kind) == m_section.elapsedUnit && !std::exchange(m_wroteElapsed, true);
        if (isElapsed) m_out += '[';
        m_out += std::ranges::find(kTimeKeywords, kind, &FormatKeyword::kind)->text;
        if (isElapsed) m_out += ']';
        if (UnitOf(kind) == Section::ElapsedUnit::seconds && m_section.subSecondDigits > 0)
            m_out.append(1, xlsLocale::decimalSeparator).append(m_section.subSecondDigits, '0');
    }

    void writeLiteral(char16_t unit) {
        bool isSpecial = kSpecialCharacters.find(ToUpperChar(unit)) != std::u16string_view::npos ||
                         (unit == xlsLocale::thousandsSeparator && m_afterPlaceholder);
        if (unit == '/' && m_afterDate) isSpecial = false;
        if (isSpecial || m_mode == CodeTextMode::file) m_out += '\\';
        m_out += unit;
    }

    void writeQuoted(std::u16string_view text, bool quoted) {
        m_out.append(quoted, '"').append(text).append(quoted, '"');
    }

    void writeLocaleTag(const FormatToken& token) {
        m_out += u"[$" + token.text;
        if (token.localeId != 0) {
            m_out += '-';
            appendHex(m_out, token.localeId);
        }
        m_out += ']';
    }

    const Section& m_section;
    CodeTextMode m_mode;
    xlsStringBuffer& m_out;
    std::array<int32_t, 3> m_left;  // placeholders still to come in each group
    bool m_afterPlaceholder = false;
    bool m_afterDate = false;
    bool m_wroteElapsed = false;
};

}  // namespace

void WriteFormatSection(const xlsFormatSection& section, CodeTextMode mode, xlsStringBuffer& out) {
    SectionWriter(section, mode, out).run();
}

}  // namespace kx::sheet
