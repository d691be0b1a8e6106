// Writes a chart as the records of a substream ([MS-XLS] 2.1.7.20.1).
#pragma once

#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

// The chart prepared for the format. Automatic colours are kept if they are those that the format uses.
chart::SavedChart SavedFormInXls(const chart::xlsChartObject& object);

// Those of the sheet, if it has one to itself, go before and after them.
void WriteChart(BiffRecordWriter& records, SaveState& save, const chart::xlsChartObject& object);
// From its BOF to its EOF, as an object of a sheet.
void WriteEmbeddedChart(BiffRecordWriter& records, SaveState& save, const chart::xlsChartObject& object);

}  // namespace kx::xls
