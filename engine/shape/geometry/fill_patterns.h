// The patterns that drawing shapes are filled with, the same in all kinds of documents.
#pragma once

#include <cstdint>

#include "engine/paint/brush_pen.h"

namespace kx {

constexpr int32_t kFillPatternCount = 59;

// By its number from 1; another number gets the first one. Set bits are in the back colour of the fill.
const PatternBits& FillPattern(int32_t number);

// The other way round, for the drawings of workbooks, which count the patterns from 2; -1 when no pattern has
// these bits.
int32_t PatternIndexFromBits(const PatternBits& bits);

}  // namespace kx
