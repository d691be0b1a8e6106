// The part of a chart.
#pragma once

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/xlsx_writer/save_state.h"

namespace kx::xlsx::writer {

// The name of the next one, and its type.
std::string NewChartPart(XlsxWriter& save);
std::string ChartPartType();
// Its content, whose pictures are linked from `part`. `workbookId` is the link to the cells of a chart that
// is not saved with them.
void WriteChartSpace(XlsxWriter& save, const chart::xlsChartObject& object, const std::string& part,
                     CStream& output, const std::string& workbookId = {});

// The root of a chart's part, with what has changed of it since it was read. `before` and `after` are what
// WriteChartSpace made of the chart then and now.
std::string MergeChart(XmlSource source, XmlSource before, XmlSource after);

}  // namespace kx::xlsx::writer
