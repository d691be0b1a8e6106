// The outlines of the preset shapes, by family, in the notation of shape_definition.h.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace kx {

struct PresetShape {
    std::string_view name;
    std::string_view notation;
};

extern const std::span<const PresetShape> kBasicPresets;
extern const std::span<const PresetShape> kArrowPresets;
extern const std::span<const PresetShape> kCalloutPresets;
extern const std::span<const PresetShape> kStarPresets;
extern const std::span<const PresetShape> kFlowchartPresets;
extern const std::span<const PresetShape> kButtonPresets;
extern const std::span<const PresetShape> kMathPresets;

// The shape for each kind of bullet; the first one is the default.
struct BulletShape {
    uint8_t kind;
    std::string_view notation;
};
extern const std::span<const BulletShape> kBulletShapes;

}  // namespace kx
