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

// The outline of a preset at this size, in twips; without paths for any other type. `bulletKind` chooses among
// the bullets of kBulletType.
//
// The handles of the outline refer to DrawingML's adjust values. A shape of a binary document that is changed
// by one switches to those.
ShapeOutline loadPreset(int32_t type, double width, double height, const ShapeAdjusts& adjusts = {},
                        uint8_t bulletKind = 0);

// A preset as DrawingML names it, with each of its adjust values.
struct NamedPreset {
    std::string_view name;
    std::vector<std::pair<std::string_view, int32_t>> adjusts;
};
// Nothing if DrawingML has no preset that looks like this one at its size.
std::optional<NamedPreset> FindNamedPreset(int32_t type, double width, double height,
                                           const ShapeAdjusts& adjusts);
// For a shape with the adjust values of a binary document: the closest ones of DrawingML. Nothing if they cannot
// be converted.
std::optional<ShapeAdjusts> NearestDrawingAdjusts(int32_t type, double width, double height,
                                                  const ShapeAdjusts& adjusts);
// The adjust values with which a binary document draws the same outline. Nothing if none are found.
std::optional<ShapeAdjusts> FindBinaryAdjusts(int32_t type, double width, double height,
                                              const ShapeAdjusts& adjusts);

}  // namespace kx
