// Stars, waves, ribbons and scrolls.
#include <cmath>

#include "engine/common/maths.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

// `inset` is how far inside the corners between its tips are.
void Seal(OutlineBox& box, int32_t tips, double inset) {
    const BoxEllipse inner{inset, inset, 1000 - 2 * inset, 1000 - 2 * inset};
    ShapePath& path = box.addPath();
    // Tips on the outer ellipse alternate with corners half a step further on the inner one. With
    // four tips these are at 0 and 45 degrees, then 90 and 135.
    for (int32_t tip = 0; tip < tips; ++tip)
        path.to({BoxEllipse().at(360.0 * tip / tips), inner.at(360.0 * (tip + 0.5) / tips)});
    box.text = inner.inscribed();
}

// The second adjust value shifts the lower edge against the upper one.
void Waves(OutlineBox& box, int32_t count, double height) {
    // 550 gives a shift of 100 and leaves 900 for the waves. The upper edge then runs from 0 to
    // 900 and the lower one from 1000 back to 100. At 500 both take the whole width.
    const double shift = 2 * (box.adjust(2, 500) - 500), length = (1000 - std::abs(shift)) / count;
    ShapePath& path = box.addPath();
    const auto edge = [&](double x, double y, double way) {
        path.to({{x, y}});
        for (int32_t wave = 0; wave < count; ++wave, x += way * length) {
            // The control points lie 3 * height away, but the curve itself departs by only about
            // 0.87 * height. As the edge is `height` inside the box, it does not leave it. `way`
            // reverses both axes, so the lower edge runs parallel to the upper one.
            path.curve({x + way * length / 4, y - way * 3 * height},
                       {x + way * length * 3 / 4, y + way * 3 * height}, {x + way * length, y});
        }
    };
    edge(std::max(-shift, 0.0), height, 1);
    edge(1000 + std::min(shift, 0.0), 1000 - height, -1);
    box.text = {0, 2.5 * height, 1000, 1000 - 2.5 * height};
}

// A ribbon whose middle lies `drop` below its ends.
void Ribbon(OutlineBox& box, double drop) {
    const double left = box.adjust(1, 240), right = 1000 - left, ends = 1000 - drop;
    // Quarter and half turns of these small ellipses make the folds. They are half a drop high, so
    // two of them, one above the other, lead from the ends down to the middle part.
    const auto fold = [&](double x, double y) { return BoxEllipse{x, y, 80, drop / 2}; };
    const BoxEllipse upperLeft = fold(left + 50, 0), lowerLeft = fold(left, drop / 2);
    const BoxEllipse upperRight = fold(right - 130, 0), lowerRight = fold(right - 80, drop / 2);
    box.addPath()
        .to({{0, 0}, {120, ends / 2}, {0, ends}, {left, ends}})
        .arc(fold(left, 1000 - drop / 2), 180, 270)
        .arc(fold(right - 80, 1000 - drop / 2), 270, 0)
        .to({{right, ends}, {1000, ends}, {880, ends / 2}, {1000, 0}})
        .arc(upperRight, 90, 270)
        .clockwise(lowerRight, 90, 270)
        .clockwise(lowerLeft, 270, 90)
        .arc(upperLeft, 270, 90);
    // The back of the ribbon, seen between the two folds. It uses the same ellipses as the front,
    // so the edges coincide.
    box.addPath(PathFill::darkenLess)
        .clockwise(upperLeft, 0, 270)
        .arc(lowerLeft, 90, 270)
        .to({{left + 130, drop}});
    box.addPath(PathFill::darkenLess)
        .arc(upperRight, 180, 270)
        .clockwise(lowerRight, 90, 270)
        .to({{right - 130, drop}});
    // The fold lines start at the outermost point of the lower fold, 90 for a drop of 120, and end
    // at 970, where the rounded corner begins.
    for (const double x : {left, right}) box.polyline({{x, drop * 3 / 4}, {x, 1000 - drop / 4}});
    box.text = {left, drop, right, 1000 - drop / 4};
}

