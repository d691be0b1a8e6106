// The symbols of flowcharts, none of which has an adjust value.
#include "engine/sheet/shapes/outlines/outline_box.h"

#include "engine/shape/preset/preset_types.h"

namespace kx::sheet {

namespace {

// Draws flowchart symbols from fixed coordinates in a box of 1000 by 1000 units, so their
// proportions stretch with the box. A closed path gives the body, and lines added after it draw
// inner edges that must not change the fill. The text rectangle is then narrowed to suit the
// slants, curves or bars. kEntries ties the types to these functions, with Circle as the base of
// the connector and the two crossed symbols.
void Circle(OutlineBox& box) {
    box.addPath().ellipse({});
    box.text = BoxEllipse().inscribed();
}

void CrossedCircle(OutlineBox& box, double degrees) {
    Circle(box);
    // Two diameters at right angles: 45 gives the strokes 45 to 225 and 135 to 315, and 0 gives an
    // upright cross.
    for (const double end : {degrees, degrees + 90})
        box.polyline({BoxEllipse().at(end), BoxEllipse().at(end + 180)});
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{msosptFlowChartProcess, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
}},
{msosptFlowChartDecision, [](OutlineBox& box) {
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.text = {250, 250, 750, 750};
}},
{msosptFlowChartInputOutput, [](OutlineBox& box) {
    box.polygon({{196.85, 0}, {1000, 0}, {803.15, 1000}, {0, 1000}});
    // Keeps to the columns between the slants, and so can use the full height.
    box.text = {196.85, 0, 803.15, 1000};
}},
{msosptFlowChartPreparation, [](OutlineBox& box) {
    box.polygon({{236.22, 0}, {763.78, 0}, {1000, 500}, {763.78, 1000}, {236.22, 1000}, {0, 500}});
    box.text = {236.22, 0, 763.78, 1000};
}},
{msosptFlowChartManualInput, [](OutlineBox& box) {
    box.polygon({{0, 196.85}, {1000, 0}, {1000, 1000}, {0, 1000}});
    // Starts at the low end of the sloping top edge.
    box.text = {0, 196.85, 1000, 1000};
}},
{msosptFlowChartManualOperation, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {803.15, 1000}, {196.85, 1000}});
    box.text = {196.85, 0, 803.15, 1000};
}},
{msosptFlowChartPunchedCard, [](OutlineBox& box) {
    box.polygon({{196.85, 0}, {1000, 0}, {1000, 1000}, {0, 1000}, {0, 196.85}});
    box.text = {0, 196.85, 1000, 1000};
}},
{msosptFlowChartCollate, [](OutlineBox& box) {
    // The order of the points is deliberate: the two diagonals cross at (500, 500) and form an
    // hourglass, where going round the corners would give a rectangle.
    box.polygon({{0, 0}, {1000, 0}, {0, 1000}, {1000, 1000}});
    box.text = {250, 250, 750, 750};
}},
{msosptFlowChartExtract, [](OutlineBox& box) {
    box.polygon({{500, 0}, {1000, 1000}, {0, 1000}});
    // At half height the sides are at 250 and 750, so the upper corners of the text touch them.
    box.text = {250, 500, 750, 1000};
}},
{msosptFlowChartMerge, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {500, 1000}});
    box.text = {250, 0, 750, 500};
}},
{msosptFlowChartOffpageConnector, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.text = {0, 0, 1000, 500};
}},
{msosptFlowChartPredefinedProcess, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    // The bars are equally far from both sides, as 1000 - 118.11 = 881.89.
    for (const double x : {118.11, 881.89}) box.polyline({{x, 0}, {x, 1000}});
    box.text = {118.11, 0, 881.89, 1000};
}},
{msosptFlowChartInternalStorage, [](OutlineBox& box) {
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    // A single path with two separate strokes; from lifts the pen between them.
    box.addLine().to({{196.85, 0}, {196.85, 1000}}).from({0, 196.85}).to({{1000, 196.85}});
    box.text = {196.85, 196.85, 1000, 1000};
}},
{msosptFlowChartSort, [](OutlineBox& box) {
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.polyline({{0, 500}, {1000, 500}});
    box.text = {250, 250, 750, 750};
}},
{msosptFlowChartConnector, Circle},
{msosptFlowChartSummingJunction, [](OutlineBox& box) { CrossedCircle(box, 45); }},
{msosptFlowChartOr, [](OutlineBox& box) { CrossedCircle(box, 0); }},
{msosptFlowChartMagneticTape, [](OutlineBox& box) {
    // Goes nearly all the way round to the bottom, then out to a foot at the right. Closing the
    // path leads back to the arc's start, near (866, 841).
    box.addPath().arc({}, 317, 270).to({{960.63, 1000}, {960.63, 840}});
    box.text = BoxEllipse().inscribed();
}},
{msosptFlowChartDelay, [](OutlineBox& box) {
    // The right half of the ellipse, from the bottom up to the top, closed by a square left half.
    box.addPath().arc({}, 270, 90).to({{0, 0}, {0, 1000}});
    box.text = {0, 146, 853, 853};
}},
{msosptFlowChartTerminator, [](OutlineBox& box) {
    box.addPath().arc({0, 0, 280, 1000}, 90, 270).arc({720, 0, 280, 1000}, 270, 90);
    // 70 is half the horizontal radius of the end arcs, 280 / 4.
    box.text = {70, 166.67, 930, 833.33};
}},
{msosptFlowChartAlternateProcess, [](OutlineBox& box) {
    box.addPath().arc({0, 0, 200, 200}, 90, 180).arc({0, 800, 200, 200}, 180, 270)
        .arc({800, 800, 200, 200}, 270, 0).arc({800, 0, 200, 200}, 0, 90);
    box.text = {50, 50, 950, 950};
}},
{msosptFlowChartPunchedTape, [](OutlineBox& box) {
    // Counterclockwise and clockwise arcs alternate to make the waves. The top edge dips to 200 on
    // the left and rises to 0 on the right; the lower edge, drawn backwards, rises to 800 and then
    // sinks to 1000.
    box.addPath().arc({0, 0, 500, 200}, 180, 0).clockwise({500, 0, 500, 200}, 180, 0)
        .arc({500, 800, 500, 200}, 0, 180).clockwise({0, 800, 500, 200}, 0, 180);
    // Lies between the deepest dip of the top and the highest point of the bottom.
    box.text = {0, 200, 1000, 800};
}},
{msosptFlowChartOnlineStorage, [](OutlineBox& box) {
    // The right ellipse is centred on x = 1000 and followed clockwise, so that side curves inwards
    // as far as 840.
    box.addPath().arc({0, 0, 320, 1000}, 90, 270).clockwise({840, 0, 320, 1000}, 270, 90);
    box.text = {160, 0, 840, 1000};
}},
{msosptFlowChartMagneticDisk, [](OutlineBox& box) {
    box.addPath().arc({0, 0, 1000, 250}, 0, 180).arc({0, 750, 1000, 250}, 180, 0);
    // The front half of the upper rim, lowest at 250, where the text begins.
    box.addLine().arc({0, 0, 1000, 250}, 180, 0);
    box.text = {0, 250, 1000, 875};
}},
{msosptFlowChartMagneticDrum, [](OutlineBox& box) {
    box.addPath().arc({0, 0, 250, 1000}, 90, 270).arc({750, 0, 250, 1000}, 270, 90);
    // The inner half of the right end, reaching in to 750, where the text stops.
    box.addLine().arc({750, 0, 250, 1000}, 90, 270);
    box.text = {125, 0, 750, 1000};
}},
{msosptFlowChartDisplay, [](OutlineBox& box) {
    box.addPath().arc({720, 0, 280, 1000}, 270, 90).to({{280, 0}, {0, 500}, {280, 1000}});
    box.text = {280, 0, 860, 1000};
}},
{msosptFlowChartDocument, [](OutlineBox& box) {
    // Two control points pull the lower edge down and then up into a wave.
    box.addPath().from({0, 920}).curve({360, 1200}, {740, 740}, {1000, 800}).to({{1000, 0}, {0, 0}});
    box.text = {0, 0, 1000, 800};
}},
{msosptFlowChartMultidocument, [](OutlineBox& box) {
    // One silhouette for three stacked sheets, with steps where the rear ones show.
    box.addPath().from({0, 920}).curve({360, 1200}, {740, 740}, {860, 800})
        .to({{860, 715}, {945, 715}, {945, 630}, {1000, 630}, {1000, 0}, {140, 0}, {140, 85}, {70, 85},
             {70, 170}, {0, 170}});
    // The top and right edges of the front sheet, which the silhouette lacks; the next line does
    // the same for the middle one.
    box.polyline({{860, 715}, {860, 170}, {0, 170}});
    box.polyline({{945, 715}, {945, 85}, {70, 85}});
    box.text = {0, 170, 860, 800};
}},
};
// clang-format on

}  // namespace

// Gives other files access to the table, whose own name is local to this one.
constinit const std::span<const OutlineEntry> kFlowchartOutlines = kEntries;

}  // namespace kx::sheet
