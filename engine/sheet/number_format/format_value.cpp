// Formats a value with the tokens of its section.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/number_format/number_digits.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

using Section = xlsFormatSection;
using enum FormatToken::Kind;

// Length of the text that replaces a date or time which cannot be shown.
constexpr size_t kOverflowMarks = 255;
// Smaller numbers, typically rounding errors of subtractions, are shown as 0 in General.
constexpr double kSmallestGeneral = 1e-10;
constexpr double kLargestFraction = 1e15;
// Limits the search in BestDenominator() to denominators below 100000.
constexpr int32_t kMostDenominatorDigits = 5;

// RGB values in the order of kColourNames, because the parser stores an index into that table.
constexpr uint32_t kNamedColourValues[] = {0x000000, 0x0000FF, 0x00FFFF, 0x00FF00,
                                           0xFF00FF, 0xFF0000, 0xFFFFFF, 0xFFFF00};

void AppendOwnText(const xlsOperand& value, xlsStringBuffer& out) {
    switch (value.getType()) {
        case ValueType::Number:
            return formatGeneral(value.getValue(), out);
        case ValueType::Boolean:
            return appendBoolean(out, value.getValue() != 0);
        case ValueType::Text:
            out += value.getText().view();
            return;
        case ValueType::Error:
            out += xlsLocale::errorText(static_cast<int>(value.getErrorCode()));
            return;
        case ValueType::Empty:
            return;
    }
}

// A section for only some negative numbers, such as [<=-1000]-0, may have its own sign.
bool NeedsMinus(const Section& section) {
    using enum Section::Comparison;
    const auto isSign = [](const FormatToken& token) {
        return (token.kind == kLiteral || token.kind == kQuoted) &&
               (token.text.starts_with('-') || token.text.starts_with('('));
    };
    const bool isForNegatives =
        section.conditionValue < 0 && (section.conditionOp == less || section.conditionOp == atMost);
    // With [<-5](0) the value -7 shows as (7), since the section has its own sign; with [<-5]0 a
    // minus is added and it shows as -7.
    return section.showsMinus() && !(isForNegatives && std::ranges::any_of(section.tokens, isSign));
}

std::string WholeDigits(double value) {
    return value < 1 ? "0" : NumberDigits::fixed(value, 0).integerDigits;
}

struct Fraction {
    double integerPart = 0;
    double numerator = 0;
    double denominator = 1;
};

// The smallest denominator below `limit` with the best approximation.
double BestDenominator(double fraction, double limit) {
    constexpr double kExact = 1e-14;
    double best = 1;
    double bestError = fraction;
    // The fraction must lie between 0 and 1, both excluded. For 0.25 the search starts at 3 with
    // an error of 0.083, then reaches 4, which is exact and ends the loop. The strict comparison
    // keeps the smaller of two equally good denominators.
    for (double d = std::max(std::floor(1 / fraction) - 1, 1.0); d < limit && bestError >= kExact; ++d) {
        double error = std::abs(std::round(fraction * d) / d - fraction);
        if (error < bestError) {
            best = d;
            bestError = error;
        }
    }
    return best;
}

Fraction Approximate(double value, const Section& section) {
    Fraction result{.integerPart = std::floor(value)};
    double fraction = value - result.integerPart;
    if (section.fixedDenominator != 0) {
        result.denominator = section.fixedDenominator;
    } else if (fraction > 0) {
        int32_t digits = std::min(section.groups[Section::kDenominator], kMostDenominatorDigits);
        result.denominator = BestDenominator(fraction, std::pow(10.0, digits));
    }
    result.numerator = std::round(fraction * result.denominator);
    // Without integer placeholders the whole part moves above the bar: 2.5 as ?/? becomes 1 + 2 *
    // 2 = 5 over 2. Otherwise a fraction that rounds up to one carries over: 1.99 as # ?/8 gives
    // 8/8 and so 2.
    if (section.groups[Section::kInteger] == 0) {
        result.numerator += std::exchange(result.integerPart, 0) * result.denominator;
    } else if (result.numerator == result.denominator) {
        ++result.integerPart;
        result.numerator = 0;
    }
    return result;
}

// The digits of one group, which its placeholders consume one by one.
struct DigitRun {
    std::string digits;
    size_t written = 0;
    int32_t placeholdersLeft = 0;

    int32_t digitsLeft() const { return static_cast<int32_t>(digits.size() - written); }
};

// Writes one value with one section. run() first fills m_runs or m_time, then the tokens consume
// them in order, so an object serves for a single run. The references must outlive it, and m_text
// is the text inside m_out.
class SectionFormatter {
public:
    SectionFormatter(const Section& section, const xlsOperand& value, xlsFormattedText& out)
        : m_section(section), m_value(value), m_out(out), m_text(out.text) {}

