// How much room a text needs, for what grows with it: the rows of a table.
#pragma once

#include <cstdint>

namespace kx::ppt {

struct ShapeTextFormat;

// Twips, both with the insets.
int32_t TextHeight(const ShapeTextFormat& text, int32_t boxWidth);

}  // namespace kx::ppt
