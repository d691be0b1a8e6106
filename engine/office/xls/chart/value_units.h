// Axes of percentages count up to 100 in the chart, and up to 1 in the file.
#pragma once

#include "engine/sheet/chart/model/axis.h"

namespace kx::xls {

inline void MultiplyUnits(chart::xlsChartValueScale& scale, double factor) {
    for (std::optional<double>* value :
         {&scale.min, &scale.max, &scale.majorUnit, &scale.minorUnit, &scale.crossValue})
        if (*value && **value != chart::xlsChartValueScale::kCrossAtMin) **value *= factor;
}

}  // namespace kx::xls
