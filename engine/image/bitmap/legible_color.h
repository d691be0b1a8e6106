// Whether a text can be told from what is behind it, and a colour with which it can. Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>

namespace kx {

bool IsLegible(uint32_t text, uint32_t behind);
// Black or white.
uint32_t LegibleColorOn(uint32_t behind);

}  // namespace kx
