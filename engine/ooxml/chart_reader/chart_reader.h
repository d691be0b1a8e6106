// Reads a chart part (ECMA-376 21.2) into a chart object: the same for workbooks, documents and
// presentations.
//
// Series get the values that the file has kept, and their formulas where those name cells of the object's
// workbook. Shapes within the chart are passed over.
#pragma once

#include <string>

#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/xlsx_reader/shape_looks.h"

namespace kx {
class OpcPackage;
}

namespace kx::chart {

class xlsChartObject;

// What holds the chart.
enum class ChartHome : uint8_t {
    workbook,
    document,
    slide,  // which shows through a chart that has no fill of its own
};

struct ChartPart {
    OpcPackage& package;
    std::string name;
    dml::ThemeContext theme;
    ChartHome home = ChartHome::workbook;
    xlsx::PictureIndexOf pictureIndexOf;  // without it, fills show no pictures
};

// The object is a new one. False when the part is missing or holds no chart.
bool ReadChartPart(const ChartPart& part, xlsChartObject& object);

}  // namespace kx::chart
