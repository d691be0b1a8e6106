// Reads the values of DrawingML: lengths in EMU, angles in 60,000ths of a degree, names from lists.
#pragma once

#include <algorithm>
#include <charconv>

#include "engine/common/xml/xml_values.h"

namespace kx::dml {

inline std::optional<int32_t> ReadEmu(const AttributeReader& attributes, std::string_view name) {
    return attributes.length(name, LengthUnit::emu, LengthUnit::emu);
}

inline std::optional<int32_t> ReadTwips(const AttributeReader& attributes, std::string_view name) {
    return attributes.length(name, LengthUnit::emu, LengthUnit::twip);
}

// Whole degrees, truncated.
inline std::optional<int32_t> ReadDegrees(const AttributeReader& attributes, std::string_view name) {
    std::optional<int32_t> angle = attributes.number(name);
    return angle ? std::optional(*angle / 60000) : std::nullopt;
}

// ST_DrawingElementId, which may use all 32 bits.
inline uint32_t ReadShapeId(const AttributeReader& attributes, std::string_view name) {
    const std::string_view digits = attributes.text(name);
    int64_t id = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), id);
    return static_cast<uint32_t>(id);
}

// 0 to 359.
constexpr int32_t NormalDegrees(int32_t degrees) { return (degrees % 360 + 360) % 360; }

// Removes and returns the first word of a list separated by spaces or commas. Empty at its end.
inline std::string_view TakeWord(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(" ,"), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(" ,"));
    text.remove_prefix(word.size());
    return word;
}

// The index of a name in a list, from 1.
template <typename Number, size_t N>
constexpr std::optional<Number> NumberOfName(const std::string_view (&names)[N], std::string_view name) {
    for (size_t i = 0; i < N; ++i)
        if (names[i] == name) return static_cast<Number>(i + 1);
    return std::nullopt;
}

}  // namespace kx::dml
