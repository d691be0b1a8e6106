// Functions that are newer than the XLS format. XLS files call them by hidden names with a prefix,
// "_xlfn.SUMIFS", and XLSX files do the same with functions that are newer than 2007.
#pragma once

#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

class xlsCell;

// The name that an XLS file has for a function that we do not know. Macros go by their own.
RefString NameOfFunction(std::u16string_view function);
bool IsNameOfLaterFunction(std::u16string_view name);
// The spelling of the function in formulas: without the prefix if XLSX files do not use it.
std::u16string_view SpellingOfFunction(std::u16string_view name);
// Whether the cell has a formula that calls what we cannot calculate, and so keeps the result of its file.
// Other programs must calculate the saved file anew.
bool KeepsResultOfFile(const xlsCell& cell);

}  // namespace kx::sheet
