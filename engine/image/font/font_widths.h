// The character widths of well-known fonts, so that lines break as on the author's device, whatever fonts are
// installed.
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
constexpr bool HasLatinWidth(char32_t code) { return code >= 0x20 && code < 0x7F; }

// No value for fonts without a table, and for characters other than Latin letters, ideographs and Hangul.
std::optional<int32_t> KnownCharWidth(FontId font, bool bold, char32_t code);

}  // namespace kx
