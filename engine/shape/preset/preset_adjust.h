// The presets of binary documents, which are older than DrawingML: how their adjust values are converted, and
// the outlines of the few that DrawingML draws differently. They measure in a square of 21,600 units.
#pragma once

#include <string_view>

#include "engine/shape/geometry/shape_definition.h"

namespace kx {

constexpr int32_t kBinarySquare = 21600;

struct BinaryPreset {
    // Has either paths of its own, or results: the adjust values of the newer shape of the same name.
    ShapeDefinition definition;
    // Drawn in the square and stretched to the shape; else in the shape's own proportions.
    bool isStretched;
};

// Null for a shape that has no adjust values and looks the same.
const BinaryPreset* FindBinaryPreset(std::string_view name);

}  // namespace kx
