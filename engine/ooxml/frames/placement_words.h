// Converts the attribute values for the positions of floating drawings, framed paragraphs and tables.
#pragma once

#include <string_view>

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/placement.h"
#include "engine/xwp/frame/frame.h"

namespace kx::word {

// Unknown values are ignored.
void SetPlacementBase(AxisPlacement& axis, std::string_view name);
void SetPlacementAlignment(AxisPlacement& axis, std::string_view name);

// On which sides of a drawing text flows: in DrawingML, and in VML.
inline constexpr Named<WrapSide> kWrapSides[] = {{"bothSides", WrapSide::both},
                                                 {"left", WrapSide::left},
                                                 {"right", WrapSide::right},
                                                 {"largest", WrapSide::larger}};
inline constexpr Named<WrapSide> kVmlWrapSides[] = {{"both", WrapSide::both},
                                                    {"left", WrapSide::left},
                                                    {"right", WrapSide::right},
                                                    {"largest", WrapSide::larger}};

}  // namespace kx::word
