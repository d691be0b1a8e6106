// Reads a chart part (ECMA-376 21.2) into a chart object: the same for workbooks, documents and
// presentations.
//
// Series get the cached values of the file, and their formulas if these refer to cells of the object's
// workbook. Shapes within the chart are ignored.
#pragma once

#include <string>

#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/xlsx_reader/shape_looks.h"

namespace kx {
class OpcPackage;
}

namespace kx::chart {

class xlsChartObject;

// The kind of document that contains the chart.
enum class ChartHome : uint8_t {
    workbook,
    document,
    slide,  // a chart without a fill is transparent there
};

struct ChartPart {
    OpcPackage& package;
    std::string name;
    dml::ThemeContext theme;
    ChartHome home = ChartHome::workbook;
    xlsx::PictureIndexOf pictureIndexOf;  // without it, picture fills are not shown
};

// `object` must be new. Returns false when the part is missing or has no chart.
bool ReadChartPart(const ChartPart& part, xlsChartObject& object);

}  // namespace kx::chart
