// The auto filter at work: a menu for each column of its range, and the rows that the choices hide.
// Everything is stored in the sheet's xlsAutoFilter, so it is saved with the file, and conditions from a file
// are kept until the user changes that column. A row is shown when every column lets it through.
#pragma once

#include <string_view>
#include <vector>

#include "engine/common/filter_menu.h"
#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;
struct xlsCustomFilter;
struct xlsFilterColumn;

bool isAutoFilterRunning(const xlsSheet& sheet);
// The cells that have a menu; unset without a filter.
xlsCellRange filterHeaderOf(const xlsSheet& sheet);

// On the selected table: that around a single cell, or below headings in one row. False without any content.
bool buildFilter(xlsSheet& sheet, const xlsCellRange& selected, xlsSSUndoableEdit& edit);
// Shows the rows that the filter hid.
void clearFilter(xlsSheet& sheet, xlsSSUndoableEdit& edit);
// To be called before cells are deleted: the rows that the filter hides by what is in them are shown, since
// nothing would tell of the filter afterwards.
void releaseFilteredRows(xlsSheet& sheet, std::span<const xlsCellRange> deleted, xlsSSUndoableEdit& edit);

// To be called when cells are moved: a filter that lies on them moves along, with the rows that it hides,
// unless their new sheet has one.
void moveFilter(xlsSheet& from, const xlsCellRange& cells, xlsSheet& to, CellPosition first,
                xlsSSUndoableEdit& edit);

// "All", "Ascending" and "Descending", which are fixed, then the values of the column in their order. Empty
// for a menu that the sheet does not have.
std::vector<VxFilterMenuItem> buildFilterMenu(const xlsSheet& sheet, int32_t menu);
// A value shows its rows alone. "All" shows all, or none when it has done so before. False where the menu has
// no such item, or its rows cannot be sorted.
bool runFilterItem(xlsSheet& sheet, int32_t menu, bool isFixed, std::string_view text,
                   xlsSSUndoableEdit& edit);

// The condition that this text and no other meets: its wildcards stand for themselves.
RefString patternOfText(std::u16string_view text);
// What the column does not show, as conditions that must all hold: each value of its cells once, and the
// blank ones.
std::vector<xlsCustomFilter> hiddenValuesOf(const xlsSheet& sheet, const xlsFilterColumn& column);

}  // namespace kx::sheet
