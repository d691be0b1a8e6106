// Writes a chart as the records of a substream ([MS-XLS] 2.1.7.20.1).
#pragma once

#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

// The chart prepared for the format. Automatic colours are kept if they are those that the format uses.
chart::SavedChart SavedFormInXls(const chart::xlsChartObject& object);

// Writes the records of a chart without BOF and EOF. For a chart sheet, the caller writes the records of the
// sheet before and after them.
void WriteChart(BiffRecordWriter& records, SaveState& save, const chart::xlsChartObject& object);
// The same from BOF to EOF, for a chart that is an object of a sheet.
void WriteEmbeddedChart(BiffRecordWriter& records, SaveState& save, const chart::xlsChartObject& object);

}  // namespace kx::xls
