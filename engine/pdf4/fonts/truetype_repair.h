// Embedded subsets of TrueType fonts are often truncated, or lack tables that font engines require but PDF
// does not.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace kx::pdf {

// Returns a repaired copy of the font: tables are cut at the end of the data, and missing horizontal metrics
// get dummy values, because the document specifies the widths itself. Empty if the data is not a font.
std::vector<uint8_t> EmbeddedFontFile(std::span<const uint8_t> font);

}  // namespace kx::pdf
