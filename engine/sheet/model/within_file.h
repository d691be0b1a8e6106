// Our sheets have more columns than those of files.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

// Whether a save keeps what is written there. Whole rows reach beyond any file.
bool isWithinFile(const xlsSheet& sheet, const xlsCellRange& range);

}  // namespace kx::sheet
