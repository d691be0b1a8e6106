// Where something floats: a drawing, a framed paragraph or a table. Each has its own words for it in the
// file.
#pragma once

#include <string_view>

#include "engine/office/word/placement.h"

namespace kx::word {

// Each leaves the placement alone for a word that it does not know.
void SetPlacementBase(AxisPlacement& axis, std::string_view name);
void SetPlacementAlignment(AxisPlacement& axis, std::string_view name);

}  // namespace kx::word
