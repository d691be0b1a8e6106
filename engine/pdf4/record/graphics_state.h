// Converts the graphics state of the PDF core to the types of display items.
#pragma once

#include "engine/pdf4/items/display_item.h"

class GfxColorSpace;
class GfxState;
struct GfxColor;

namespace kx::pdf {

// From the six numbers a to f of a PDF matrix.
CanvasMatrix ToCanvasMatrix(const double* m);
CanvasMatrix CtmOf(const GfxState& state);

// In user space.
CanvasPath PathOf(const GfxState& state, CanvasPath::FillRule rule = CanvasPath::FillRule::winding);
StrokeStyle StrokeStyleOf(GfxState& state);

uint32_t OpaqueColourOf(const GfxColorSpace& space, const GfxColor& colour);
// Including the opacity; fully transparent in a colour space that leaves no marks.
uint32_t FillColourOf(GfxState& state);
uint32_t StrokeColourOf(GfxState& state);
// Black with the fill opacity, for items that have their own colours.
uint32_t FillOpacityOf(const GfxState& state);
BlendMode BlendModeOf(const GfxState& state);

}  // namespace kx::pdf
