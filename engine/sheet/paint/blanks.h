// Fonts leave some blanks without a width, because layouts place what follows them. In cells and charts they
// are as wide as any other.
#pragma once

#include "engine/common/text/scripts.h"

namespace kx::sheet {

constexpr bool IsBlankWithoutWidth(char32_t code) { return code == kNoBreakSpace || code == U'\t'; }
// The character that is measured and drawn.
constexpr char32_t DrawnCharacter(char32_t code) { return IsBlankWithoutWidth(code) ? U' ' : code; }

}  // namespace kx::sheet
