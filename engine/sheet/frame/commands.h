// The commands of the app's menus for the selected cells of the active sheet, and for the list of sheets.
// Each returns a CommandStatus; a refused command changes and records nothing. All can be undone, except
// that for protection. Only clipboard and history commands may be called while an entry is open.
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
// For the cells or, if objects are selected, for the text of the first one.
int32_t setFontAttributes(xlsFrame& frame, const FontEvent& request);
int32_t setBorder(xlsFrame& frame, const BordersEvent& request);
int32_t setBorder(xlsFrame& frame, const CellBordersEvent& request);
// Widens the column for the active cell, unless the user has set its width.
int32_t setNumberFormat(xlsFrame& frame, const SheetFormatEvent& request);
int32_t toggleWrap(xlsFrame& frame);
// Merging keeps only the first value, and centres it. Refused where a filter hides some of the rows.
int32_t toggleMerge(xlsFrame& frame);
// ClearMode::everything also deletes selected objects.
int32_t clearCells(xlsFrame& frame, ClearMode mode);

// ---- Rows and columns (row_column_commands.cpp)

enum class Lines : uint8_t { rows, columns };

// Inserts or deletes as many as are selected, plus `count` - 1.
int32_t insertDeleteLines(xlsFrame& frame, Lines lines, int32_t count, bool inserts);
// The values are those of the app. Cells are shifted sideways or downwards, or whole rows or columns are.
enum class CellShift : uint16_t { sideways, downwards, wholeRows, wholeColumns };
// In each selected range.
int32_t insertDeleteCells(xlsFrame& frame, CellShift shift, bool inserts);
int32_t showLines(xlsFrame& frame, Lines lines, bool shown);
int32_t setLineSize(xlsFrame& frame, Lines lines, int32_t points);
int32_t fitLines(xlsFrame& frame, Lines lines);
// Changes this line or, if it is completely selected, all selected lines. 0 twips hide them; without a value
// they are fitted to their contents.
int32_t resizeLine(xlsFrame& frame, Lines lines, int32_t index, std::optional<int32_t> twips);
int32_t setDefaultLineSize(xlsFrame& frame, Lines lines, int32_t twips);

// ---- Contents (data_commands.cpp)

// `choice` is an index in kAutoSumFunctions. For a single cell it starts an entry with a proposed range.
int32_t autoSum(xlsFrame& frame, int32_t choice);
int32_t fillCells(xlsFrame& frame, const xlsCellRange& seed, const xlsCellRange& target, bool inverted);
int32_t moveCells(xlsFrame& frame, const xlsCellRange& source, CellPosition to, bool copies);
// What is to be sorted: the selection, trimmed to its content; a single cell, and with `extend` any
// selection, is extended to its table. Headings stay out of it, unless the user has selected their row.
std::optional<xlsCellRange> findSortRange(const xlsFrame& frame, bool extend);
// Sorts the frame's sort range. A key is a line number from 1, negative for descending order; 0 ends the
// list.
int32_t sortCells(xlsFrame& frame, bool ofRows, std::span<const int32_t> keys);
int32_t toggleAutoFilter(xlsFrame& frame);
int32_t sendFilterCommand(xlsFrame& frame, const FilterCommandEvent& command);

// ---- The clipboard (clipboard_commands.cpp)

int32_t copySelection(xlsFrame& frame, ClipboardResult& copied);
// The engine has one clipboard for all documents: what was copied in another one is gone. False when nothing
// was.
bool forgetCopies();
int32_t cutSelection(xlsFrame& frame, ClipboardResult& copied);
// Without a copy from this workbook, that from a workbook that was open before becomes its own. To be called
// before pasting.
void takeKeptClipboard(xlsFrame& frame);
bool canPaste(const xlsFrame& frame);
// `text` is the content of the app's clipboard. Text from another program is inserted into the cells from the
// active one on.
int32_t paste(xlsFrame& frame, const std::string& text, CopyMode mode);

// ---- Drawing objects (object_commands.cpp)

// Inserts at the active cell. Without `pixels`, the picture has its own size, but it is never larger than a
// new chart.
int32_t insertPicture(xlsFrame& frame, const SharedBytes& file, VxPoint pixels = {});
// Puts it in the place of the selected picture, and into its frame. Without one, it is inserted.
int32_t replacePicture(xlsFrame& frame, const SharedBytes& file, VxPoint pixels = {});
int32_t deleteSelectedObjects(xlsFrame& frame);
// In millimetres.
int32_t setObjectSize(xlsFrame& frame, int32_t width, int32_t height);

// ---- Charts (chart_commands.cpp). All act on the selected one.

// If no chart is selected, inserts one for the cells of the request or the selected ones.
int32_t insertChart(xlsFrame& frame, const InsertChartEvent& request);
int32_t setChartTitleInfo(xlsFrame& frame, const ChartTitleEvent& request);
int32_t setChartAxesInfo(xlsFrame& frame, const ChartAxesEvent& request);
int32_t setChartDataLabels(xlsFrame& frame, const ChartDataLabelEvent& request);
int32_t setChartFont(xlsFrame& frame, const ChartFontEvent& request);

// ---- Sheets (sheet_commands.cpp)

int32_t editSheets(xlsFrame& frame, const EditSheetsEvent& request);
int32_t togglePageBreak(xlsFrame& frame);
int32_t toggleProtection(xlsFrame& frame);
// Sets the comment of the active cell; an empty text removes it.
int32_t setComment(xlsFrame& frame, const std::string& text);
// Both cancel an open entry, and show the sheet that they change. If the entry has another text than the
// cell, undo leaves it at that.
int32_t undo(xlsFrame& frame, bool dropsRedo = false);
int32_t redo(xlsFrame& frame);

}  // namespace kx::sheet
