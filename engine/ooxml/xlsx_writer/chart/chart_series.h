// ECMA-376 21.2.2.167 to 21.2.2.174: a series, with the elements that its type of chart allows.
#pragma once

#include "engine/ooxml/xlsx_writer/chart/chart_formats.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xlsx::writer {

void WriteChartSeries(XmlElementNode& parent, const ChartFormatWriter& formats,
                      const chart::xlsChartObject& object, const chart::xlsChartTypeGroup& group,
                      int32_t index);

}  // namespace kx::xlsx::writer
