// Writes a chart as a substream ([MS-XLS] 2.1.7.20.1), from its BOF to its EOF.
#pragma once

#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/chart/object/chart_object.h"

namespace kx::xls {

// The chart prepared for the format. Automatic colours are kept if they are those that the format uses.
chart::SavedChart SavedFormInXls(const chart::xlsChartObject& object);

// `writeWindow` adds the records that only a chart sheet has.
void WriteChartSubstream(BiffRecordWriter& records, SaveState& save, const chart::xlsChartObject& object,
                         const std::function<void()>& writeWindow = nullptr);

}  // namespace kx::xls