    bool run(DateSystem dates) {
        // Indexes below 8 become an RGB value from the table; higher ones, such as 8 for Color1,
        // are passed on as they are.
        if (std::optional<uint8_t> index = m_section.colourIndex)
            m_out.colour =
                *index < Section::kNamedColours ? ExplicitColor(kNamedColourValues[*index]) : *index;
        if (m_section.hasDate || m_section.hasTime) {
            if (!breakDown(dates)) {
                m_text.assign(kOverflowMarks, '#');
                return false;
            }
        } else if (m_section.category == FormatCategory::general) {
            // The limit matches that in writeGeneral(), which shows smaller magnitudes as 0, so
            // -1e-12 does not become -0.
            if (m_value.getValue() <= -kSmallestGeneral && NeedsMinus(m_section)) m_text += '-';
        } else if (m_section.category != FormatCategory::text) {
            // makeDigits() has to stand first: it fills the runs, and && would skip it if a false
            // NeedsMinus() came before it. The minus precedes all tokens, so it also stands before
            // a currency symbol.
            if (makeDigits(m_value.getValue()) && NeedsMinus(m_section)) m_text += '-';
        }
        for (const FormatToken& token : m_section.tokens) write(token);
        return true;
    }

private:
    bool breakDown(DateSystem dates) {
        double serial = m_value.getValue();
        // Durations can be negative in the 1904 system.
        if (serial < 0 && dates == DateSystem::from1904 && !m_section.hasDate) {
            if (NeedsMinus(m_section)) m_text += '-';
            serial = -serial;
        }
        // Without time parts the serial is cut to its day, so that rounding the time of day cannot
        // move 45000.999999 to the next date.
        std::optional<xlsDateTime> time = xlsDateTime::fromSerial(
            m_section.hasTime ? serial : std::floor(serial), dates, m_section.subSecondDigits);
        if (time) m_time = *time;
        return time.has_value();
    }

    // Returns whether the displayed number is negative.
    bool makeDigits(double value) {
        for (size_t group = 0; group < m_runs.size(); ++group)
            m_runs[group].placeholdersLeft = m_section.groups[group];
        // A negative value whose fraction rounds to zero gets no minus: -0.01 as # ?/? shows 0.
        if (m_section.category == FormatCategory::fraction) return makeFraction(std::abs(value)) && value < 0;

        int32_t decimals = m_section.groups[Section::kDecimals];
        // Scientific notation needs one integer digit even if the code has no placeholder for it.
        // The shift is negated because it counts divisions: a percent has -2 and passes 2.
        NumberDigits number =
            m_section.category == FormatCategory::scientific
                ? NumberDigits::scientific(value, std::max(m_section.groups[Section::kInteger], 1), decimals)
                : NumberDigits::fixed(value, decimals, -m_section.decimalShift);
        m_runs[Section::kInteger].digits = std::move(number.integerDigits);
        m_runs[Section::kDecimals].digits = std::move(number.fractionDigits);
        if (number.hasExponent) m_runs[Section::kExponent].digits = std::to_string(std::abs(number.exponent));
        m_exponentNegative = number.exponent < 0;
        return number.negative;
    }

    // Returns whether the displayed fraction is not zero.
    bool makeFraction(double value) {
        Fraction fraction = Approximate(value <= kLargestFraction ? value : 0, m_section);
        bool hasWhole = m_section.groups[Section::kInteger] > 0;
        if (value > kLargestFraction)
            (hasWhole ? fraction.integerPart : fraction.numerator) =
                value * (hasWhole ? 1 : fraction.denominator);
        // No integer digits are set for 0.5 as # ?/?, so # shows nothing in front of 1/2; a 0 in
        // its place would still write a zero.
        if (hasWhole && (fraction.integerPart > 0 || fraction.numerator == 0))
            m_runs[Section::kInteger].digits = WholeDigits(fraction.integerPart);
        // With ? or a fixed denominator below the bar, 3 shows as 3 followed by blanks; as # 0/0
        // it shows as 3 0/1.
        m_fractionBlanked = hasWhole && fraction.numerator == 0 && m_section.denominatorLeftAligned;
        if (!m_fractionBlanked) {
            m_runs[Section::kNumerator].digits = WholeDigits(fraction.numerator);
            m_runs[Section::kDenominator].digits = WholeDigits(fraction.denominator);
        }
        return fraction.integerPart > 0 || fraction.numerator > 0;
    }

