// Block arrows.
#include <cmath>

#include "engine/common/maths.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

// Both edges bend about one centre.
void BentArrow(OutlineBox& box) {
    // Outer and inner bend are quarter ellipses about this point. Angles run counterclockwise from
    // the right, so 90 is the top and 180 the left.
    constexpr ShapePoint kCentre{575.32, 562.87};
    const auto [x, y] = kCentre;
    // With 134.86 for `shaft` the horizontal part is 562.87 - 269.72 = 293.15 thick, and the
    // upright leg 300.92 wide. The leg follows the shaft, so one adjust value changes both.
    const double head = box.adjust(1, 700.28), shaft = box.adjust(2, 134.86), leg = (y - 2 * shaft) * 1.0265;
    box.addPath()
        .arc({0, shaft, 2 * x, 2 * (y - shaft)}, 90, 180)
        .to({{0, 1000}, {leg, 1000}})
        .clockwise({leg, y - shaft, 2 * (x - leg), 2 * shaft}, 180, 90)
        .to({{head, y - shaft}, {head, y}, {1000, y / 2}, {head, 0}, {head, shaft}});
    box.text = {x, y / 4, (head + 1000) / 2, 3 * y / 4};
}

void CircularArrow(OutlineBox& box) {
    constexpr double kBarb = 125;
    const double tail = box.angle(1, 180), head = box.angle(2, 0), hole = box.adjust(3, 250);
    const auto circle = [](double radius) {
        return BoxEllipse{500 - radius, 500 - radius, 2 * radius, 2 * radius};
    };
    // The middle of the band at its head end; a hole of 250 gives the radius 375.
    const ShapePoint base = circle((500 + hole) / 2).at(head);
    // Half the width of the arrowhead, so the tip lies as far ahead of the base as the barbs lie
    // beside it. For a hole of 250 this is 250: the barbs are at the radii 125 and 625.
    const double length = 250 + kBarb - hole / 2;
    // Out along the outer circle from head to tail, back along the hole, then round the arrowhead.
    // The tip is set off at right angles to the radius.
    box.addPath()
        .arc({}, head, tail)
        .clockwise(circle(hole), tail, head)
        .to({circle(hole - kBarb).at(head), ellipsePoint(base, length, length, 90 - head),
             circle(500 + kBarb).at(head)});
    box.text = BoxEllipse().inscribed();
}

// In degrees. Clamping does not remove a NaN, as from 0 / 0, so that is replaced by 0 first.
double ArcSine(double value) {
    return RadToDeg(std::asin(std::isnan(value) ? 0 : std::clamp(value, -1.0, 1.0)));
}

