// Subsets of TrueType fonts in PDF files are often cut short, or lack tables that only a font engine asks
// for.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace kx::pdf {

// The font written anew: tables end where the data ends, and missing horizontal metrics are made up, for the
// document has its own. Empty for what cannot be a font.
std::vector<uint8_t> EmbeddedFontFile(std::span<const uint8_t> font);

}  // namespace kx::pdf
