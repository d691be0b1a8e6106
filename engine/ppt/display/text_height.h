// The height that a text needs, for the rows of tables.
#pragma once

#include <cstdint>

namespace kx::ppt {

struct ShapeTextFormat;

// In twips, both including the insets. A turned text needs room for its widest word.
int32_t TextHeight(const ShapeTextFormat& text, int32_t boxWidth);

}  // namespace kx::ppt
