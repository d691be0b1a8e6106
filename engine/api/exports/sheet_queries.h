// The exported functions for the open workbook. They are documented in engine/sheet/frame/sheet_queries.h; a
// refused call returns 0, an empty value, or the value noted here.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/sheet_info.h"

namespace kx {

int32_t VxGetSheetCount() noexcept;
std::vector<std::string> VxGetSheetNameList() noexcept;
int32_t VxGetCurrentSheetIndex() noexcept;  // -1
VxSheetInfo VxGetSheetInfo(int32_t index) noexcept;

int32_t VxGetCellType() noexcept;  // -1
VxCellInfo VxGetCellInfo() noexcept;
VxCellFormatInfo VxGetFormatInfo() noexcept;

std::optional<CellRange> VxGetSortRange(bool extend) noexcept;
bool VxSetSortRange(const CellRange& range) noexcept;
bool VxCanExtendSortRange() noexcept;

std::optional<InsertChartEvent> VxGetChartInfo() noexcept;
ChartTitleEvent VxGetChartTitleInfo() noexcept;
ChartAxesEvent VxGetChartAxesInfo() noexcept;
ChartDataLabelEvent VxGetChartDataLabelInfo() noexcept;
VxChartFonts VxGetChartFontInfo() noexcept;

// ---- These also work while the engine is suspended

bool VxIsRunningAutoFilter() noexcept;
std::optional<std::string> VxGetCommentText() noexcept;
// Both select the cell with that comment, and show it.
std::optional<std::string> VxGetNextCommentText(Dispatcher dispatcher) noexcept;
std::optional<std::string> VxGetPrevCommentText(Dispatcher dispatcher) noexcept;
std::optional<VxRect> VxGetCurCommentPos() noexcept;

}  // namespace kx
