// Colours as VML and WordprocessingML write them. The results are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx::vml {

// A name, or hexadecimal digits with or without "#"; text after a blank is ignored. "auto" is black, and an
// invalid colour white.
uint32_t ParseDocxColor(std::string_view text);

// The same, but "fill", "fill lighten(n)" and "fill darken(n)" derive from `fillColor`.
uint32_t ParseVmlFillModifier(std::string_view text, uint32_t fillColor);

}  // namespace kx::vml