    void write(const FormatToken& token) {
        if (token.isPlaceholder()) return writePlaceholder(token);
        if (token.isDatePart()) return writeDatePart(token.kind);
        if (token.isTimePart()) return writeTimePart(token);
        switch (token.kind) {
            case kGeneral:
                writeGeneral();
                break;
            case kText:
                AppendOwnText(m_value, m_text);
                break;
            // Digits can remain here if the section has no integer placeholder: 12.5 as .00 would
            // lose its 12 without this loop.
            case kDecimalSeparator:
                while (m_runs[Section::kInteger].digitsLeft() > 0) writeDigit(Section::kInteger);
                m_text += xlsLocale::decimalSeparator;
                break;
            case kCurrencySymbol:
                m_text += xlsLocale::currencySymbol;
                break;
            case kExponent:
                m_text += token.text[0];
                // E+ shows the sign of each exponent, E- just that of a negative one. The parser
                // ensures that the text has two characters.
                if (m_exponentNegative || token.text[1] == '+') m_text += m_exponentNegative ? '-' : '+';
                break;
            case kPercent:
                m_text += '%';
                break;
            case kFractionBar:
                m_fractionBlanked ? m_out.addSpacer('/') : m_text.push_back('/');
                break;
            case kFill:
                m_out.fillChar = token.text[0];
                m_out.fillPos = length();
                break;
            case kSpacer:
                m_out.addSpacer(token.text[0]);
                break;
            case kDateSeparator:
                m_text += xlsLocale::dateSeparator;
                break;
            case kTimeSeparator:
                m_text += xlsLocale::timeSeparator;
                break;
            default:
                // Also reached by the locale tag, whose text is the currency symbol and is empty
                // in [$-409].
                m_text += token.text;
        }
    }

    int32_t length() const { return static_cast<int32_t>(m_text.size()); }

    void writeGeneral() {
        if (!m_value.isNumber()) return AppendOwnText(m_value, m_text);
        // run() has already written the minus, so the magnitude is enough, and the recorded range
        // holds neither the sign nor literals around General.
        double magnitude = std::abs(m_value.getValue());
        if (magnitude < kSmallestGeneral) magnitude = 0;
        m_out.isGeneralNumber = true;
        m_out.generalValue = magnitude;
        m_out.generalWidth = xlsFormattedText::kGeneralWidth;
        m_out.generalStart = length();
        NumberDigits::general(magnitude, m_out.generalWidth + 1, m_out.generalWidth).appendTo(m_text);
        m_out.generalEnd = length();
    }

    // Digits are matched with placeholders from the right, so surplus digits go out before the
    // first one: 1234 as 00 writes 12 and 3, then 4. Decimals and left-aligned denominators are
    // matched from the left. The category is tested first because decimals and numerator share an
    // index.
    void writePlaceholder(const FormatToken& token) {
        DigitRun& run = m_runs[token.group];
        bool isLeftAligned = m_section.category == FormatCategory::fraction
                                 ? token.group == Section::kDenominator && m_section.denominatorLeftAligned
                                 : token.group == Section::kDecimals;
        while (run.digitsLeft() > run.placeholdersLeft) writeDigit(token.group);
        // For 12 as 0000 this falls to 3, 2, 1 and 0: the two digits do not exceed 3 or 2, so two
        // zeros are written, then the digits follow.
        --run.placeholdersLeft;
        if (run.digitsLeft() > (isLeftAligned ? 0 : run.placeholdersLeft)) {
            writeDigit(token.group);
        } else if (token.kind == kDigitOrZero && !(m_fractionBlanked && token.group != Section::kInteger)) {
            m_text += '0';
            // Zeros for padding are grouped too: 5 as 0,000 shows 0,005.
            writeGrouping(token.group, run.placeholdersLeft);
        } else if (token.kind != kDigitOrNothing) {
            m_out.addSpacer('0');
        }
    }

    void writeDigit(uint8_t group) {
        DigitRun& run = m_runs[group];
        m_text += run.digits[run.written++];
        writeGrouping(group, run.digitsLeft());
    }

    // The count is of places still to come: after the 1 of 1234567 there are 6, so a separator
    // follows.
    void writeGrouping(uint8_t group, int32_t placesLeft) {
        if (group == Section::kInteger && m_section.grouping && placesLeft > 0 && placesLeft % 3 == 0)
            m_text += xlsLocale::thousandsSeparator;
    }

    void writeDatePart(FormatToken::Kind kind) {
        switch (kind) {
            case kMonthInitial:
                m_text += xlsLocale::monthName(m_time.month)[0];
                break;
            case kMonthName:
                m_text += xlsLocale::monthName(m_time.month);
                break;
            case kMonthShortName:
                m_text += xlsLocale::monthShortName(m_time.month);
                break;
            case kMonth2:
            case kMonth:
                appendIntPadded(m_text, m_time.month, kind == kMonth2 ? 2 : 1);
                break;
            case kWeekdayName:
                m_text += xlsLocale::dayName(m_time.weekday - 1);
                break;
            case kWeekdayShortName:
                m_text += xlsLocale::dayShortName(m_time.weekday - 1);
                break;
            case kDay2:
            case kDay:
                appendIntPadded(m_text, m_time.day, kind == kDay2 ? 2 : 1);
                break;
            default:
                // fourDigitYears lengthens yy in the Gregorian calendar; in others the two kinds
                // stay distinct. The month and day are passed along since an era can change within
                // a year.
                bool isLong =
                    kind == kYear4 || (m_out.fourDigitYears && m_section.calendar == Calendar::gregorian);
                m_text += xlsLocale::eraYearText(m_time.year, isLong ? 4 : 2, m_section.calendar,
                                                 m_time.month, m_time.day);
        }
    }

