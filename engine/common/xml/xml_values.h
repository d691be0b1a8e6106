// Parses the attribute values of the office formats: booleans, bounded numbers, lengths with units,
// percentages and enumerated names.
//
//     AttributeReader attributes(event);
//     hidden = attributes.flag("hidden").value_or(false);
//     level = attributes.number("lvl", 0, 8).value_or(0);
//     attributes.update("algn", kAlignments, alignment);
//
// These functions never throw: a missing or invalid attribute gives no value. Numbers are clamped to their
// bounds.
#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

#include "engine/common/xml/element_handler.h"

namespace kx {

// The values are the number of English Metric Units per unit.
enum class LengthUnit : int32_t {
    emu = 1,
    twip = 635,
    halfPoint = 6350,
    pixel = 9525,
    point = 12700,
    millimetre = 36000,
    pica = 152400,
    centimetre = 360000,
    inch = 914400,
};

// Rounds halves away from zero.
int32_t EmuToTwips(double emu);

// "1", "true", "on", "t" and "0", "false", "off", "f", in small or capital letters.
std::optional<bool> ParseBoolean(std::string_view text);
// A decimal number at the start of the text. What follows it is ignored.
std::optional<double> ParseReal(std::string_view text);
// The same, truncated to an integer.
std::optional<int32_t> ParseBounded(std::string_view text,
                                    int32_t lowest = std::numeric_limits<int32_t>::min(),
                                    int32_t highest = std::numeric_limits<int32_t>::max());
// One to eight hexadecimal digits, optionally after a "#".
std::optional<uint32_t> ParseHexNumber(std::string_view text);
// A number followed by "in", "cm", "mm", "pt", "pc", "pi", "px" or "emu"; without a unit it is in `bare`.
std::optional<double> ParseLength(std::string_view text, LengthUnit bare, LengthUnit wanted);
// Returns 1.0 for "100%", or for the number `whole` without a percent sign.
std::optional<double> ParseFraction(std::string_view text, double whole);

// A row of a table of names: constexpr Named<Cap> kCaps[] = {{"flat", Cap::flat}, {"rnd", Cap::round}};
template <typename T>
struct Named {
    std::string_view name;
    T value;
};

template <typename T, size_t N>
constexpr std::optional<T> ValueOfName(const Named<T> (&table)[N], std::string_view name) {
    for (const Named<T>& row : table)
        if (row.name == name) return row.value;
    return std::nullopt;
}

// The first name of the value; empty if there is none.
template <typename T, size_t N>
constexpr std::string_view NameOfValue(const Named<T> (&table)[N], const T& value) {
    for (const Named<T>& row : table)
        if (row.value == value) return row.name;
    return {};
}

// Sets `field` if there is a value.
template <typename Field, typename T>
constexpr void SetIfGiven(Field& field, const std::optional<T>& value) {
    if (value) field = static_cast<Field>(*value);
}

// Reads the attributes of a start tag by name; valid only during the event. A name with a prefix ("w:val")
// also finds the attribute if the file uses another prefix.
class AttributeReader {
public:
    explicit AttributeReader(const ElementEvent& event) : m_attributes(event.attributes) {}
    explicit AttributeReader(XmlAttributes attributes) : m_attributes(attributes) {}

    std::optional<std::string_view> find(std::string_view name) const;
    // Empty when the attribute is missing.
    std::string_view text(std::string_view name) const { return find(name).value_or(std::string_view()); }
    std::u16string wideText(std::string_view name) const;

    std::optional<bool> flag(std::string_view name) const { return ParseBoolean(text(name)); }
    std::optional<int32_t> number(std::string_view name, int32_t lowest = std::numeric_limits<int32_t>::min(),
                                  int32_t highest = std::numeric_limits<int32_t>::max()) const {
        return ParseBounded(text(name), lowest, highest);
    }
    std::optional<double> real(std::string_view name) const { return ParseReal(text(name)); }
    std::optional<uint32_t> hex(std::string_view name) const { return ParseHexNumber(text(name)); }
    // Rounded to whole units of `wanted`.
    std::optional<int32_t> length(std::string_view name, LengthUnit bare, LengthUnit wanted,
                                  int32_t lowest = std::numeric_limits<int32_t>::min(),
                                  int32_t highest = std::numeric_limits<int32_t>::max()) const;
    // In thousandths of a percent; a number without a percent sign has the same unit.
    std::optional<int32_t> percentage(std::string_view name) const;

    template <typename T, size_t N>
    std::optional<T> choice(std::string_view name, const Named<T> (&table)[N]) const {
        std::optional<std::string_view> value = find(name);
        return value ? ValueOfName(table, *value) : std::nullopt;
    }
    // Does not change `field` if the attribute is missing or its value is not in the table.
    template <typename T, size_t N, typename Field>
    void update(std::string_view name, const Named<T> (&table)[N], Field& field) const {
        SetIfGiven(field, choice(name, table));
    }

private:
    XmlAttributes m_attributes;
};

}  // namespace kx
