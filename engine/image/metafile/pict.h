// QuickDraw pictures (PICT). The engine cannot draw them, but carries them over from one file to another.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap.h"

namespace kx {

// What a file begins with; the drawing follows.
constexpr size_t kPictFileHeaderSize = 512;

// The picture as a file of its own. Binary office documents have it packed, and without the header. Empty for
// anything else.
HeapBlock PictFileOf(std::span<const uint8_t> picture);
// Of such a file, in points.
VxRect PictFrameOf(std::span<const uint8_t> file);

}  // namespace kx
