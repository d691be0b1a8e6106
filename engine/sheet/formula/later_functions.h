// Functions that came after the XLS format. An XLS file calls them by hidden names with a prefix,
// "_xlfn.SUMIFS", and XLSX files do the same with those that came after 2007.
#pragma once

#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

class xlsCell;

// The name that an XLS file has for a function that we do not know. Macros go by their own.
RefString NameOfFunction(std::u16string_view function);
bool IsNameOfLaterFunction(std::u16string_view name);
// The function as formulas spell it: without the prefix where XLSX files have none.
std::u16string_view SpellingOfFunction(std::u16string_view name);
// Whether the cell has a formula that calls what we do not know, and so keeps the result of its file. Programs
// that do know it are to calculate the saved file anew.
bool KeepsResultOfFile(const xlsCell& cell);

}  // namespace kx::sheet
