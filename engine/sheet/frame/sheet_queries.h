// The app's queries about the open workbook. Without a workbook they return default values, or -1 where
// noted. Indexes and points come from the app and may be any number.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/sheet_info.h"

namespace kx::sheet {

// ---- The workbook. Sheets count from 0, in the order of their tabs.

bool QueryIsModified();
// Bits of EditStatus.
uint32_t QueryEditStatus();
int32_t getSheetCount();
std::vector<std::string> QuerySheetNames();
int32_t QueryCurrentSheet();  // -1
VxSheetInfo QuerySheetInfo(int32_t index);

// ---- The selection

// The number of selected cells with content: 0 for none, 256 for one, 512 for more; -1 without a selection.
int32_t getCellType();
VxCellInfo getCellInfo();
VxCellFormatInfo getFormatInfo();
VxBorderInfo getBorderInfo();
// The first word of the cell at this point of the screen.
std::string getTouchText(VxPoint point);

// ---- Sorting and filtering

// The selection, trimmed to its content or, with `extend`, extended to the data around it. It is used by the
// next sort.
std::optional<CellRange> getSortRange(bool extend);
// Returns false for a range that is inverted or outside the sheet.
bool setSortRange(const CellRange& range);
bool canExtendSortRange();
bool QueryIsFilterRunning();

// ---- Comments

enum class CommentStep : uint8_t { current, next, previous };
// The comment of the active cell, or of the next or previous cell with a comment, which becomes active.
std::optional<std::string> QueryCommentText(CommentStep step);
// The box of the active cell's comment on the screen.
std::optional<VxRect> QueryCommentPlace();

// ---- The selected chart, in the same records that the app uses to change it

std::optional<InsertChartEvent> getChartInfo();
ChartTitleEvent getChartTitleInfo();
ChartAxesEvent getChartAxesInfo();
ChartDataLabelEvent getChartDataLabelInfo();
VxChartFonts getChartFontInfo();

}  // namespace kx::sheet
