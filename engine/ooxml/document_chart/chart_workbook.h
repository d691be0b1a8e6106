// The workbook in the file of a chart. When the chart gets other numbers, these go into the cells that it
// names there. Other sheets, formulas and formats stay.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/model/workbook.h"

namespace kx {

class CStream;
class OpcWriter;

class ChartWorkbook {
public:
    // Throws EngineError unless it is an XLSX or XLS workbook.
    explicit ChartWorkbook(std::shared_ptr<CStream> file);

    sheet::xlsWorkbook& cells() { return *m_cells; }

    // The chart has its new numbers on a sheet of its own; from now on it names cells of this workbook.
    // `before` are its series with their former values. Where the cells leave no room for more of them, or
    // never held them, the numbers get a new sheet.
    void takeNumbers(chart::xlsChartObject& chart, const std::vector<chart::xlsChartRef>& before);

private:
    std::unique_ptr<sheet::xlsWorkbook> m_cells;
};

// Adds the cells of a chart to its file, as a workbook of the format that they come from. Returns the name of the
// part.
std::string AddChartWorkbook(OpcWriter& package, sheet::xlsWorkbook& cells);

}  // namespace kx
