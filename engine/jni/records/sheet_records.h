// The app's records about sheets, cells and charts.
#pragma once

#include <optional>

#include "engine/api/protocol/sheet_info.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

RecordTable TableOf(SheetRange& range);
RecordTable TableOf(VxSheetInfo& sheet);
RecordTable TableOf(VxCellInfo& cell);
RecordTable TableOf(VxCellFormatInfo& format);

// Each of the first four has the chart's type in two fields, nType and nChart: the app's chart screens read
// the one and hand back the other.
RecordTable TableOf(std::optional<InsertChartEvent>& chart);
RecordTable TableOf(ChartTitleEvent& title);
RecordTable TableOf(ChartAxesEvent& axes);
RecordTable TableOf(ChartDataLabelEvent& labels);
RecordTable TableOf(VxChartFonts& fonts);

}  // namespace kx
