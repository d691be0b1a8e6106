// Text from elsewhere that is pasted into cells: rows of fields, as common/text/tabbed_text.h has them.
#pragma once

#include <optional>
#include <string_view>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

// Enters each field as if it was typed, but nothing is refused: an apostrophe belongs to the text, and what
// is no formula is a text, too. The cells lose their looks and keep their kind of number; with `keepFormats`
// they keep all of their formats. Rows that a filter hides are left out. Returns the range from the first to
// the last field; nothing, with the sheet unchanged, when this does not fit or checkRange refuses it.
// Notifies, and records no undo.
std::optional<xlsCellRange> pasteText(xlsSheet& sheet, std::u16string_view text, CellPosition first,
                                      bool keepFormats);

// The range that pasteText would return; invalid where the text does not fit.
xlsCellRange rangeOfText(const xlsSheet& sheet, std::u16string_view text, CellPosition first);

}  // namespace kx::sheet
