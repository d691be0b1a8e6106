// Functions that are newer than the XLS format. XLS files call them by hidden names with a prefix,
// "_xlfn.SUMIFS", and XLSX files do the same with functions that are newer than 2007. The catalogue has a few
// of them; of the others, a formula keeps the result from its file.
#pragma once

#include <string_view>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

class xlsCell;
struct xlsFunctionDef;

// What XLSX files write before the function's name: nothing for most.
std::u16string_view PrefixInXlsx(const xlsFunctionDef& function);
// The function of the catalogue that an XLS file calls by this name, or null.
const xlsFunctionDef* FindLaterFunction(std::u16string_view name);

// The name that an XLS file has for a later function or one that we do not know. Macros go by their own.
RefString NameOfFunction(std::u16string_view function);
bool IsNameOfLaterFunction(std::u16string_view name);
// The spelling of the function in formulas: without the prefix if XLSX files do not use it.
std::u16string_view SpellingOfFunction(std::u16string_view name);
// Whether the cell has a formula that calls what we cannot calculate, and so keeps the result of its file.
// Other programs must calculate the saved file anew.
bool KeepsResultOfFile(const xlsCell& cell);

}  // namespace kx::sheet
