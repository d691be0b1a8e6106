// What newer programs keep of a shape beside its records: the whole shape once more, as DrawingML in a
// package of its own ([MS-ODRAW] metroBlob). Some formats are only there.
#pragma once

#include <cstdint>
#include <span>

#include "engine/ppt/model/shape.h"

namespace kx::ppt {

constexpr char kNewerShapePart[] = "drs/shapexml.xml";

// Gives the text its strike-through, letter spacing, highlights and letters below each other, and the colours
// of a gradient what each lets through. What an older program has changed since stays as it is, and so does
// all of it where the package is damaged.
void ApplyNewerFormats(std::span<const uint8_t> package, SlideShape& shape);

}  // namespace kx::ppt
