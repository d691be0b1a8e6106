// What the preset shapes of XLS files are drawn in: a box of 1000 x 1000 units, with y growing downwards,
// that is stretched over the frame afterwards. Angles are degrees, counter-clockwise from the right. Adjust
// values are neither ordered nor limited, so points may lie outside.
#pragma once

#include <deque>
#include <initializer_list>
#include <span>

#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx::sheet {

// An ellipse, defined by the box around it.
struct BoxEllipse {
    double left = 0;
    double top = 0;
    double width = 1000;
    double height = 1000;

    ShapePoint at(double degrees) const;
    // The largest rectangle in it.
    ShapeRect inscribed() const;
};

// Lines join each piece to the one before.
class ShapePath {
public:
    using Points = std::initializer_list<ShapePoint>;

    ShapePath& to(Points points);
    ShapePath& curve(ShapePoint control1, ShapePoint control2, ShapePoint end);
    // From one end of a corner to the other.
    ShapePath& bend(ShapePoint corner, ShapePoint end);
    ShapePath& arc(const BoxEllipse& ellipse, double start, double end);
    ShapePath& clockwise(const BoxEllipse& ellipse, double start, double end);
    // These two begin a figure of their own.
    ShapePath& from(ShapePoint point);
    ShapePath& ellipse(const BoxEllipse& ellipse);

    OutlinePath path;

private:
    ShapePath& sweep(const BoxEllipse& ellipse, double start, double degrees);
};

class OutlineBox {
public:
    OutlineBox(int32_t shapeType, const ShapeAdjusts& adjusts, double width, double height)
        : type(shapeType), m_adjusts(adjusts), m_width(width), m_height(height) {}

    const int32_t type;
    ShapeRect text{0, 0, 1000, 1000};

    // ---- Adjust values, which count from 1
    bool has(size_t number) const { return m_adjusts.values[number - 1].has_value(); }
    // In the units of the box.
    double adjust(size_t number, double otherwise) const;
    // The same for an angle, which the file stores in 16.16 fixed point and counts clockwise.
    double angle(size_t number, double otherwise) const;
    // Across and down, so that both are as long in the frame as `length` is along its shorter side.
    ShapePoint evenInsets(double length) const;

    // ---- Paths, from the back to the front
    ShapePath& addPath(PathFill fill = PathFill::plain);
    ShapePath& addLine() { return addPath(PathFill::none); }
    // Filled, without a line.
    ShapePath& addFill();
    void polygon(ShapePath::Points points, PathFill fill = PathFill::plain) { addPath(fill).to(points); }
    void polyline(ShapePath::Points points) { addLine().to(points); }

    // ---- Transform all paths so far, and the text rectangle
    void mirrorX();
    void mirrorY();
    void transpose();
    // Stretches this part of the plane over the box.
    void show(const ShapeRect& part);

    // In the frame's size, with all filled figures closed.
    ShapeOutline finish();

private:
    template <typename Map>
    void map(Map mapped);

    const ShapeAdjusts& m_adjusts;
    double m_width;
    double m_height;
    std::deque<ShapePath> m_paths;
};

struct OutlineEntry {
    int32_t type;
    void (*build)(OutlineBox& box);
};
extern const std::span<const OutlineEntry> kBasicOutlines, kSolidOutlines, kLineOutlines, kArrowOutlines,
    kCalloutOutlines, kBannerOutlines, kFlowchartOutlines;

}  // namespace kx::sheet
