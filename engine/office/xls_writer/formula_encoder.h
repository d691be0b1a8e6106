// Writes a formula as the tokens of [MS-XLS] 2.5.198.
#pragma once

#include <optional>

#include "engine/common/stream/byte_writer.h"
#include "engine/sheet/formula/compiled_formula.h"

namespace kx::sheet {
class xlsSheet;
}

namespace kx::xls {

class LinkWriter;

struct EncodedFormula {
    ByteWriter tokens;
    ByteWriter arrays;  // the values of its array constants, which follow the tokens
};

struct FormulaPlace {
    const sheet::xlsSheet* sheet = nullptr;
    std::optional<sheet::CellPosition> cell;
    bool isChart = false;
};

// Without a cell, it is the formula of a name, a rule or a chart. Nothing if the format does not support it:
// it refers to cells beyond column IV, or is too long for a record.
std::optional<EncodedFormula> encodeFormula(const sheet::xlsCompiledFormula& formula,
                                            const FormulaPlace& place, LinkWriter& links);

}  // namespace kx::xls
