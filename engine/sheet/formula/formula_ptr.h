// The pointer with which cells, names, charts and undo records share a formula.
#pragma once

#include <memory>

namespace kx::sheet {

class xlsCompiledFormula;
using FormulaPtr = std::shared_ptr<const xlsCompiledFormula>;

}  // namespace kx::sheet
