// Converts the preset shapes of XLS files to those of DrawingML, and back. Their adjust values have other
// units, and a few have another position in their frame.
#pragma once

#include <string>

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

// A copy of the object that is the nearest preset of DrawingML. Null if it needs no change, or has no similar
// preset.
std::unique_ptr<xlsShapeBase> asDrawingPreset(const xlsShapeBase& object);
// A copy of DrawingML's arc with its frame around the sector. Null for any other object.
std::unique_ptr<xlsShapeBase> asBinaryArc(const xlsShapeBase& object);

// A preset that DrawingML lacks is written as a custGeom. Guides that no path uses, and that other programs
// therefore ignore, keep its type and adjust values.
inline const std::string kShapeTypeGuide = "shapeType";
inline std::string AdjustGuideName(size_t index) { return "shapeAdjust" + std::to_string(index + 1); }

}  // namespace kx::sheet
