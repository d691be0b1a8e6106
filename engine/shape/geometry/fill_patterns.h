// The fill patterns of drawing shapes, for all document formats.
#pragma once

#include <cstdint>

#include "engine/paint/brush_pen.h"

namespace kx {

constexpr int32_t kFillPatternCount = 59;
constexpr int32_t kLastDrawnPattern = 54;  // the others are empty

// Numbers start at 1; an invalid number gives the first pattern. Set bits have the background colour of the
// fill.
const PatternBits& FillPattern(int32_t number);

// Finds a pattern by its bits, for the drawings of workbooks, where numbers start at 2. Returns -1 if there
// is none.
int32_t PatternIndexFromBits(const PatternBits& bits);

}  // namespace kx
