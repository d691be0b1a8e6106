// Cells and ranges as attributes spell them, and the escapes of texts.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::xlsx {

// "B3" or "$B$3" on the grid of XLSX, which has more rows than ours: ask isValid.
std::optional<sheet::CellPosition> ParseCellName(std::string_view text);
// "B3:D5", "B3", "B:D" or "3:5", cut to our grid. Nothing where it lies outside.
std::optional<sheet::xlsCellRange> ParseRangeName(std::string_view text);
// Separated by spaces; without those that are none.
std::vector<sheet::xlsCellRange> parseRangeList(std::string_view text);

// ECMA-376 22.9.2.19 ST_Xstring: UTF-8 in which "_x000D_" stands for that unit.
std::u16string DecodeXstring(std::string_view text);
inline RefString Utf8ToEngineString(std::string_view text) { return RefString(DecodeXstring(text)); }

}  // namespace kx::xlsx
