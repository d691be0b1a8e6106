// The presets of binary documents, which are older than DrawingML: the conversion of their adjust values, and
// the outlines of the few that DrawingML draws differently. They use a square of 21,600 units.
#pragma once

#include <string_view>

#include "engine/shape/geometry/shape_definition.h"

namespace kx {

constexpr int32_t kBinarySquare = 21600;

struct BinaryPreset {
    // Has either its own paths, or results: the adjust values for the newer shape with the same name.
    ShapeDefinition definition;
    // Whether the outline is drawn in the square and stretched to the shape; otherwise it has the aspect
    // ratio of the shape.
    bool isStretched;
};

// Null for a shape without adjust values that is the same in both.
const BinaryPreset* FindBinaryPreset(std::string_view name);

}  // namespace kx
