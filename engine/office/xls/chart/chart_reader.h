// Reads a chart substream ([MS-XLS] 2.1.7.20.1) into a chart object. Picture fills and shapes within the
// chart are passed over.
#pragma once

#include <memory>

#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

class BiffReader;

// From behind the BOF to the EOF. The object has the size that the chart was saved with, and no place yet.
// Null where the substream holds no chart.
std::unique_ptr<chart::xlsChartObject> ReadChartSubstream(BiffReader& file, sheet::xlsSheet& sheet);

}  // namespace kx::xls
