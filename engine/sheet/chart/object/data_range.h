// Converts a block of cells to the series of a chart, and back: finds which of its rows and columns are
// names, categories and values.
#pragma once

#include <span>

#include "engine/sheet/chart/object/chart_object.h"

namespace kx::chart {

// Replaces the series by those of these blocks. Remaining series keep their formats; trendlines are removed.
// Returns false, and changes nothing, without a block or with more series than a chart can hold.
// With `hadXValues`, the first numbers were the X values of a chart of another type. They are the categories
// now, if there are no labels.
bool setDataRanges(xlsChartObject& object, std::span<const sheet::SheetArea> blocks, bool hadXValues = false);
// The same from a reference as it is typed: "Sheet1!$A$1:$C$5".
bool setDataRangeText(xlsChartObject& object, std::u16string_view text, bool seriesInRows);

struct DataBlock {
    sheet::SheetArea area;
    bool seriesInRows = false;
};
// The block with all the chart's series, names and categories; nothing where they do not form one block.
std::optional<DataBlock> getDataRange(const xlsChartObject& object);
// Empty for none.
RefString getDataRangeText(const xlsChartObject& object);
// The block of a scatter or bubble chart has X values instead of categories. This returns it extended by the
// row or column of labels before it, if there is one.
sheet::SheetArea withCategoryLabels(const DataBlock& block);

}  // namespace kx::chart
