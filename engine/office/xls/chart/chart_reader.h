// Reads a chart substream ([MS-XLS] 2.1.7.20.1) into a chart object. Picture fills and shapes within the
// chart are ignored.
#pragma once

#include <memory>

#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

class BiffReader;

// Reads from after the BOF to the EOF. The object has the chart's saved size, and no position yet. Null if
// the substream has no chart.
std::unique_ptr<chart::xlsChartObject> ReadChartSubstream(BiffReader& file, sheet::xlsSheet& sheet);

}  // namespace kx::xls
