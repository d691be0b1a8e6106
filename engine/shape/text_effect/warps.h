// The forms into which text effects bend their text.
#pragma once

#include <cstdint>

namespace kx {

struct TextOutline;

// By the type of the shape: msosptTextPlainText (136) to msosptTextCanDown (175) of [MS-ODRAW] 2.4.24. Other
// types, and the two rings, leave the text flat. False when nothing is left of the outline's area.
bool warpPoints(TextOutline& outline, int32_t shapeType);

}  // namespace kx
