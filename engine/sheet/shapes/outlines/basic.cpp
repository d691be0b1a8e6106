// The plain figures, and brackets.
#include "engine/sheet/shapes/outlines/outline_box.h"

#include "engine/shape/preset/preset_types.h"

namespace kx::sheet {

namespace {

// Builds outlines in a box of 1000 by 1000 units with y running down, as polygons or as chains of
// arcs whose angles grow counterclockwise from the right. kEntries pairs a shape type with the
// function that draws it, which reads adjust values, adds paths to the OutlineBox and may set its
// text rectangle. The corner and brace helpers only extend the path they are given, so one can go
// on where another stopped. Figures that are open at some side get a fill and separate lines.
void Rectangle(OutlineBox& box) { box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}}); }

void Ellipse(OutlineBox& box) {
    box.addPath().ellipse({});
    box.text = BoxEllipse().inscribed();
}

// With corners of these radii: the left ones from the top down, the right ones up again.
ShapePath& LeftCorners(ShapePath& path, double u, double v) {
    // An arc takes the frame of its whole ellipse, hence the doubled radii. The path runs from (u,
    // 0) to (0, v), then from (0, 1000 - v) to (u, 1000).
    return path.arc({0, 0, 2 * u, 2 * v}, 90, 180).arc({0, 1000 - 2 * v, 2 * u, 2 * v}, 180, 270);
}

ShapePath& RightCorners(ShapePath& path, double u, double v) {
    // Begins on the bottom edge at (1000 - u, 1000) and ends at (1000 - u, 0), so that after
    // LeftCorners it completes a counterclockwise round.
    return path.arc({1000 - 2 * u, 1000 - 2 * v, 2 * u, 2 * v}, 270, 0)
        .arc({1000 - 2 * u, 0, 2 * u, 2 * v}, 0, 90);
}

ShapePath& LeftBrace(ShapePath& path, double u, double v, double middle) {
    // With u = 500, v = 83.33 and middle = 500 this passes (1000, 0), (500, 83.33), (500, 416.67),
    // (0, 500), (500, 583.33), (500, 916.67) and (1000, 1000). The inner two arcs turn clockwise
    // to form the point.
    return path.arc({u, 0, 2 * u, 2 * v}, 90, 180)
        .clockwise({-u, middle - 2 * v, 2 * u, 2 * v}, 0, 270)
        .clockwise({-u, middle, 2 * u, 2 * v}, 90, 0)
        .arc({u, 1000 - 2 * v, 2 * u, 2 * v}, 180, 270);
}

ShapePath& RightBrace(ShapePath& path, double u, double v) {
    // Runs upwards, to follow LeftBrace in one path. Its point is fixed at y = 500.
    return path.arc({1000 - 3 * u, 1000 - 2 * v, 2 * u, 2 * v}, 270, 0)
        .clockwise({1000 - u, 500, 2 * u, 2 * v}, 180, 90)
        .clockwise({1000 - u, 500 - 2 * v, 2 * u, 2 * v}, 270, 180)
        .arc({1000 - 3 * u, 0, 2 * u, 2 * v}, 0, 90);
}

void Bracket(OutlineBox& box) {
    const double a = box.adjust(1, 83.33);
    // A radius of 1000 across makes each arc span the whole width.
    LeftCorners(box.addFill(), 1000, a);
    LeftCorners(box.addLine(), 1000, a);
    box.text = {300, a / 2, 1000, 1000 - a / 2};
    // Everything above is laid out for the left form, so the mirroring has to come last.
    if (box.type == msosptRightBracket) box.mirrorX();
}

