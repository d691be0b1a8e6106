// The sheet behind a chart whose file has its values but no workbook.
#pragma once

#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/formula/operand.h"

namespace kx::sheet {
class xlsSheet;
}

namespace kx::xlsx {

struct ChartDataSeries {
    RefString name;
    std::vector<sheet::xlsOperand> values;  // one for each category
};

// The names in row 1 from B on, the categories in column A from 2 on, and the numbers where they cross.
void BuildChartDataSheet(sheet::xlsSheet& sheet, std::span<const RefString> categories,
                         std::span<const ChartDataSeries> series);

}  // namespace kx::xlsx