// A band between two equal ellipses, whose far side is darker. It is drawn pointing right, and turned then.
void CurvedArrow(OutlineBox& box) {
    const bool pointsBack = box.type == msosptCurvedLeftArrow || box.type == msosptCurvedUpArrow;
    const double a1 = box.adjust(1, 600), a2 = box.adjust(2, 900);
    const double head = pointsBack ? 1000 - box.adjust(3, 340)
                                   : box.adjust(3, box.type == msosptCurvedRightArrow ? 670 : 660);
    // With 600 and 900 the barb is 100, the band 200 and the height 900 - 190 * 200 / 190 = 700.
    // The lower ellipse then ends at 900, which leaves 100 for the barb below it.
    const double barb = 1000 - a2, band = 1000 - a1 - 2 * barb, height = 900 + (a1 - a2 + 110) * 200 / 190;
    const BoxEllipse upper{0, 0, 2000, height}, lower{0, band, 2000, height};
    // The angle at which the ellipses reach x = head. For 670 the sine is 0.33, which gives 250.7
    // degrees.
    const double end = 270 - ArcSine(std::clamp(1 - head / 1000, 0.0, 1.0));
    // The ellipses meet halfway between their centres, band / 2 below the upper one, so the sine
    // is band / height: 200 / 700 gives 16.6 degrees. The limit keeps the cut from passing the
    // arrowhead.
    const double crossing = std::clamp(ArcSine(band / height), 0.0, end - 180);
    const ShapePoint barb1{upper.at(end).x, upper.at(end).y - barb}, barb2{barb1.x, lower.at(end).y + barb};
    const ShapePoint tip{1000, (barb1.y + barb2.y) / 2};

    // The side that is in front keeps its whole width where both overlap.
    const double nearCut = pointsBack ? crossing : 0, farCut = crossing - nearCut;
    // The cut is added on the upper ellipse and subtracted on the lower one; at the crossing both
    // angles give the same point.
    box.addPath().arc(upper, 180 + nearCut, end).to({barb1, tip, barb2}).clockwise(lower, end, 180 - nearCut);
    box.addPath(PathFill::darkenLess).arc(upper, 90, 180 + farCut).clockwise(lower, 180 - farCut, 90);

    // `side` is where the lower ellipse reaches the bottom of the text. The same angle above the
    // middle of the upper ellipse has the same x, which gives the text's top.
    const double bottom = (barb1.y + tip.y) / 2, side = ArcSine((bottom - band) * 2 / height - 1);
    box.text = {lower.at(180 + side).x, upper.at(180 - side).y, (barb1.x + 1000) / 2, bottom};
    // The mirroring must come first, while the arrow still points along x. Transposing then turns
    // right into down, and left into up.
    if (pointsBack) box.mirrorX();
    if (box.type == msosptCurvedUpArrow || box.type == msosptCurvedDownArrow) box.transpose();
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptBentArrow, BentArrow},
{msosptCircularArrow, CircularArrow},
{msosptCurvedRightArrow, CurvedArrow}, {msosptCurvedLeftArrow, CurvedArrow},
{msosptCurvedUpArrow, CurvedArrow}, {msosptCurvedDownArrow, CurvedArrow},
{msosptArrow, [](OutlineBox& box) {
    // `a1` is where the head begins and `a2` the distance of the shaft from the edge. The text
    // reaches halfway into the head: 875 for 750, where the slope is at y = 250.
    const double a1 = box.adjust(1, 750), a2 = box.adjust(2, 250);
    box.polygon({{0, a2}, {a1, a2}, {a1, 0}, {1000, 500}, {a1, 1000}, {a1, 1000 - a2}, {0, 1000 - a2}});
    box.text = {0, a2, 1000 - (1000 - a1) / 2, 1000 - a2};
}},
{msosptLeftArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 250), a2 = box.adjust(2, 250);
    box.polygon({{0, 500}, {a1, 0}, {a1, a2}, {1000, a2}, {1000, 1000 - a2}, {a1, 1000 - a2}, {a1, 1000}});
    box.text = {a1 / 2, a2, 1000, 1000 - a2};
}},
{msosptDownArrow, [](OutlineBox& box) {
    // The text ends where the head begins, unlike in the other single arrows.
    const double a1 = box.adjust(1, 750), a2 = box.adjust(2, 250);
    box.polygon({{a2, 0}, {1000 - a2, 0}, {1000 - a2, a1}, {1000, a1}, {500, 1000}, {0, a1}, {a2, a1}});
    box.text = {a2, 0, 1000 - a2, a1};
}},
{msosptUpArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 250), a2 = box.adjust(2, 250);
    box.polygon({{500, 0}, {1000, a1}, {1000 - a2, a1}, {1000 - a2, 1000}, {a2, 1000}, {a2, a1}, {0, a1}});
    box.text = {a2, a1 / 2, 1000 - a2, 1000};
}},
{msosptLeftRightArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 200), a2 = box.adjust(2, 250);
    box.polygon({{a1, 0}, {a1, a2}, {1000 - a1, a2}, {1000 - a1, 0}, {1000, 500}, {1000 - a1, 1000},
                 {1000 - a1, 1000 - a2}, {a1, 1000 - a2}, {a1, 1000}, {0, 500}});
    box.text = {a1 / 2, 250, 1000 - a1 / 2, 750};
}},
{msosptUpDownArrow, [](OutlineBox& box) {
    // The roles are swapped against the horizontal arrow: here `a1` is the shaft's inset and `a2`
    // the length of the heads.
    const double a1 = box.adjust(1, 250), a2 = box.adjust(2, 200);
    box.polygon({{500, 0}, {1000, a2}, {1000 - a1, a2}, {1000 - a1, 1000 - a2}, {1000, 1000 - a2},
                 {500, 1000}, {0, 1000 - a2}, {a1, 1000 - a2}, {a1, a2}, {0, a2}});
    box.text = {a1, a2 / 2, 1000 - a1, 1000 - a2 / 2};
}},
{msosptQuadArrow, [](OutlineBox& box) {
    // With 300, 400 and 200 the heads reach from 300 to 700, the shafts from 400 to 600, and the
    // heads are 200 long.
    const double a1 = box.adjust(1, 300), a2 = box.adjust(2, 400), a3 = box.adjust(3, 200);
    box.polygon({{500, 0}, {1000 - a1, a3}, {1000 - a2, a3}, {1000 - a2, a2}, {1000 - a3, a2},
                 {1000 - a3, a1}, {1000, 500}, {1000 - a3, 1000 - a1}, {1000 - a3, 1000 - a2},
                 {1000 - a2, 1000 - a2}, {1000 - a2, 1000 - a3}, {1000 - a1, 1000 - a3}, {500, 1000},
                 {a1, 1000 - a3}, {a2, 1000 - a3}, {a2, 1000 - a2}, {a3, 1000 - a2}, {a3, 1000 - a1},
                 {0, 500}, {a3, a1}, {a3, a2}, {a2, a2}, {a2, a3}, {a1, a3}});
    box.text = {a3 / 2, a2, 1000 - a3 / 2, 1000 - a2};
}},
{msosptLeftRightUpArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 300), a2 = box.adjust(2, 400), a3 = box.adjust(3, 200);
    // Makes the three arms alike in a box 10 wide and 7 high. The upright shaft is 200 wide, the
    // level one 285.7 high, and 200 * 10 equals 285.7 * 7.
    constexpr double k = 10.0 / 7;
    box.polygon({{500, 0}, {1000 - a1, a3}, {1000 - a2, a3}, {1000 - a2, a2 * k}, {1000 - a3 / k, a2 * k},
                 {1000 - a3 / k, a1 * k}, {1000, 500 + a1 * k / 2}, {1000 - a3 / k, 1000},
                 {1000 - a3 / k, a1 * k + 1000 - a2 * k}, {a3 / k, a1 * k + 1000 - a2 * k}, {a3 / k, 1000},
                 {0, 500 + a1 * k / 2}, {a3 / k, a1 * k}, {a3 / k, a2 * k}, {a2, a2 * k}, {a2, a3},
                 {a1, a3}});
    box.text = {a3 / k / 2, a2 * k, 1000 - a3 / k / 2, a1 * k + 1000 - a2 * k};
}},
{msosptLeftUpArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 428.57), a2 = box.adjust(2, 857.14), a3 = box.adjust(3, 285.71);
    // `m` is the middle of a head and `e` the edge of the shaft opposite `a2`: 571.43 and 857.14
    // lie evenly about 714.29.
    const double e = a1 + 1000 - a2, m = (a1 + 1000) / 2;
    box.polygon({{a3, a1}, {a3, e}, {e, e}, {e, a3}, {a1, a3}, {m, 0}, {1000, a3}, {a2, a3}, {a2, a2},
                 {a3, a2}, {a3, 1000}, {0, m}});
    box.text = {a3 / 2, e, a2, a2};
}},
{msosptBentUpArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 428.57), a2 = box.adjust(2, 857.14), a3 = box.adjust(3, 333.33);
    // The level bar grows with the upright shaft: a width of 285.71 gives a height of 331.94.
    const double e = a1 + 1000 - a2, m = (a1 + 1000) / 2, y = 1000 - (a2 - e) * 1.1618;
    box.polygon({{a1, a3}, {m, 0}, {1000, a3}, {a2, a3}, {a2, 1000}, {0, 1000}, {0, y}, {e, y}, {e, a3}});
    box.text = {0, y, a2, 1000};
}},
{msosptStripedRightArrow, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 760), a2 = box.adjust(2, 240);
    // The body starts at 155 to leave room for the two stripes, whose places along the arrow are
    // fixed.
    box.polygon({{155, a2}, {a1, a2}, {a1, 0}, {1000, 500}, {a1, 1000}, {a1, 1000 - a2}, {155, 1000 - a2}});
    box.polygon({{0, a2}, {30, a2}, {30, 1000 - a2}, {0, 1000 - a2}});
    box.polygon({{60, a2}, {120, a2}, {120, 1000 - a2}, {60, 1000 - a2}});
    box.text = {155, a2, a1 + (1000 - a1) / 2, 1000 - a2};
}},
{msosptNotchedRightArrow, [](OutlineBox& box) {
    // The notch is half as deep as the head is long, and the text starts at its point.
    const double a1 = box.adjust(1, 748.03), a2 = box.adjust(2, 236.22);
    box.polygon({{0, a2}, {a1, a2}, {a1, 0}, {1000, 500}, {a1, 1000}, {a1, 1000 - a2}, {0, 1000 - a2},
                 {(1000 - a1) / 2, 500}});
    box.text = {(1000 - a1) / 2, a2, (1000 + a1) / 2, 1000 - a2};
}},
{msosptUturnArrow, [](OutlineBox& box) {
    // Both ellipses have their centre at (430, 390), so the bend joins the straight parts at that
    // height. Nothing here is adjustable.
    box.addPath().arc({0, 0, 860, 780}, 0, 180).to({{0, 1000}, {280, 1000}})
        .clockwise({280, 280, 300, 220}, 180, 0).to({{450, 390}, {725, 670}, {1000, 390}});
    box.text = {0, 390, 280, 1000};
}},
};
// clang-format on

}  // namespace

// Initialised at compile time, so static initialisers elsewhere can read the table in any order.
constinit const std::span<const OutlineEntry> kArrowOutlines = kEntries;

}  // namespace kx::sheet
