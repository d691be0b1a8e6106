// Shapes with lighter and darker faces, and symbols.
#include <cmath>

#include "engine/common/maths.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

using enum PathFill;

BoxEllipse Inset(double inset) { return {inset, inset, 1000 - 2 * inset, 1000 - 2 * inset}; }

// The holes lie on both sides of a bar that is as wide as the ring.
void NoSmoking(OutlineBox& box) {
    const double a = box.adjust(1, 120), radius = 500 - a;
    // Half the angle that a hole's arc spans: the bar's edge is a / 2 from the centre and meets
    // the inner circle of this radius there. With 120, the radius is 380 and the angle about 80.9
    // degrees. With 400 the root would be of a negative number; it is held at 0, and the holes
    // shrink to nothing.
    const double half = RadToDeg(std::atan2(std::sqrt(std::max(radius * radius - a * a / 4, 0.0)), a / 2));
    // The holes are further figures of the disc's own path, as a separate path would be painted
    // over it.
    ShapePath& path = box.addPath().ellipse({});
    for (const double side : {45, 225})
        path.from(Inset(a).at(side - half)).arc(Inset(a), side - half, side + half);
    box.text = BoxEllipse().inscribed();
}

void SmileyFace(OutlineBox& box) {
    constexpr double kStraight = 764.54, kDepthPerUnit = 21.514;
    const double mouth = box.adjust(1, 800), depth = std::abs(mouth - kStraight) * kDepthPerUnit;
    box.addPath().ellipse({});
    box.addPath(darkenLess).ellipse({300, 300, 100, 100}).ellipse({600, 300, 100, 100});
    // A smile is an arc at the bottom of an ellipse, a frown one at the top. The ellipse gets
    // flatter towards kStraight: 800 gives a depth of about 763, so the box reaches from 37 down
    // to 800.
    if (mouth >= kStraight)
        box.addLine().arc({0, mouth - depth, 1000, depth}, 235, 305);
    else
        box.addLine().arc({0, mouth, 1000, depth}, 55, 125);
    box.text = BoxEllipse().inscribed();
}

void Sun(OutlineBox& box) {
    const double a = box.adjust(1, 250), radius = 400 + (125 - a) * 0.7418;
    // With 250 the bases lie on a circle with a radius of about 307, outside the disc's 250, and
    // reach about 13.6 degrees to either side of the ray.
    const double half = radius == 0 ? 0 : 22.5 - 2723 / radius;  // of a ray's base, in degrees
    const BoxEllipse bases = Inset(500 - radius);
    box.addPath().ellipse(Inset(a));
    for (double ray = 0; ray < 360; ray += 45)
        box.polygon({BoxEllipse().at(ray), bases.at(ray - half), bases.at(ray + half)});
    box.text = Inset(a).inscribed();
}

