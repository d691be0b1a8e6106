// Makes a text smaller until it fits into its box.
#pragma once

#include "engine/common/geometry.h"

namespace kx::ppt {

struct ShapeTextFormat;

// In the steps that programs for presentations use, down to a quarter of its size. `box` is in twips.
// Vertical text stays as it is.
void ShrinkTextToFit(ShapeTextFormat& text, VxPoint box);

}  // namespace kx::ppt
