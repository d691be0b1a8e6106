// How cells, names, charts and undo records hold a formula, without the need to see into it.
#pragma once

#include <memory>

namespace kx::sheet {

class xlsCompiledFormula;
using FormulaPtr = std::shared_ptr<const xlsCompiledFormula>;

}  // namespace kx::sheet
