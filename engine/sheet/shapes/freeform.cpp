/*
 * Gives a drawing object the outline stored with it instead of the one of its preset.
 * setPolygonPoints makes such an outline from points, buildOutline fits it to a size, and hitTest
 * goes by the result.
 */
#include "engine/sheet/shapes/freeform.h"

#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/shapes/hit_test.h"

namespace kx::sheet {

// The polygon is built aside and assigned last, so a point outside the box leaves the old outline
// in place. Without `closed` the path is not filled.
bool xlsShapeScribble::setPolygonPoints(std::span<const VxPoint> points, bool closed) {
    auto polygon = std::make_shared<CustomGeometry>();
    polygon->frame = {0, 0, kPolygonBox, kPolygonBox};
    for (const VxPoint point : points) {
        if (!VxRect(0, 0, kPolygonBox, kPolygonBox).containsPoint(point)) return false;
        polygon->vertices.push_back({{.value = point.x}, {.value = point.y}});
        polygon->segments.push_back({PathSegment::lineTo, 1});
    }
    polygon->segments.push_back({closed ? PathSegment::close : PathSegment::noFill, 0});
    geometry = std::move(polygon);
    return true;
}

namespace {

// XLS files do not say which faces of an outline are lighter or darker.
void ShadeLike(const ShapeOutline& preset, std::vector<OutlinePath>& paths) {
    // Paths are matched by position, so this works only if both outlines have equally many.
    if (paths.size() != preset.paths.size()) return;
    for (size_t index = 0; index < paths.size(); ++index) {
        if (paths[index].fill == PathFill::plain) paths[index].fill = preset.paths[index].fill;
    }
}

}  // namespace

ShapeGeometry xlsShapeScribble::buildOutline(int32_t width, int32_t height) const {
    ShapeGeometry built = presetGeometry(kind, width, height);
    // A null pointer leaves the preset geometry without an outline of its own.
    std::visit([&](const auto& own) { own ? built.setCustom(own) : void(); }, geometry);
    if (kind != kFreeformShape) {
        ShapeOutline outline = built.outline();
        // The text area comes from the base class, not from the stored outline.
        outline.text = xlsShapeBase::buildOutline(width, height).outline().text;
        ShadeLike(loadPreset(kind, width, height, {.inDrawingUnits = true}), outline.paths);
        built.setOutline(std::move(outline));
    }
    return built;
}

bool xlsShapeScribble::hitTest(const SheetRect& frame, VxPoint point) const {
    return hitTestOutline(*this, frame, point, fill.isVisible() || hasText());
}

}  // namespace kx::sheet
