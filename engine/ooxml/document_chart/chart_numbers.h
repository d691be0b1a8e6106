// The numbers that the app sends for a chart of a document: its cells, and the series that refer to them.
#pragma once

#include "engine/api/protocol/events_text.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx {

// Replaces the cells of the chart's sheet. The series keep their formats, and what the app neither shows nor
// sends of them: number formats, dates, categories and X values that differ from those of the chart, and the
// sizes of bubbles.
void SetChartNumbers(chart::xlsChartObject& object, const TextChartEvent& request, chart::ChartType type);

}  // namespace kx
