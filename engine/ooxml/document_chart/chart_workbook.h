// The workbook in the file of a chart. When the chart gets other numbers, these go into the cells that it
// names there. Other sheets, formulas and formats stay.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/model/workbook.h"

namespace kx {

class OpcPackage;
class OpcWriter;

class ChartWorkbook {
public:
    // The package must outlive this. Throws DamagedData unless the part is a workbook, and kErrorCannotWriteFile for
    // one that we cannot change: protected, or in a format that is not read.
    ChartWorkbook(OpcPackage& package, const std::string& part);

    // The chart has its new numbers on a sheet of its own; from now on it names cells of this workbook.
    // `before` are its series with their former values. Where the cells leave no room for more of them, or
    // never held them, the numbers get a new sheet.
    void takeNumbers(chart::xlsChartObject& chart, const std::vector<chart::xlsChartRef>& before);
    // Returns the name of the part. Throws EngineError when the workbook has something that would be lost.
    std::string addTo(OpcWriter& package);

private:
    OpcPackage& m_package;
    const std::string m_part;
    std::unique_ptr<sheet::xlsWorkbook> m_cells;
};

// The same for the cells of a chart that has had no workbook.
std::string AddChartWorkbook(OpcWriter& package, sheet::xlsWorkbook& cells);

}  // namespace kx
