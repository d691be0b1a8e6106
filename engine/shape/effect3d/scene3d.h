// Draws extruded shapes: the outline is the front face of a solid, which is rotated, lit and projected
// according to its records (effect_records.h).
//
//     Scene3D scene(object, style);
//     if (!scene.setupView(box)) return;  // cannot be seen: draw the flat shape
//     scene.extrude(getOutlinePoints(shape), color);
//     scene.project();
//     scene.drawSidesFilled(painter, view);
//     scene.drawFrontFilled(painter, view);
//
// Lengths are twips.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/effect3d/effect_records.h"

namespace kx {

struct Contour;
class RasterPainter;

// The position of the shape on the bitmap.
struct SceneView {
    VxPoint origin;  // its top left corner on the page
    int32_t dpi = 96;
    int32_t zoom = 100;  // percent
    VxPoint offset;      // of the page on the bitmap, in pixels
};

class Scene3D {
public:
    Scene3D(const Object3DProperties& object, const Scene3DProperties& style)
        : m_object(object), m_style(style) {}

    // False to draw all faces without shading.
    bool isLit = true;

    // `box` is the box of the flat shape, in the coordinates of its outline. Returns false if the solid is
    // not visible from the viewpoint.
    bool setupView(const VxRect& box);
    // Adds a solid of one colour; its sides may have the extrusion colour of the record.
    void extrude(std::vector<std::vector<VxPoint>> outline, uint32_t color);
    // Projects and shades the faces, without those that face away if `cullBackFaces` is set.
    void project(bool cullBackFaces = true);
    // The bounding box of all projected faces.
    const VxRect& projectedBounds() const { return m_bounds; }
    // Removes all solids.
    void clear();

    // These must be called after `project`, first for the sides, because the front covers them.
    void drawSidesFilled(RasterPainter& painter, const SceneView& view) const;
    void drawSidesWireframe(RasterPainter& painter, const SceneView& view) const;
    void drawFrontFilled(RasterPainter& painter, const SceneView& view) const;
    void drawFrontWireframe(RasterPainter& painter, const SceneView& view) const;

private:
    // x points right, y up, z towards the viewer.
    struct Vector {
        double x = 0;
        double y = 0;
        double z = 0;

        friend Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
        friend Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
        friend Vector operator*(double factor, Vector v) {
            return {factor * v.x, factor * v.y, factor * v.z};
        }
        double dot(Vector other) const { return x * other.x + y * other.y + z * other.z; }
        Vector cross(Vector other) const {
            return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
        }
        double length() const;
        // A zero vector is unchanged.
        Vector normalised() const;
    };
    struct Face {
        std::vector<std::vector<Vector>> polygons;
        Vector normal;
        bool isTwoSided = false;
        uint32_t color = 0;
    };
    struct ProjectedFace {
        std::vector<VxPoint> points;
        std::vector<int32_t> counts;  // of each polygon
        uint32_t color = 0;
    };
    struct Camera {
        Vector eye;
        Vector right;
        Vector up;
        Vector forward;
        VxPoint centre;   // the origin of the projection, in the coordinates of the outline
        VxPoint shift;    // from the centre of the shape to that origin
        Vector rotation;  // about the axes, in radians
        double scale = 0;
    };

    double extrusionDepth() const;
    Vector place(VxPoint outlinePoint, double z) const;
    void addSides(const Contour& contour, double front, double back, uint32_t color);
    // Rotates a point about the centre of the shape.
    Vector turned(Vector point) const;
    Vector turnedDirection(Vector direction) const;
    Vector towardsViewer(Vector turnedPoint) const;
    // The brightness of a face with this normal; 1 keeps its colour.
    double shadingFactor(Vector normal, Vector turnedPoint) const;
    VxPoint projectedPoint(Vector turnedPoint) const;
    ProjectedFace projectedFace(const Face& face) const;
    bool isHidden(const Face& face) const;
    void projectSides(bool cullBackFaces);
    void projectFronts(bool cullBackFaces);
    static void drawWireframe(RasterPainter& painter, const SceneView& view,
                              const std::vector<ProjectedFace>& faces);

    Object3DProperties m_object;
    Scene3DProperties m_style;
    Camera m_camera;
    std::vector<Face> m_fronts;
    std::vector<Face> m_sides;  // one polygon of four corners each
    std::vector<ProjectedFace> m_projectedFronts;
    std::vector<ProjectedFace> m_projectedSides;
    VxRect m_bounds{0, 0, 0, 0};
};

}  // namespace kx
