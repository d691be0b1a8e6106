// Between a block of cells and the series of a chart: which of its rows and columns are names, categories and
// values.
#pragma once

#include <span>

#include "engine/sheet/chart/object/chart_object.h"

namespace kx::chart {

// Makes the series anew from these blocks; those that stay keep their formats, and trendlines go.
// False, and nothing changes, without a block or with more series than a chart can hold.
bool setDataRanges(xlsChartObject& object, std::span<const sheet::SheetArea> blocks);
// The same from a reference as it is typed: "Sheet1!$A$1:$C$5".
bool setDataRangeText(xlsChartObject& object, std::u16string_view text, bool seriesInRows);

struct DataBlock {
    sheet::SheetArea area;
    bool seriesInRows = false;
};
// The block that gives the chart's series, with their names and categories; nothing where they are not one.
std::optional<DataBlock> getDataRange(const xlsChartObject& object);
// Empty for none.
RefString getDataRangeText(const xlsChartObject& object);
// The block of a scatter or bubble chart has X values in place of categories. This is the same with the line
// of labels before it, if there is one.
sheet::SheetArea withCategoryLabels(const DataBlock& block);

}  // namespace kx::chart
