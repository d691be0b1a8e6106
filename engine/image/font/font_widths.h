// How wide the letters of well-known fonts are, so that a document breaks its lines where its author saw them
// break, whatever fonts are installed.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/image/font/font_names.h"

namespace kx {

// All widths here are pixels at this font size.
constexpr int32_t kWidthTableSize = 200;

// From the space to the tilde.
using LatinWidths = std::array<uint8_t, 95>;
constexpr bool HasLatinWidth(char16_t unit) { return unit >= 0x20 && unit < 0x7F; }

constexpr bool IsIdeograph(char16_t unit) {
    return (unit >= 0x3400 && unit <= 0x4DBF) || (unit >= 0x4E00 && unit <= 0x9FAF) ||
           (unit >= 0xF900 && unit <= 0xFAFF);
}
constexpr bool IsHangul(char16_t unit) {
    return (unit >= 0x3130 && unit <= 0x318F) || (unit >= 0xAC00 && unit <= 0xD7A3);
}

// Nothing for the letters of fonts whose widths aren't known, and for what is neither a Latin letter, an
// ideograph nor Hangul.
std::optional<int32_t> KnownCharWidth(FontId font, bool bold, char16_t unit);

}  // namespace kx
