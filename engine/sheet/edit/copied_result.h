// The result of a formula that we cannot calculate stays in its cell as the file has it. A copy elsewhere has
// the same result only if it reads the same values.
#pragma once

#include "engine/sheet/model/cells/cell.h"

namespace kx::sheet {

// Whether the result of such a formula is wrong in a copy: it refers to other cells there than `from` does,
// and they are not among those that were copied with it. False for any other cell.
bool LosesResultInCopy(const xlsCell& cell, CellPosition from, const xlsCellRange& copied);

}  // namespace kx::sheet
