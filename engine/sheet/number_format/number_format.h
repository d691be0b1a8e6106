// A number format: compiled once from its code, then applied to every value that is shown.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/sheet/number_format/format_section.h"
#include "engine/sheet/number_format/formatted_text.h"
#include "engine/sheet/text/date_time.h"

namespace kx::sheet {

class xlsOperand;

enum class CodeTextMode : uint8_t {
    localised,  // as the user types it, with the locale's separators
    display,    // neutral separators, as the format dialog shows it
    quoted,     // also the currency symbol in quotes
    file,       // also every literal character escaped
};

class xlsNumberFormat {
public:
    // General.
    xlsNumberFormat();

    // Nothing for invalid syntax; `errorPos` then gets the index of the error.
    static std::optional<xlsNumberFormat> parse(std::u16string_view code,
                                                CodeTextMode mode = CodeTextMode::file,
                                                size_t* errorPos = nullptr);
    // A code that cannot be parsed is kept for saving, and its values show as "#FMT!".
    static xlsNumberFormat fromFile(std::u16string_view code);
    static const xlsNumberFormat& builtIn(int id);

    // The original code, with neutral separators, for saving.
    const xlsStringBuffer& sourceText() const { return m_sourceText; }
    xlsStringBuffer writeCode(CodeTextMode mode = CodeTextMode::file) const;
    bool isBadCode() const { return m_sections.empty(); }

    FormatCategory getCategory() const;
    bool hasDate() const { return !isBadCode() && m_sections[0].hasDate; }
    bool hasTime() const { return !isBadCode() && m_sections[0].hasTime; }
    bool hasDateOrTime() const { return hasDate() || hasTime(); }
    const std::vector<xlsFormatSection>& sections() const { return m_sections; }
    // With this flag the category is always currency.
    void setCurrencyFlag(bool on) { m_currencyFlag = on; }

    // The same with two decimals, for a code of numbers without any. Won and yen have none.
    xlsNumberFormat withDecimals() const;

    // Replaces the content of `out`. An invalid date is shown as 255 "#", and the result is false.
    bool formatValue(const xlsOperand& value, xlsFormattedText& out,
                     DateSystem dates = DateSystem::from1900) const;
    // The value rounded like its formatted text, for "precision as displayed".
    double roundToDisplayed(double value) const;

    // Whether both format all values in the same way.
    friend bool operator==(const xlsNumberFormat& a, const xlsNumberFormat& b) {
        return a.m_sections == b.m_sections && (!a.isBadCode() || a.m_sourceText == b.m_sourceText);
    }

private:
    xlsNumberFormat(std::u16string_view code, std::vector<xlsFormatSection> sections);
    const xlsFormatSection* sectionForNumber(double value) const;
    const xlsFormatSection* sectionForText() const;

    xlsStringBuffer m_sourceText;
    std::vector<xlsFormatSection> m_sections;
    bool m_currencyFlag = false;
};

}  // namespace kx::sheet
