// The outline that a shape brings itself ([MS-ODRAW] 2.3.6), in the terms of engine/shape.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/office/art/property_table.h"
#include "engine/shape/geometry/custom_geometry.h"

namespace kx::art {

// From an MSOPATHINFO. What only serves the editing of a path has the command 0.
PathSegment DecodeSegment(uint16_t word);

// Null for a shape without vertices, which has the outline of its type.
std::shared_ptr<CustomGeometry> ReadCustomGeometry(const CShapePropTable& table);

}  // namespace kx::art
