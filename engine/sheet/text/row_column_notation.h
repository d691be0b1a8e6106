// References by the numbers of row and column: "R2C3", or "R[1]C[-1]" for distances from the formula's cell.
// Only INDIRECT and ADDRESS know them.
#pragma once

#include <string_view>

#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

// The same reference in A1 notation, with its sheet. A text that is none, such as a name, stays as it is.
xlsStringBuffer FromRowColumnNotation(std::u16string_view text, CellPosition formulaCell);

// Numbers of a part that is not absolute are distances.
void AppendRowColumnRef(xlsStringBuffer& out, int32_t row, int32_t column, Absolute absolute);

}  // namespace kx::sheet
