#include "engine/sheet/number_format/number_format.h"

#include <algorithm>

#include "engine/sheet/number_format/format_code.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

using Comparison = xlsFormatSection::Comparison;
using Sections = std::vector<xlsFormatSection>;

constexpr size_t kMostSections = 4;

// The built-in dates as programs in the United States spell them out. In our order of the day and the month,
// with our separator, they would be read as other days.
struct AmericanDate {
    std::u16string_view code;
    int id;
};
constexpr AmericanDate kAmericanDates[] = {{u"m/d/yyyy", 14}, {uR"(m/d/yyyy\ h:mm)", 22}};

xlsFormatSection GeneralSection() { return {.tokens = {FormatToken()}, .category = FormatCategory::general}; }

std::optional<Sections> ParseSections(xlsString& code, CodeTextMode mode) {
    Sections sections;
    do {
        bool isComplete = sections.size() == kMostSections ||
                          (!sections.empty() && sections.back().category == FormatCategory::text);
        std::optional<xlsFormatSection> section = isComplete ? std::nullopt : ParseFormatSection(code, mode);
        if (!section) return std::nullopt;
        sections.push_back(std::move(*section));
    } while (code.accept(';'));

    if (sections.size() == kMostSections) {
        FormatCategory& last = sections.back().category;
        if (last == FormatCategory::undetermined) last = FormatCategory::text;
        if (last != FormatCategory::text && last != FormatCategory::general) return std::nullopt;
    }
    for (xlsFormatSection& section : sections) {
        if (section.category == FormatCategory::undetermined) section.category = FormatCategory::number;
    }
    return sections;
}

// Without explicit conditions, the sections are for positive numbers, negative numbers and zero.
void AssignConditions(Sections& sections) {
    size_t forNumbers = sections.size() - (sections.back().category == FormatCategory::text);
    auto assume = [&](size_t index, Comparison comparison) {
        if (!sections[index].hasCondition) sections[index].conditionOp = comparison;
    };
    if (forNumbers >= 3) {
        assume(0, Comparison::greater);
        assume(1, Comparison::less);
    } else if (forNumbers == 2) {
        assume(0, sections[1].hasCondition ? Comparison::greater : Comparison::atLeast);
        if (sections[0].conditionOp == Comparison::atLeast && sections[0].conditionValue == 0)
            assume(1, Comparison::less);
    }
    if (sections.size() <= 2 && sections.back().hasCondition) sections.push_back(GeneralSection());
}

}  // namespace

bool xlsFormatSection::matches(double value) const {
    switch (conditionOp) {
        case Comparison::atMost:
            return value <= conditionValue;
        case Comparison::atLeast:
            return value >= conditionValue;
        case Comparison::notEqual:
            return value != conditionValue;
        case Comparison::less:
            return value < conditionValue;
        case Comparison::equal:
            return value == conditionValue;
        case Comparison::greater:
            return value > conditionValue;
        case Comparison::always:
            break;
    }
    return true;
}

xlsNumberFormat::xlsNumberFormat() : xlsNumberFormat(u"General", {GeneralSection()}) {}

xlsNumberFormat::xlsNumberFormat(std::u16string_view code, std::vector<xlsFormatSection> sections)
    : m_sourceText(code), m_sections(std::move(sections)) {}

std::optional<xlsNumberFormat> xlsNumberFormat::parse(std::u16string_view code, CodeTextMode mode,
                                                      size_t* errorPos) {
    // Far more than the 255 characters of other programs. Parsing and formatting take quadratic time.
    constexpr size_t kLongestCode = 2048;
    if (code.empty()) return xlsNumberFormat();
    xlsString scanner(code);
    std::optional<Sections> sections =
        code.size() <= kLongestCode ? ParseSections(scanner, mode) : std::nullopt;
    if (!sections) {
        scanner.back();
        if (errorPos) *errorPos = scanner.pos();
        return std::nullopt;
    }
    AssignConditions(*sections);
    xlsNumberFormat format(code, std::move(*sections));
    if (mode == CodeTextMode::localised) format.m_sourceText = format.writeCode();
    return format;
}

