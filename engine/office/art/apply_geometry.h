// Converts the custom outline of a shape ([MS-ODRAW] 2.3.6) to the types of engine/shape.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/office/art/property_table.h"
#include "engine/shape/geometry/custom_geometry.h"

namespace kx::art {

// From an MSOPATHINFO. Segments that are only used for editing a path get the command 0.
PathSegment DecodeSegment(uint16_t word);

// Null for a shape without vertices or with garbled ones, whose outline is that of its type.
std::shared_ptr<CustomGeometry> ReadCustomGeometry(const CShapePropTable& table);

// The same for a shape of a known type: also null if the type has the outline and only the adjust values are
// the shape's own. The frame of an arc lies around what is seen of its ellipse.
std::shared_ptr<const CustomGeometry> ReadOwnGeometry(const CShapePropTable& table, int32_t type);

}  // namespace kx::art
