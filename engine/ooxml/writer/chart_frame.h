// A chart's frame has no look of its own in OOXML. The fill, line and shadow that people gave it go into the
// part of the chart.
#pragma once

#include <string>

namespace kx {

class CFrame;
class OpcPackage;

// As an element with the properties of a shape, which is empty without any.
std::string LookOfChartFrame(const CFrame& frame);
// The text of the chart's part with that look. Its own fill and line stay where the frame has none; its
// shadow is always that of the frame. Empty if nothing changes, and for a damaged part.
std::string ChartPartWithLook(OpcPackage& package, const std::string& part, const std::string& look);

}  // namespace kx
