// Charts of word-processor documents and presentations: a chart part of their package, drawn by the
// spreadsheet engine.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct ChartSurroundings;
class EngineBitmap;
class OpcPackage;
class PictureSource;
struct PixelSize;

struct PackageChart {
    OpcPackage& package;
    std::string part;
    const ChartSurroundings& surroundings;
};

// Reads the chart, with the values that its part has kept, and draws it into the bitmap at this size, or
// without one at its own. `frame` is the size in twips that its frame has been given since. False when it
// cannot be read or drawn; the bitmap's status tells whether memory was short.
bool RenderPackageChart(EngineBitmap& bitmap, const PackageChart& chart, const PixelSize& size,
                        std::optional<VxPoint> frame = {});

// The chart in a package of its own, with its data. Null when it cannot be read.
std::shared_ptr<PictureSource> CopyPackageChart(const PackageChart& chart);

}  // namespace kx
