// Reads a formula from its tokens in a file ([MS-XLS] 2.5.198).
#pragma once

#include "engine/office/xls/link_table.h"
#include "engine/sheet/formula/formula_ptr.h"

namespace kx::xls {

// The owner of a formula, which determines what its references mean.
struct FormulaOwner {
    enum class Kind : uint8_t { cell, sharedFormula, arrayFormula, name };

    Kind kind = Kind::cell;
    sheet::xlsCellRange cells;  // the cell, or those of the array
    // For a name that belongs to one sheet: that sheet. Some writers store references that name no sheet;
    // they lie there.
    const sheet::xlsExternSheet* home = nullptr;
};

// `bytes` are the tokens, followed by the data of array constants. Null for a formula that is damaged or not
// supported: its cell keeps the stored result.
sheet::FormulaPtr DecodeFormula(std::span<const uint8_t> bytes, size_t tokenLength, const FormulaOwner& owner,
                                LinkTable& links, const BiffRecordStream& records);

}  // namespace kx::xls
