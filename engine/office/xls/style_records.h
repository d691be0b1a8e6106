// Reads the records of the globals with fonts, formats and colours into the workbook's pools. Each function
// reads the current record.
#pragma once

#include "engine/office/xls/record_stream.h"
#include "engine/sheet/style/style_pools.h"

namespace kx::xls {

// Fonts and cell formats are numbered by their order: a damaged one keeps its index, and the values that
// could be read.
void ReadFont(BiffRecordStream& records, sheet::StylePools& pools);
void ReadXf(BiffRecordStream& records, sheet::StylePools& pools);
void ReadNumberFormat(BiffRecordStream& records, sheet::StylePools& pools);
void ReadPalette(BiffRecordStream& records, sheet::xlsPalette& palette);

}  // namespace kx::xls
