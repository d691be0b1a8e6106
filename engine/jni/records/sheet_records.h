// Field tables of the app's records for sheets, cells and charts.
#pragma once

#include <optional>

#include "engine/api/protocol/sheet_info.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

RecordTable TableOf(SheetRange& range);
RecordTable TableOf(VxSheetInfo& sheet);
RecordTable TableOf(VxCellInfo& cell);
RecordTable TableOf(VxCellFormatInfo& format);

// Each of the first four has the type of the chart in two fields, nType and nChart: the app's chart screens
// read one and write the other.
RecordTable TableOf(std::optional<InsertChartEvent>& chart);
RecordTable TableOf(ChartTitleEvent& title);
RecordTable TableOf(ChartAxesEvent& axes);
RecordTable TableOf(ChartDataLabelEvent& labels);
RecordTable TableOf(VxChartFonts& fonts);

}  // namespace kx
