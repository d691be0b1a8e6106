// One of the up to four parts of a number format code, compiled (ECMA-376 18.8.31).
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/sheet/text/locale.h"

namespace kx::sheet {

// The numbers are part of the interface to the app.
enum class FormatCategory : uint8_t {
    general,
    number,
    currency,
    date,
    time,
    percent,
    fraction,
    scientific,
    text,
    undetermined,  // while a section is parsed
};

struct FormatToken {
    enum Kind : uint8_t {
        kGeneral,
        kDigitOrZero,     // 0
        kDigitOrNothing,  // #
        kDigitOrSpace,    // ?
        kDecimalSeparator,
        kCurrencySymbol,
        kExponent,  // text: "E+", "e-" ...
        kPercent,
        kFractionBar,
        kMonthInitial,
        kMonthName,
        kMonthShortName,
        kMonth2,
        kMonth,
        kWeekdayName,
        kWeekdayShortName,
        kDay2,
        kDay,
        kYear4,
        kYear2,
        kHour2,
        kHour,
        kMinute2,
        kMinute,
        kSecond2,
        kSecond,
        kDesignator,  // text: "AM/PM" ...
        kLiteral,     // text: one character
        kQuoted,      // text
        kText,        // @
        kFill,        // text: one character
        kSpacer,      // text: one character
        kDateSeparator,
        kTimeSeparator,
        kLocaleTag,  // text, localeId
    };

    Kind kind = kGeneral;
    uint8_t group = 0;  // of a placeholder: an index into the section's groups
    uint32_t localeId = 0;
    std::u16string text;

    bool isPlaceholder() const { return kind >= kDigitOrZero && kind <= kDigitOrSpace; }
    bool isDatePart() const { return kind >= kMonthInitial && kind <= kYear2; }
    bool isTimePart() const { return kind >= kHour2 && kind <= kDesignator; }
    friend bool operator==(const FormatToken&, const FormatToken&) = default;
};

struct xlsFormatSection {
    enum class Comparison : uint8_t { atMost, atLeast, notEqual, less, equal, greater, always };
    enum class ElapsedUnit : uint8_t { none, hours, minutes, seconds };
    // Placeholders before the decimal separator; after it or above the fraction bar; of the exponent or below
    // the bar.
    enum Group : uint8_t { kInteger = 0, kDecimals = 1, kNumerator = 1, kExponent = 2, kDenominator = 2 };
    static constexpr int kNamedColours = 8;  // Black, Blue, Cyan, Green, Magenta, Red, White, Yellow

    std::vector<FormatToken> tokens;
    FormatCategory category = FormatCategory::undetermined;

    Comparison conditionOp = Comparison::always;
    double conditionValue = 0;
    bool hasCondition = false;  // the code defines the condition

    // Below kNamedColours a named colour, from there on "Color1" to "Color56".
    std::optional<uint8_t> colourIndex;

    std::array<int32_t, 3> groups{};  // the count of placeholders in each
    bool grouping = false;            // thousands separators
    bool denominatorLeftAligned = false;
    int32_t fixedDenominator = 0;
    int32_t decimalShift = 0;  // the value is divided by this power of ten

    bool hasDate = false;
    bool hasTime = false;
    bool twelveHour = false;
    int32_t subSecondDigits = 0;
    ElapsedUnit elapsedUnit = ElapsedUnit::none;
    Calendar calendar = Calendar::gregorian;

    bool matches(double value) const;
    // The section for negative numbers has its own sign.
    bool showsMinus() const { return conditionOp != Comparison::less || conditionValue != 0; }
    friend bool operator==(const xlsFormatSection&, const xlsFormatSection&) = default;
};

}  // namespace kx::sheet
