// Lines, connectors and the arc.
#include <cmath>

#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

// Draws lines, connectors and arcs across a box of 1000 by 1000 units. Both kinds of connector
// take their corners from CornersOf and differ in how they join them. Arcs go through ArcSector,
// which ellipseOfArc and sectorOfArc also use, so that their rectangles agree with the drawn arc.
void Line(OutlineBox& box) { box.polyline({{0, 0}, {1000, 1000}}); }

// It runs across and down in turn, and has an adjust value for each leg but the first and the last.
std::vector<ShapePoint> CornersOf(const OutlineBox& box, size_t adjustCount) {
    std::vector<ShapePoint> corners;
    ShapePoint at;
    // Each leg changes one coordinate and keeps the other; the last goes to 1000. One adjust value
    // of 500 yields (500, 0) and (500, 1000), and none yields (1000, 0), so the list is never
    // empty.
    for (size_t leg = 1; leg <= adjustCount + 1; ++leg) {
        (leg % 2 == 1 ? at.x : at.y) = leg <= adjustCount ? box.adjust(leg, 500) : 1000;
        corners.push_back(at);
    }
    return corners;
}

void BentConnector(OutlineBox& box) {
    ShapePath& path = box.addLine().from({0, 0});
    for (const ShapePoint corner : CornersOf(box, box.type - msosptBentConnector2)) path.to({corner});
    path.to({{1000, 1000}});
}

void CurvedConnector(OutlineBox& box) {
    const std::vector<ShapePoint> corners = CornersOf(box, box.type - msosptCurvedConnector2);
    ShapePath& path = box.addLine().from({0, 0});
    // Curves end halfway between corners, so they meet in the direction of the leg: through (500,
    // 500) for the corners (500, 0) and (500, 1000).
    for (size_t i = 0; i + 1 < corners.size(); ++i)
        path.bend(corners[i], {(corners[i].x + corners[i + 1].x) / 2, (corners[i].y + corners[i + 1].y) / 2});
    path.bend(corners.back(), {1000, 1000});
}

struct ArcSector {
    explicit ArcSector(const OutlineBox& box)
        : start(std::fmod(box.angle(1, 90), 360)),
          end(box.angle(2, 0)),
          sweep(std::fmod(std::fmod(start - end, 360) + 360, 360)) {
        // Equal angles mean a full turn.
        if (sweep == 0) sweep = 360;
        include(start);
        include(end);
        // The extremes of an ellipse lie at multiples of 90 degrees, so those passed on the way
        // are included. From 90 to 0 the bounds become {500, 0, 1000, 500}.
        for (double axis = std::floor(start / 90) * 90; axis > start - sweep; axis -= 90) include(axis);
    }
    void include(double degrees) {
        const auto [x, y] = BoxEllipse().at(degrees);
        bounds = {std::min(bounds.left, x), std::min(bounds.top, y), std::max(bounds.right, x),
                  std::max(bounds.bottom, y)};
    }

    double start;
    double end;
    double sweep;  // clockwise
    ShapeRect bounds{500, 500, 500, 500};
};

// The frame of an arc lies around the sector, not around the whole ellipse.
void Arc(OutlineBox& box) {
    const ArcSector sector(box);
    if (sector.sweep == 360) return void(box.addPath().ellipse({}));
    // The fill is a pie slice through the centre, but only the curve is stroked.
    box.addFill().clockwise({}, sector.start, sector.end).to({{500, 500}});
    box.addLine().clockwise({}, sector.start, sector.end);
    box.text = sector.bounds;
    box.show(sector.bounds);
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptArc, Arc},
{msosptLine, Line}, {msosptStraightConnector1, Line},
{msosptBentConnector2, BentConnector}, {msosptBentConnector3, BentConnector},
{msosptBentConnector4, BentConnector}, {msosptBentConnector5, BentConnector},
{msosptCurvedConnector2, CurvedConnector}, {msosptCurvedConnector3, CurvedConnector},
{msosptCurvedConnector4, CurvedConnector}, {msosptCurvedConnector5, CurvedConnector},
};
// clang-format on

}  // namespace

constinit const std::span<const OutlineEntry> kLineOutlines = kEntries;

ShapeRect ellipseOfArc(const ShapeAdjusts& adjusts, double width, double height) {
    OutlineBox box(msosptArc, adjusts, width, height);
    // The text rectangle stays as it was, so finish reports where the whole box lands once the
    // sector fills the frame.
    box.show(ArcSector(box).bounds);
    return box.finish().text;
}

ShapeRect sectorOfArc(const ShapeAdjusts& adjusts, double width, double height) {
    OutlineBox box(msosptArc, adjusts, width, height);
    // Without show, the frame still holds the whole ellipse, and the result is the sector's place
    // in it.
    box.text = ArcSector(box).bounds;
    return box.finish().text;
}

}  // namespace kx::sheet
