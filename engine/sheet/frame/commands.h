// What the app's menus do to the selected cells of the sheet that is shown, and to the list of sheets. Each
// answers a CommandStatus; one that is refused changes and records nothing. All but those on the list of
// sheets and on protection can be undone. Only those of the clipboard and of the history may find an entry
// open.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/sheet_info.h"
#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/range_services.h"

namespace kx::sheet {

// ---- Formats (format_commands.cpp)

int32_t setAlignment(xlsFrame& frame, const SheetAlignmentEvent& request);
int32_t setColor(xlsFrame& frame, const SheetColorEvent& request);
// Of the cells or, while objects are selected, of the text of the first.
int32_t setFontAttributes(xlsFrame& frame, const FontEvent& request);
int32_t setBorder(xlsFrame& frame, const BordersEvent& request);
int32_t setBorder(xlsFrame& frame, const CellBordersEvent& request);
// A column that nobody has sized grows for the active cell.
int32_t setNumberFormat(xlsFrame& frame, const SheetFormatEvent& request);
int32_t toggleWrap(xlsFrame& frame);
// Merging keeps the first value alone, and centres it.
int32_t toggleMerge(xlsFrame& frame);
// ClearMode::everything also deletes selected objects.
int32_t clearCells(xlsFrame& frame, ClearMode mode);

// ---- Rows and columns (row_column_commands.cpp)

enum class Lines : uint8_t { rows, columns };

// As many as are selected, and `count` - 1 more.
int32_t insertDeleteLines(xlsFrame& frame, Lines lines, int32_t count, bool inserts);
// As the app numbers them. Cells make room sideways or downwards, or their whole rows or columns do.
enum class CellShift : uint16_t { sideways, downwards, wholeRows, wholeColumns };
// In each selected range.
int32_t insertDeleteCells(xlsFrame& frame, CellShift shift, bool inserts);
int32_t showLines(xlsFrame& frame, Lines lines, bool shown);
int32_t setLineSize(xlsFrame& frame, Lines lines, int32_t points);
int32_t fitLines(xlsFrame& frame, Lines lines);
// This line or, if it is selected whole, all that are. No twips hide them, and no size fits them.
int32_t resizeLine(xlsFrame& frame, Lines lines, int32_t index, std::optional<int32_t> twips);
int32_t setDefaultLineSize(xlsFrame& frame, Lines lines, int32_t twips);

// ---- Contents (data_commands.cpp)

// By its place in kAutoSumFunctions. For one cell it begins an entry, which points at the range that it
// proposes.
int32_t autoSum(xlsFrame& frame, int32_t choice);
int32_t fillCells(xlsFrame& frame, const xlsCellRange& seed, const xlsCellRange& target, bool inverted);
int32_t moveCells(xlsFrame& frame, const xlsCellRange& source, CellPosition to, bool copies);
// The frame's sort range. A key counts its line from 1, and is negative to descend; 0 ends them.
int32_t sortCells(xlsFrame& frame, bool ofRows, std::span<const int32_t> keys);
int32_t toggleAutoFilter(xlsFrame& frame);
int32_t sendFilterCommand(xlsFrame& frame, const FilterCommandEvent& command);

// ---- The clipboard (clipboard_commands.cpp)

int32_t copySelection(xlsFrame& frame, ClipboardResult& copied);
int32_t cutSelection(xlsFrame& frame, ClipboardResult& copied);
bool canPaste(const xlsFrame& frame);
// `text` is what the app's clipboard holds. One from another program goes into the cells from the active one
// on.
int32_t paste(xlsFrame& frame, const std::string& text, CopyMode mode);

// ---- Drawing objects (object_commands.cpp)

// At the active cell. Without `pixels`, in its own size.
int32_t insertPicture(xlsFrame& frame, SharedBytes file, VxPoint pixels = {});
int32_t deleteSelectedObjects(xlsFrame& frame);
// In millimetres.
int32_t setObjectSize(xlsFrame& frame, int32_t width, int32_t height);

// ---- Charts (chart_commands.cpp). All act on the selected one.

// Without one, it inserts a chart of the request's cells or of the selected ones.
int32_t insertChart(xlsFrame& frame, const InsertChartEvent& request);
int32_t setChartTitleInfo(xlsFrame& frame, const ChartTitleEvent& request);
int32_t setChartAxesInfo(xlsFrame& frame, const ChartAxesEvent& request);
int32_t setChartDataLabels(xlsFrame& frame, const ChartDataLabelEvent& request);
int32_t setChartFont(xlsFrame& frame, const ChartFontEvent& request);

// ---- Sheets (sheet_commands.cpp)

int32_t editSheets(xlsFrame& frame, const EditSheetsEvent& request);
int32_t togglePageBreak(xlsFrame& frame);
int32_t toggleProtection(xlsFrame& frame);
// Of the active cell; an empty text removes it.
int32_t setComment(xlsFrame& frame, const std::string& text);
// Both drop an open entry, and show the sheet that they change.
int32_t undo(xlsFrame& frame, bool dropsRedo = false);
int32_t redo(xlsFrame& frame);

}  // namespace kx::sheet