// The inner edge is a piece of a larger ellipse through both tips.
void Moon(OutlineBox& box) {
    const double thick = box.adjust(1, 500), half = (thick + 1000) / 2;
    // Chosen so that the inner ellipse passes through the tips at (1000, 0) and (1000, 1000). With
    // 500, half is 750, rise about 559, height about 1342 and reach about 48.2 degrees. The limit
    // of 1 keeps the root and the division valid where thick is 1000 or more.
    const double rise = std::sqrt(std::max(half * half - thick * thick, 1.0));
    const double height = 1000 * half / rise,
                 reach = RadToDeg(std::asin(std::clamp(1000 / height, -1.0, 1.0)));
    const BoxEllipse outer{0, 0, 2000, 1000};
    box.addPath()
        .arc(outer, 90, 270)
        .clockwise({thick, 500 - height / 2, 4 * half, height}, 180 + reach, 180 - reach);
    box.text = {outer.at(165).x, outer.at(165).y, thick, outer.at(195).y};
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptNoSmoking, NoSmoking},
{msosptSmileyFace, SmileyFace},
{msosptSun, Sun},
{msosptMoon, Moon},
{msosptCube, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 250));
    // The silhouette comes first. The top and right faces are laid over it, so the front keeps the
    // plain fill.
    box.polygon({{0, v}, {u, 0}, {1000, 0}, {1000, 1000 - v}, {1000 - u, 1000}, {0, 1000}});
    box.polygon({{0, v}, {u, 0}, {1000, 0}, {1000 - u, v}}, lightenLess);
    box.polygon({{1000 - u, v}, {1000, 0}, {1000, 1000 - v}, {1000 - u, 1000}}, darkenLess);
    box.text = {0, v, 1000 - u, 1000};
}},
{msosptCan, [](OutlineBox& box) {
    const BoxEllipse lid{.height = box.adjust(1, 250)};
    // Runs along the lower half of the bottom ellipse from left to right, then back along the
    // upper half of the lid. The lines that join the pieces are the sides.
    box.addPath().arc({0, 1000 - lid.height, 1000, lid.height}, 180, 0).arc(lid, 0, 180);
    if (lid.height != 0) box.addPath(lightenLess).ellipse(lid);
    box.text = {0, lid.height, 1000, 1000 - lid.height / 2};
}},
{msosptBevel, [](OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 125));
    const double right = 1000 - u, bottom = 1000 - v;
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    box.polygon({{0, 0}, {u, v}, {u, bottom}, {0, 1000}}, lighten);
    box.polygon({{0, 0}, {1000, 0}, {right, v}, {u, v}}, lightenLess);
    box.polygon({{0, 1000}, {u, bottom}, {right, bottom}, {1000, 1000}}, darkenLess);
    box.polygon({{1000, 0}, {1000, 1000}, {right, bottom}, {right, v}}, darken);
    box.text = {u, v, right, bottom};
}},
{msosptFoldedCorner, [](OutlineBox& box) {
    const double a = box.adjust(1, 875), fold = 1000 - a;
    box.polygon({{0, 0}, {1000, 0}, {1000, a}, {a, 1000}, {0, 1000}});
    box.addPath(darkenLess).to({{a + fold / 4, a}, {a + fold / 2, a + fold / 6}})
        .bend({a + fold * 0.625, a + fold / 6}, {1000, a}).to({{a, 1000}});
    box.text = {0, 0, 1000, a + fold / 6};
}},
{msosptDonut, [](OutlineBox& box) {
    const double a = box.adjust(1, 250);
    box.addPath().ellipse({}).ellipse(Inset(a));
    box.text = BoxEllipse().inscribed();
}},
{msosptBlockArc, [](OutlineBox& box) {
    // fmod keeps the sign of its operand, so a turn is added and the rest taken again: -90 becomes
    // 270.
    const double degrees = std::fmod(std::fmod(-box.angle(1, -180), 360) + 360, 360);
    // The ends, start and 180 - start, mirror each other about the vertical axis. An angle of 180
    // in the file gives 0 and thus the upper half; 135 gives -45 and an arc of 270 degrees.
    const double start = degrees < 90 ? -degrees : degrees - 180;
    box.addPath().arc({}, start, 180 - start).clockwise(Inset(500 - box.adjust(2, 250)), 180 - start, start);
    box.text = BoxEllipse().inscribed();
    // The text stops level with the ends of the arc, at 500 for the usual half ring.
    box.text.bottom = BoxEllipse().at(start).y;
}},
{msosptHeart, [](OutlineBox& box) {
    box.polygon({{495, 1000}, {10, 341.12}, {0, 294.39}, {0, 210.28}, {25, 140.19}, {75, 74.77}, {95, 56.07},
                 {165, 23.36}, {210, 9.35}, {320, 9.35}, {395, 32.71}, {435, 56.07}, {460, 74.77},
                 {490, 107.48}, {510, 107.48}, {540, 74.77}, {565, 56.07}, {605, 32.71}, {680, 9.35},
                 {790, 9.35}, {835, 23.36}, {905, 56.07}, {925, 74.77}, {975, 140.19}, {1000, 210.28},
                 {1000, 294.39}, {990, 341.12}});
    box.text = {247.5, 107.48, 752.5, 670.56};
}},
{msosptLightningBolt, [](OutlineBox& box) {
    box.polygon({{393.7, 0}, {629.92, 275.59}, {551.18, 314.96}, {787.4, 590.55}, {708.66, 629.92},
                 {984.25, 984.25}, {472.44, 708.66}, {590.55, 669.29}, {236.22, 472.44}, {354.33, 393.7},
                 {0, 157.48}});
    box.text = {354.33, 393.7, 629.92, 590.55};
}},
};
// clang-format on

}  // namespace

// Initialised at compile time, so it is ready whatever the order in which the globals of other
// files are set up.
constinit const std::span<const OutlineEntry> kSolidOutlines = kEntries;

}  // namespace kx::sheet
