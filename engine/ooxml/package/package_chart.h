// Charts of word-processor documents and presentations: a chart part of their package, drawn by the
// spreadsheet engine.
#pragma once

#include <optional>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct ChartSurroundings;
class EngineBitmap;
class OpcPackage;
struct PixelSize;

struct PackageChart {
    OpcPackage& package;
    std::string part;
    const ChartSurroundings& surroundings;
};

// Reads the chart, with the values that its part has kept, and draws it into the bitmap at this size, or
// without one at its own. `frame` is the size in twips that its frame has been given since. False when it
// cannot be read or drawn.
bool RenderPackageChart(EngineBitmap& bitmap, const PackageChart& chart, const PixelSize& size,
                        std::optional<VxPoint> frame = {});

}  // namespace kx
