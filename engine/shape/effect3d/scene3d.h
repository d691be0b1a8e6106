// Draws shapes as solids: the outline is a front face that reaches back by the depth of the extrusion. The
// solid is turned, lit and seen as its records say (effect_records.h).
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

// Where the shape is on the bitmap.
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

    // Else every face has its own colour.
    bool isLit = true;

    // The box of the flat shape, in the coordinates of its outline. False when the solid cannot be seen from the
    // viewpoint.
    bool setupView(const VxRect& box);
    // Adds a solid of one colour; its sides may have another one from the record.
    void extrude(std::vector<std::vector<VxPoint>> outline, uint32_t color);
    // Projects and shades the faces, without those that face away if `cullBackFaces` is set.
    void project(bool cullBackFaces = true);
    // The bounding box of all projected faces.
    const VxRect& projectedBounds() const { return m_bounds; }
    // Removes all solids.
    void clear();

    // After project. The sides first: the front lies over them.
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
        // Null stays null.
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
        VxPoint centre;   // of the projection, in the coordinates of the outline: where x and y are 0
        VxPoint shift;    // from the middle of the shape to there
        Vector rotation;  // about the axes, in radians
        double scale = 0;
    };

    double extrusionDepth() const;
    Vector place(VxPoint outlinePoint, double z) const;
    void addSides(const Contour& contour, double front, double back, uint32_t color);
    // About the middle of the shape.
    Vector turned(Vector point) const;
    Vector turnedDirection(Vector direction) const;
    Vector towardsViewer(Vector turnedPoint) const;
    // The brightness of a face with this normal; 1 leaves its colour.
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