void Brace(OutlineBox& box) {
    const double a1 = box.adjust(1, 83.33), a2 = box.adjust(2, 500);
    LeftBrace(box.addFill(), 500, a1, a2);
    LeftBrace(box.addLine(), 500, a1, a2);
    box.text = {650, a1 / 2, 1000, 1000 - a1 / 2};
    if (box.type == msosptRightBrace) box.mirrorX();
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptRectangle, Rectangle},
{msosptTextBox, Rectangle},
{msosptEllipse, Ellipse},
{msosptLeftBracket, Bracket}, {msosptRightBracket, Bracket},
{msosptLeftBrace, Brace}, {msosptRightBrace, Brace},
{msosptDiamond, [](OutlineBox& box) {
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    // The corners of the text lie on the midpoints of the four edges.
    box.text = {250, 250, 750, 750};
}},
{msosptIsocelesTriangle, [](OutlineBox& box) {
    const double a = box.adjust(1, 500);
    box.polygon({{a, 0}, {1000, 1000}, {0, 1000}});
    box.text = {a / 2, 500, 1000 - a / 2, 1000};
}},
{msosptRightTriangle, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 1000}, {0, 1000}});
    box.text = {0, 500, 500, 1000};
}},
{msosptParallelogram, [](OutlineBox& box) {
    const double a = box.adjust(1, 250);
    box.polygon({{a, 0}, {1000, 0}, {1000 - a, 1000}, {0, 1000}});
    box.text = {a, a, 1000 - a, 1000 - a};
}},
{msosptTrapezoid, [](OutlineBox& box) {
    const double a = box.adjust(1, 250);
    box.polygon({{0, 0}, {1000, 0}, {1000 - a, 1000}, {a, 1000}});
    box.text = {a, a, 1000 - a, 1000 - a};
}},
{msosptHexagon, [](OutlineBox& box) {
    const double a = box.adjust(1, 250);
    box.polygon({{a, 0}, {1000 - a, 0}, {1000, 500}, {1000 - a, 1000}, {a, 1000}, {0, 500}});
    // At y = 250 the slanted edge has come in by a / 2, so the text's corners touch it.
    box.text = {a / 2, 250, 1000 - a / 2, 750};
}},
{msosptOctagon, [](OutlineBox& box) {
    // One adjust value becomes an inset for each axis.
    const auto [u, v] = box.evenInsets(box.adjust(1, 292.87));
    box.polygon({{u, 0}, {1000 - u, 0}, {1000, v}, {1000, 1000 - v}, {1000 - u, 1000}, {u, 1000},
                 {0, 1000 - v}, {0, v}});
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{msosptPlus, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 250));
    box.polygon({{u, 0}, {1000 - u, 0}, {1000 - u, v}, {1000, v}, {1000, 1000 - v}, {1000 - u, 1000 - v},
                 {1000 - u, 1000}, {u, 1000}, {u, 1000 - v}, {0, 1000 - v}, {0, v}, {u, v}});
    box.text = {u, v, 1000 - u, 1000 - v};
}},
{msosptStar, [](OutlineBox& box) {
    box.polygon({{500, 0}, {620, 400}, {1000, 400}, {680, 640}, {820, 1000}, {500, 780}, {180, 1000},
                 {320, 640}, {0, 400}, {380, 400}});
    box.text = {320, 400, 680, 780};
}},
{msosptHomePlate, [](OutlineBox& box) {
    const double a = box.adjust(1, 750);
    box.polygon({{0, 0}, {a, 0}, {1000, 500}, {a, 1000}, {0, 1000}});
}},
{msosptChevron, [](OutlineBox& box) {
    const double a = box.adjust(1, 748.03);
    // The notch is as deep as the point is long: 1000 - 748.03 = 251.97 by default.
    box.polygon({{0, 0}, {a, 0}, {1000, 500}, {a, 1000}, {0, 1000}, {1000 - a, 500}});
}},
{msosptPentagon, [](OutlineBox& box) {
    box.polygon({{500, 0}, {1000, 363.3}, {837.6, 1000}, {162.4, 1000}, {0, 363.3}});
    box.text = {162.4, 181.65, 837.6, 1000};
}},
{msosptRoundRectangle, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    RightCorners(LeftCorners(box.addPath(), u, v), u, v);
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{msosptPlaque, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    // The ellipses are centred on the box's corners and the path goes round clockwise while each
    // arc turns counterclockwise, which makes the corners bite inwards.
    box.addPath().arc({-u, -v, 2 * u, 2 * v}, 270, 0).arc({1000 - u, -v, 2 * u, 2 * v}, 180, 270)
        .arc({1000 - u, 1000 - v, 2 * u, 2 * v}, 90, 180).arc({-u, 1000 - v, 2 * u, 2 * v}, 0, 90);
    box.text = {u, v, 1000 - u, 1000 - v};
}},
{msosptBracketPair, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    // The fill joins both sides, but the strokes are two paths, or lines would appear along the
    // top and bottom.
    RightCorners(LeftCorners(box.addFill(), u, v), u, v);
    LeftCorners(box.addLine(), u, v);
    RightCorners(box.addLine(), u, v);
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{msosptBracePair, [](OutlineBox& box) {
    auto [u, v] = box.evenInsets(box.adjust(1, 83.33));
    u *= 0.9585;
    // The left brace gets 500 as its middle to match the fixed point of RightBrace.
    RightBrace(LeftBrace(box.addFill(), u, v, 500), u, v);
    LeftBrace(box.addLine(), u, v, 500);
    RightBrace(box.addLine(), u, v);
    // A brace's spine is at u and its ends at 2 * u, so the text starts halfway between.
    box.text = {1.5 * u, v / 2, 1000 - 1.5 * u, 1000 - v / 2};
}},
};
// clang-format on

}  // namespace

constinit const std::span<const OutlineEntry> kBasicOutlines = kEntries;

}  // namespace kx::sheet
