// What a value must satisfy to be entered into a cell.
#pragma once

#include <functional>
#include <memory>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

class xlsCompiledFormula;

struct xlsValidationRule {
    std::shared_ptr<const xlsCompiledFormula> formula;  // null in the rule that allows everything
    RefString text;                                     // the message for a refused entry

    size_t hash() const { return std::hash<const void*>()(formula.get()); }
    friend bool operator==(const xlsValidationRule&, const xlsValidationRule&) = default;
};

}  // namespace kx::sheet
