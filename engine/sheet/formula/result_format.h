// Tells in which number format people expect the result of a formula: a price for a sum of prices, a date for
// a week after a date, but a plain number for the days between two dates.
#pragma once

#include <optional>

#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

// The format comes from the cells that the formula refers to, or from a function such as TODAY. Nothing for a
// plain number.
std::optional<xlsNumberFormat> formatOfResult(const xlsCompiledFormula& formula, const FormulaSite& site,
                                              const xlsOperand& result);

}  // namespace kx::sheet
