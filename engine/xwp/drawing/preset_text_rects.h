// The text rectangles of the preset shapes in binary documents.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

// In a box of 1000 by 1000, for a shape of this size and these adjust values (of 21,600; at least three). The
// whole box for kinds without a special rectangle.
VxRect GetPresetTextRect(int32_t kind, VxPoint size, std::span<const std::optional<int32_t>> adjusts);

}  // namespace kx