// A curved ribbon. Its four edges are pieces of one ellipse, each with its lowest point at another height.
void EllipseRibbon(OutlineBox& box, double drop, double sag) {
    // The folds take 130 more on either side; at 370 they meet in the middle, at 500.
    const double left = std::clamp(box.adjust(1, 240), 0.0, 370.0), right = 1000 - left;
    // The ellipse is wider than the box, and its height of 8 * sag makes the edge rise by about
    // one sag from the middle to x = 0 or 1000.
    const auto edgeAt = [&](double lowest) { return BoxEllipse{-250, lowest - 8 * sag, 1500, 8 * sag}; };
    const BoxEllipse endsTop = edgeAt(sag), endsBottom = edgeAt(1000 - drop + sag), top = edgeAt(drop),
                     bottom = edgeAt(1000);
    // The angle on the lower half for an x: 270 for 500, about 228 for 0. From 0 to 1000 the
    // argument stays within -2/3 and 2/3, so the arc cosine is defined.
    const auto at = [](double x) { return 360 - RadToDeg(std::acos((x - 500) / 750)); };
    // Halfway between the upper and lower edge at the ribbon's end.
    const double notch = (endsTop.at(at(0)).y + endsBottom.at(at(0)).y) / 2;

    box.addPath()
        .arc(endsTop, at(0), at(left + 130))
        .arc(top, at(left), at(right))
        .arc(endsTop, at(right - 130), at(1000))
        .to({{880, notch}})
        .clockwise(endsBottom, at(1000), at(right))
        .clockwise(bottom, at(right), at(left))
        .clockwise(endsBottom, at(left), at(0))
        .to({{120, notch}});
    box.addPath(PathFill::darkenLess).arc(top, at(left), at(left + 130)).to({endsTop.at(at(left + 130))});
    box.addPath(PathFill::darkenLess).arc(top, at(right - 130), at(right)).to({endsTop.at(at(right - 130))});
    for (const double x : {left, right}) box.polyline({top.at(at(x)), endsBottom.at(at(x))});
    // The top is the lowest point of the upper edge. The bottom is taken at the side, where the
    // lower edge is highest, so the text rectangle crosses neither curve.
    box.text = {left, drop, right, bottom.at(at(left)).y};
}

void HorizontalScroll(OutlineBox& box) {
    // `u` measures along x and `v` along y; a roll takes one of each.
    const auto [u, v] = box.evenInsets(box.adjust(1, 120));
    const auto roll = [u, v](double x, double y) { return BoxEllipse{x, y, u, v}; };
    const BoxEllipse leftCurl{u / 2, v * 5 / 4, u / 2, v / 2}, rightCurl{1000 - u, v / 4, u / 2, v / 2};
    // The sheet hangs `v` below the top on the left, and ends `v` above the bottom on the right,
    // so that a roll fits in at either side.
    box.addPath()
        .arc(roll(0, v), 90, 180)
        .arc(roll(0, 1000 - v), 180, 0)
        .to({{u, 1000 - v}})
        .arc(roll(1000 - u, 1000 - 2 * v), 270, 0)
        .arc(roll(1000 - u, 0), 0, 180)
        .to({{1000 - u, v}});
    // The curl spans the right half of the roll and is half as high. Its right end is the roll's
    // rightmost point, so the two arcs join without a line.
    box.addPath(PathFill::darkenLess).arc(roll(0, v), 270, 0).arc(leftCurl, 0, 180);
    box.addPath(PathFill::darkenLess).arc(roll(1000 - u, 0), 270, 180).arc(rightCurl, 180, 0);
    // Lines without fill are drawn over the faces: here the lower half of the roll, and the edge
    // of the sheet down from it.
    box.addLine().arc(roll(0, v), 180, 0).to({{u, 1000 - v / 2}});
    box.polyline({{1000 - u, v}, {1000 - u / 2, v}});
    box.text = {u, v, 1000 - u / 2, 1000 - v};
}

