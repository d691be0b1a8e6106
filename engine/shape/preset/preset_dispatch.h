// The outline of every preset shape.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

// Whether shapes of this type are drawn by loadPreset.
bool HasPresetOutline(int32_t type);

// Returns the outline of a preset at this size, in twips; without paths for any other type. `bulletKind`
// selects the bullet for kBulletType.
//
// The handles of the outline refer to the adjust values of DrawingML. If the user drags one in a binary
// document, the shape is converted to these.
ShapeOutline loadPreset(int32_t type, double width, double height, const ShapeAdjusts& adjusts = {},
                        uint8_t bulletKind = 0);

// The DrawingML name of a preset, with all adjust values.
struct NamedPreset {
    std::string_view name;
    std::vector<std::pair<std::string_view, int32_t>> adjusts;
};
// No value if DrawingML has no preset with the same outline at this size.
std::optional<NamedPreset> FindNamedPreset(int32_t type, double width, double height,
                                           const ShapeAdjusts& adjusts);
// Converts the adjust values of a binary document to the closest ones of DrawingML. No value if that is not
// possible.
std::optional<ShapeAdjusts> NearestDrawingAdjusts(int32_t type, double width, double height,
                                                  const ShapeAdjusts& adjusts);
// Finds the adjust values for the same outline in a binary document, if there are any.
std::optional<ShapeAdjusts> FindBinaryAdjusts(int32_t type, double width, double height,
                                              const ShapeAdjusts& adjusts);

}  // namespace kx
