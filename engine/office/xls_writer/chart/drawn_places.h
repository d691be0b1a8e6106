// Where the parts of a chart are drawn, in chart units. XLS files have these places too, and many programs
// take them as they are when the plot was placed by hand.
#pragma once

#include <map>

#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

struct DrawnPlaces {
    sheet::SheetRect legend;
    sheet::SheetRect plot;      // the area within the axes
    sheet::SheetRect withAxes;  // the same with their labels
};

DrawnPlaces PlacesOf(const chart::xlsChartObject& object);

using TitlePlaces = std::map<const chart::xlsChartText*, sheet::SheetRect>;
// Of the titles that were placed by fractions of the chart, which many programs do not read. They also get
// their distance from where they would be, which others read.
TitlePlaces PlaceTitles(const chart::xlsChartObject& object, chart::xlsChartModel& saved);

}  // namespace kx::xls
