// The symbols of flowcharts, none of which has an adjust value.
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

void Circle(OutlineBox& box) {
    box.addPath().ellipse({});
    box.text = BoxEllipse().inscribed();
}

void CrossedCircle(OutlineBox& box, double degrees) {
    Circle(box);
    for (const double end : {degrees, degrees + 90})
        box.polyline({BoxEllipse().at(end), BoxEllipse().at(end + 180)});
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{109, [](OutlineBox& box) {  // process
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
}},
{110, [](OutlineBox& box) {  // decision
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.text = {250, 250, 750, 750};
}},
{111, [](OutlineBox& box) {  // inputOutput
    box.polygon({{196.85, 0}, {1000, 0}, {803.15, 1000}, {0, 1000}});
    box.text = {196.85, 0, 803.15, 1000};
}},
{117, [](OutlineBox& box) {  // preparation
    box.polygon({{236.22, 0}, {763.78, 0}, {1000, 500}, {763.78, 1000}, {236.22, 1000}, {0, 500}});
    box.text = {236.22, 0, 763.78, 1000};
}},
{118, [](OutlineBox& box) {  // manualInput
    box.polygon({{0, 196.85}, {1000, 0}, {1000, 1000}, {0, 1000}});
    box.text = {0, 196.85, 1000, 1000};
}},
{119, [](OutlineBox& box) {  // manualOperation
    box.polygon({{0, 0}, {1000, 0}, {803.15, 1000}, {196.85, 1000}});
    box.text = {196.85, 0, 803.15, 1000};
}},
{121, [](OutlineBox& box) {  // punchedCard
    box.polygon({{196.85, 0}, {1000, 0}, {1000, 1000}, {0, 1000}, {0, 196.85}});
    box.text = {0, 196.85, 1000, 1000};
}},
{125, [](OutlineBox& box) {  // collate
    box.polygon({{0, 0}, {1000, 0}, {0, 1000}, {1000, 1000}});
    box.text = {250, 250, 750, 750};
}},
{127, [](OutlineBox& box) {  // extract
    box.polygon({{500, 0}, {1000, 1000}, {0, 1000}});
    box.text = {250, 500, 750, 1000};
}},
{128, [](OutlineBox& box) {  // merge
    box.polygon({{0, 0}, {1000, 0}, {500, 1000}});
    box.text = {250, 0, 750, 500};
}},
{177, [](OutlineBox& box) {  // offpageConnector
    box.polygon({{0, 0}, {1000, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.text = {0, 0, 1000, 500};
}},
{112, [](OutlineBox& box) {  // predefinedProcess
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    for (const double x : {118.11, 881.89}) box.polyline({{x, 0}, {x, 1000}});
    box.text = {118.11, 0, 881.89, 1000};
}},
{113, [](OutlineBox& box) {  // internalStorage
    box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}});
    box.addLine().to({{196.85, 0}, {196.85, 1000}}).from({0, 196.85}).to({{1000, 196.85}});
    box.text = {196.85, 196.85, 1000, 1000};
}},
{126, [](OutlineBox& box) {  // sort
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.polyline({{0, 500}, {1000, 500}});
    box.text = {250, 250, 750, 750};
}},
{120, Circle},
{123, [](OutlineBox& box) { CrossedCircle(box, 45); }},  // summingJunction
{124, [](OutlineBox& box) { CrossedCircle(box, 0); }},   // or
{131, [](OutlineBox& box) {  // magneticTape
    box.addPath().arc({}, 317, 270).to({{960.63, 1000}, {960.63, 840}});
    box.text = BoxEllipse().inscribed();
}},
{135, [](OutlineBox& box) {  // delay
    box.addPath().arc({}, 270, 90).to({{0, 0}, {0, 1000}});
    box.text = {0, 146, 853, 853};
}},
{116, [](OutlineBox& box) {  // terminator
    box.addPath().arc({0, 0, 280, 1000}, 90, 270).arc({720, 0, 280, 1000}, 270, 90);
    box.text = {70, 166.67, 930, 833.33};
}},
{176, [](OutlineBox& box) {  // alternateProcess
    box.addPath().arc({0, 0, 200, 200}, 90, 180).arc({0, 800, 200, 200}, 180, 270)
        .arc({800, 800, 200, 200}, 270, 0).arc({800, 0, 200, 200}, 0, 90);
    box.text = {50, 50, 950, 950};
}},
{122, [](OutlineBox& box) {  // punchedTape
    box.addPath().arc({0, 0, 500, 200}, 180, 0).clockwise({500, 0, 500, 200}, 180, 0)
        .arc({500, 800, 500, 200}, 0, 180).clockwise({0, 800, 500, 200}, 0, 180);
    box.text = {0, 200, 1000, 800};
}},
{130, [](OutlineBox& box) {  // onlineStorage
    box.addPath().arc({0, 0, 320, 1000}, 90, 270).clockwise({840, 0, 320, 1000}, 270, 90);
    box.text = {160, 0, 840, 1000};
}},
{132, [](OutlineBox& box) {  // magneticDisk
    box.addPath().arc({0, 0, 1000, 250}, 0, 180).arc({0, 750, 1000, 250}, 180, 0);
    box.addLine().arc({0, 0, 1000, 250}, 180, 0);
    box.text = {0, 250, 1000, 875};
}},
{133, [](OutlineBox& box) {  // magneticDrum
    box.addPath().arc({0, 0, 250, 1000}, 90, 270).arc({750, 0, 250, 1000}, 270, 90);
    box.addLine().arc({750, 0, 250, 1000}, 90, 270);
    box.text = {125, 0, 750, 1000};
}},
{134, [](OutlineBox& box) {  // display
    box.addPath().arc({720, 0, 280, 1000}, 270, 90).to({{280, 0}, {0, 500}, {280, 1000}});
    box.text = {280, 0, 860, 1000};
}},
{114, [](OutlineBox& box) {  // document
    box.addPath().from({0, 920}).curve({360, 1200}, {740, 740}, {1000, 800}).to({{1000, 0}, {0, 0}});
    box.text = {0, 0, 1000, 800};
}},
{115, [](OutlineBox& box) {  // multidocument
    box.addPath().from({0, 920}).curve({360, 1200}, {740, 740}, {860, 800})
        .to({{860, 715}, {945, 715}, {945, 630}, {1000, 630}, {1000, 0}, {140, 0}, {140, 85}, {70, 85},
             {70, 170}, {0, 170}});
    box.polyline({{860, 715}, {860, 170}, {0, 170}});
    box.polyline({{945, 715}, {945, 85}, {70, 85}});
    box.text = {0, 170, 860, 800};
}},
};
// clang-format on

}  // namespace

constinit const std::span<const OutlineEntry> kFlowchartOutlines = kEntries;

}  // namespace kx::sheet
