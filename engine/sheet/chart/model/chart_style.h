// Changes to the look of a whole chart: its style, its type, and what a new one starts with. They change only
// the model; the caller notifies listeners.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

// Styles lie in a gallery of six rows and eight columns. The column chooses the colours of the series.
constexpr int32_t StyleColumn(int32_t style) { return style % 8; }
constexpr bool IsTintedStyle(int32_t style) { return style >= 33 && style <= 40; }
constexpr bool IsDarkStyle(int32_t style) { return style >= 41 && style <= 48; }

// Removes the individual formats of series and points. Does nothing for an invalid style number.
void setStyle(xlsChartModel& chart, int32_t style);
// The backgrounds and text colours of its style. For readers: before the formats that the file gives.
void applyStyleDefaults(xlsChartModel& chart);

// For a chart that is inserted, once it has its type: a legend, gridlines, tick marks.
void resetForNewChart(xlsChartModel& chart);

// Sets the type, and transfers colours that the user has set for the series to the new type. The fills of the
// points of a pie or surface are removed, unless a pie becomes a doughnut or the other way round.
void changeChartType(xlsChartModel& chart, ChartType type);

// After a chart has got another type, or has become 3-D or flat: gives the backgrounds of its style to what
// has one now. Lines keep their colours as bands, and the other way round.
void adaptToDepth(xlsChartModel& chart);

}  // namespace kx::chart
