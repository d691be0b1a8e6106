// Lengths in the units that the app shows. For pixels see numbers.h.
#pragma once

#include <cstdint>

#include "engine/common/numbers.h"

namespace kx {

constexpr int32_t kTwipsPerPoint = 20;

// Ten inches are 14400 twips, and 254 millimetres.
constexpr int32_t TwipsToMillimetres(int32_t twips) { return MulDivRound(twips, 254, 14400); }

}  // namespace kx
