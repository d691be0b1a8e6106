// Converts the attribute values for the positions of floating drawings, framed paragraphs and tables.
#pragma once

#include <string_view>

#include "engine/office/word/placement.h"

namespace kx::word {

// Unknown values are ignored.
void SetPlacementBase(AxisPlacement& axis, std::string_view name);
void SetPlacementAlignment(AxisPlacement& axis, std::string_view name);

}  // namespace kx::word
