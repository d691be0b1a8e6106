/*
 * Extrudes an outline into a solid, looks at it through a camera and paints it as flat shaded
 * polygons. The camera must be set up before the outline is extruded, since corners are stored
 * relative to its centre; projecting then turns, culls, sorts and shades the faces, and the
 * drawing methods only convert the results to pixels. Space has y upwards and z towards the
 * viewer, while the page has y downwards, which is why signs of y change in several places.
 */
#include "engine/shape/effect3d/scene3d.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <utility>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/effect3d/contours.h"

namespace kx {

namespace {

// Both are counts to the inch: a depth of 457200 EMU becomes 720 twips.
constexpr double kTwipsPerEmu = 1440.0 / 914400;

int32_t SignOf(int32_t value) { return (value > 0) - (value < 0); }

// A solid that is seen from the edge on would have no front.
double ClampTilt(double degrees) {
    if (degrees >= 90) return 89;
    return degrees <= -90 ? -89 : degrees;
}

// Light can push the factor above 1 or below 0, so each channel is clamped: 200 * 1.5 gives 255,
// not 300, which would spill into the next channel.
uint32_t ScaleColor(uint32_t color, double factor) {
    auto scaled = [factor](uint8_t channel) {
        return static_cast<uint32_t>(std::clamp(ToInt(channel * factor), 0, 255));
    };
    return scaled(RedOf(color)) | scaled(GreenOf(color)) << 8 | scaled(BlueOf(color)) << 16;
}

uint32_t AverageColor(uint32_t a, uint32_t b) {
    return (RedOf(a) + RedOf(b)) / 2 | (GreenOf(a) + GreenOf(b)) / 2 << 8 | (BlueOf(a) + BlueOf(b)) / 2 << 16;
}

void IncludePoint(VxRect& rect, VxPoint point) {
    rect = {std::min(rect.left, point.x), std::min(rect.top, point.y), std::max(rect.right, point.x),
            std::max(rect.bottom, point.y)};
}

// A pen and a brush for faces, selected for as long as this lives. The solid is turned already.
class FaceTools {
public:
    // Points arrive turned and projected, so the painter must not rotate or flip them again. The
    // even-odd rule leaves holes empty when all contours of a front are filled at once.
    explicit FaceTools(RasterPainter& painter)
        : m_painter(painter),
          m_state(painter.state, painter.state),
          m_penSelection(painter, m_pen),
          m_brushSelection(painter, m_brush) {
        painter.state.rotation = 0;
        painter.state.flip = FlipMode::none;
        painter.state.fillRule = FillRule::evenOdd;
    }