xlsNumberFormat xlsNumberFormat::fromFile(std::u16string_view code) {
    std::optional<xlsNumberFormat> format = parse(code);
    if (!format) return xlsNumberFormat(code, {});
    constexpr std::u16string_view kAmericanWords = u"[$-409]";
    const xlsStringBuffer written = format->writeCode();
    std::u16string_view own = written;
    if (own.starts_with(kAmericanWords)) own.remove_prefix(kAmericanWords.size());
    const auto* date = std::ranges::find(kAmericanDates, own, &AmericanDate::code);
    if (date != std::end(kAmericanDates)) format->m_sections = builtIn(date->id).m_sections;
    return std::move(*format);
}

const xlsNumberFormat& xlsNumberFormat::builtIn(int id) {
    static const std::vector<xlsNumberFormat> formats = [] {
        std::vector<xlsNumberFormat> all;
        for (int i = 0; i < xlsLocale::builtinFormatCount; ++i) {
            all.push_back(fromFile(xlsLocale::builtinFormatText(i)));
            all.back().setCurrencyFlag(xlsLocale::isCurrencyBuiltin(i));
        }
        return all;
    }();
    return formats[id >= 0 && id < xlsLocale::builtinFormatCount ? id : 0];
}

xlsStringBuffer xlsNumberFormat::writeCode(CodeTextMode mode) const {
    if (isBadCode()) return m_sourceText;
    xlsStringBuffer code;
    for (const xlsFormatSection& section : m_sections) {
        if (&section != m_sections.data()) code += ';';
        WriteFormatSection(section, mode, code);
    }
    return code;
}

xlsNumberFormat xlsNumberFormat::withDecimals() const {
    static constexpr std::u16string_view kWholeCurrencies = u"₩￦¥￥";
    using Section = xlsFormatSection;
    Sections sections = m_sections;
    for (Section& section : sections) {
        const bool isNumber = section.category == FormatCategory::number ||
                              section.category == FormatCategory::currency ||
                              section.category == FormatCategory::percent;
        const bool isWhole = std::ranges::any_of(section.tokens, [](const FormatToken& token) {
            return token.text.find_first_of(kWholeCurrencies) != token.text.npos;
        });
        const auto last =
            std::ranges::find_if(section.tokens.rbegin(), section.tokens.rend(), &FormatToken::isPlaceholder);
        if (!isNumber || isWhole || section.groups[Section::kDecimals] > 0 || last == section.tokens.rend())
            continue;
        const FormatToken digit{.kind = FormatToken::kDigitOrZero, .group = Section::kDecimals};
        section.tokens.insert(last.base(), {{.kind = FormatToken::kDecimalSeparator}, digit, digit});
        section.groups[Section::kDecimals] = 2;
    }
    xlsNumberFormat format({}, std::move(sections));
    format.m_sourceText = isBadCode() ? m_sourceText : format.writeCode();
    format.m_currencyFlag = m_currencyFlag;
    return format;
}

FormatCategory xlsNumberFormat::getCategory() const {
    if (isBadCode()) return FormatCategory::general;
    return m_currencyFlag ? FormatCategory::currency : m_sections[0].category;
}

const xlsFormatSection* xlsNumberFormat::sectionForNumber(double value) const {
    for (const xlsFormatSection& section : m_sections) {
        if (section.category == FormatCategory::text) break;
        if (section.matches(value)) return &section;
    }
    return nullptr;
}

const xlsFormatSection* xlsNumberFormat::sectionForText() const {
    const xlsFormatSection& last = m_sections.back();
    bool isForAll = last.category == FormatCategory::general &&
                    (m_sections.size() == 1 || m_sections.size() == kMostSections);
    return last.category == FormatCategory::text || isForAll ? &last : nullptr;
}

}  // namespace kx::sheet
