// Values as DrawingML writes them: lengths in EMU, angles in 60,000ths of a degree, long lists of names.
#pragma once

#include "engine/common/xml_values.h"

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

// 0 to 359.
constexpr int32_t NormalDegrees(int32_t degrees) { return (degrees % 360 + 360) % 360; }

// The place of a name in a list, counted from 1.
template <typename Number, size_t N>
constexpr std::optional<Number> NumberOfName(const std::string_view (&names)[N], std::string_view name) {
    for (size_t i = 0; i < N; ++i)
        if (names[i] == name) return static_cast<Number>(i + 1);
    return std::nullopt;
}

}  // namespace kx::dml
