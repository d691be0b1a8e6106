/*
 * Turns attribute text into typed values. TakeNumber cuts a number off the front of a view, and
 * the parsers for lengths and fractions then interpret what is left as a unit or percent sign.
 * AttributeReader looks up the attribute and passes its text on; a missing one becomes empty text,
 * for which the parsers return no value.
 */
#include "engine/common/xml/xml_values.h"

#include <algorithm>
#include <charconv>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

constexpr Named<bool> kBooleans[] = {{"1", true},  {"0", false},   {"true", true}, {"false", false},
                                     {"on", true}, {"off", false}, {"t", true},    {"f", false}};

constexpr Named<LengthUnit> kUnits[] = {{"pt", LengthUnit::point},      {"in", LengthUnit::inch},
                                        {"cm", LengthUnit::centimetre}, {"mm", LengthUnit::millimetre},
                                        {"pc", LengthUnit::pica},       {"pi", LengthUnit::pica},
                                        {"px", LengthUnit::pixel},      {"emu", LengthUnit::emu}};

std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view kSpaces = " \t\r\n";
    size_t first = text.find_first_not_of(kSpaces);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(kSpaces) + 1 - first);
}

// The tables hold small letters.
template <typename T, size_t N>
std::optional<T> ValueOfWord(const Named<T> (&table)[N], std::string_view word) {
    // Changes only ASCII letters, whatever the locale. The comparison covers the whole word, so
    // "pts" does not match "pt".
    auto sameLetter = [](char a, char small) { return (a >= 'A' && a <= 'Z' ? a - 'A' + 'a' : a) == small; };
    word = Trimmed(word);
    for (const Named<T>& row : table)
        if (std::ranges::equal(word, row.name, sameLetter)) return row.value;
    return std::nullopt;
}

// Takes the number off the start of the text.
std::optional<double> TakeNumber(std::string_view& text) {
    size_t end = 0;
    double value = text.empty() ? 0 : StrToDouble(text, &end);
    // Nothing was consumed, so the text does not start with a number. Otherwise "12pt" gives 12
    // and leaves "pt" to the caller.
    if (end == 0) return std::nullopt;
    text.remove_prefix(end);
    return value;
}

}  // namespace

// One twip is 635 EMU, so 952.5 EMU are 1.5 twips and become 2.
int32_t EmuToTwips(double emu) { return ToInt(RoundHalfAwayD(emu / static_cast<int32_t>(LengthUnit::twip))); }

std::optional<bool> ParseBoolean(std::string_view text) { return ValueOfWord(kBooleans, text); }

std::optional<double> ParseReal(std::string_view text) { return TakeNumber(text); }

std::optional<int32_t> ParseBounded(std::string_view text, int32_t lowest, int32_t highest) {
    std::optional<double> value = TakeNumber(text);
    if (!value) return std::nullopt;
    // With the bounds 0 and 8, "7.9" gives 7 and "12" gives 8. The lowest bound must not exceed
    // the highest, as std::clamp requires.
    return std::clamp(ToInt(*value), lowest, highest);
}

std::optional<uint32_t> ParseHexNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('#')) text.remove_prefix(1);
    // Eight digits fill 32 bits, so the conversion below cannot overflow.
    if (text.empty() || text.size() > 8) return std::nullopt;
    uint32_t value = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data(), end, value, 16).ptr != end) return std::nullopt;
    return value;
}

std::optional<double> ParseLength(std::string_view text, LengthUnit bare, LengthUnit wanted) {
    std::optional<double> value = TakeNumber(text);
    if (!value) return std::nullopt;
    std::optional<LengthUnit> unit = Trimmed(text).empty() ? bare : ValueOfWord(kUnits, text);
    if (!unit) return std::nullopt;
    // Goes through EMU in floating point: "1in" in twips is 1 * 914400 / 635 = 1440. An unknown
    // unit has already given no value.
    return *value * static_cast<int32_t>(*unit) / static_cast<int32_t>(wanted);
}

std::optional<double> ParseFraction(std::string_view text, double whole) {
    std::optional<double> value = TakeNumber(text);
    if (!value) return std::nullopt;
    // With 100000 as the whole, both "50%" and "50000" give 0.5. Any other text behind the number
    // is ignored.
    return *value / (Trimmed(text) == "%" ? 100 : whole);
}

std::optional<std::string_view> AttributeReader::find(std::string_view name) const {
    if (std::optional<std::string_view> value = m_attributes.find(name)) return value;
    size_t colon = name.find(':');
    if (colon == std::string_view::npos) return std::nullopt;
    for (XmlAttribute attribute : m_attributes)
        if (attribute.name.ends_with(name.substr(colon)) && !attribute.name.starts_with("xmlns:"))
            return attribute.value;
    return std::nullopt;
}

std::u16string AttributeReader::wideText(std::string_view name) const { return Utf8ToUtf16(text(name)); }

std::optional<int32_t> AttributeReader::length(std::string_view name, LengthUnit bare, LengthUnit wanted,
                                               int32_t lowest, int32_t highest) const {
    std::optional<double> value = ParseLength(text(name), bare, wanted);
    if (!value) return std::nullopt;
    // Rounds after the conversion, so that "1.5pt" in half points is exactly 3, and clamps last,
    // so that the result keeps to the bounds.
    return std::clamp(ToInt(RoundHalfAwayD(*value)), lowest, highest);
}

std::optional<int32_t> AttributeReader::percentage(std::string_view name) const {
    constexpr double kWhole = 100000;
    std::optional<double> fraction = ParseFraction(text(name), kWhole);
    if (!fraction) return std::nullopt;
    // Rounding removes the small error that dividing and multiplying again can leave: "12.5%"
    // becomes 0.125 and then 12500.
    return ToInt(RoundHalfAwayD(*fraction * kWhole));
}

}  // namespace kx