    void setColor(uint32_t color) {
        setLineColor(color);
        m_brush.setColor(color);
    }
    void setLineColor(uint32_t color) {
        m_pen.setAll(kPenSolid, 1, color);
        m_pen.opacity = m_painter.state.opacity;
    }

private:
    RasterPainter& m_painter;
    ScopedValue<DrawingState> m_state;  // the painter's own comes back
    RasterPen m_pen;
    RasterBrush m_brush;
    // The selections are declared after the pen and brush they refer to, so they are destroyed
    // first, while both tools still exist.
    PenSelection m_penSelection;
    BrushSelection m_brushSelection;
};

std::vector<VxPoint> ToPixels(std::vector<VxPoint> points, const SceneView& view) {
    // The origin is in twips and is added before scaling, the offset is in pixels and is added
    // after it. The points are a copy, so the same projection can be drawn for several views.
    for (VxPoint& point : points) {
        point += view.origin;
        point = {TwipsToPixels(point.x, view.dpi, view.zoom), TwipsToPixels(point.y, view.dpi, view.zoom)};
        point += view.offset;
    }
    return points;
}

}  // namespace

// ---- Building

double Scene3D::extrusionDepth() const {
    // Negative depths lie behind the page and positive ones before it. A backward depth wins if
    // both are given.
    if (m_object.extrudeBackward > 0) return -m_object.extrudeBackward * kTwipsPerEmu;
    return std::max(m_object.extrudeForward, 0) * kTwipsPerEmu;
}

void Scene3D::extrude(std::vector<std::vector<VxPoint>> outline, uint32_t color) {
    ContourSet set;
    for (std::vector<VxPoint>& figure : outline) set.contours.push_back({std::move(figure)});
    // The result is not needed here, because open contours are told apart one by one below.
    set.prepare();

    const double depth = extrusionDepth();
    // One of the two planes is always the page at 0: a depth of -720 gives a front at 0 and a back
    // at -720, a depth of 500 a front at 500 and a back at 0.
    const double frontZ = std::max(depth, 0.0), backZ = std::min(depth, 0.0);
    Face front{.normal = {0, 0, 1}, .color = color};
    for (const Contour& contour : set.contours) {
        // A line still gets sides, like a ribbon, but it encloses nothing and adds no polygon to
        // the front.
        addSides(contour, frontZ, backZ, m_object.extrusionColor ? m_object.extrusionColor : color);
        if (!contour.isClosed) continue;
        std::vector<Vector>& polygon = front.polygons.emplace_back();
        for (const VxPoint& point : contour.points) polygon.push_back(place(point, frontZ));
    }
    // A front without polygons must not be stored, as projecting reads the first corner of each
    // face. Fronts and sides add up over several calls until they are cleared.
    if (!front.polygons.empty()) m_fronts.push_back(std::move(front));
}

Scene3D::Vector Scene3D::place(VxPoint point, double z) const {
    return {double(point.x) - m_camera.centre.x, double(m_camera.centre.y) - point.y, z};
}

void Scene3D::addSides(const Contour& contour, double front, double back, uint32_t color) {
    const std::vector<VxPoint>& points = contour.points;
    // A closed contour of four points has four edges, the last one back to the start; a line of
    // four points has three.
    const size_t edges = contour.isClosed ? points.size() : points.size() - 1;
    for (size_t i = 0; i < edges; ++i) {
        const VxPoint a = points[i], b = points[(i + 1) % points.size()];
        const Vector along = place(b, 0) - place(a, 0);
        m_sides.push_back({.polygons = {{place(a, front), place(a, back), place(b, back), place(b, front)}},
                           .normal = {-along.y, along.x, 0},
                           .isTwoSided = !contour.isClosed,
                           .color = color});
    }
}

void Scene3D::clear() {
    m_fronts.clear();
    m_sides.clear();
    m_projectedFronts.clear();
    m_projectedSides.clear();
}

// ---- The viewer

bool Scene3D::setupView(const VxRect& box) {
    // Returns false if no usable view exists. The camera is then only partly filled, and nothing
    // should be projected with it.
    constexpr double kLeastLength = 1e-10;
    const int32_t width = box.right - box.left, height = box.bottom - box.top;
    const VxPoint middle(box.left + width / 2, box.top + height / 2);
    const Vector viewpoint = kTwipsPerEmu * Vector{double(m_style.viewpointX), double(m_style.viewpointY),
                                                   double(m_style.viewpointZ)};

    m_camera = {};
    m_camera.rotation = {DegToRad(ClampTilt(m_style.rotationX)), DegToRad(ClampTilt(m_style.rotationY)),
                         DegToRad(m_style.rotationZ)};
    m_camera.centre = middle;
    if (m_style.isParallel) {
        m_camera.eye = {viewpoint.x, -viewpoint.y, viewpoint.z};
        // Seen a little from the side, as the eye is there.
        m_camera.rotation.y -= SignOf(m_style.viewpointX) * DegToRad(2.8);
    } else {
        // In perspective the eye stays on the z axis and the centre of the camera moves instead.
        // With a width of 2000 and a viewpoint 1968 twips to the right, the centre moves 1000 +
        // 1968 = 2968 twips from the middle of the shape. A coordinate of 0 gives no shift on that
        // axis.
        m_camera.eye = {0, 0, viewpoint.z};
        // The viewpoint is beside the shape, in front of the nearer edge.
        m_camera.shift = {SignOf(m_style.viewpointX) * (width / 2) + ToInt(viewpoint.x),
                          SignOf(m_style.viewpointY) * (height / 2) + ToInt(viewpoint.y)};
        m_camera.centre += m_camera.shift;
    }

    // The scale equals the distance from the eye to the page, so in perspective, points at z = 0
    // keep their size, apart from the fraction cut off.
    m_camera.scale = std::trunc(viewpoint.z);
    if (m_camera.scale <= 0 || m_camera.eye.length() < kLeastLength) return false;
    m_camera.forward = (-1 / m_camera.eye.length()) * m_camera.eye;
    // Looking along the vertical would leave no direction for the right, hence the check of the
    // length.
    const Vector right = m_camera.forward.cross({0, 1, 0});
    if (right.length() < kLeastLength) return false;
    m_camera.right = right.normalised();
    m_camera.up = m_camera.right.cross(m_camera.forward);
    return true;
}

Scene3D::Vector Scene3D::Vector::normalised() const {
    const double size = length();
    // A zero vector stays as it is, which avoids a division by zero, for instance for a light
    // exactly at the lit point.
    return size > 0 ? 1 / size * *this : *this;
}
double Scene3D::Vector::length() const { return std::sqrt(dot(*this)); }

Scene3D::Vector Scene3D::turnedDirection(Vector v) const {
    auto turn = [](double& a, double& b, double angle) {
        const double sine = SinApprox(-angle), cosine = CosApprox(-angle), before = a;
        a = before * cosine - b * sine;
        b = before * sine + b * cosine;
    };
    // The order y, x, z matters, as rotations cannot be swapped. A quarter turn about y takes (1,
    // 0, 0) to (0, 0, 1), so a positive angle brings the right side forward.
    turn(v.z, v.x, m_camera.rotation.y);
    turn(v.y, v.z, m_camera.rotation.x);
    turn(v.x, v.y, m_camera.rotation.z);
    return v;
}

Scene3D::Vector Scene3D::turned(Vector point) const {
    // Points are relative to the centre of the camera, but the solid turns about the middle of the
    // shape. So the shift is added, the point is turned, and the shift is taken off again. Normals
    // have no place and must go through turnedDirection instead.
    const Vector shift{double(m_camera.shift.x), -double(m_camera.shift.y), 0};
    return turnedDirection(point + shift) - shift;
}

Scene3D::Vector Scene3D::towardsViewer(Vector turnedPoint) const {
    // Not of unit length: the sign of a product with it is enough for culling, but light needs it
    // normalised.
    return m_style.isParallel ? m_camera.eye : m_camera.eye - turnedPoint;
}

VxPoint Scene3D::projectedPoint(Vector turnedPoint) const {
    // Parallel lines don't come nearer to each other with the distance: it shows more of the depth instead.
    constexpr double kParallelDepth = 2.75;
    // A corner at z = -720 is treated as one at -1980.
    if (m_style.isParallel) turnedPoint.z *= kParallelDepth;
    const Vector seen = turnedPoint - m_camera.eye;
    // In perspective the divisor grows with the depth: with the eye at 14173 and a corner at -720
    // it is 14893, so the corner is drawn at about 0.95 of its size. In a parallel view it is the
    // same for all points.
    const double distance = m_style.isParallel ? m_camera.eye.length() : seen.dot(m_camera.forward);
    // A point beside or behind the eye has no image and falls onto the centre, which also avoids a
    // division by zero.
    if (distance <= 0) return m_camera.centre;
    VxPoint point = VxPoint::fromDoubles(m_camera.scale * seen.dot(m_camera.right) / distance,
                                         -m_camera.scale * seen.dot(m_camera.up) / distance);
    return point += m_camera.centre;
}

// ---- Light

double Scene3D::shadingFactor(Vector normal, Vector turnedPoint) const {
    // The normal must have unit length, or both the angles and the reflection below come out
    // wrong.
    if (!isLit) return 1;
    auto towards = [&](const Light& light) {
        const Vector place{double(light.x), -double(light.y), double(light.z)};
        return (m_style.isParallel ? place : place - turnedPoint).normalised();
    };
    const Vector key = towards(m_style.keyLight);
    const double keyAngle = normal.dot(key), fillAngle = normal.dot(towards(m_style.fillLight));
    // The key light reflected by the face. The highlight is strongest where this points at the
    // viewer.
    const Vector mirrored = 2 * keyAngle * normal - key;
    double shine = std::max(0.0, mirrored.dot(towardsViewer(turnedPoint).normalised()));
    double ambient = m_style.ambientIntensity, intensity = m_object.diffuseAmount;
    if (m_object.switches & Object3DProperties::kMetallic) {
        ambient *= 51.0 / 78;
        intensity = 0.65;
        // Squares the highlight and raises its weight, as the 0.3 below cancels out: 0.6 becomes
        // 0.48, and 0.3 * 0.48 is 0.4 * 0.36.
        shine *= shine * 0.4 / 0.3;
    }
    // The fill light is not cut off at 0, so it darkens faces turned away from it. With the
    // default values in a parallel view, a face with the normal (0, 0, 1) gets 0.389 + 0.618 + 0 +
    // 0.212 = 1.219.
    return 0.55 * intensity * std::max(0.0, keyAngle) + 2.026 * ambient +
           0.3 * m_object.specularAmount * shine + 0.3 * intensity * fillAngle;
}

// ---- Projecting

Scene3D::ProjectedFace Scene3D::projectedFace(const Face& face) const {
    ProjectedFace result{.color = face.color};
    // All polygons go into one list of points, and the counts tell where each ends: a square with
    // a square hole gives 8 points and the counts 4 and 4.
    for (const std::vector<Vector>& polygon : face.polygons) {
        for (const Vector& point : polygon) result.points.push_back(projectedPoint(turned(point)));
        result.counts.push_back(static_cast<int32_t>(polygon.size()));
    }
    return result;
}

bool Scene3D::isHidden(const Face& face) const {
    // One corner is enough, since a face is flat and the eye is on the same side of its plane for
    // all of them. Faces seen exactly edge on count as hidden.
    return !face.isTwoSided &&
           turnedDirection(face.normal).dot(towardsViewer(turned(face.polygons[0][0]))) <= 0;
}

void Scene3D::project(bool cullBackFaces) {
    m_projectedFronts.clear();
    m_projectedSides.clear();
    projectSides(cullBackFaces);
    projectFronts(cullBackFaces);

    constexpr int32_t kLowest = std::numeric_limits<int32_t>::min();
    constexpr int32_t kHighest = std::numeric_limits<int32_t>::max();
    // Starts inside out, so that the first point sets all four edges. If there are no points, left
    // stays above right and the bounds become empty.
    VxRect bounds(kHighest, kHighest, kLowest, kLowest);
    for (const auto* faces : {&m_projectedSides, &m_projectedFronts})
        for (const ProjectedFace& face : *faces)
            for (const VxPoint& point : face.points) IncludePoint(bounds, point);
    m_bounds = bounds.left <= bounds.right ? bounds : VxRect(0, 0, 0, 0);
}

void Scene3D::projectSides(bool cullBackFaces) {
    // The farthest first, by their nearest corners.
    std::vector<std::pair<double, const Face*>> order;
    for (const Face& face : m_sides) {
        if (cullBackFaces && isHidden(face)) continue;
        double distance = std::numeric_limits<double>::max();
        for (const Vector& corner : face.polygons[0]) {
            const Vector seen = turned(corner) - m_camera.eye;
            // The squared distance gives the same order without a root.
            distance = std::min(distance, seen.dot(seen));
        }
        order.emplace_back(distance, &face);
    }
    // Sides at equal distances keep the order in which they were built.
    std::ranges::stable_sort(order, std::greater(), [](const auto& entry) { return entry.first; });

    for (const auto& [distance, face] : order) {
        const Vector corner = turned(face->polygons[0][0]);
        Vector normal = turnedDirection(face->normal).normalised();
        // The side of a line can be seen from both sides, so it is lit on the one that faces the
        // viewer.
        if (face->isTwoSided && normal.dot(towardsViewer(corner)) < 0) normal = -1 * normal;
        ProjectedFace& side = m_projectedSides.emplace_back(projectedFace(*face));
        side.color = ScaleColor(side.color, shadingFactor(normal, corner));
    }
}

void Scene3D::projectFronts(bool cullBackFaces) {
    for (const Face& face : m_fronts) {
        if (cullBackFaces && isHidden(face)) continue;
        ProjectedFace& front = m_projectedFronts.emplace_back(projectedFace(face));
        const double factor = shadingFactor(turnedDirection(face.normal), turned(face.polygons[0][0]));
        // The front is never lighter than the flat shape.
        front.color = ScaleColor(front.color, std::min(factor, 1.0));
    }
}

// ---- Drawing

void Scene3D::drawSidesFilled(RasterPainter& painter, const SceneView& view) const {
    FaceTools tools(painter);
    // The list runs from the farthest to the nearest, so nearer sides paint over those behind
    // them.
    for (const ProjectedFace& side : m_projectedSides) {
        tools.setColor(side.color);
        painter.drawPolygon(ToPixels(side.points, view));
    }
}

void Scene3D::drawFrontFilled(RasterPainter& painter, const SceneView& view) const {
    FaceTools tools(painter);
    for (const ProjectedFace& front : m_projectedFronts) {
        const std::vector<VxPoint> points = ToPixels(front.points, view);
        tools.setColor(front.color);
        painter.drawPolyPolygon(points, front.counts);
        // Only a solid with an extrusion colour of its own gets a separate outline, halfway
        // between the front and that colour.
        if (m_object.extrusionColor == 0) continue;
        tools.setLineColor(AverageColor(front.color, m_object.extrusionColor));
        painter.framePolyPolygon(points, front.counts);
    }
}

void Scene3D::drawWireframe(RasterPainter& painter, const SceneView& view,
                            const std::vector<ProjectedFace>& faces) {
    FaceTools tools(painter);
    tools.setLineColor(0);
    // Which edges appear was settled when projecting: without culling, those of the back faces
    // show through.
    for (const ProjectedFace& face : faces)
        painter.framePolyPolygon(ToPixels(face.points, view), face.counts);
}
void Scene3D::drawSidesWireframe(RasterPainter& painter, const SceneView& view) const {
    drawWireframe(painter, view, m_projectedSides);
}
void Scene3D::drawFrontWireframe(RasterPainter& painter, const SceneView& view) const {
    drawWireframe(painter, view, m_projectedFronts);
}

}  // namespace kx
