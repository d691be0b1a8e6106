/*
 * Lays out the categories and series of a chart as a table of cells, replacing what the sheet
 * held.
 */
#include "engine/ooxml/xlsx_reader/chart_data_sheet.h"

#include "engine/sheet/model/sheet.h"

namespace kx::xlsx {

using namespace sheet;

void BuildChartDataSheet(xlsSheet& sheet, std::span<const RefString> categories,
                         std::span<const ChartDataSeries> series) {
    auto put = [&](size_t row, size_t col, const xlsOperand& value) {
        // What lies outside the grid is dropped.
        if (row < kRowCount && col < kColumnCount)
            sheet.cells.getOrCreateCell(static_cast<int32_t>(row), static_cast<int32_t>(col)).setValue(value);
    };
    const auto putName = [&](size_t row, size_t col, const RefString& name) {
        if (!name.isEmpty()) put(row, col, name);
    };
    sheet.clear();
    put(0, 0, RefString(" "));
    for (size_t row = 0; row < categories.size(); ++row) putName(row + 1, 0, categories[row]);
    for (size_t col = 0; col < series.size(); ++col) {
        putName(0, col + 1, series[col].name);
        const std::vector<xlsOperand>& values = series[col].values;
        for (size_t row = 0; row < values.size(); ++row) {
            // Other values leave their cell unset, so the numbers below stay beside their
            // categories: values[2] of series[0] goes to row 3, column 1, which is B4.
            if (values[row].isNumber()) put(row + 1, col + 1, values[row]);
        }
    }
}

}  // namespace kx::xlsx
