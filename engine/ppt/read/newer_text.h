// Newer programs store a shape additionally as DrawingML in a separate package ([MS-ODRAW] metroBlob). Some
// formats are only there.
#pragma once

#include <cstdint>
#include <span>

#include "engine/ppt/model/shape.h"

namespace kx::ppt {

constexpr char kNewerShapePart[] = "drs/shapexml.xml";

// Applies strike-through, capitals, hollow letters, letter spacing, highlights, the own colours of links,
// the scale of smaller text, columns, stacked text and pictures as bullets, and the opacities of gradient
// colours. Formats that an older program has changed since are not applied, and neither are those of a
// damaged package.
void ApplyNewerFormats(std::span<const uint8_t> package, SlideShape& shape);
// The same for the fill of a background.
void ApplyNewerBackground(std::span<const uint8_t> package, ShapeFill& fill);

}  // namespace kx::ppt
