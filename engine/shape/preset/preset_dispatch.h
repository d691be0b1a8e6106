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

// Handles speak of the adjust values of newer documents: a binary one that is changed by them goes over to
// those.
//
// Without paths for other types. The size is in twips. `bulletKind` chooses among the shapes that stand for
// bullets (type 210).
ShapeOutline loadPreset(int32_t type, double width, double height, const ShapeAdjusts& adjusts = {},
                        uint8_t bulletKind = 0);

// A preset as DrawingML names it, with each of its adjust values.
struct NamedPreset {
    std::string_view name;
    std::vector<std::pair<std::string_view, int32_t>> adjusts;
};
// Nothing where DrawingML has no preset that looks like this one at its size.
std::optional<NamedPreset> FindNamedPreset(int32_t type, double width, double height,
                                           const ShapeAdjusts& adjusts);
// For a shape with the adjust values of a binary document: those of DrawingML that come nearest. Nothing for
// one whose values mean nothing there.
std::optional<ShapeAdjusts> NearestDrawingAdjusts(int32_t type, double width, double height,
                                                  const ShapeAdjusts& adjusts);
// Those with which a binary document draws the shape alike. Nothing where none are known that do.
std::optional<ShapeAdjusts> FindBinaryAdjusts(int32_t type, double width, double height,
                                              const ShapeAdjusts& adjusts);

}  // namespace kx
