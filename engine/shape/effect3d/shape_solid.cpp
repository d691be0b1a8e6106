/*
 * Draws a shape as an extruded solid by taking one Scene3D through setup, extrusion, projection
 * and painting in that order, and gives up before any painting when the shape must stay flat.
 */
#include "engine/shape/effect3d/shape_solid.h"

#include "engine/paint/raster_painter.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_path.h"

namespace kx {

bool IsSolid(const Object3DProperties& object) {
    return object.isOn || (object.switches & Object3DProperties::kOn) == Object3DProperties::kOn;
}

std::optional<VxRect> DrawShapeSolid(RasterPainter& painter, const ShapeItem& shape, const ShapeSolid& solid,
                                     const SceneView& place) {
    const int32_t type = shape.geometry.type();
    if (!usesOutlinePolygon(type) || IsTextEffectShapeType(type) || painter.state.solidOnly) return {};
    Scene3D scene(solid.object, solid.scene);
    VxRect box = shape.box;
    // With the box at the origin, the returned bounds count from the shape's corner and not from
    // the page.
    box.moveTo({0, 0});
    if (!scene.setupView(box)) return {};
    // Without a fill the body has no front, and the colour of the line.
    const bool hasFront = shape.fill.type != ShapeFill::Type::none;
    scene.extrude(getOutlinePoints(shape), hasFront ? shape.fill.color : shape.line.color);
    const bool isWireframe = solid.scene.renderMode == Scene3DProperties::kWireframe;
    // The edges of faces turned away show through a wireframe, so only a filled solid drops them.
    scene.project(!isWireframe);
    if (isWireframe) {
        scene.drawSidesWireframe(painter, place);
        if (hasFront) scene.drawFrontWireframe(painter, place);
    } else {
        scene.drawSidesFilled(painter, place);
        if (hasFront) scene.drawFrontFilled(painter, place);
    }
    return scene.projectedBounds();
}

}  // namespace kx
