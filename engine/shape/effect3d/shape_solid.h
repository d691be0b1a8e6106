// Draws a shape as the front of a solid.
#pragma once

#include <optional>

#include "engine/shape/effect3d/effect_records.h"
#include "engine/shape/effect3d/scene3d.h"

namespace kx {

struct ShapeItem;

struct ShapeSolid {
    Object3DProperties object;
    Scene3DProperties scene;
};

// Whether the records say that the shape is one.
bool IsSolid(const Object3DProperties& object);
// Returns the bounds of the solid, in twips from the corner of the shape's box. Nothing, and nothing is
// drawn, for a shape that must be drawn flat: a line, a text effect, or what is not seen from the viewpoint.
std::optional<VxRect> DrawShapeSolid(RasterPainter& painter, const ShapeItem& shape, const ShapeSolid& solid,
                                     const SceneView& place);

}  // namespace kx