    void writeTimePart(const FormatToken& token) {
        using enum Section::ElapsedUnit;
        Section::ElapsedUnit elapsed = m_section.elapsedUnit;
        int width = token.kind == kHour2 || token.kind == kMinute2 || token.kind == kSecond2 ? 2 : 1;
        switch (token.kind) {
            case kHour2:
            case kHour:
                // A designator has priority over elapsed hours. Without one, 1.5 days show 36 for
                // [h] and 12 for h.
                appendIntPadded(m_text,
                                m_section.twelveHour ? m_time.hour12()
                                : elapsed == hours   ? m_time.elapsedHours()
                                                     : m_time.hour,
                                width);
                break;
            case kMinute2:
            case kMinute:
                appendIntPadded(m_text, elapsed == minutes ? m_time.elapsedMinutes() : m_time.minute, width);
                break;
            case kSecond2:
            case kSecond:
                appendIntPadded(m_text, elapsed == seconds ? m_time.elapsedSeconds() : m_time.second,
                                elapsed == seconds ? 2 : width);
                if (m_section.subSecondDigits == 0) break;
                m_text += xlsLocale::decimalSeparator;
                appendIntPadded(m_text, m_time.subSecond, m_section.subSecondDigits);
                break;
            default:
                // The hour is tested on the 24-hour scale, and the slash splits AM/PM into the
                // halves for before and from noon.
                size_t slash = token.text.find('/');
                m_text += m_time.hour < 12 ? token.text.substr(0, slash) : token.text.substr(slash + 1);
        }
    }

    const Section& m_section;
    const xlsOperand& m_value;
    xlsFormattedText& m_out;
    xlsStringBuffer& m_text;
    // Indexed by Group, so slot 1 holds decimals or numerator and slot 2 exponent or denominator.
    std::array<DigitRun, 3> m_runs;
    xlsDateTime m_time;
    bool m_exponentNegative = false;
    bool m_fractionBlanked = false;
};

// Joins the digits to a decimal number and parses it; the added zeros keep the parts valid when a
// digit string is empty. 0.1234 as 0% has the integer digits 12 and a scale of -2, giving 012.0e-2
// and so 0.12.
double ValueOf(const NumberDigits& number, int32_t scale = 0) {
    return StrToDouble((number.negative ? "-0" : "0") + number.integerDigits + '.' + number.fractionDigits +
                       "0e" + std::to_string(number.exponent + scale));
}

}  // namespace

bool xlsNumberFormat::formatValue(const xlsOperand& value, xlsFormattedText& out, DateSystem dates) const {
    out.reset();
    if (value.isEmpty()) return true;
    if (isBadCode()) {
        out.text = u"#FMT!";
        return true;
    }
    bool asNumber = value.isNumber() && m_sections[0].category != FormatCategory::text;
    if (const Section* section = asNumber ? sectionForNumber(value.getValue()) : sectionForText())
        return SectionFormatter(*section, value, out).run(dates);
    // Reached when the format has no section for the value. A negative number in a date format
    // cannot be shown, while other numbers and texts come out in their own form.
    if (asNumber && value.getValue() < 0 && hasDateOrTime()) {
        out.text.assign(kOverflowMarks, '#');
        return false;
    }
    AppendOwnText(value, out.text);
    return true;
}

double xlsNumberFormat::roundToDisplayed(double value) const {
    // With the digit before the separator this keeps 15 significant digits.
    constexpr int32_t kGeneralDecimals = 14;
    const Section* section = sectionForNumber(value);
    if (!section) return value;
    int32_t decimals = section->groups[Section::kDecimals];
    switch (section->category) {
        case FormatCategory::general:
            return ValueOf(NumberDigits::scientific(value, 1, kGeneralDecimals));
        case FormatCategory::scientific:
            return ValueOf(
                NumberDigits::scientific(value, std::max(section->groups[Section::kInteger], 1), decimals));
        case FormatCategory::number:
        case FormatCategory::currency:
        case FormatCategory::percent:
            // The value is scaled for rounding and then scaled back: 1234567 as 0,, has a shift of
            // 6, rounds to 1 and returns 1000000.
            return ValueOf(NumberDigits::fixed(value, decimals, -section->decimalShift),
                           section->decimalShift);
        default:
            return value;
    }
}

}  // namespace kx::sheet
