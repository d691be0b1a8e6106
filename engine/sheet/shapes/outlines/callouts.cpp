// Boxes for text that point at something: with a line, a wedge, bubbles or block arrows.
#include <cmath>

#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

// Draws callouts by turning adjust values, or defaults where these are absent, into a tip and the
// figure that leads to it. The line callouts derive both the number of segments and the trim from
// the position of their type in the enumeration, and share AddBoxAndBar for the box and its accent
// bar. The wedge, cloud and arrow callouts build closed outlines instead. isCalloutWithoutBorder
// repeats the same type arithmetic for callers, so it has to change together with Trim, kLengths
// and the drawing functions.
constexpr int32_t kLengths = 3;  // of a leader: one to three segments
// Both lie 78.74 units outside the box, and serve as the bar's place and as default ends of
// leaders.
constexpr double kLeftOfBox = -78.74, kRightOfBox = 1078.74;

// The types come in this order.
enum class Trim : uint8_t { none, accent, border, accentAndBorder };

// The leader comes after these, as the one path that has arrowheads.
void AddBoxAndBar(OutlineBox& box, Trim trim, double bar) {
    (trim >= Trim::border ? box.addPath() : box.addFill()).to({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    // The test for a border above compares by order, so the two bordered values must stay last in
    // Trim.
    if (trim == Trim::accent || trim == Trim::accentAndBorder) box.polyline({{bar, 0}, {bar, 1000}});
}

// Two adjust values for each point of the leader, from its tip on.
void LineCallout(OutlineBox& box) {
    // Row n has n + 2 points in use, tip first; the rest of a row is filler that is not copied.
    constexpr ShapePoint kLeaders[kLengths][4] = {
        {{-295.28, 1118.11}, {kLeftOfBox, 118.11}},
        {{-472.44, 1118.11}, {-157.48, 118.11}, {kLeftOfBox, 118.11}},
        {{kRightOfBox, 1118.11}, {1157.48, 1000}, {1157.48, 118.11}, {kRightOfBox, 118.11}}};
    // Relies on the twelve types being consecutive, in threes by trim. For msosptBorderCallout2
    // the offset is 7, which gives 7 % 3 = 1 bend and 7 / 3 = 2, Trim::border.
    const size_t bends = (box.type - msosptCallout1) % kLengths;
    std::vector<ShapePoint> leader(kLeaders[bends], kLeaders[bends] + bends + 2);
    if (box.type == msosptAccentBorderCallout1) leader[0].x = -374.02;
    // Point by point, a missing adjust value leaves that coordinate at its default. The tip takes
    // values 1 and 2, the next point 3 and 4, up to 8 for the longest leader.
    for (size_t number = 1; ShapePoint & point : leader) {
        point = {box.adjust(number, point.x), box.adjust(number + 1, point.y)};
        number += 2;
    }
    // The bar goes on the side the leader comes from. With two bends the second point decides
    // instead of the tip: by default its x is 1157.48, so the bar is on the right.
    AddBoxAndBar(box, static_cast<Trim>((box.type - msosptCallout1) / kLengths),
                 leader[bends == 2 ? 1 : 0].x < 0 ? kLeftOfBox : kRightOfBox);
    ShapePath& line = box.addLine();
    for (const ShapePoint point : leader) line.to({point});
}

void UprightCallout(OutlineBox& box) {
    ShapePoint tip{kLeftOfBox, 1118.11}, root{kLeftOfBox, 118.11};
    // Adjust values count only if both y values are there. With the second or fourth missing, even
    // a given x is ignored and the defaults above stay.
    if (box.has(2) && box.has(4)) {
        tip = {box.adjust(1, -83.33), box.adjust(2, 0)};
        root = {box.adjust(3, -83.33), box.adjust(4, 0)};
    }
    // There is one type for each trim here, so the offset converts directly. The side follows the
    // root, compared with the middle of the box.
    AddBoxAndBar(box, static_cast<Trim>(box.type - msosptCallout90), root.x < 500 ? kLeftOfBox : kRightOfBox);
    box.polyline({tip, root});
}

// The wedge is on the nearer half of the side that its tip lies farthest beyond.
void WedgeRectCallout(OutlineBox& box) {
    // Two stretches along a side, one in each half, used for x and y alike.
    constexpr double kBases[] = {165.35, 409.45, 590.55, 834.65};
    const ShapePoint tip{box.adjust(1, 71.11), box.adjust(2, 1200.5)};
    // Negative while the tip is within the box on that axis. The default tip (71.11, 1200.5) gives
    // -71.11 and 200.5, so the wedge leaves the bottom, and as 71.11 is not over 500 it stands
    // between 165.35 and 409.45.
    const double beyondX = std::abs(tip.x - 500) - 500, beyondY = std::abs(tip.y - 500) - 500;
    const bool isSideways = beyondX > beyondY;
    const size_t half = (isSideways ? tip.y : tip.x) > 500 ? 2 : 0;
    const double low = kBases[half], high = kBases[half + 1];
    // This is the diameter of a corner, not its radius. For the plain rectangle it is 0, and the
    // arcs shrink to the corner points.
    const double corner = box.type == msosptWedgeRRectCallout ? 330.71 : 0, far = 1000 - corner;

    ShapePath& path = box.addPath();
    // A tip inside the box or on its edge gets no wedge, which leaves the plain box.
    const auto wedgeIf = [&](bool isItsSide, ShapePoint from, ShapePoint to) {
        if (isItsSide && std::max(beyondX, beyondY) > 0) path.to({from, tip, to});
    };
    // The path runs counterclockwise from the top left corner. So the wedge's base goes from low
    // to high on the left and bottom, but from high to low on the right and top; swapped, its
    // sides would cross.
    path.arc({0, 0, corner, corner}, 90, 180);
    wedgeIf(isSideways && tip.x < 500, {0, low}, {0, high});
    path.arc({0, far, corner, corner}, 180, 270);
    wedgeIf(!isSideways && tip.y > 500, {low, 1000}, {high, 1000});
    path.arc({far, far, corner, corner}, 270, 0);
    wedgeIf(isSideways && tip.x > 500, {1000, high}, {1000, low});
    path.arc({far, 0, corner, corner}, 0, 90);
    wedgeIf(!isSideways && tip.y < 500, {high, 0}, {low, 0});
    // A quarter of the diameter is half the radius: 82.68 for rounded corners.
    box.text = {corner / 4, corner / 4, 1000 - corner / 4, 1000 - corner / 4};
}

void WedgeEllipseCallout(OutlineBox& box) {
    // In degrees to either side of the tip's direction, so the wedge opens 20 degrees of the
    // ellipse.
    constexpr double kHalfGap = 10;
    const ShapePoint tip{box.adjust(1, 64.26), box.adjust(2, 1200.5)};
    const double direction = pointDirection({500, 500}, tip);
    // A tip within 500 of the centre is inside the ellipse, which is then drawn whole. Otherwise
    // the arc goes the long way round, 340 degrees, and closing the path after the tip draws the
    // wedge's second side.
    if (std::hypot(tip.x - 500, tip.y - 500) > 500)
        box.addPath().arc({}, direction + kHalfGap, direction - kHalfGap).to({tip});
    else
        box.addPath().ellipse({});
    box.text = BoxEllipse().inscribed();
}

void CloudCallout(OutlineBox& box) {
    struct Puff {
        BoxEllipse ellipse;
        double start;
        double end;
    };
    // Eleven arcs, counterclockwise from the upper left, each ending about where the next one
    // starts. The folds below pick puffs by index, so the order matters twice.
    constexpr Puff kPuffs[] = {
        {{90, 90, 310, 420}, 45, 205},    {{0, 330, 200, 280}, 95, 235},    {{20, 540, 200, 280}, 136, 295},
        {{110, 400, 370, 540}, 213, 297}, {{360, 520, 320, 480}, 215, 350}, {{610, 520, 260, 360}, 236, 0},
        {{680, 260, 320, 440}, 280, 38},  {{740, 120, 240, 330}, 334, 74},  {{670, 0, 230, 320}, 0, 155},
        {{500, 0, 220, 360}, 40, 155},    {{310, 30, 250, 338}, 45, 153}};
    ShapePath& cloud = box.addPath();
    for (const Puff& puff : kPuffs) cloud.arc(puff.ellipse, puff.start, puff.end);
    // Each fold prolongs a puff's arc into the cloud, before its start or past its end: puff 1
    // stops at 235 and its fold goes on to 270. As lines they leave the fill alone.
    for (const Puff& fold : {Puff{kPuffs[7].ellipse, 314, 334}, Puff{kPuffs[5].ellipse, 0, 70},
                             Puff{kPuffs[4].ellipse, 200, 215}, Puff{kPuffs[1].ellipse, 235, 270}})
        box.addLine().arc(fold.ellipse, fold.start, fold.end);

    const ShapePoint tip{box.adjust(1, 72.18), box.adjust(2, 1223.24)};
    // The step is the gap between neighbouring bubbles, and between the first and a circle of
    // radius 500: 500 + 170 + 110 + 60 / 2 = 810 is used up by the bubbles. The default tip is
    // about 840.3 away, so the step is 10.1 and the radii are 595.1, 745.2 and 840.3. Nearer than
    // 810 the step is negative and the bubbles overlap.
    const double distance = std::hypot(tip.x - 500, tip.y - 500), step = (distance - 810) / 3;
    for (const auto& [radius, size] :
         {std::pair(585 + step, 170.0), {725 + 2 * step, 110.0}, {distance, 60.0}}) {
        // The direction goes in negated, whereas WedgeEllipseCallout passes it to arc as it is.
        const ShapePoint centre = ellipsePoint({500, 500}, radius, radius, -pointDirection({500, 500}, tip));
        box.addPath().ellipse({centre.x - size / 2, centre.y - size / 2, size, size});
    }
    box.text = {162, 151, 784, 801};
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptCallout1, LineCallout}, {msosptCallout2, LineCallout}, {msosptCallout3, LineCallout},
{msosptAccentCallout1, LineCallout}, {msosptAccentCallout2, LineCallout},
{msosptAccentCallout3, LineCallout}, {msosptBorderCallout1, LineCallout}, {msosptBorderCallout2, LineCallout},
{msosptBorderCallout3, LineCallout}, {msosptAccentBorderCallout1, LineCallout},
{msosptAccentBorderCallout2, LineCallout}, {msosptAccentBorderCallout3, LineCallout},
{msosptCallout90, UprightCallout}, {msosptAccentCallout90, UprightCallout},
{msosptBorderCallout90, UprightCallout}, {msosptAccentBorderCallout90, UprightCallout},
{msosptWedgeRectCallout, WedgeRectCallout}, {msosptWedgeRRectCallout, WedgeRectCallout},
{msosptWedgeEllipseCallout, WedgeEllipseCallout},
{msosptCloudCallout, CloudCallout},
{msosptLeftArrowCallout, [](OutlineBox& box) {
    // a1 is the edge of the text box and a3 the base of the arrowhead, both along the arrow; a2
    // and a4 are the upper edges of head and shaft, mirrored about the middle. The default shaft
    // runs from 354.33 to 645.67.
    const double a1 = box.adjust(1, 314.96), a2 = box.adjust(2, 236.22), a3 = box.adjust(3, 157.48),
                 a4 = box.adjust(4, 354.33);
    box.polygon({{0, 500}, {a3, a2}, {a3, a4}, {a1, a4}, {a1, 0}, {1000, 0}, {1000, 1000}, {a1, 1000},
                 {a1, 1000 - a4}, {a3, 1000 - a4}, {a3, 1000 - a2}});
    box.text = {a1, 0, 1000, 1000};
}},
{msosptRightArrowCallout, [](OutlineBox& box) {
    // a1 and a3 are still measured from the left, so here a larger a3 makes a shorter head.
    const double a1 = box.adjust(1, 669.29), a2 = box.adjust(2, 236.22), a3 = box.adjust(3, 826.77),
                 a4 = box.adjust(4, 354.33);
    box.polygon({{0, 0}, {a1, 0}, {a1, a4}, {a3, a4}, {a3, a2}, {1000, 500}, {a3, 1000 - a2}, {a3, 1000 - a4},
                 {a1, 1000 - a4}, {a1, 1000}, {0, 1000}});
    box.text = {0, 0, a1, 1000};
}},
{msosptUpArrowCallout, [](OutlineBox& box) {
    // The axes are exchanged: a1 and a3 are heights, a2 and a4 are positions across.
    const double a1 = box.adjust(1, 314.96), a2 = box.adjust(2, 236.22), a3 = box.adjust(3, 157.48),
                 a4 = box.adjust(4, 354.33);
    box.polygon({{500, 0}, {1000 - a2, a3}, {1000 - a4, a3}, {1000 - a4, a1}, {1000, a1}, {1000, 1000},
                 {0, 1000}, {0, a1}, {a4, a1}, {a4, a3}, {a2, a3}});
    box.text = {0, a1, 1000, 1000};
}},
{msosptDownArrowCallout, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 669.29), a2 = box.adjust(2, 236.22), a3 = box.adjust(3, 826.77),
                 a4 = box.adjust(4, 354.33);
    box.polygon({{0, 0}, {1000, 0}, {1000, a1}, {1000 - a4, a1}, {1000 - a4, a3}, {1000 - a2, a3},
                 {500, 1000}, {a2, a3}, {a4, a3}, {a4, a1}, {0, a1}});
    box.text = {0, 0, 1000, a1};
}},
{msosptLeftRightArrowCallout, [](OutlineBox& box) {
    // One set of values serves both arrows by mirroring, so the box lies from 334.65 to 665.35.
    const double a1 = box.adjust(1, 334.65), a2 = box.adjust(2, 251.97), a3 = box.adjust(3, 125.98),
                 a4 = box.adjust(4, 374.02);
    box.polygon({{a1, 0}, {1000 - a1, 0}, {1000 - a1, a4}, {1000 - a3, a4}, {1000 - a3, a2}, {1000, 500},
                 {1000 - a3, 1000 - a2}, {1000 - a3, 1000 - a4}, {1000 - a1, 1000 - a4}, {1000 - a1, 1000},
                 {a1, 1000}, {a1, 1000 - a4}, {a3, 1000 - a4}, {a3, 1000 - a2}, {0, 500}, {a3, a2}, {a3, a4},
                 {a1, a4}});
    box.text = {a1, 0, 1000 - a1, 1000};
}},
{msosptUpDownArrowCallout, [](OutlineBox& box) {
    const double a1 = box.adjust(1, 251.97), a2 = box.adjust(2, 251.97), a3 = box.adjust(3, 125.98),
                 a4 = box.adjust(4, 374.02);
    box.polygon({{500, 0}, {1000 - a2, a3}, {1000 - a4, a3}, {1000 - a4, a1}, {1000, a1}, {1000, 1000 - a1},
                 {1000 - a4, 1000 - a1}, {1000 - a4, 1000 - a3}, {1000 - a2, 1000 - a3}, {500, 1000},
                 {a2, 1000 - a3}, {a4, 1000 - a3}, {a4, 1000 - a1}, {0, 1000 - a1}, {0, a1}, {a4, a1},
                 {a4, a3}, {a2, a3}});
    box.text = {0, a1, 1000, 1000 - a1};
}},
{msosptQuadArrowCallout, [](OutlineBox& box) {
    // The same four values are used along both axes, which makes the four arrows alike.
    const double a1 = box.adjust(1, 251.97), a2 = box.adjust(2, 377.95), a3 = box.adjust(3, 125.98),
                 a4 = box.adjust(4, 437.01);
    box.polygon({{0, 500}, {a3, a2}, {a3, a4}, {a1, a4}, {a1, a1}, {a4, a1}, {a4, a3}, {a2, a3}, {500, 0},
                 {1000 - a2, a3}, {1000 - a4, a3}, {1000 - a4, a1}, {1000 - a1, a1}, {1000 - a1, a4},
                 {1000 - a3, a4}, {1000 - a3, a2}, {1000, 500}, {1000 - a3, 1000 - a2},
                 {1000 - a3, 1000 - a4}, {1000 - a1, 1000 - a4}, {1000 - a1, 1000 - a1},
                 {1000 - a4, 1000 - a1}, {1000 - a4, 1000 - a3}, {1000 - a2, 1000 - a3}, {500, 1000},
                 {a2, 1000 - a3}, {a4, 1000 - a3}, {a4, 1000 - a1}, {a1, 1000 - a1}, {a1, 1000 - a4},
                 {a3, 1000 - a4}, {a3, 1000 - a2}});
    box.text = {a1, a1, 1000 - a1, 1000 - a1};
}},
};
// clang-format on

}  // namespace

// The span only refers to the table, which has static storage. With constinit it is set before any
// dynamic initialisation runs.
constinit const std::span<const OutlineEntry> kCalloutOutlines = kEntries;

bool isCalloutWithoutBorder(int32_t shapeType) {
    // Counts the trims before border, which are two. That makes the first 6 line callouts and the
    // first 2 upright ones true: msosptAccentCallout3 at offset 5 is, msosptBorderCallout1 at
    // offset 6 is not.
    constexpr auto kTrims = static_cast<int32_t>(Trim::border);
    return (shapeType >= msosptCallout1 && shapeType < msosptCallout1 + kTrims * kLengths) ||
           (shapeType >= msosptCallout90 && shapeType < msosptCallout90 + kTrims);
}

}  // namespace kx::sheet