void VerticalScroll(OutlineBox& box) {
    const auto [u, v] = box.evenInsets(box.adjust(1, 120));
    const auto roll = [u, v](double x, double y) { return BoxEllipse{x, y, u, v}; };
    const BoxEllipse topCurl{u * 5 / 4, v / 2, u / 2, v / 2}, bottomCurl{u / 4, 1000 - v, u / 2, v / 2};
    // The horizontal scroll with the axes exchanged. The order of the arcs differs, because the
    // angles still count from the right.
    box.addPath()
        .arc(roll(u, 0), 90, 180)
        .to({{u, 1000 - v}})
        .arc(roll(0, 1000 - v), 90, 270)
        .arc(roll(1000 - 2 * u, 1000 - v), 270, 0)
        .to({{1000 - u, v}})
        .arc(roll(1000 - u, 0), 270, 90);
    box.addPath(PathFill::darkenLess).arc(roll(u, 0), 270, 0).arc(topCurl, 90, 270);
    box.addPath(PathFill::darkenLess).arc(bottomCurl, 270, 90).arc(roll(0, 1000 - v), 90, 0);
    box.addLine().clockwise(roll(u, 0), 90, 270).to({{1000 - u / 2, v}});
    box.polyline({{u, 1000 - v}, {u, 1000 - v / 2}});
    box.text = {u, v, 1000 - u, 1000 - v / 2};
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptSeal4, [](OutlineBox& box) { Seal(box, 4, box.adjust(1, 386.86)); }},
{msosptSeal8, [](OutlineBox& box) { Seal(box, 8, box.adjust(1, 108)); }},
{msosptSeal16, [](OutlineBox& box) { Seal(box, 16, box.adjust(1, 119.81)); }},
{msosptSeal24, [](OutlineBox& box) { Seal(box, 24, box.adjust(1, 119.81)); }},
{msosptSeal32, [](OutlineBox& box) { Seal(box, 32, box.adjust(1, 119.81)); }},
{msosptWave, [](OutlineBox& box) { Waves(box, 1, box.adjust(1, 126.99)); }},
{msosptDoubleWave, [](OutlineBox& box) { Waves(box, 2, box.adjust(1, 63.98)); }},
{msosptRibbon, [](OutlineBox& box) { Ribbon(box, box.adjust(2, 120)); }},
{msosptRibbon2, [](OutlineBox& box) { Ribbon(box, 1000 - box.adjust(2, 880)), box.mirrorY(); }},
{msosptEllipseRibbon, [](OutlineBox& box) {
    // The third value gives the height of the lower edge at the sides, so 875 means a sag of 125.
    EllipseRibbon(box, box.adjust(2, 250), 1000 - box.adjust(3, 875));
}},
{msosptEllipseRibbon2, [](OutlineBox& box) {
    // Built hanging down and then mirrored, so the second value is taken from the other side: 750
    // becomes a drop of 250.
    EllipseRibbon(box, 1000 - box.adjust(2, 750), box.adjust(3, 93.75));
    box.mirrorY();
}},
{msosptVerticalScroll, VerticalScroll},
{msosptHorizontalScroll, HorizontalScroll},
{msosptIrregularSeal1, [](OutlineBox& box) {
    box.polygon({{20, 110}, {340, 305}, {385, 110}, {500, 280}, {670, 0}, {655, 260}, {850, 215}, {770, 355},
                 {980, 400}, {815, 515}, {995, 650}, {780, 635}, {845, 890}, {650, 705}, {610, 970},
                 {490, 730}, {390, 1065}, {355, 765}, {220, 870}, {265, 690}, {5, 715}, {175, 575}, {0, 425},
                 {215, 370}});
    // Two corners of the rectangle are inner corners of the outline, (215, 370) and (780, 635);
    // they must change together.
    box.text = {215, 370, 780, 635};
    box.show({0, 0, 1000, 1060});
}},
{msosptIrregularSeal2, [](OutlineBox& box) {
    box.polygon({{690, 10}, {670, 290}, {830, 165}, {785, 330}, {995, 335}, {785, 470}, {850, 565},
                 {755, 615}, {870, 775}, {680, 715}, {690, 860}, {560, 790}, {535, 935}, {455, 860},
                 {400, 975}, {350, 900}, {230, 1065}, {220, 905}, {60, 885}, {155, 765}, {0, 645}, {185, 585},
                 {55, 415}, {250, 390}, {210, 185}, {395, 320}, {450, 100}, {530, 220}});
    box.text = {250, 390, 680, 790};
    // The lowest tip is at 1065, below the usual 1000, so the area is given as high as that.
    box.show({0, 0, 1000, 1065});
}},
};
// clang-format on

}  // namespace

// The table itself is local to this place; the span gives access to it and is ready before any
// dynamic initialisation.
constinit const std::span<const OutlineEntry> kBannerOutlines = kEntries;

}  // namespace kx::sheet
