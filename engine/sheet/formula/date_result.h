// Tells whether a formula gives a date or a time, so that its cell can show it as one.
#pragma once

#include <string_view>

#include "engine/sheet/formula/formula_text.h"

namespace kx::sheet {

// The code of the number format for its result: a date for "TODAY()+7" and "IF(A1,NOW(),0)", but none for
// "YEAR(TODAY())", nor for the days between two dates. Empty for none.
std::u16string_view dateFormatOf(const xlsCompiledFormula& formula, const FormulaSite& site);

}  // namespace kx::sheet
