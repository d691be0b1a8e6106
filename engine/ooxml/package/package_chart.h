// Charts of word-processor documents and presentations: a chart part of their package, drawn by the
// spreadsheet engine.
#pragma once

#include <string>

namespace kx {

namespace dml {
class DmlColorScheme;
}
class EngineBitmap;
class OpcPackage;
struct PixelSize;

struct PackageChart {
    OpcPackage& package;
    std::string part;
    const dml::DmlColorScheme* colors = nullptr;  // of the theme in force
};

// Reads the chart, with the workbook that is embedded for it, and draws it into the bitmap at this size.
// False when it cannot be read or drawn, or shows nothing.
bool RenderPackageChart(EngineBitmap& bitmap, const PackageChart& chart, const PixelSize& size);

}  // namespace kx
