// What the app's menus do to the selected cells of the sheet that is shown, and to the list of sheets. Each
// answers a CommandStatus; one that is refused changes and records nothing. All but those on the list of
// sheets and on protection can be undone.
#pragma once

#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/sheet_info.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/model/range_services.h"

namespace kx::sheet {

// ---- Formats (format_commands.cpp)

int32_t setAlignment(xlsFrame& frame, const SheetAlignmentEvent& request);
int32_t setColor(xlsFrame& frame, const SheetColorEvent& request);
int32_t setFontAttributes(xlsFrame& frame, const FontEvent& request);
int32_t setBorder(xlsFrame& frame, const BordersEvent& request);
int32_t setBorder(xlsFrame& frame, const CellBordersEvent& request);
// A column that nobody has sized grows for the active cell.
int32_t setNumberFormat(xlsFrame& frame, const SheetFormatEvent& request);
int32_t toggleWrap(xlsFrame& frame);
// Merging keeps the first value alone, and centres it.
int32_t toggleMerge(xlsFrame& frame);
int32_t clearCells(xlsFrame& frame, ClearMode mode);

// ---- Rows and columns (row_column_commands.cpp)

enum class Lines : uint8_t { rows, columns };

// As many as are selected, and `count` - 1 more.
int32_t insertDeleteLines(xlsFrame& frame, Lines lines, int32_t count, bool inserts);
int32_t insertDeleteCells(xlsFrame& frame, ShiftAxis axis, bool inserts);
int32_t showLines(xlsFrame& frame, Lines lines, bool shown);
int32_t setLineSize(xlsFrame& frame, Lines lines, int32_t points);
int32_t fitLines(xlsFrame& frame, Lines lines);

// ---- Sheets (sheet_commands.cpp)

int32_t editSheets(xlsFrame& frame, const EditSheetsEvent& request);
int32_t togglePageBreak(xlsFrame& frame);
int32_t toggleProtection(xlsFrame& frame);
// Of the active cell; an empty text removes it.
int32_t setComment(xlsFrame& frame, const std::string& text);
// Both show the sheet that they change.
int32_t undo(xlsFrame& frame, bool dropsRedo = false);
int32_t redo(xlsFrame& frame);

}  // namespace kx::sheet
